import { ref, watch } from 'vue';
import { listProducts, nameOf, productApi } from '@/api/product';
import { useAction } from '@/composables/useAction';
import { useBackWhileSaving } from '@/composables/useBackWhileSaving';
import { useLeave } from '@/composables/useLeave';
import { ask, toast } from '@/platform/notices';
import { onShow } from '@/platform/pages';
import { handOver } from '@/utils/handover';
import { storeImages } from '@/utils/image-list';
import { recordsOf } from '@/utils/records';
import { apiPost, apiPut, succeeded } from '@/utils/request';
import type { ProductPage } from '../context';
import { lacksUpperAccount } from '../upper/channel';
import { productBody } from './body';
import { faultBeforeQuestions, faultBeforeSending, type ProductFault } from './checks';
import { offeredOrderSyncs, type OrderSync, type OrderSyncKey } from './order-sync';

/** `askOrderSyncs` gives the chosen ones, or nothing when the user would rather not save. */
export function useProductSave(
  { draft, parts, section }: ProductPage,
  askOrderSyncs: (offered: readonly OrderSync[]) => Promise<readonly OrderSyncKey[] | undefined>,
) {
  const saving = ref(false);
  const leave = useLeave('/pages/tabbar/product');
  let saved = false;
  // The page had been covered when it was to go.
  onShow(() => saved && leave());
  const duringUpload = useBackWhileSaving(() => saving.value && !saved);

  let sentName = '';
  /** A second one of the same name would take orders, too, with a quota of its own. */
  async function findAdded(): Promise<string | undefined> {
    if (draft.form.id) return undefined;
    const reply = await listProducts({ name: sentName, sortWay: 'a.gmt_create desc', pageNo: 1, pageSize: 20 });
    return recordsOf(succeeded(reply)).some((product) => nameOf(product).trim() === sentName) ? `产品「${sentName}」` : undefined;
  }

  const send = useAction({
    added: findAdded,
    call: (syncs: readonly OrderSyncKey[]) => {
      const body = productBody(draft, syncs);
      sentName = draft.form.name.trim();
      return draft.form.id ? apiPut(`${productApi}/edit`, body) : apiPost(`${productApi}/add`, body);
    },
    done: '保存成功',
    refused: '保存失败',
    after() {
      saved = true;
      leave(1000);
    },
    refresh: () => handOver('needRefreshProductList', draft.form.id),
  });

  function show(fault: ProductFault | undefined): boolean {
    if (!fault) return false;
    section.value = fault.section;
    toast(fault.text);
    return true;
  }

  /** What a part brings belongs to the product. A save while specifications load is refused instead. */
  const loaded = (): Promise<void> =>
    new Promise((resolve) => {
      const { skus: _, ...waitedFor } = parts;
      const isLoading = () => Object.values(waitedFor).some(({ state }) => state.value === 'loading');
      if (!isLoading()) return resolve();
      const stop = watch(isLoading, () => {
        stop();
        resolve();
      });
    });

  async function trySave(): Promise<void> {
    await loaded();
    if (show(faultBeforeQuestions(draft))) return;
    const question = { title: '确认保存', content: '检测到上级报单链接是本系统报单链接，但未选择报单上级。确认继续保存吗？' };
    if (lacksUpperAccount(draft.form) && !(await ask(question))) return;
    const offered = offeredOrderSyncs(draft);
    const syncs = offered.length > 0 ? await askOrderSyncs(offered) : [];
    if (!syncs || show(faultBeforeSending(draft, parts.skus.state.value, parts.texts.state.value))) return;
    await duringUpload(storeImages(draft.form.buySampleImg));
    await send.run(syncs);
  }

  async function saveProduct(): Promise<void> {
    if (saving.value) return;
    saving.value = true;
    await trySave().catch((error: Error) => toast(error.message));
    // A saved product stays busy until its page has gone: a second tap would make a second one.
    saving.value = saved;
  }

  return { saving, saveProduct };
}
