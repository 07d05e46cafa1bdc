/** What the parts of the list of back-office users share. */
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { useFilter, type FilterField } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { sourcesIn } from '@/composables/useOptions';
import { listSysUsers, type SysUser } from './calls';
import { createSysUserOptions, sysUserStatusOptions, type SysUserOptions } from './options';

/**
 * Values are held as text, those of the choices too, so that they match the option values: status
 * is '1' or '2', not a number.
 */
interface SysUserFilter {
  username: string;
  realname: string;
  phone: string;
  status: string;
  sex: string;
  accountType: string;
  orgCode: string;
  domain: string;
  cosCdnBaseUrl: string;
}

/**
 * The account's name is sent between asterisks, so ' lin ' goes out as *lin*, the pattern that
 * getSysUser also uses to look somebody up.
 */
const filterFields = ({ sexes, accountTypes }: SysUserOptions): readonly FilterField<SysUserFilter>[] => [
  { key: 'username', label: '用户账号', chip: '账号', placeholder: '账号关键词', send: (name) => ({ username: `*${name.trim()}*` }) },
  { key: 'realname', label: '用户姓名', chip: '姓名', placeholder: '姓名关键词', trimmed: true },
  { key: 'phone', label: '手机号码', chip: '手机号', placeholder: '手机号', trimmed: true },
  { key: 'status', label: '状态', kind: 'choice', options: sysUserStatusOptions },
  { key: 'sex', label: '性别', kind: 'choice', options: sexes },
  { key: 'accountType', label: '账号类型', kind: 'choice', options: accountTypes },
  // It has a place of its own above the list.
  { key: 'orgCode', label: '部门', chipText: () => undefined },
  { key: 'domain', label: '域名', placeholder: '域名关键词', trimmed: true },
  { key: 'cosCdnBaseUrl', label: 'CDN', placeholder: 'CDN关键词', trimmed: true },
];

/**
 * The names in `fields` are keys of filterFields. A new filter needs an entry there and one in a
 * card here, or the drawer won't offer it.
 */
export const filterLayout: FilterLayout = {
  title: '筛选用户',
  subtitle: '按账号、属性与域名分区域设置',
  tabs: [
    {
      key: 'keyword',
      label: '关键词',
      cards: [{ title: '关键词检索', description: '按账号、姓名、手机号模糊匹配', fields: ['username', 'realname', 'phone'] }],
    },
    {
      key: 'attr',
      label: '属性',
      cards: [{ title: '账号属性', description: '按状态、性别、账号类型与所属部门过滤', fields: ['status', 'sex', 'accountType'] }],
    },
    {
      key: 'domain',
      label: '域名',
      cards: [{ title: '域名配置', description: '按域名与 CDN 地址过滤', fields: ['domain', 'cosCdnBaseUrl'] }],
    },
  ],
};

/**
 * Builds the state that the actions work on. One set of options serves both the filter's choices
 * and the sources of the page; a second call would make a set of its own.
 */
export function createSysUserList() {
  const options = createSysUserOptions();
  const filter = useFilter<SysUserFilter>(filterFields(options), { keep: ['orgCode'] });
  const page = useListPage<SysUser>({
    fetch: listSysUsers,
    filter: {
      ...filter,
      /** From the page. The drawer doesn't show the department, and leaves it alone. */
      reset(): void {
        // Because of `keep` this call spares orgCode. Without the line after it, a reset from the
        // page would go on filtering by department.
        filter.reset();
        filter.values.orgCode = '';
      },
    },
    searchField: 'username',
    // Newest accounts come first. The filter is spread last, so a column or an order within it
    // would win over these two.
    query: (_, filtered) => ({ column: 'createTime', order: 'desc', ...filtered }),
    emptyOn: 'refusal',
    refused: '加载失败',
    failed: '请求失败',
    sources: sourcesIn(options),
    selection: { onDemand: true },
  });
  return { ...page, options, noun: ['个', '账号'] as const, noneSelected: '请先选择用户' };
}

/**
 * Derived from the function, so whatever is added to its result is known to the actions at once.
 */
export type SysUserList = ReturnType<typeof createSysUserList>;
