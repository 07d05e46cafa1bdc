import { dropFile, keepFile } from '@/platform/files';
import { writeLog } from '@/platform/log';
import { uploadTempFile } from '../files/upload';
import { registerScanPhoto, toLocalFilePath } from '../scan/scan-photo-cache';

/** The local path of a picture that the camera view took; empty without one. */
export const snapshotPath = (snapshot?: Blob): string =>
  snapshot ? keepFile(new File([snapshot], `${Date.now()}.jpg`, { type: snapshot.type })) : '';

/** Time for a page that shows the picture to change to the uploaded one. */
const keptAfterUpload = 3000;

/** Uploads a label's picture in the background. Gives its address, or an empty text; never rejects. */
async function uploadScanSnapshot(path: string): Promise<string> {
  if (!path) {
    writeLog('log', __here__, '[扫码] 没有截图路径，跳过上传');
    return '';
  }
  const local = toLocalFilePath(path);
  writeLog('log', __here__, `[扫码] 开始上传快照 ${local}`);
  try {
    const url = (await uploadTempFile(local, { showLoading: false })).trim();
    writeLog('log', __here__, `[扫码] 快照上传成功 url=${url || '(空)'}`);
    if (url) setTimeout(() => dropFile(local), keptAfterUpload);
    return url;
  } catch (error) {
    writeLog('warn', __here__, `[扫码] 快照上传失败：${(error as Error).message}`);
    return '';
  }
}

/** Uploads the picture in which a waybill was read and remembers it for whoever saves the waybill. */
export function keepSnapshot(code: string, path: string): Promise<string> {
  if (path) return registerScanPhoto(code, uploadScanSnapshot(path));
  writeLog('log', __here__, `[扫码] 本次没有拿到快照（photoPath 为空）code=${code}`);
  return Promise.resolve('');
}
