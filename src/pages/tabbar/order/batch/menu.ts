/** What can be done with the selected orders, in the order in which it shows. Each group stands in a file of its own. */
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import { aiAuditEntries } from '../audit/menu-entries';
import type { OrderTab } from '../context';
import { copyGroup } from '../copy/menu-group';
import { fieldGroup } from '../fields/menu-group';
import { pushEntries } from '../upper/menu-group';
import { deleteEntries } from './delete-entries';
import { followEntries } from './follow-entries';
import { imageEntries } from './image-entries';
import { statusEntries } from './status-entries';

export const batchMenu: readonly BatchGroup<OrderTab>[] = [
  copyGroup,
  { title: '推送与跟单', lasting: true, entries: [...pushEntries, ...followEntries] },
  { title: '状态与财务', lasting: true, entries: statusEntries },
  {
    title: ({ aiAuditAvailable }) => (aiAuditAvailable ? '图片与 AI' : '图片审核'),
    lasting: true,
    entries: ({ aiAuditAvailable }) => (aiAuditAvailable ? [...imageEntries, ...aiAuditEntries] : imageEntries),
  },
  fieldGroup,
  { title: '危险操作', danger: true, entries: deleteEntries },
];
