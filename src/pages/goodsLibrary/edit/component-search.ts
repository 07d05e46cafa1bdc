/** Finds single goods for a scheme: at once among those that have come, and a little later on the server. */
import { computed, ref, shallowRef } from 'vue';
import { isScheme, listGoodsLibraryForSelect, type GoodsLibraryItem } from '@/api/goods-library';
import type { Id } from '@/api/values';
import { useLatest } from '@/composables/useLatest';
import type { SelectOption } from '@/utils/dict';
import { filterByKeywords, toLowerText } from '@/utils/keywords';
import { asText } from '@/utils/records';

/** `value` is the id as text, `label` the name, `sub` the barcode. */
export interface ComponentOption extends SelectOption {
  readonly id: Id;
}

export const componentOption = (id: Id, name: unknown, barcode: unknown): ComponentOption => ({
  id,
  value: String(id),
  label: asText(name),
  sub: asText(barcode),
});

export const filterComponentOptions = (options: readonly ComponentOption[], keyword: string): readonly ComponentOption[] =>
  filterByKeywords(options, keyword, ['label', 'sub']);

/** The best first. Others keep the order of the server. */
const ranks: readonly ((barcode: string, name: string, text: string) => boolean)[] = [
  (barcode, _, text) => barcode === text,
  (barcode, _, text) => barcode.startsWith(text),
  (barcode, _, text) => barcode.includes(text),
  (_, name, text) => name === text,
  (_, name, text) => name.startsWith(text),
];

export function rankComponentOptions(options: readonly ComponentOption[], keyword: string): readonly ComponentOption[] {
  const text = toLowerText(keyword).split(/\s+/).filter(Boolean).join(' ');
  if (!text) return options;
  const groups = Array.from({ length: ranks.length + 1 }, (): ComponentOption[] => []);
  for (const option of options) {
    const rank = ranks.findIndex((fits) => fits(toLowerText(option.sub), toLowerText(option.label), text));
    groups.at(rank)!.push(option);
  }
  return groups.flat();
}

export function useComponentSearch(ownId: string) {
  /** What an empty search found; kept from one opening to the next. */
  const all = shallowRef<readonly ComponentOption[]>([]);
  const found = shallowRef<readonly ComponentOption[]>([]);
  const keyword = ref('');
  const searching = ref(false);
  const error = ref('');
  const latest = useLatest();

  const optionsOf = (items: readonly GoodsLibraryItem[] | undefined): ComponentOption[] =>
    (Array.isArray(items) ? (items as readonly GoodsLibraryItem[]) : [])
      .filter((item) => item.id && String(item.id) !== ownId && !isScheme(item))
      .map(({ id, goodsName, barcode }) => componentOption(id, goodsName, barcode));

  async function search(): Promise<void> {
    const isLatest = latest.begin();
    const asked = keyword.value.trim();
    searching.value = true;
    error.value = '';
    const reply = await listGoodsLibraryForSelect({ keyword: asked, goodsType: 1, pageSize: 200 }, { loading: false }).catch(() => undefined);
    if (!isLatest()) return;
    searching.value = false;
    if (reply?.success) {
      const options = optionsOf(reply.result);
      if (!asked) all.value = options;
      // The server may know fewer ways to find something than the phone.
      found.value = filterComponentOptions(options, asked).length > 0 ? options : all.value;
    } else {
      error.value = reply?.message || '搜索失败，请重试';
      found.value = all.value;
    }
  }

  return {
    keyword,
    searching,
    error,
    options: computed(() => rankComponentOptions(filterComponentOptions(found.value, keyword.value), keyword.value)),
    search,
    /** What is known answers every letter. */
    showKnown(): void {
      if (all.value.length > 0) found.value = all.value;
    },
    cancel(): void {
      latest.cancel();
      searching.value = false;
    },
  };
}

export type ComponentSearch = ReturnType<typeof useComponentSearch>;
