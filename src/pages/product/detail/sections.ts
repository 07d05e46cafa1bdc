/** What the detail page shows of a product, as far as the user may see it. */
import type { CustomerRole } from '@/api/customer-role';
import type { Product } from '@/api/product';
import { buildRoleDiscountColumns, productColumnPermPrefix } from '@/api/product-rules';
import type { InfoRow } from '@/components/record/InfoRows.vue';
import { formatDateTime, formatMoney, formatQuotaAmount, formatText, isMissing } from '@/utils/format';
import { isColumnVisible } from '@/utils/permissions';

/**
 * A section without rows is normally left out; `incomplete` keeps it, so that the page has a place
 * to tell of the failure.
 */
interface Section {
  readonly title: string;
  readonly rows: readonly InfoRow[];
  /** The values for the customers' roles are missing. */
  readonly incomplete?: boolean;
}

/** Serve while no roles are known. */
const roleDiscountFallbackColumns = [
  ['同行', 'peerDiscount'],
  ['代理', 'agentDiscount'],
  ['散客', 'terminalDiscount'],
].map(([roleName, code]) => ({ roleName, code: code!, permission: productColumnPermPrefix + code }));

export const canSee = (field: string): boolean => isColumnVisible(productColumnPermPrefix + field);

/**
 * Number turns '', null and '0.00' into 0, so all of these show '-' like a plain zero. An
 * undefined value gives NaN and is left to formatMoney.
 */
const money = (value: unknown): string => (Number(value) === 0 ? '-' : formatMoney(value));
/**
 * Ten characters keep the date alone: '2026-12-31T23:59:59' becomes '2026-12-31'.
 */
const day = (value: unknown): string => formatDateTime(value, 10);
/**
 * Zero counts as unset, as a number or as text. Notes and dates give NaN, which differs from 0, so
 * they count as set.
 */
const isSet = (value: unknown): boolean => !isMissing(value) && Number(value) !== 0;

/** Without `roles` nobody knows which discounts there are. */
export function sectionsOf(product: Product, roles?: readonly CustomerRole[]): Section[] {
  // Gives a list of one row or none, so that spreading it leaves no gap for a hidden field. A
  // visible field without a value keeps its row.
  const row = (label: string, field: string, format: (value: unknown) => string = formatText): InfoRow[] =>
    canSee(field) ? [{ label, value: format(product[field]) }] : [];
  // An omitted format is passed on as undefined, which lets the default of `row` apply.
  const rowIfSet: typeof row = (label, field, format) => (isSet(product[field]) ? row(label, field, format) : []);
  // One and the same field has to be both visible and set. A visible empty field beside a hidden
  // filled one does not keep a section.
  const anySet = (...fields: string[]): boolean => fields.some((field) => canSee(field) && isSet(product[field]));

  // Each half needs its own right. With both, a null count and 1480.5 give '0 单 / 1480.50'; with
  // the amount alone, '1480.50' stands without the slash.
  function orders(label: string, count: string, amount: string): InfoRow[] {
    const parts = [
      ...(canSee(count) ? [`${formatText(product[count] || 0)} 单`] : []),
      ...(canSee(amount) ? [money(product[amount])] : []),
    ];
    return parts.length > 0 ? [{ label, value: parts.join(' / ') }] : [];
  }

  // Three cases follow from this: unknown roles give no discount rows, roles that yield no columns
  // give the fallback ones, and otherwise the built columns are used.
  const columns = roles && buildRoleDiscountColumns(roles);
  // A discount of 0 is kept and an empty one dropped, because isMissing is asked here and not
  // isSet.
  const roleRows = (columns?.length === 0 ? roleDiscountFallbackColumns : (columns ?? []))
    .filter(({ permission, code }) => isColumnVisible(permission) && !isMissing(product[code]))
    .map(({ roleName, code }) => ({ label: roleName!, value: formatText(product[code]) }));

  // The last two conditional sections ask anySet first, since their plain rows would otherwise
  // fill them with '-'. The description is shown without asking for a right, and a tax rate of 0
  // is shown as '0%'.
  const sections: Section[] = [
    {
      title: '基础信息',
      rows: [
        ...row('产品编码', 'productCode'),
        ...row('项目', 'projectId_dictText'),
        ...row('公司', 'companyIds_dictText'),
        ...(product.description ? [{ label: '描述', value: product.description }] : []),
      ],
    },
    {
      title: '额度 & 数据',
      rows: [
        ...row('额度类型', 'limitType', (type) => (Number(type) === 1 ? '件数' : '金额')),
        ...row('总额度', 'totalLimitMoney', formatQuotaAmount),
        ...row('剩余额度', 'leftLimitMoney', formatQuotaAmount),
        ...rowIfSet('日限额', 'dayLimitMoney', formatQuotaAmount),
        ...orders('今日订单', 'todayTotalNum', 'todayOrderMoney'),
        ...orders('总订单', 'orderTotalNum', 'orderActualMoney'),
      ],
    },
    {
      title: '折扣 & 返款',
      incomplete: !roles,
      rows: [
        ...row('默认折扣', 'discount'),
        ...roleRows,
        ...rowIfSet('客服返现', 'customerServiceCashback', money),
        ...(canSee('taxRate_dictText') && !isMissing(product.taxRate)
          ? [{ label: '税率', value: `${product.taxRate}%` }]
          : []),
        ...rowIfSet('售价', 'salePrice', money),
      ],
    },
    {
      title: '时间范围',
      rows: anySet('startTime', 'endTime', 'minOrderPrice')
        ? [
            ...row('开始报单', 'startTime', day),
            ...row('结束报单', 'endTime', day),
            ...rowIfSet('金额范围', 'minOrderPrice', (least) => `${money(least)} ~ ${money(product.maxOrderPrice)}`),
          ]
        : [],
    },
    {
      title: '备注',
      rows: anySet('note', 'adminNote2') ? [...row('管理员备注', 'note'), ...row('备注 2', 'adminNote2')] : [],
    },
    { title: '时间戳', rows: [...row('创建', 'gmtCreate', day), ...rowIfSet('修改', 'gmtModified', day)] },
  ];
  // With unknown roles the discount section survives even when no row is left in it.
  return sections.filter(({ rows, incomplete }) => rows.length > 0 || incomplete);
}
