/** How the states of a record read on its card. */
import { isMatched } from '@/api/record-relations';
import type { WarehouseRecord } from '@/api/warehouse';
import { toImageList } from '@/utils/files/image-list';
import { isFlagOn, isMissing } from '@/utils/format';
import type { Tone } from '@/utils/tone';
import type { CardRights } from './rights';

/**
 * Value is the code the server sends in aiCheckStatus; label and tone are what the card makes of
 * it.
 */
interface Verdict {
  readonly value: number;
  readonly label: string;
  readonly tone: Tone;
}

/** What the check of the inbound snapshots came to. */
export const aiVerdicts: readonly Verdict[] = [
  { value: 0, label: '未核对', tone: 'plain' },
  { value: 1, label: '一致', tone: 'green' },
  { value: 2, label: '不一致', tone: 'red' },
  { value: 3, label: '识别失败', tone: 'red' },
  { value: 4, label: '人工一致', tone: 'green' },
  { value: 5, label: '人工不一致', tone: 'red' },
  { value: 9, label: '核对中', tone: 'plain' },
];

interface CardTag {
  readonly text: string;
  readonly tone: Tone;
}

/**
 * Keyed by the server's schemeStatusTag. A tag that is not listed here gets the plain tone in
 * tagsOf.
 */
const schemeTones: Readonly<Record<string, Tone>> = { DONE: 'green', PENDING: 'amber', PROBLEM: 'red', PROBLEM_MANUAL: 'red' };

/**
 * Goes through Number, so "2" and 2 read alike. Anything but 1 and 2, also a missing status,
 * counts as not allocated.
 */
function allocationTag(status: unknown): CardTag {
  if (Number(status) === 2) return { text: '分配异常', tone: 'red' };
  return { text: Number(status) === 1 ? '已分配' : '未分配', tone: 'plain' };
}

/** Servers that check nothing leave the field out. */
function aiTag({ aiCheckStatus, scanPhoto }: WarehouseRecord): CardTag | undefined {
  if (aiCheckStatus === undefined) return undefined;
  // Null becomes 0 and unreadable text becomes NaN, so the next test asks for "not above 0" to
  // catch both.
  const status = Number(aiCheckStatus);
  // Having no pictures explains a missing check better than "not checked" would. A status above 0
  // wins even when the pictures are gone.
  if (!(status > 0) && toImageList(scanPhoto).length === 0) return { text: '无快照', tone: 'plain' };
  // An unknown status such as 7 falls back to the first entry, so that entry has to stay the
  // unchecked one.
  const verdict = aiVerdicts.find(({ value }) => value === status) ?? aiVerdicts[0]!;
  return { text: `AI ${verdict.label}`, tone: verdict.tone };
}

/**
 * Each column's tag needs its right; the problem tag alone is shown without one. Entries that do
 * not apply are false or undefined and drop out at the end, which keeps the order of the rest.
 */
export function tagsOf(record: WarehouseRecord, can: CardRights): CardTag[] {
  const { schemeStatusText, schemeStatusTag } = record;
  const tags: (CardTag | false | undefined)[] = [
    can.matchStatus && (isMatched(record) ? { text: '已匹配', tone: 'green' } : { text: '未匹配', tone: 'amber' }),
    isFlagOn(record.isProblem) && { text: '问题单', tone: 'red' },
    can.allocationStatus && allocationTag(record.allocationStatus),
    can.schemeStatusText && !isMissing(schemeStatusText) && { text: schemeStatusText!, tone: schemeTones[schemeStatusTag ?? ''] ?? 'plain' },
    can.aiCheckStatus && aiTag(record),
  ];
  return tags.filter((tag) => Boolean(tag)) as CardTag[];
}

/** Why something is as its tag says. */
export function reasonsOf(record: WarehouseRecord, can: CardRights): string[] {
  // Follows the same rights as tagsOf, so no reason appears for a tag the user may not see. The
  // allocation remark counts at status 2 alone.
  const { aiCheckFailReason, allocationStatus, allocationRemark, schemeRelatedSummary } = record;
  return [
    can.aiCheckStatus && aiCheckFailReason && `AI原因：${aiCheckFailReason}`,
    can.allocationStatus && Number(allocationStatus) === 2 && allocationRemark && `分配异常：${allocationRemark}`,
    can.schemeStatusText && schemeRelatedSummary,
  ].filter((text): text is string => Boolean(text));
}
