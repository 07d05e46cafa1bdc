/*
 * Drives the picture field in a browser and checks how chosen pictures become stored paths.
 * `openField` starts a test afresh and puts a stored text into the shared `form`; pictures then
 * come in through the file chooser, and `storeImages` turns the list into the comma-joined text a
 * record would hold. Pictures are told apart by their width in pixels, so the widths read back
 * show what was stored and in which order. A refusal or a held reply has to be arranged before the
 * step that uploads.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, reactive } from 'vue';
import { imageSize } from '@/platform/images';
import { currentToast } from '@/platform/notices';
import { imageAddress, storeImages, toImageList } from '@/utils/files/image-list';
import { freshPhone, nextRequest, requests, signIn } from '../../../test/app';
import { answerFileChooser, pictureFile } from '../../../test/files';
import { holdReply } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import ImageListField from './ImageListField.vue';

const upload = '/sys/common/upload';
const refusal = { path: upload, body: { success: false, message: '文件过大' } };
/**
 * Refused uploads count too, which is how the tests tell a retry from a picture sent needlessly.
 */
const uploads = async () => (await requests(upload)).length;

const form = reactive({ images: toImageList('') });
const field = page.getByRole('group', { name: '签收图' });

async function openField(stored: string, more: { now?: boolean; max?: number; replaces?: boolean } = {}): Promise<void> {
  freshPhone();
  await signIn('owner');
  form.images = toImageList(stored);
  // Reads `form.images` while drawing, so that a new list from the field or from `openField` is
  // drawn without opening the page again.
  const draw = () =>
    h(ImageListField, { label: '签收图', modelValue: form.images, 'onUpdate:modelValue': (images) => (form.images = images), ...more });
  openPhone([tinyPage('/form', () => draw)]);
}

/**
 * Waits until the list has grown, since reading the files takes time. It therefore can't serve a
 * field whose one picture is replaced: there the length stays 1, and the test answers the chooser
 * itself.
 */
async function add(...widths: number[]): Promise<void> {
  const before = form.images.length;
  await field.getByRole('button', { name: '添加' }).click();
  await answerFileChooser(...(await Promise.all(widths.map((width) => pictureFile(width, 10)))));
  await expect.poll(() => form.images.length).toBeGreaterThan(before);
}

/**
 * Goes the way back from the stored text: path, address, loaded picture, width.
 */
const widthsOf = (stored: string) =>
  Promise.all(toImageList(stored).map(async (image) => (await imageSize(imageAddress(image))).width));

test('file by file: a failed picture stays, and only it is sent again', async () => {
  await openField('', { max: 4 });
  await add(11, 12);
  // Two of four places are taken, so 13 and 14 fit and 15 is dropped; the notice counts the free
  // places, not the maximum.
  await add(13, 14, 15);
  expect(form.images).toHaveLength(4);
  expect(currentToast.value?.text).toBe('最多选 2 张，已取前 2 张');
  await expect.element(field.getByRole('button', { name: '添加' })).not.toBeInTheDocument();
  // Removes the picture of width 11, which leaves 12, 13 and 14 to be stored.
  await field.getByRole('button', { name: '删除签收图 1' }).click();

  await nextRequest(refusal);
  await expect(storeImages(form.images)).rejects.toThrow('文件过大');
  await expect.element(field.getByRole('button', { name: '重试上传' })).toBeVisible();
  expect(await widthsOf(await storeImages(form.images))).toEqual([12, 13, 14]);
  // Three pictures took four requests: one refused and three accepted. A picture stored before the
  // retry was not sent twice.
  expect(await uploads()).toBe(4);
  await expect.element(field.getByRole('button', { name: '重试上传' })).not.toBeInTheDocument();
});

test('merged: stored and new pictures become one, and stay apart until that is stored', async () => {
  await openField('');
  await add(20);
  const stored = await storeImages(form.images);
  await add(30);
  // The refusal meets the upload of the merged picture. The first entry must then still be the
  // stored picture alone, or a second attempt would have nothing sound to merge from.
  await nextRequest(refusal);
  await expect(storeImages(form.images, { merge: true })).rejects.toThrow('文件过大');
  expect(form.images[0]).toEqual({ url: stored });

  const merged = await storeImages(form.images, { merge: true });
  // Joined side by side, widths 20 and 30 give 50.
  expect(await widthsOf(merged)).toEqual([50]);
  // Storing again gives the same path without an upload. The three requests are the first picture,
  // the refused merge and the accepted one.
  expect(await storeImages(form.images, { merge: true })).toBe(merged);
  expect(await uploads()).toBe(3);
});

test('a stored picture that has gone does not keep a new one from being saved', async () => {
  await openField('temp/gone.jpg');
  await add(30);
  // Nothing can be drawn from a path that no longer loads, so two paths come back instead of one
  // merged picture.
  const [gone, added] = (await storeImages(form.images, { merge: true })).split(',');
  expect(gone).toBe('temp/gone.jpg');
  expect(await widthsOf(added!)).toEqual([30]);
});

test('uploads that begin with the choice are waited for by the save', async () => {
  await openField('', { now: true });
  // With `now` the request leaves as soon as a picture is chosen, so the reply must be held before
  // `add`.
  const reply = holdReply(upload);
  await add(11);
  await expect.element(field.getByRole('status')).toHaveTextContent('上传中');
  // Not awaited yet: the save waits for the held reply, and awaiting it here would never end.
  const stored = storeImages(form.images);
  await reply.release();
  expect(await widthsOf(await stored)).toEqual([11]);

  await nextRequest(refusal);
  await add(12);
  await field.getByRole('button', { name: '重试上传' }).click();
  await vi.waitFor(() => expect(form.images.every(({ url }) => url)).toBe(true));
  // One request for width 11, as the save joined the running upload, and two for width 12, refused
  // and retried.
  expect(await uploads()).toBe(3);
});

test('the only picture gives way to another one, and stays when that is refused', async () => {
  await openField('temp/old.jpg', { now: true, max: 1 });
  const change = field.getByRole('button', { name: '更换' });
  await change.click();
  // The chooser is closed without a file; the old picture has to survive that as well.
  await answerFileChooser();
  await nextRequest(refusal);
  await change.click();
  await answerFileChooser(await pictureFile(11, 10));
  await expect.poll(() => currentToast.value?.text).toBe('文件过大');
  await expect.poll(() => form.images).toEqual([{ url: 'temp/old.jpg' }]);

  const reply = holdReply(upload);
  await change.click();
  await answerFileChooser(await pictureFile(12, 10));
  // The length can't show that the new picture has arrived, so its state does. Saving sooner could
  // store the old one.
  await expect.poll(() => form.images[0]?.state).toBe('uploading');
  const stored = storeImages(form.images);
  await reply.release();
  expect(await widthsOf(await stored)).toEqual([12]);

  await openField('temp/old.jpg', { max: 1, replaces: false });
  await expect.element(field.getByRole('button', { name: '预览签收图 1' })).toBeVisible();
  await expect.element(field.getByRole('button', { name: /更换|添加/ })).not.toBeInTheDocument();
});

test('a tap in the middle of the smallest tile shows the picture; it removes nothing', async () => {
  await page.viewport(274, 640);
  await openField('temp/a.jpg,temp/b.jpg,temp/c.jpg');
  const picture = field.getByRole('button', { name: '预览签收图 1' });
  await expect.element(picture).toBeVisible();
  const { left, top, width, height } = picture.element().getBoundingClientRect();
  // Both calls use viewport coordinates. `elementFromPoint` gives the topmost element, so a remove
  // button that reached over the middle of the tile would be found here instead.
  expect(document.elementFromPoint(left + width / 2, top + height / 2)?.closest('button')).toBe(picture.element());
  await page.viewport(390, 844);
});
