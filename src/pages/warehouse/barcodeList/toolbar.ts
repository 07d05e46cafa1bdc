/** What stands above the list. */
import type { ListTool } from '@/components/ListPage.vue';
import type { BarcodeList } from './context';
import { importTools } from './import/entries';
import { convertLogTool } from './log/entries';
import { matchTools } from './match/entries';
import { deletedTool, exportTool, statisticsTool } from './record/entries';

/**
 * The two conditions are opposites, so exactly one of them is shown at a time. Both read the
 * page's `selecting` ref when called, which lets the button change as soon as the mode does.
 */
const selectTools: readonly ListTool<BarcodeList>[] = [
  { label: '选择', shown: ({ selecting }) => !selecting.value, run: ({ setSelecting }) => setSelecting(true) },
  { label: '退出批量', shown: ({ selecting }) => selecting.value, run: ({ setSelecting }) => setSelecting(false) },
];

export const toolbar: readonly ListTool<BarcodeList>[] = [
  ...selectTools,
  exportTool,
  ...matchTools,
  deletedTool,
  statisticsTool,
  ...importTools,
  convertLogTool,
];
