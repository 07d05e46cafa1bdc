/** Uploaded files, kept in memory with the data set they belong to. */
import { newArea, ok, refuse } from './area.ts';
import { newId, seeded } from './store.ts';

const files = seeded(() => new Map<string, File>());

/** Types that a browser shows without running anything in them. */
const shown = /^(image\/(png|jpeg|gif|webp|bmp)|video\/|audio\/|application\/pdf$)/;

export const uploads = newArea().post('/sys/common/upload', (c) => {
  const { file } = c.var.params;
  if (!(file instanceof File)) return refuse('请选择要上传的文件');
  const name = file.name.replace(/[^\p{L}\p{N}._-]/gu, '_');
  const path = `temp/${newId()}_${name}`;
  files(c.var.data).set(path, file);
  return ok(null, path);
});

/** Open to everybody: pictures carry no token. */
export const storedFiles = newArea().get('/sys/common/static/:path{.+}', (c) => {
  const file = files(c.var.data).get(c.req.param('path'));
  if (!file) return refuse('文件不存在', 404);
  const disposition = shown.test(file.type) ? 'inline' : 'attachment';
  return new Response(file, {
    headers: {
      'Content-Type': shown.test(file.type) ? file.type : 'application/octet-stream',
      'Content-Disposition': `${disposition}; filename*=UTF-8''${encodeURIComponent(file.name)}`,
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'private, max-age=3600',
    },
  });
});
