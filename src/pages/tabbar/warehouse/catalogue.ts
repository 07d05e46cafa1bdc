/** The state of the catalogue's page: the folder that is shown, its nodes, and which of them are selected. */
import { computed, ref } from 'vue';
import { isFolderNode, listWarehouseGroups, type WarehouseNode } from '@/api/warehouse-nodes';
import type { Id } from '@/api/values';
import { useListPage } from '@/components/useListPage';
import { currentDateTimeText } from '@/utils/format';
import type { ListReply } from '@/utils/request';
import { sortedNodes, type SortKey } from './nodes';

interface Folder {
  readonly id: Id;
  readonly name: string;
}

export function createCatalogue() {
  /** From the top to the folder that is shown. */
  const trail = ref<readonly Folder[]>([]);
  const folder = computed(() => trail.value.at(-1));
  /** The shown nodes were searched for. */
  const found = ref(false);
  /** "MM-DD HH:mm" of the last good reply. */
  const syncedAt = ref('');
  const sort = ref<{ key: SortKey; descending: boolean }>({ key: 'time', descending: true });

  const page = useListPage<WarehouseNode, { parentId?: Id; keyword: string }>({
    fetch: ({ parentId, keyword }) => listWarehouseGroups({ parentId, keyword }) as Promise<ListReply<WarehouseNode>>,
    query: ({ keyword }) => ({ parentId: folder.value?.id, keyword }),
    hasMore: () => false,
    refused: '加载失败',
    failed: '加载失败',
    onFirstPage(_, { keyword }) {
      found.value = Boolean(keyword);
      syncedAt.value = currentDateTimeText().slice(5, 16);
    },
    shown: (nodes) => computed(() => sortedNodes(nodes.value, sort.value.key, sort.value.descending)),
    selection: { pageJoins: true },
  });
  const { list, selection } = page;
  const selecting = ref(false);

  function show(next: readonly Folder[]): void {
    trail.value = next;
    // Under its new title the former folder's nodes would be taken for this one's.
    list.clear();
    void page.reload();
    page.toTop();
  }

  return {
    ...page,
    trail,
    folder,
    title: computed(() => folder.value?.name ?? '入库'),
    found,
    syncedAt,
    sort,
    selecting,
    /** How many are folders and how many files; none while nobody knows. */
    counts: computed(() => {
      const folders = list.rows.value.filter(isFolderNode).length;
      return list.total.value === undefined ? undefined : { folders, files: list.rows.value.length - folders };
    }),
    enter: ({ id, name }: WarehouseNode) => show([...trail.value, { id, name: name || '-' }]),
    /** Up to so many folders below the top. */
    leaveTo: (depth: number) => show(trail.value.slice(0, depth)),
    sortBy(key: SortKey): void {
      const { key: former, descending } = sort.value;
      sort.value = { key, descending: key === former ? !descending : key !== 'name' };
    },
    toggleAll: () => (selection.pageTicked.value ? selection.clear() : selection.togglePage()),
    setSelecting(on: boolean): void {
      selecting.value = on;
      if (!on) selection.clear();
    },
  };
}

export type Catalogue = ReturnType<typeof createCatalogue>;
