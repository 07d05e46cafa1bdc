import { vi } from 'vitest';
import { cameraPixels, drawScene } from './labels';

/** A camera that shows what a test puts before it, as the phone held upright sees it. */
export function testCamera() {
  const canvas = document.createElement('canvas');
  canvas.width = 720;
  canvas.height = 1280;
  const context = canvas.getContext('2d')!;
  const streams: MediaStream[] = [];
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(() => {
    const stream = canvas.captureStream();
    streams.push(stream);
    return Promise.resolve(stream);
  });
  return {
    show(waybill: string): void {
      const grey = drawScene({ codes: [{ text: waybill }], scale: 5 }, canvas.width, canvas.height);
      const picture = new ImageData(cameraPixels(grey), canvas.width);
      context.putImageData(picture, 0, 0);
    },
    isOn: () => streams.some((stream) => stream.active),
  };
}
