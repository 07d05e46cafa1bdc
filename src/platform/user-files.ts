import { withSystemScreen } from './app-state';
import { keepFile } from './files';
import { authorized, type GuardedCall } from './guard';
import { compressedImage, isPicture } from './images';
import { showOverlay, toast } from './notices';
import { systemInfo } from './system';

/**
 * Lets the user take or choose pictures, at most `count`. Gives their local paths; none when
 * the user backs out. Photos come scaled down.
 */
export async function chooseImages(count = 1): Promise<string[]> {
  // Android browsers offer the camera only where other kinds of files are wanted too, so one that doesn't exist is.
  const accept = systemInfo().platform === 'android' ? 'image/*,android/camera' : 'image/*';
  const chosen = await choose('images', accept, count > 1);
  const arePictures = await Promise.all(chosen.map(isPicture));
  const pictures = chosen.filter((_, index) => arePictures[index]);
  if (pictures.length < chosen.length) toast('请选择图片');
  // A browser knows no limit other than one.
  else if (pictures.length > count) toast(`最多选 ${count} 张，已取前 ${count} 张`);
  // A large photo takes a slow phone a second.
  const hide = showOverlay('图片处理中');
  const paths: string[] = [];
  for (const picture of pictures.slice(0, count)) paths.push(keepFile(await compressedImage(picture)));
  hide();
  return paths;
}

/** One file by its extension, without dots; absent when the user backs out. */
export async function chooseFile(extensions: readonly string[]): Promise<File | undefined> {
  const [file] = await choose('file', extensions.map((extension) => `.${extension}`).join(), false);
  return file;
}

async function choose(call: GuardedCall, accept: string, multiple: boolean): Promise<File[]> {
  try {
    await authorized(call);
  } catch {
    // The user has been told why.
    return [];
  }
  const picking = openChooser(accept, multiple);
  // Older browsers don't tell that the user backed out. Whoever touches the page sees it again; files may still be on their way.
  const touched = new Promise((resolve) => window.addEventListener('pointerdown', resolve, { once: true, capture: true }));
  await withSystemScreen(() => Promise.race([picking, touched]));
  return picking;
}

let endPick = (): void => undefined;

/** Only the chooser itself ends the pick, or the next one. */
function openChooser(accept: string, multiple: boolean): Promise<File[]> {
  endPick();
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple, hidden: true });
    endPick = () => {
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.addEventListener('change', endPick);
    input.addEventListener('cancel', endPick);
    document.body.append(input);
    input.click();
  });
}
