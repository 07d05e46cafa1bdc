/** The goods of the parcel on the page, and the ways in which they get there. */
import { computed, reactive, ref, type Ref } from 'vue';
import { isScheme, listGoodsLibrary } from '@/api/goods-library';
import { expectedScheme, findScheme, findSingle, newScheme, newSingle, setPieces, setSets, type GoodsLines } from '@/api/goods-lines';
import { preselect, readGoodsSelection, type PreselectedGoods } from '@/api/preselected-goods';
import { completeScheme } from '@/api/scheme-lines';
import type { Id } from '@/api/values';
import type { Dialogs } from '@/composables/useDialogs';
import { toast } from '@/platform/notices';
import { readStorage, removeStorage } from '@/platform/storage';
import { scanWithSystemDialog } from '@/utils/app-scanner';
import { nonNegative } from '@/utils/numbers';
import { listFrom, recordsOf } from '@/utils/records';
import { compactCode } from '@/utils/waybill';
import type { Parcel } from './parcel';

const handedOverKey = 'warehousePendingAddedGoods';

interface Options {
  readonly fileId: Id;
  /** New parcels start with the goods that were chosen for the file. */
  readonly isPreselected: boolean;
  readonly parcel: Readonly<Ref<Parcel>>;
  readonly dialogs: Dialogs;
}

interface Adding {
  /** What goods that stand there already grow by; 0: they stay, and new ones start with 1. */
  readonly quantity?: number;
  /** A single goods that just one expected scheme holds goes there. */
  readonly autoMatchScheme?: boolean;
}

const tellFailure = (error: Error): void => toast(error.message || '添加商品失败');

export function useGoods({ fileId, isPreselected, parcel, dialogs }: Options) {
  const lines = reactive<GoodsLines>({ schemes: [], singles: [] });
  /** Changes with the parcel: goods that come late belong to the lines that asked for them. */
  const generation = ref(0);
  /** The lines as they came, to tell what the user has changed. */
  let begun = '';

  /** 1 single goods, 2 schemes, 0 both. */
  const pickedType = ref(0);

  // A scheme is found by its goodsId, a single by its compacted barcode. With quantity 2, a single
  // that stands at 3 becomes 5 and a missing one starts with 2; with quantity 0 the first stays at
  // 3 and the missing one starts with 1.
  async function add(goods: PreselectedGoods, { quantity = 0, autoMatchScheme = false }: Adding = {}): Promise<void> {
    const own = generation.value;
    const entry = await completeScheme(goods);
    // The parcel may have been replaced during the wait. The lines are searched only after it, so
    // a scheme that another call has added meanwhile is found.
    if (own !== generation.value) return;
    const { goodsId, barcode, goodsName } = entry;
    if (isScheme(entry)) {
      const scheme = findScheme(lines, goodsId);
      if (!scheme) lines.schemes.push(newScheme(entry, quantity || 1));
      else if (quantity > 0) setSets(scheme, scheme.sets + quantity);
      return;
    }
    const code = compactCode(barcode);
    const holding = autoMatchScheme
      ? (parcel.value.preview?.schemes ?? []).filter((scheme) => scheme.goodsId && scheme.items?.some(({ componentBarcode }) => compactCode(componentBarcode) === code))
      : [];
    // With none or several expected schemes holding the code, the place is not certain, and the
    // goods go to the singles below.
    if (holding.length === 1) {
      const { goodsId } = holding[0]!;
      // Zero sets, because one piece was found and not a whole set.
      if (!findScheme(lines, goodsId)) lines.schemes.push(newScheme(expectedScheme(holding[0]!), 0));
      // Read back from the reactive lines, so that the change of its pieces is tracked also for a
      // scheme that was just pushed.
      const item = findScheme(lines, goodsId)!.items.find((one) => compactCode(one.barcode) === code);
      // A piece that is counted already keeps its count, so scanning it again adds nothing.
      if (item?.count === 0) setPieces(item, 1);
      return;
    }
    const single = findSingle(lines, code);
    if (single) single.count = nonNegative(single.count) + quantity;
    else lines.singles.push(newSingle(barcode, goodsName, quantity || 1));
  }

  /** Those of another parcel. */
  function replace(next: GoodsLines): void {
    // Ends every add that is still waiting, before the new lines are in place.
    generation.value++;
    // The object stays the same: whoever holds lines goes on seeing the current goods.
    Object.assign(lines, next);
    begun = JSON.stringify(lines);
  }

  return {
    lines,
    generation,
    filledCount: computed(() => [...lines.schemes, ...lines.singles].filter(({ autoFilled }) => autoFilled).length),
    replace,
    // Compares content: a count that is changed and set back is no change.
    isChanged: (): boolean => JSON.stringify(lines) !== begun,
    dropFilled(): void {
      lines.schemes = lines.schemes.filter(({ autoFilled }) => !autoFilled);
      lines.singles = lines.singles.filter(({ autoFilled }) => !autoFilled);
    },

    /** What a new parcel starts with. */
    async startAnew(): Promise<void> {
      replace({ schemes: [], singles: [] });
      // Read after replace, which raises the generation; read before it, the loop would end at
      // once.
      const own = generation.value;
      for (const goods of isPreselected ? readGoodsSelection(fileId) : []) {
        // Without this, the next add would take the new generation for its own and fill the lines
        // of another parcel.
        if (own !== generation.value) return;
        // A scheme chosen twice counts once, while singles with the same code add up: 2 and 3 give
        // 5.
        if (isScheme(goods) && findScheme(lines, goods.goodsId)) continue;
        // A failure is told for its own goods, and the loop goes on with the rest.
        await add(goods, { quantity: nonNegative(goods.quickQty) || 1 }).catch(tellFailure);
      }
    },
    /** What another page has left for the parcel. */
    async takeHandedOver(): Promise<void> {
      const goods = listFrom<PreselectedGoods>(readStorage(handedOverKey)) ?? [];
      if (goods.length === 0) return;
      // Removed before anything is added, so a later call can't add the same goods again.
      removeStorage(handedOverKey);
      for (const one of goods) await add(one, { quantity: nonNegative(one.quickQty) || 1 }).catch(tellFailure);
    },
    async pick(): Promise<void> {
      const own = generation.value;
      const found = await dialogs.open(() => import('./GoodsDialog.vue'), { type: pickedType });
      if (!found || own !== generation.value) return;
      // No quantity is given: picking goods that stand there already leaves their count as it is.
      await add(preselect({ ...found, id: found.goodsId ?? found.id })).catch(tellFailure);
    },
    async scan(): Promise<void> {
      const own = generation.value;
      try {
        const read = await scanWithSystemDialog();
        if (read.cancelled) return;
        const code = compactCode(read.code);
        // Letters, digits, underscores and hyphens with at least one digit: AB-12 is searched as a
        // barcode, ABC as a name.
        const isBarcode = /^[\w-]*\d[\w-]*$/.test(code);
        const reply = await listGoodsLibrary({ pageNo: 1, pageSize: 20, ...(isBarcode ? { barcode: code } : { goodsName: code }) });
        if (own !== generation.value) return;
        // Even a search by name counts only with the same compacted barcode, and an empty code
        // finds nothing.
        const goods = reply.success ? recordsOf(reply.result).find(({ barcode }) => code && compactCode(barcode) === code) : undefined;
        if (!goods) return toast('未找到对应商品或方案');
        await add(preselect(goods), { autoMatchScheme: true });
      } catch (error) {
        tellFailure(error as Error);
      }
    },
  };
}

export type Goods = ReturnType<typeof useGoods>;
