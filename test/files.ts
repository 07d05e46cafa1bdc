import { vi } from 'vitest';

/** Answers the file chooser that is open or opens next. Without files the user backs out. */
export async function answerFileChooser(...files: File[]): Promise<void> {
  const input = await vi.waitUntil(() => document.querySelector<HTMLInputElement>('body > input[type=file]'));
  const chosen = new DataTransfer();
  for (const file of files) chosen.items.add(file);
  input.files = chosen.files;
  input.dispatchEvent(new Event(files.length > 0 ? 'change' : 'cancel'));
}

/** A picture of stripes in one colour; `noise` gives it the bytes of a camera's photo. */
export async function pictureFile(width: number, height: number, { color = '#c33', noise = false } = {}): Promise<File> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, width, height);
  if (noise) {
    const pixels = context.getImageData(0, 0, width, height);
    for (let index = 0; index < pixels.data.length; index++) if (index % 4 < 3) pixels.data[index] = (index * index) % 251;
    context.putImageData(pixels, 0, 0);
  }
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.9));
  return new File([photo!], 'photo.jpeg', { type: 'image/jpeg' });
}
