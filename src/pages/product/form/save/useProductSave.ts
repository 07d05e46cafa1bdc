/*
 * Turns the draft of the product form into one edit or add request. `checkedBody` waits for
 * loading parts, checks the draft, puts the questions, checks again, uploads images and only then
 * builds the body. A refusal or a "no" leaves it as `NotSent`, so the request is never reached.
 * `usePageSave` runs the whole, and `sentName` links the last request to the search for a product
 * it may already have added.
 */
import { watch } from 'vue';
import { listProducts, nameOf, productApi } from '@/api/product';
import { usePageSave } from '@/composables/usePageSave';
import { ask } from '@/platform/notices';
import { storeImages } from '@/utils/files/image-list';
import { handOver } from '@/utils/handover';
import { recordsOf } from '@/utils/records';
import { apiPost, apiPut, NotSent, succeeded } from '@/utils/request';
import type { ProductPage } from '../context';
import { refundWordOf } from '../refund/cards';
import { missingRoles } from '../refund/ways';
import { upperWordOf } from '../upper/cards';
import { lacksUpperAccount } from '../upper/channel';
import { productBody } from './body';
import { faultBeforeQuestions, faultBeforeSending, type ProductFault } from './checks';
import { currentProduct, laidOver } from './current';
import { offeredOrderSyncs, type OrderSync, type OrderSyncKey } from './order-sync';

/** `askOrderSyncs` gives the chosen ones, or nothing when the user would rather not save. */
export function useProductSave(
  { id, draft, parts, section, wayNumbers }: ProductPage,
  askOrderSyncs: (offered: readonly OrderSync[]) => Promise<readonly OrderSyncKey[] | undefined>,
) {
  let sentName = '';
  /** A second one of the same name would take orders, too, with a quota of its own. */
  async function findAdded(): Promise<string | undefined> {
    if (draft.form.id) return undefined;
    const reply = await listProducts({ name: sentName, sortWay: 'a.gmt_create desc', pageNo: 1, pageSize: 20 });
    // Only the 20 newest hits are looked at, and the whole trimmed name must match: 龙井 does not
    // count as 龙井茶.
    return recordsOf(succeeded(reply)).some((product) => nameOf(product).trim() === sentName) ? `产品「${sentName}」` : undefined;
  }

  // Opens the section of the fault before throwing, so the user sees the message beside the field.
  // Without a fault it does nothing.
  function refuse(fault: ProductFault | undefined): void {
    if (!fault) return;
    section.value = fault.section;
    throw new NotSent(fault.text);
  }

  /** What a part brings belongs to the product. A save while specifications load is refused instead. */
  const loaded = (): Promise<void> =>
    new Promise((resolve) => {
      const { skus: _, ...waitedFor } = parts;
      const isLoading = () => Object.values(waitedFor).some(({ state }) => state.value === 'loading');
      // `watch` reports changes only. Without this return, a save with nothing left to load would
      // wait forever.
      if (!isLoading()) return resolve();
      const stop = watch(isLoading, () => {
        stop();
        resolve();
      });
    });

  async function checkedBody(): Promise<Record<string, unknown>> {
    await loaded();
    await Promise.all(missingRoles(draft).map((key) => parts[key].load()));
    // Comes before the questions, so nobody has to answer them for a form that is refused anyway.
    refuse(faultBeforeQuestions(draft));
    const questions = [
      lacksUpperAccount(draft.form) && { title: '确认保存', content: '检测到上级报单链接是本系统报单链接，但未选择报单上级。确认继续保存吗？' },
      wayNumbers.refundCalWay.question(`默认${refundWordOf(draft.form)}`, draft.form.discount),
      wayNumbers.inRefundCalWay.question(`上级给我${upperWordOf(draft.form)}`, draft.form.inDiscount),
    ];
    for (const question of questions) if (question && !(await ask(question))) throw new NotSent();
    const offered = offeredOrderSyncs(draft);
    // An empty list means that no sync was offered or chosen, and the save goes on; only undefined
    // stops it.
    const syncs = offered.length > 0 ? await askOrderSyncs(offered) : [];
    if (!syncs) throw new NotSent();
    // Reads the load states only now, since they may have changed while the user was answering.
    refuse(faultBeforeSending(draft, parts.skus.state.value, parts.texts.state.value));
    // Comes after the last check, so a refused save uploads nothing.
    await duringUpload(storeImages(draft.form.buySampleImg));
    return productBody(draft.before ? laidOver(draft, draft.before, await currentProduct({ id, parts })) : draft, syncs);
  }

  const { saving, save, duringUpload } = usePageSave({
    otherwise: '/pages/tabbar/product',
    added: findAdded,
    async call() {
      const body = await checkedBody();
      // Set once the body is ready, so a refused save keeps the name that really went out.
      sentName = draft.form.name.trim();
      return draft.form.id ? apiPut(`${productApi}/edit`, body) : apiPost(`${productApi}/add`, body);
    },
    done: '保存成功',
    refused: '保存失败',
    refresh: () => handOver('needRefreshProductList', draft.form.id),
  });

  return { saving, saveProduct: save };
}
