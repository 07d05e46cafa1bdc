import type { Query } from '@/platform/address';
import { keptFile } from '@/platform/files';
import { httpUpload } from '@/platform/http';
import { showOverlay } from '@/platform/notices';
import { apiBaseUrl } from '@/settings';
import { NotSent, type ResponseEnvelope } from '../request';
import { sessionHeaders } from '../session';

interface Upload {
  /** Under the server's root. */
  readonly path: string;
  /** Local path. */
  readonly file: string;
  readonly formData?: Query;
  /** Milliseconds. */
  readonly timeout?: number;
}

/** Sends a local file as "file". Gives the status and what the server says, if that can be read; rejects without a reply. */
export async function uploadFile<Result = unknown>({
  path,
  file,
  ...rest
}: Upload): Promise<{ status: number; reply?: Partial<ResponseEnvelope<Result>> }> {
  const { status, body } = await httpUpload({
    ...rest,
    url: apiBaseUrl + path,
    file: await keptFile(file),
    name: 'file',
    header: sessionHeaders(),
  });
  try {
    const reply: unknown = JSON.parse(body);
    return reply !== null && typeof reply === 'object' ? { status, reply } : { status };
  } catch {
    return { status };
  }
}

/** Why a file was not stored, as the user is told. What was to be saved with it has not been sent. */
export class UploadError extends NotSent {}

/** Uploads a local file and gives its stored path. Rejects with an `UploadError`. */
export async function uploadTempFile(path: string, { showLoading = true } = {}): Promise<string> {
  const hide = showLoading ? showOverlay('上传中...') : undefined;
  try {
    const { reply } = await uploadFile({ path: '/sys/common/upload', file: path, formData: { biz: 'temp' } }).catch(() => {
      throw new UploadError('上传失败');
    });
    if (!reply) throw new UploadError('解析上传结果失败');
    if (!reply.success) throw new UploadError(reply.message || '上传失败');
    return reply.message ?? '';
  } finally {
    hide?.();
  }
}
