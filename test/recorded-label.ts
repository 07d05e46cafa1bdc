import { mkdirSync, writeFileSync } from 'node:fs';
import { drawScene } from './labels.ts';

const width = 720;
const height = 1280;

/** Films a parcel label. Gives the settings with which Chromium plays the film as the phone's camera. */
export function recordedLabel(waybill: string): string[] {
  const folder = 'node_modules/.cache';
  const film = `${folder}/${waybill}.y4m`;
  const brightness = Buffer.from(drawScene({ codes: [{ text: waybill }], scale: 5 }, width, height));
  const colour = Buffer.alloc((width * height) / 2, 128);
  const picture = [Buffer.from('FRAME\n'), brightness, colour];
  mkdirSync(folder, { recursive: true });
  writeFileSync(film, Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 C420jpeg\n`), ...picture, ...picture]));
  return ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${film}`];
}
