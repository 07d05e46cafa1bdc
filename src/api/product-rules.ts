/** What all product screens share: the nine refund ways and other choices, and which discount column belongs to which customer role. */
import type { CustomerRole } from './customer-role';
import { ofWay, type RefundWay, type WayCode } from './order-refund.ts';
import type { RoleDiscountEntry } from './product';

interface WayTexts {
  /** The formula, as the option reads. */
  readonly label: string;
  /** What the discount fields hold under this way; built into their labels. */
  readonly word: string;
  readonly hintInForm: string;
  readonly hintInDialog: string;
}

const texts = (label: string, word: string, hintInForm: string, hintInDialog: string): WayTexts => ({ label, word, hintInForm, hintInDialog });

const wayTexts: Readonly<Record<RefundWay, WayTexts>> = {
  1: texts('报单金额*(1-折扣)', '折扣', '如 58 折填 0.58', '如58折填0.58'),
  2: texts('报单金额-到手价*件数', '到手价', '填金额，如 20', '填金额，如20'),
  3: texts('固定金额*件数', '固定金额（按件数）', '填每件金额，如 20', '填金额，如20'),
  4: texts('报单金额*服务费率*(1+税率)', '服务费率', '如 5% 填 0.05', '如3%填0.03'),
  5: texts('实付款+固定金额', '金额', '0', '金额'),
  6: texts('(实付款-客服返现)*(1-折扣)', '折扣', '如 58 折填 0.58', '如58折填0.58'),
  7: texts('实付款+佣金+(售价-实付款)*返券比例/100', '佣金', '0', '佣金'),
  8: texts('实付款+固定金额*件数', '佣金', '0', '佣金'),
  9: texts('固定金额', '固定金额', '填整单金额，与件数无关', '填整单金额，与件数无关'),
};
export const refundWays = Object.entries(wayTexts).map(([value, { label }]) => ({ label, value }));

export const refundWayWord = (code: WayCode): string => ofWay(wayTexts, code)?.word ?? '服务费率';
export const refundWayHintInForm = (code: WayCode): string => ofWay(wayTexts, code)?.hintInForm ?? '0';
export const refundWayHintInDialog = (code: WayCode): string => ofWay(wayTexts, code)?.hintInDialog ?? '如3%填0.03';
/** A product without a way reads as way 1. */
export const defaultRefundWayLabel = (code: WayCode): string => `默认${refundWayWord(code || '1')}`;

/** Of the upstream toward the business. */
export const parentRefundStatuses = [
  { label: '未返款', value: '0' },
  { label: '已返款', value: '1' },
  { label: '部分返款', value: '2' },
];

/** What a product may hide on the page where customers report. */
export const hiddenReportFieldOptions = [
  { label: '订单号', value: 'orderNo' },
  { label: '备注', value: 'customerNote' },
  { label: '订单图', value: 'imgPath' },
  { label: '件数', value: 'mcount' },
  { label: '金额', value: 'price' },
];

export const visibleRanges = [
  { label: '所有人可见', value: '1' },
  { label: '白名单可见', value: '2' },
  { label: '黑名单不可见', value: '3' },
];

export const productColumnPermPrefix = 'productcolumn:';

/** The column of a product that holds a role's discount. */
export interface RoleDiscountColumn {
  roleId: string;
  roleName: string;
  userType?: number | null;
  /** 1 to 5 for an extended column. */
  extendIndex: number | null;
  code: string;
  permission: string;
}

const discountCodeByUserType: Record<number, string> = {
  1: 'terminalDiscount',
  2: 'agentDiscount',
  3: 'peerDiscount',
};
const discountCodeByRoleName = new Map([
  ['同行', 'peerDiscount'],
  ['代理', 'agentDiscount'],
  ['散客', 'terminalDiscount'],
]);
const extendedColumns = 5;

function parseUserType(value: unknown): number | null {
  if (value === null || value === undefined || value === '') return null;
  const type = Number(value);
  return Number.isNaN(type) ? null : type;
}

function column(role: { id?: unknown; name?: string }, code: string, extendIndex: number | null): RoleDiscountColumn {
  return {
    roleId: String(role.id ?? ''),
    roleName: role.name ?? '',
    extendIndex,
    code,
    permission: productColumnPermPrefix + code,
  };
}

const extendedColumn = (role: { id?: unknown; name?: string }, index: number): RoleDiscountColumn =>
  column(role, `extendDiscount${index}`, index);

/** Retail, agent and peer roles have fixed columns; the first five others take the extended ones. */
export function buildRoleDiscountColumns(roles: readonly CustomerRole[] = []): RoleDiscountColumn[] {
  const text = (value: unknown) => String(value ?? '');
  const sorted = roles
    .map((role) => ({ role, type: parseUserType(role.userType) }))
    .sort(
      (a, b) =>
        (b.type ?? -Infinity) - (a.type ?? -Infinity) ||
        compare(text(a.role.createTime), text(b.role.createTime)) ||
        Number(a.role.id ?? 0) - Number(b.role.id ?? 0),
    );
  let extended = 0;
  return sorted.flatMap(({ role, type }) => {
    const named = { id: role.id, name: role.roleName };
    const fixed = type === null ? undefined : discountCodeByUserType[type];
    if (fixed) return [{ ...column(named, fixed, null), userType: type }];
    return ++extended > extendedColumns ? [] : [{ ...extendedColumn(named, extended), userType: type }];
  });
}

const compare = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);

export function indexRoleDiscountColumns(roles: readonly CustomerRole[]): Map<string, RoleDiscountColumn> {
  const columns = buildRoleDiscountColumns(roles).filter((column) => column.roleId !== '');
  return new Map(columns.map((column) => [column.roleId, column]));
}

/** The column of an entry: by its role, else by a fixed role's name, else by its place among the others. */
export function resolveRoleDiscountColumn(
  entry: RoleDiscountEntry | null | undefined,
  columnsByRoleId: ReadonlyMap<string, RoleDiscountColumn>,
  entries: readonly RoleDiscountEntry[],
): RoleDiscountColumn | null {
  if (!entry) return null;
  const roleId = String(entry.roleId ?? '');
  const known = columnsByRoleId.get(roleId);
  if (known) return known;
  const role = { id: entry.roleId, name: entry.roleName };
  const fixed = discountCodeByRoleName.get(entry.roleName ?? '');
  if (fixed) return column(role, fixed, null);
  const place = entries
    .filter((other) => !discountCodeByRoleName.has(other.roleName ?? ''))
    .findIndex((other) => String(other.roleId ?? '') === roleId);
  return place < 0 || place >= extendedColumns ? null : extendedColumn(role, place + 1);
}
