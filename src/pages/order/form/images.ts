import type { Order } from '@/api/order';
import { orderImageKinds } from '@/api/order-rules';
import { storeImages, toImageList, type ImageEntry } from '@/utils/files/image-list';

export const imageFields = ['imgPath', 'orderCompleteImg', 'finalPayImg', 'commentImg', 'guangGuangImg'] as const;
export type ImageField = (typeof imageFields)[number];

export const imageKinds = orderImageKinds.map((kind) => ({
  ...kind,
  field: kind.fields[0] as ImageField,
  max: kind.letter === '逛' ? 1 : 5,
}));

/**
 * Uploads what is only on the phone; gives the fields whose pictures are others than those stored, or that were `sent`
 * already. Rejects when one can't be uploaded.
 */
export async function storeOrderImages(
  images: Record<ImageField, ImageEntry[]>,
  stored: Partial<Order>,
  sent: ReadonlySet<string>,
): Promise<Partial<Record<ImageField, string>>> {
  const changed: Partial<Record<ImageField, string>> = {};
  for (const field of imageFields) {
    const text = await storeImages(images[field]);
    if (sent.has(field) || text !== toImageList(stored[field]).map(({ url }) => url).join(',')) changed[field] = text;
  }
  return changed;
}
