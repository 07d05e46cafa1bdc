/** The state of the catalogue's page: the folder that is shown, its nodes, and which of them are selected. */
import { computed, ref } from 'vue';
import { isFolderNode, listWarehouseGroups, type WarehouseNode } from '@/api/warehouse-nodes';
import type { Id } from '@/api/values';
import { useDialogs } from '@/composables/useDialogs';
import { usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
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
  const keyword = ref('');
  /** "MM-DD HH:mm" of the last good reply. */
  const syncedAt = ref('');
  const sort = ref<{ key: SortKey; descending: boolean }>({ key: 'time', descending: true });

  const list = usePagedList<WarehouseNode, { parentId?: Id; keyword: string }>({
    fetch: ({ parentId, keyword }) => listWarehouseGroups({ parentId, keyword }) as Promise<ListReply<WarehouseNode>>,
    query: () => ({ parentId: folder.value?.id, keyword: keyword.value.trim() }),
    hasMore: () => false,
    refused: '加载失败',
    failed: '加载失败',
    onFirstPage: () => (syncedAt.value = currentDateTimeText().slice(5, 16)),
  });
  const nodes = computed(() => sortedNodes(list.rows.value, sort.value.key, sort.value.descending));

  const selecting = ref(false);
  const selection = useSelection(list.rows, { pageJoins: true });
  /** What is selected and listed: a search may have hidden some. */
  const selected = computed(() => nodes.value.filter(({ id }) => selection.has(id)));

  function show(next: readonly Folder[]): void {
    trail.value = next;
    selection.clear();
    // Under its new title the former folder's nodes would be taken for this one's.
    list.rows.value = [];
    void list.reload();
  }

  return {
    trail,
    folder,
    title: computed(() => folder.value?.name ?? '入库'),
    keyword,
    syncedAt,
    sort,
    list: { ...list, rows: nodes },
    dialogs: useDialogs(),
    selecting,
    selection,
    selected,
    folders: computed(() => nodes.value.filter(isFolderNode).length),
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
