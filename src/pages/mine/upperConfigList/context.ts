/** What the parts of the list of upstream channels share. */
import { watch } from 'vue';
import { listProjects } from '@/api/project';
import { listUpperConfigs, type UpperConfig } from '@/api/upper-config';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { useFilter, type FilterField } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { useOptions, type OptionSource } from '@/composables/useOptions';
import { recordsOf } from '@/utils/records';
import { succeeded } from '@/utils/request';

const filterFields: readonly FilterField[] = [
  { key: 'platformName', label: '平台名', chip: '平台', placeholder: '请输入平台名' },
  { key: 'upperName', label: '渠道名', chip: '渠道', placeholder: '请输入渠道名', send: (name) => ({ upperName: `*${name}*` }) },
  { key: 'reportAccount', label: '报单账号', chip: '账号', placeholder: '请输入报单账号' },
];

export const filterLayout: FilterLayout = {
  title: '筛选渠道配置',
  subtitle: '按平台、渠道名和报单账号定位',
  cards: [{ title: '关键词检索', description: '按平台名、渠道名、报单账号模糊匹配', fields: ['platformName', 'upperName', 'reportAccount'] }],
};

/** Where products of a channel are taken over to. */
export interface InheritTarget {
  /** The one chosen last: whoever takes over several products mostly puts them into one project. */
  projectId: string;
  readonly projects: OptionSource;
}

const createInheritTarget = (): InheritTarget => ({
  projectId: '',
  projects: useOptions(async () =>
    recordsOf(succeeded(await listProjects({ pageNo: 1, pageSize: 100 }))).map(({ id, name }) => ({ value: String(id), label: name || '-', sub: `ID ${id}` })),
  ),
});

export function createUpperConfigList() {
  const filter = useFilter(filterFields);
  // The server knows the text or the conditions: what the user has filled in last counts, and the other goes.
  watch(filter.chips, ({ length }) => length > 0 && (page.line.keyword = ''));
  const page = useListPage<UpperConfig>({
    fetch: listUpperConfigs,
    filter,
    check: ({ keyword }) => void (keyword.trim() && filter.reset()),
    query: ({ keyword }, filtered) => ({
      column: 'createTime',
      order: 'desc',
      ...filtered,
      ...(keyword && Object.keys(filtered).length === 0 && { keyword }),
    }),
    refused: '加载失败',
    failed: '加载失败',
  });
  return { ...page, noun: ['个', '渠道'] as const, inheritTarget: createInheritTarget() };
}

export type UpperConfigList = ReturnType<typeof createUpperConfigList>;
