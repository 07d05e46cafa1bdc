/**
 * The option lists of order screens: dictionaries and records, each asked for when it is first
 * needed and shared by the filters, dialogs and rows of a page.
 */
import { goodsLibraryMode } from '@/api/depart-feature';
import { listUpperConfigs, upperConfigLabel } from '@/api/upper-config';
import { useOptions, type OptionSource } from '@/composables/useOptions';
import { employeeDictCode, invoiceTitleDictCode, loadDictOptions, sysUserDictCode, type SelectOption } from '@/utils/dict';
import { firstText, recordsOf } from '@/utils/records';
import { apiGet, apiPost, succeeded, type ListResult } from '@/utils/request';

type Row = Record<string, unknown>;

/**
 * Each call makes its own map and its own sources. They are shared only among those who get the
 * same returned object, so a page should create it once and hand it on.
 */
export function createOrderOptions() {
  const dictionaries = new Map<string, OptionSource>();

  /** One source a dictionary, whoever asks. */
  function dictionary(code: string): OptionSource {
    // The source is stored before anybody can ask again, so two fields that name the same code get
    // the same object and not two lists that load separately.
    const known = dictionaries.get(code);
    if (known) return known;
    const source = useOptions(() => loadDictOptions(code, { cached: true }));
    dictionaries.set(code, source);
    return source;
  }

  // Turns loaded records into options. Values are always strings, also where the server sends
  // numbers, and a record without a usable label shows its id: id 17 without a name becomes label
  // "17" and value "17".
  const records = (load: () => Promise<ListResult<Row>>, label: (row: Row) => string): OptionSource =>
    useOptions(async () =>
      recordsOf(await load()).map((row): SelectOption => ({ label: label(row) || String(row.id), value: String(row.id) })),
    );
  // A reply without a result counts as an empty list.
  const rows = async (path: string, query: object): Promise<ListResult<Row>> => succeeded(await apiGet<ListResult<Row>>(path, query)) ?? [];

  // A plain loader and not a source: `users` and `groupOwners` each call it for their own list.
  // The latter keeps those whose `hasGroupOwner` is 1, as a number or as text.
  const users = () => rows('/quenta/qntUser/list', { pageNo: 1, pageSize: 500 });
  const userLabel = (user: Row): string => firstText(user, ['account', 'wechatNickName', 'wechatName']);

  return {
    dictionary,
    goodsLibraryMode: goodsLibraryMode(),
    /** The tabs above the list: "6" is called by what has to be done with it. */
    orderStatuses: useOptions(async () => {
      // The list may be cached for others too, so the renamed option is a copy; changing it in
      // place would rename it for them as well.
      const options = await loadDictOptions('query_order_status', { cached: true });
      return options.map((option) => (option.value === '6' ? { ...option, label: '结算待审核' } : option));
    }),
    upperOrderStatuses: dictionary('all_order_status'),
    channelStatuses: dictionary('upper_channel_status'),
    updatableOrderStatuses: dictionary('query_can_update_order_status'),
    userTypes: dictionary('all_qnt_user_type'),
    companies: dictionary(invoiceTitleDictCode),
    assistants: dictionary(sysUserDictCode),
    employees: dictionary(employeeDictCode),
    upperConfigs: useOptions(async () =>
      recordsOf(succeeded(await listUpperConfigs())).map((config) => ({
        label: upperConfigLabel(config) || String(config.id),
        value: String(config.id),
      })),
    ),
    users: records(users, userLabel),
    groupOwners: records(async () => recordsOf(await users()).filter(({ hasGroupOwner }) => Number(hasGroupOwner) === 1), userLabel),
    labels: records(
      async () => succeeded(await apiPost<ListResult<Row>>('/quenta/qntOrderLabel/listOrderLabel', {})) ?? [],
      (label) => firstText(label, ['labelName', 'name']),
    ),
    forwardingAddresses: records(
      () => rows('/quenta/qntForwardingAddress/listAll', {}),
      (address) => firstText(address, ['fullAddressText', 'addressText', 'address']),
    ),
    customers: records(
      () => rows('/quenta/qntCustomerInfo/list', { pageNo: 1, pageSize: 500 }),
      ({ customerName, wechatNumber }) => (customerName && wechatNumber ? `${customerName}（${wechatNumber}）` : String(customerName || wechatNumber || '')),
    ),
  };
}

/**
 * Derived from what is returned, so a new list needs no second declaration.
 */
export type OrderOptions = ReturnType<typeof createOrderOptions>;
