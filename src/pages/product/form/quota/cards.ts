/*
 * Describes the cards for quotas and specifications as data, with hooks into the quota rules. The
 * `changed` hooks keep total and rest in step: a typed total recomputes the rest, a typed rest
 * recomputes the total, and another type works out the rest anew from the same total. Labels turn
 * from money to pieces with `limitType`. The card of specifications has no rows, as a component
 * registered under its key fills it.
 */
import { hasPermission } from '@/utils/permissions';
import { column, type FormCard } from '../card';
import type { ProductForm } from '../record';
import { countsPieces, followLimitType, recalcLeftQuota, recalcTotalQuota, todayLeftQuota, usedToday } from './quotas';
import { mostSkus } from './skus';

/**
 * Gives a function, since the type can change while the form is open: '1' takes the first wording,
 * another value the second.
 */
const byType = (pieces: string, money: string) => (form: ProductForm) => (countsPieces(form) ? pieces : money);
/**
 * A new product has an empty id and no orders yet, so its rest equals the total and isn't shown.
 */
const isStored = ({ id }: ProductForm): boolean => id !== '';
/**
 * Only an empty text means no limit; a limit of '0' still shows today's figures.
 */
const hasDayLimit = (form: ProductForm): boolean => isStored(form) && form.dayLimitMoney !== '';

export const quotaCards: readonly FormCard[] = [
  {
    key: 'quotas',
    title: '额度',
    // A function, so the permission is asked when the note is needed and not when the module
    // loads.
    note: () => (hasPermission(column('upperReportName')) ? '绑定上级时，报单端优先显示你与上级剩余额度中较小的值' : ''),
    rows: [
      {
        key: 'limitType',
        label: '限额类型',
        kind: 'choice',
        options: [
          { label: '按金额', value: '0' },
          { label: '按件数', value: '1' },
        ],
        permission: column('limitType'),
        changed: followLimitType,
      },
      {
        key: 'totalLimitMoney',
        label: byType('总件数额度', '总额度'),
        kind: 'decimal',
        placeholder: '0',
        // With each letter: a save can come before the field is left.
        changed: recalcLeftQuota,
      },
      {
        key: 'leftLimitMoney',
        label: byType('剩余件数', '剩余额度'),
        kind: 'decimal',
        placeholder: '0',
        shown: isStored,
        changed: recalcTotalQuota,
      },
      {
        key: 'dayLimitMoney',
        label: byType('日件数限额', '日限额'),
        kind: 'decimal',
        placeholder: '不限',
        permission: column('dayLimitMoney'),
      },
      // Each of the two figures follows from several fields.
      { key: 'todayOrderMoney', label: '今日已报', kind: 'value', text: usedToday, permission: column('dayLimitMoney'), shown: hasDayLimit },
      { key: 'todayTotalCount', label: '今日剩余', kind: 'value', text: todayLeftQuota, permission: column('dayLimitMoney'), shown: hasDayLimit },
      { key: 'maxSettlePrice', label: '最大结算金额', kind: 'decimal', placeholder: '不限', permission: column('maxSettlePrice') },
    ],
  },
  { key: 'skus', title: '规格', note: `最多 ${mostSkus} 个，件数额度为 0 表示不限量`, permission: column('skuList'), rows: [] },
];
