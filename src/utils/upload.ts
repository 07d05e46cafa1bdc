/*
 * Posts a local file with the session headers and returns the path that the reply names. The
 * sending and the reading of the reply fail separately, each with a text fit to show, and the
 * overlay goes away in either case.
 */
import { keptFile } from '@/platform/files';
import { httpUpload, type HttpReply } from '@/platform/http';
import { showOverlay } from '@/platform/notices';
import { apiBaseUrl } from '@/settings';
import type { ResponseEnvelope } from './request';
import { sessionHeaders } from './session';

/** Uploads a local file and gives its stored path. Rejects with the text to show, as an `Error`'s message. */
export async function uploadTempFile(path: string, { showLoading = true } = {}): Promise<string> {
  const hide = showLoading ? showOverlay('上传中...') : undefined;
  try {
    // Catches failures of the sending only, so that the messages of storedPath reach the caller
    // unchanged.
    const reply = await upload(path).catch(() => {
      throw new Error('上传失败');
    });
    return storedPath(reply.body);
  } finally {
    hide?.();
  }
}

async function upload(path: string): Promise<HttpReply<string>> {
  return httpUpload({
    url: `${apiBaseUrl}/sys/common/upload`,
    file: await keptFile(path),
    name: 'file',
    formData: { biz: 'temp' },
    header: sessionHeaders(),
  });
}

function storedPath(body: string): string {
  let reply: ResponseEnvelope | null;
  try {
    reply = JSON.parse(body) as ResponseEnvelope | null;
  } catch {
    throw new Error('解析上传结果失败');
  }
  // The text "null" parses without an error, hence the optional access.
  if (!reply?.success) throw new Error(reply?.message || '上传失败');
  return reply.message ?? '';
}
