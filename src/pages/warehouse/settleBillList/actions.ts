/** How a bill goes on: audited, paid, or given up. */
import { isBillIn, moveBill, payChannels, type SettleBill } from '@/api/settlement';
import { forRow, showOutcome } from '@/components/batch/actions';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import { toast } from '@/platform/notices';
import { requirePermission, type NamedPermission } from '@/utils/permissions';
import type { BillList } from './context';

/**
 * A pair of permission and the word for it: requirePermission takes the whole pair, the cards'
 * permission takes its first part.
 */
const right = (name: string, text: string) => [`quenta:claimSettle:bill:${name}`, text] as const;
const mayAudit = right('audit', '审核');
const mayPay = right('pay', '打款');
const mayCancel = right('cancel', '作废');
const mayList = right('list', '导出');
export const auditRight = mayAudit[0];

/**
 * Gives a test for one bill, which serves filter and some as well as the shown of a card's action.
 */
const inState =
  (...states: readonly number[]) =>
  (bill: SettleBill): boolean =>
    isBillIn(bill, ...states);

/**
 * The number of ticked bills left out is given as others; from a single card there is none.
 */
async function openAudit(page: BillList, bills: readonly SettleBill[], others?: number): Promise<void> {
  // What a batch did shows in the list, also while its dialog tells of failures.
  const props = { bills, others, permission: mayAudit as NamedPermission, changed: () => void page.reload() };
  showOutcome(page, await page.dialogs.open(() => import('./AuditDialog.vue'), props));
}

export function auditTicked(page: BillList): void {
  if (!requirePermission(mayAudit)) return;
  const ticked = page.selection.loaded.value;
  // Paid-out candidates can be ticked, too, so the tick alone doesn't make a bill ready for audit.
  // Of five ticked with three in state 0, the dialog gets three and is told of two others.
  const pending = ticked.filter(inState(0));
  if (pending.length === 0) return toast('请先勾选「待审核」的结算单');
  void openAudit(page, pending, ticked.length - pending.length);
}

const cancel = useAction({
  permission: mayCancel,
  subject: (_, { billNo }) => billNo,
  question: (_, { billNo = '' }) => ({ title: `确认作废 ${billNo}`, content: '作废后确认记录会释放回「未生成」，已打款的不能作废，确定作废？', danger: true }),
  call: (_: BillList, { id }: SettleBill) => moveBill('cancel', { id }),
  done: '已作废',
  doneByServer: true,
  doneIcon: 'none',
  refused: '作废失败',
  failed: '作废失败',
  failedByServer: true,
  // Only the bill concerned is settled in the list, by its id.
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<BillList, SettleBill>[] = [
  { label: '详情', permission: mayList[0], run: ({ dialogs }, { id }) => dialogs.open(() => import('./BillDialog.vue'), { id }) },
  {
    label: '审核',
    permission: mayAudit[0],
    shown: inState(0),
    // The right is checked again on the tap, and forRow ties the outcome to this one card.
    run: (page, bill) => requirePermission(mayAudit) && openAudit(forRow(page, bill.id), [bill]),
  },
  {
    label: '打款',
    permission: mayPay[0],
    shown: inState(1),
    // The card is settled only if the dialog ends with a result; one that was merely closed leaves
    // it alone.
    run: async ({ dialogs, settle }, bill) => {
      if (requirePermission(mayPay) && (await dialogs.open(() => import('./PayDialog.vue'), { card: bill }))) settle(bill.id);
    },
  },
  { label: '作废', permission: mayCancel[0], danger: true, shown: inState(0, 1), run: cancel.run },
];

/** What keeps the ticked bills of a channel from its payout sheet. */
function payoutFault(own: readonly SettleBill[], channel: number): string | undefined {
  const name = payChannels[channel];
  // The checks narrow step by step, and the first that fails names the reason: no bill of the
  // channel, none with an account, none in state 1.
  if (own.length === 0) return `勾选的结算单里没有${name}收款的待打款单`;
  // For Alipay, too, the account is in payeeBankCard.
  if (!own.some(({ payeeBankCard }) => payeeBankCard)) return `勾选的结算单里没有可导出${name}收款账号的待打款单`;
  return own.some(inState(1)) ? undefined : '只有「待打款」的结算单可以导出';
}

export function openPayout(page: BillList, channel: 1 | 2): void {
  if (!requirePermission(mayList)) return;
  // The flag belongs to the page, so a running export also bars a payout sheet of the other
  // channel.
  if (page.exporting.value) return toast('导出进行中，请稍候');
  const target = page.requireTarget();
  if (!target) return;
  const { loaded, query = {} } = target;
  const own = loaded.filter(({ payChannel }) => Number(payChannel) === channel);
  // Without ticks there is nothing to find fault with: the sheet then goes by the filter.
  const fault = loaded.length > 0 && payoutFault(own, channel);
  if (fault) return toast(fault);
  const ids = own.filter(inState(1)).map(({ id }) => id);
  // Three ticked bills with one payable by this channel give one id and two ignored. Undefined
  // tells the dialog that nothing was ticked.
  const ticked = loaded.length > 0 ? { ids, ignored: loaded.length - ids.length } : undefined;
  // The ref itself is handed over, not its value, so that the dialog and the check above share one
  // flag.
  void page.dialogs.open(() => import('./PayoutDialog.vue'), { channel, query, ticked, exporting: page.exporting });
}
