import { usePage } from '@/platform/pages';

/** Some menus lead to one kind of goods only. */
const kinds: Readonly<Record<string, { name: string; goodsType: string }>> = {
  2: { name: '方案', goodsType: '2' },
  3: { name: '散货', goodsType: '1' },
};

/** Names the page after the menu that led here; gives the type of its goods, or nothing for all. */
export function goodsTypeOfMenu(noun: '产品' | '订单'): string {
  const page = usePage();
  const kind = kinds[page.query.mode ?? ''];
  page.title = kind ? `${kind.name}转寄${noun}` : `收货${noun}`;
  return kind?.goodsType ?? '';
}
