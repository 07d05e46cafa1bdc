/** What the parts of the product form share: the product that is edited, and how the loading of its parts stands. */
import { computed, inject, reactive, ref, shallowRef, type InjectionKey } from 'vue';
import { listRoles, type CustomerRole } from '@/api/customer-role';
import { loadDepartFeature } from '@/api/depart-feature';
import { findProductById, listProductBuyLinks, productApi } from '@/api/product';
import { indexRoleDiscountColumns } from '@/api/product-rules';
import { listProjects } from '@/api/project';
import { listUpperConfigs, type UpperConfig } from '@/api/upper-config';
import { useDialogs } from '@/composables/useDialogs';
import { useLoad } from '@/composables/useLoad';
import { useOptions } from '@/composables/useOptions';
import { toast } from '@/platform/notices';
import { invoiceTitleDictCode, loadDictOptions } from '@/utils/dict';
import { loadMissingPermissions } from '@/utils/permission-refresh';
import { isRecord, recordsOf } from '@/utils/records';
import { apiPost, inBackground, type ResponseEnvelope } from '@/utils/request';
import { parseBuyLinks, toBuyLinkRow, toBuyUrl, type BuyLinkRow } from './basic/buy-links';
import { useTemplates } from './basic/templates';
import { recalcLeftQuota } from './quota/quotas';
import { upperSkusIn, type UpperSkus } from './quota/skus';
import { useRefundWays } from './refund/ways';
import { applyProductDefaultsJson, createProductFormDefaults, toProductForm, type ProductForm } from './record';
import type { ProductDraft } from './save/draft';
import type { SectionKey } from './sections';
import { storedParts, type StoredPart } from './stored';

/** A new product starts with its department's settings, and with the project if there is but one. */
async function startProduct(): Promise<ProductForm> {
  // Both are extras: each failure is caught on its own, so a new product can still be started from
  // the built-in defaults.
  const [feature, projects] = await Promise.all([
    loadDepartFeature().catch(() => undefined),
    listProjects({ pageNo: 1, pageSize: 100 }).catch(() => undefined),
  ]);
  // Emptied first, so that after the department's JSON is applied one can tell whether it set this
  // way.
  const form = { ...createProductFormDefaults(), inRefundCalWay: '' };
  const json = feature?.success && feature.result?.productSettingDefaultValue;
  if (json && !applyProductDefaultsJson(form, json)) toast('产品默认值配置解析失败');
  // Where the JSON gave none, it follows the other way: with `refundCalWay` '6' from the JSON,
  // both become '6'.
  form.inRefundCalWay ||= form.refundCalWay;
  recalcLeftQuota(form);
  const [project, ...others] = recordsOf(projects?.success ? projects.result : undefined);
  // Exactly one record is needed; with two, `others` holds one and the choice is left to the user.
  if (project && others.length === 0) Object.assign(form, { projectId: String(project.id), projectName: project.name ?? '' });
  return form;
}

/** `id` is empty for a new product. */
export function createProductPage(id: string) {
  // A new product has no stored companies to wait for; for a stored one the flag turns true when
  // that part has arrived.
  const draft: ProductDraft = reactive({ form: createProductFormDefaults(), companiesLoaded: id === '' });
  const ways = useRefundWays(draft);
  const templates = useTemplates();
  const upperSkus = shallowRef<UpperSkus>({ exist: false, rows: [] });
  const storedLinks = shallowRef<BuyLinkRow[]>();
  const buyCheckReason = ref('');

  let begin: () => void;
  // A gate that the parts wait behind. A promise settles once, so when the product is loaded
  // again, `begin` changes nothing and later part requests go straight through.
  const begun = new Promise<void>((resolve) => (begin = resolve));

  async function fetchForm(): Promise<ResponseEnvelope<ProductForm>> {
    // Must come first: `templates.load` asks for its permission as soon as it is called.
    await loadMissingPermissions();
    // They stand above the first fields, which must not move once they show.
    const templatesLoad = templates.load();
    if (id === '') {
      const [form] = await Promise.all([startProduct(), templatesLoad]);
      return { success: true, result: form };
    }
    const [reply] = await Promise.all([findProductById(id), templatesLoad]);
    // A successful reply isn't enough: the result must pass `isRecord` for this `id`, or the load
    // counts as failed and a notice shows.
    if (reply.success && isRecord(reply.result, id)) return { success: true, result: toProductForm(reply.result) };
    toast(reply.message || '加载失败');
    return { success: false };
  }
  const product = useLoad(fetchForm, (form) => {
    draft.form = form!;
    // A deep copy, so edits in `draft.form` don't reach it. `companiesToSend`, for one, compares
    // the form with the state as loaded to see whether the company was changed.
    const opened = JSON.parse(JSON.stringify(form)) as ProductForm;
    if (id === '') draft.start = opened;
    else draft.before = { form: opened };
    // Last, since the parts write into `draft.form` and `draft.before`, which must be in place by
    // then.
    begin();
  });

  /** Follows the product itself, as some parts are written into its fields. Covers nothing. */
  const usePart = <Result>(
    fetch: () => Promise<ResponseEnvelope<Result>>,
    take: (result: Result | undefined) => void,
  ) => useLoad(() => begun.then(() => inBackground(fetch)), take);
  // For a new product nothing is requested: the answer is a success without a result, so what
  // takes it must cope with `undefined`.
  const ofStored = <Result>(fetch: () => Promise<ResponseEnvelope<Result>>) => (): Promise<ResponseEnvelope<Result>> =>
    id === '' ? Promise.resolve({ success: true }) : fetch();

  const useStored = <Result>({ fetch, take }: StoredPart<Result>, taken?: (result: Result | undefined) => void) =>
    usePart(
      () => fetch(id),
      (result) => {
        // Written into the form and the loaded copy alike; otherwise a part that arrives later
        // would look like an edit by the user. A new product has no `before`, which is skipped.
        for (const values of [draft, draft.before]) if (values) take(values, result);
        taken?.(result);
      },
    );
  // The callbacks run after the values are in the draft, so `ways.takeRoles` can already find the
  // discounts or profits there.
  const parts = {
    roleDiscounts: useStored(storedParts.roleDiscounts, () => ways.takeRoles('refundCalWay')),
    roleProfits: useStored(storedParts.roleProfits, () => ways.takeRoles('inRefundCalWay')),
    companies: useStored(storedParts.companies, () => (draft.companiesLoaded = true)),
    skus: useStored(storedParts.skus, (info) => info && (upperSkus.value = upperSkusIn(info))),
    texts: useStored(storedParts.texts),
  };

  const buyLinksLoad = usePart(
    ofStored(() => listProductBuyLinks(id)),
    (result) => {
      // Without a result `storedLinks` stays undefined, and `buyLinks` goes on reading the form's
      // `buyUrl`. An empty list does count: it means that there are no links.
      if (result) storedLinks.value = recordsOf(result).map(toBuyLinkRow);
    },
  );
  usePart(
    ofStored(() => apiPost<{ reason?: string }>(`${productApi}/getBuyCheckView?id=${encodeURIComponent(id)}`)),
    (result) => (buyCheckReason.value = result?.reason ?? ''),
  );
  const customerRoles = shallowRef<CustomerRole[]>([]);
  usePart(
    () => listRoles({ pageSize: 200 }),
    (result) => (customerRoles.value = recordsOf(result)),
  );
  const upperConfigs = shallowRef<UpperConfig[]>([]);
  usePart(
    () => listUpperConfigs(),
    (result) => (upperConfigs.value = recordsOf(result)),
  );

  return {
    id,
    draft,
    product,
    parts,
    wayNumbers: ways.numbers,
    templates,
    upperSkus,
    /** Those of a stored product are records of their own; a new one takes them along in its `buyUrl`. */
    buyLinks: computed({
      get: () => storedLinks.value ?? parseBuyLinks(draft.form.buyUrl),
      set(rows) {
        // Goes through the text, so reading gives fresh rows with only `name` and `url`; a row
        // kept from before is no longer part of the list.
        if (id === '') draft.form.buyUrl = toBuyUrl(rows);
        else storedLinks.value = rows;
      },
    }),
    buyLinksLoad,
    /** Why customers can't report the product now. */
    buyCheckReason,
    roleColumnsByRoleId: computed(() => indexRoleDiscountColumns(customerRoles.value)),
    upperConfigs,
    companies: useOptions(async () => (await loadDictOptions(invoiceTitleDictCode)).filter(({ value }) => value !== '')),
    section: ref<SectionKey>('basic'),
    dialogs: useDialogs(),
  };
}

export type ProductPage = ReturnType<typeof createProductPage>;
export const productPageKey: InjectionKey<ProductPage> = Symbol('product form');
/**
 * Needs a component above that provides the page. The `!` only quiets the compiler: without a
 * provider the result is undefined.
 */
export const useProductPage = (): ProductPage => inject(productPageKey)!;
