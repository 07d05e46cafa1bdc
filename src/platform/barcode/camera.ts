/** Why there is no picture, in words for the user. */
const problems: Record<string, string> = {
  NotAllowedError: '没有相机权限，请在手机设置里允许使用相机',
  NotFoundError: '没有找到可用的相机',
  NotReadableError: '相机正被其他应用占用，请关闭后重试',
  AbortError: '相机正被其他应用占用，请关闭后重试',
};

const otherProblem = '相机打开失败，请重试';

/** What to tell the user of a failure in the work with the camera. */
export const cameraProblem = (error: unknown): string =>
  error instanceof DOMException ? (problems[error.name] ?? otherProblem) : (error as Error).message;

/** Some phones take this long to let a camera go before it can be opened again. */
const rest = 450;
let releasedAt = -rest;

/** Browsers offer the camera only on secure addresses. */
export const hasCamera = (): boolean => Boolean(navigator.mediaDevices);

/** The camera on the back of the phone. Nobody is asked for it who has left meanwhile. */
export async function openCamera(over: AbortSignal): Promise<MediaStream> {
  if (!hasCamera()) throw new Error('当前网址无法使用相机，请改用 https 开头的网址');
  await new Promise((resolve) => setTimeout(resolve, releasedAt + rest - performance.now()));
  if (over.aborted) throw new DOMException('', 'AbortError');
  return navigator.mediaDevices.getUserMedia({
    // The narrowest bars of a label at arm's length take this many pixels.
    video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
  });
}

export function releaseCamera(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
  releasedAt = performance.now();
}
