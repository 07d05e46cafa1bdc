/**
 * The settings of a department. Screens read single fields of the record as it comes; the settings page edits a typed
 * copy of the fields below and sends them back in the server's own mixture of numbers and booleans.
 */
import { once } from '@/utils/once';
import { dayStart, today } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import { isObject } from '@/utils/records';
import { apiGet, apiPut, succeeded, type ResponseEnvelope } from '@/utils/request';

/** An order above `limitPrice` has its cashback paid so many days later. Further fields of the server's stay with it. */
export interface RefundRule {
  limitPrice: string;
  dayNumber: string;
  [field: string]: unknown;
}

/** How each field starts; its type is also what a loaded value becomes. */
const featureDefaults = {
  quentaDesc: '',
  quentaBackgroundColor: '',
  payExcelNotePrefix: '',
  refundRules: [] as RefundRule[],
  /** WeChat names, joined by commas. */
  refundRuleWhite: '',
  maxReportInterval: '',
  hasMultipleImg: 0,
  hasShowDiscount: 0,
  hasStopJuniorPush: 0,
  hasAllowSupportCopyPlan: 0,
  hasInheritUpdateInDiscount: 0,
  /** 0: all days. A text once the user has edited it. */
  miniOrderTaskQueryDays: 90 as number | string,
  hasSupportDeleteOrder: 0,
  hasRouteKeepAlive: 0,
  /** 1: report links on the department's domain; 2: mini-program links from the server. */
  reportLinkType: 1,
  userInitState: 0,
  /** A `CustomerRole`, or empty. */
  userInitRoleId: '',
  hasRegisterAlipayInfo: 1,
  hasUpdateAlipayInfo: 0,
  hasRegisterTalent: 0,
  hasAllowUpdateTrafficNo: 1,
  hasFaxCalProfit: 0,
  hasExtendUpperBuyLink: 0,
  hasAutoRecordOrder: 0,
  autoRecordOrderDay: '',
  hasExtendUpperRecordLost: 0,
  autoPushOrder: 0,
  pushOrderMinTime: '',
  autoRefundOrder: 0,
  refundOrderMinTime: '',
  autoUpdateProductInfoFollowUpper: 0,
  orderImgSample: '',
  overImgSample: '',
  /** HTML, as customers get to see it. */
  refundDesc: '',
  /** The department hears of reports through the official account. */
  wechatBindModule: false,
  hasReceiveOrderNotify: 0,
  hasReceiveFailTip: 0,
};

export type FeatureForm = typeof featureDefaults & {
  /** Names the department; the record has no other id. */
  sysOrgCode: string;
};

/** The record as the server sends it, with what no settings page edits. */
export type DepartFeature = { [Field in keyof FeatureForm]?: unknown } & {
  sysOrgCode?: string;
  /** How new products start: a JSON text of the product form's fields. */
  productSettingDefaultValue?: string;
  /** 2: parcels bring goods of the library, which make up sets; else products. */
  warehouseMatchRule?: number | string;
  /** 1: a waybill may be taken in once for each file, else once for the department. */
  warehouseFileUniqueMode?: number | string;
  /** Pictures that the AI may read for the department, and those that it has read. */
  aiAuditTotalQuota?: number | string;
  aiAuditUsedCount?: number | string;
};

const root = '/quenta/qntDepartFeature';

let saves = 0;
/** Changes when the settings are saved on this phone: pages that stay alive ask for them again. */
export const featureVersion = (): number => saves;

export const loadDepartFeature = (): Promise<ResponseEnvelope<DepartFeature>> =>
  apiGet(`${root}/getDepartFeatureData`, { hasWxQrCode: 0 });

/** Whether parcels bring goods of the library, or products. A page asks once; it rejects without an answer, and the next call asks again. */
export const askGoodsLibraryMode = (): (() => Promise<boolean>) =>
  once(async () => Number(succeeded(await loadDepartFeature())?.warehouseMatchRule) === 2, featureVersion);

/** The same where a missing answer counts as no. */
export function goodsLibraryMode(): () => Promise<boolean> {
  const ask = askGoodsLibraryMode();
  return () => ask().catch(() => false);
}

function typed(value: unknown, start: unknown): unknown {
  if (Array.isArray(start)) return Array.isArray(value) ? value.map((rule: RefundRule) => ({ ...rule })) : [];
  if (value === undefined || value === null) return start;
  if (typeof start === 'number') return Number(value) || 0;
  if (typeof start === 'boolean') return [true, 1, '1', 'true'].includes(value as never);
  return String(value);
}

/** Whether a reply holds settings: what came in their place would be edited as their defaults, and saved over them. */
export const isDepartFeature = (record: DepartFeature | undefined): boolean =>
  isObject(record) && Object.keys(record).some((field) => field in featureDefaults);

/** When that begins which is turned on now. */
export const startOfToday = (): string => dayStart(today());

/** What the settings page edits. */
export function toFeatureForm(record: DepartFeature): FeatureForm {
  const fields = Object.entries(featureDefaults).map(([key, start]) => [key, typed(record[key as keyof DepartFeature], start)]);
  const form = { ...Object.fromEntries(fields), sysOrgCode: record.sysOrgCode ?? '' } as FeatureForm;
  form.reportLinkType ||= 1;
  // What is off has no start: with a former one it would send the orders of months once it is turned on.
  form.pushOrderMinTime = form.autoPushOrder ? form.pushOrderMinTime || startOfToday() : '';
  form.refundOrderMinTime = form.autoRefundOrder ? form.refundOrderMinTime || startOfToday() : '';
  return form;
}

const sentAsBooleans = [
  'hasAutoRecordOrder',
  'autoPushOrder',
  'autoRefundOrder',
  'hasStopJuniorPush',
  'hasAllowSupportCopyPlan',
  'hasInheritUpdateInDiscount',
  'hasSupportDeleteOrder',
  'hasReceiveFailTip',
  'hasExtendUpperRecordLost',
  'autoUpdateProductInfoFollowUpper',
] as const;

function toFeatureBody(form: FeatureForm): Record<string, unknown> {
  const flag = (value: number) => (value ? 1 : 0);
  return {
    ...form,
    // Decided by the server alone; what is undefined doesn't travel.
    wechatBindModule: undefined,
    ...Object.fromEntries(sentAsBooleans.map((key) => [key, Boolean(form[key])])),
    hasUpdateAlipayInfo: flag(form.hasUpdateAlipayInfo),
    hasAllowUpdateTrafficNo: flag(form.hasAllowUpdateTrafficNo),
    // Whoever can't change it sends it as it came.
    ...(hasPermission('feature:hasRegisterTalent') && { hasRegisterTalent: flag(form.hasRegisterTalent) }),
  };
}

export async function saveDepartFeature(form: FeatureForm): Promise<ResponseEnvelope> {
  try {
    return await apiPut(`${root}/edit`, toFeatureBody(form));
  } finally {
    // Also after a lost reply, which may have been a success.
    saves++;
  }
}
