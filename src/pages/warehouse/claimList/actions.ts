/*
 * Builds the buttons on the card of a claim: reading it, giving it another owner, and looking
 * again for its parcels. Each gets the list and the claim, and the two that change something pass
 * the claim's id to the list's settle. The id of a running retry is kept in one ref for the whole
 * module, from which the button takes its label.
 */
import { ref } from 'vue';
import { retryClaimBinding, type LogisticsClaim } from '@/api/settlement';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import { toast } from '@/platform/notices';
import { isFlagOn } from '@/utils/format';
import type { ClaimList } from './context';

export const openClaim = ({ dialogs }: ClaimList, { id }: LogisticsClaim) => dialogs.open(() => import('./ClaimDialog.vue'), { id });

const isIgnored = ({ claimStatus }: LogisticsClaim): boolean => Number(claimStatus) === 2;

/** The claim whose parcels are looked for again; one at a time. */
const retried = ref<LogisticsClaim['id']>();
const retry = useAction({
  subject: (_, { trafficNo }) => trafficNo,
  question: (_, { trafficNo = '' }) => ({ title: `补绑入库 ${trafficNo}`, content: '按归一化单号重新查找入库条码，把包裹绑定到该认领人；仅「待入库」可用。' }),
  call: (_: ClaimList, { id }: LogisticsClaim) => {
    retried.value = id;
    // Cleared after a failure as well, or the button would go on saying 补绑中.
    return retryClaimBinding(id).finally(() => (retried.value = undefined));
  },
  refused: '补绑失败',
  failed: '补绑失败',
  after({ result }) {
    // A missing or unreadable result counts as 0 and gives the text for nothing found.
    const bound = Number(result) || 0;
    toast(bound > 0 ? `已补绑入库 ${bound} 条` : '未找到可补绑的入库条码');
  },
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<ClaimList, LogisticsClaim>[] = [
  { label: '详情', run: openClaim },
  {
    label: '改归属',
    permission: 'quenta:trafficClaim:changeOwner',
    shown: (claim) => !isFlagOn(claim.orderLinked) && !isIgnored(claim),
    run: async ({ dialogs, settle }, claim) => {
      if (await dialogs.open(() => import('./OwnerDialog.vue'), { claim })) settle(claim.id);
    },
  },
  {
    label: ({ id }) => (retried.value === id ? '补绑中' : '补绑入库'),
    permission: 'quenta:trafficClaim:retry',
    // Compared as text, because Number(null) is 0 and would offer the button for a claim without a
    // status.
    shown: ({ claimStatus }) => String(claimStatus) === '0',
    run: retry.run,
  },
];
