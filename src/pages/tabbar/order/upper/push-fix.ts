/** Mends on the spot what the upstream refused an order for: one field of it, by the type of the failure. */
import { batchUpdateOrderField, getOrderById, type Order } from '@/api/order';
import { describeOrder, guardRefundedOrderEdit } from '@/api/order-rules';
import { listShelfDefineFields, type ShelfDefineField } from '@/api/product';
import type { BatchForm } from '@/components/batch/actions';
import type { FormRow } from '@/components/form/rows';
import { fieldEdit } from '@/components/order/joined';
import { useLatest } from '@/composables/useLatest';
import { toast } from '@/platform/notices';
import { isMissing } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import { asText, recordsOf } from '@/utils/records';
import type { OrderTab } from '../context';
import { isReportField, parseFieldOptions, toCamelFieldName, toSnakeFieldName } from '../fields/names';
import { formatPushFailReason, type PushFailRow } from './push';

/**
 * Laid over the plain text row that `fixForm` builds, so it holds only what differs from that row.
 */
type Control = Partial<FormRow<{ value: string }>>;

interface PushFixSpec {
  /** Of the order's record; the server's column has the same name in its own spelling. */
  readonly field: string;
  readonly label: string;
  readonly permission?: string;
  /** A text field unless given. */
  readonly control?: Control;
}

/**
 * Several pictures share one text value, their URLs parted by commas. The label also goes into the
 * placeholder: `images('imgPath', '订单图')` asks for 订单图URL.
 */
const images = (field: string, label: string, permission?: string): PushFixSpec => ({
  field,
  label,
  permission,
  control: { kind: 'multiline', maxLength: 1000, placeholder: `请输入${label}URL，多个用逗号分隔` },
});

const missingField = 118;

/**
 * The keys are failure types as strings. A type without an entry here can't be mended on the spot,
 * and `openPushFix` says so.
 */
const pushFailFixSpecs: Readonly<Record<string, PushFixSpec>> = {
  116: { field: 'payTime', label: '付款时间', permission: 'order:updatePayTime', control: { placeholder: 'YYYY-MM-DD HH:mm:ss' } },
  117: { field: 'price', label: '订单金额', permission: 'ordercolumn:price', control: { kind: 'decimal' } },
  // Which field it is the product tells.
  [missingField]: { field: '', label: '扩展字段', permission: 'ordercolumn:extendField1' },
  119: { field: 'orderNo', label: '订单号', permission: 'ordercolumn:orderNo' },
  120: images('imgPath', '订单图'),
  121: { field: 'sourceProductName', label: '链接名', permission: 'ordercolumn:sourceProductName' },
  128: images('finalPayImg', '尾款图'),
  129: images('commentImg', '评价图'),
  130: images('guangGuangImg', '逛逛图', 'ordercolumn:guangGuangImg'),
  201: images('orderCompleteImg', '完成图'),
};

/**
 * `String` lets 117 and '117' find the same entry; an absent type becomes 'undefined' and finds
 * none.
 */
const specOf = ({ failReasonType }: PushFailRow): PushFixSpec | undefined => pushFailFixSpecs[String(failReasonType)];

/** What mends the failure, where this user may. */
export function permittedPushFixSpec(failure: PushFailRow): PushFixSpec | undefined {
  // For a missing custom field this is the entry with the empty `field`: enough to tell whether a
  // fix may be offered, but not yet which field it changes. That is settled only on opening.
  const spec = specOf(failure);
  return spec && hasPermission(spec.permission) ? spec : undefined;
}

/** The custom field that the failure names, else the first one that is demanded and still empty. */
export function resolveExtendFieldFix(message: string, fields: readonly ShelfDefineField[], order: Order): PushFixSpec | undefined {
  // Either kind of bracket will do, and blanks inside are cut: 扩展字段【 备注 】缺失 gives 备注. Another
  // wording gives undefined, and the search below goes by the empty fields instead.
  const wanted = /扩展字段[[【](.*?)[\]】]缺失/.exec(message)?.[1]?.trim();
  const keyOf = ({ fieldName }: ShelfDefineField): string => toCamelFieldName(fieldName ?? '');
  // A field that the message names is taken even if it is optional or filled already. If the
  // product has no such label, the fallback applies as if none had been named.
  const field =
    (wanted && fields.find(({ fieldLabel }) => fieldLabel?.trim() === wanted)) ||
    fields.find((field) => isReportField(keyOf(field)) && field.required === 'Y' && isMissing(order[keyOf(field)]));
  // This check is needed for a named field, which was matched by its label alone. Such a field
  // ends the search: no other is offered in its place, since that would mend something the
  // upstream didn't ask for.
  if (!field || !isReportField(keyOf(field))) return undefined;
  const { fieldLabel, fieldType, optionValue } = field;
  // Spreading a false or empty condition adds nothing, so a select without options has no
  // `control` and becomes a text field.
  return {
    field: keyOf(field),
    label: fieldLabel || '扩展字段',
    ...(fieldType === 'select' && optionValue && { control: { kind: 'select', placeholder: '请选择', options: parseFieldOptions(optionValue) } }),
  };
}

/**
 * No product, a failed request and a refused one all end as undefined, which `openPushFix` reports
 * as no field recognised.
 */
async function findExtendField({ message = '' }: PushFailRow, order: Order): Promise<PushFixSpec | undefined> {
  const reply = order.productId ? await listShelfDefineFields(order.productId).catch(() => undefined) : undefined;
  return reply?.success ? resolveExtendFieldFix(message, recordsOf(reply.result), order) : undefined;
}

/** Loaded or not: nothing may be written over a value that the user didn't see. */
async function findOrder({ list }: OrderTab, { id, orderNo }: PushFailRow): Promise<Order | undefined> {
  // With an id only the id counts, compared as text; the order number serves where the id is
  // absent. With neither, no row matches.
  const { value: rows } = list.rows;
  const loaded = rows.find((order) => (id ? String(order.id) === String(id) : orderNo && order.orderNo === orderNo));
  if (loaded) return loaded;
  if (!id) {
    toast('未找到订单ID，无法快捷修改');
    return undefined;
  }
  // A thrown request and a reply without an order are told alike, so the caller can stop without a
  // message of its own.
  const order = (await getOrderById(id).catch(() => undefined))?.result;
  if (!order) toast('获取订单信息失败');
  return order ?? undefined;
}

function fixForm({ field, label, control }: PushFixSpec, order: Order, reason: string): BatchForm<{ value: string }> {
  // Made when the form is built, from the order whose value the user is shown, and not at saving.
  // `send` then passes the typed value through it.
  const toSave = fieldEdit(order, field);
  return {
    title: `修改${label}`,
    rows: [
      { key: 'value', label, hint: reason, below: true, placeholder: `请输入${label}`, required: '请填写修改内容', ...control } as FormRow<{ value: string }>,
    ],
    start: () => ({ value: asText(order[field]) }),
    // The record's spelling turns into the server's here: `extendField2` is sent as
    // `extend_field2`.
    send: async (ids, { value }) => batchUpdateOrderField({ ids, fieldName: toSnakeFieldName(field), fieldValue: await toSave(value) }),
    done: '修改成功',
    doneByServer: false,
    refused: '修改失败',
    submitText: '保存',
  };
}

/**
 * Shared by all openings, so that of two failures tapped in quick succession only the later one
 * gets its dialog.
 */
const openings = useLatest();

/**
 * The type and the permission are checked before anything is fetched. A tap refused there doesn't
 * reach `begin`, so it leaves an earlier opening that is still loading in force.
 */
export async function openPushFix(tab: OrderTab, failure: PushFailRow): Promise<void> {
  const known = specOf(failure);
  if (!known) return toast('该失败原因暂无快捷修改');
  if (!hasPermission(known.permission)) return toast('没有修改该字段的权限');
  const isLatest = openings.begin();
  const order = await findOrder(tab, failure);
  if (!order || !isLatest() || !guardRefundedOrderEdit(order)) return;
  // The empty `field` of the missing custom field is what sends it to the product's definitions.
  const spec = known.field ? known : await findExtendField(failure, order);
  // Asked again because finding the field may have waited for the server too.
  if (!isLatest()) return;
  if (!spec) return toast('未识别到可修改字段');

  const { options } = tab.options.dictionary('order_push_fail_reason_type');
  const form = fixForm(spec, order, formatPushFailReason(failure, options.value));
  await tab.edit(order, () => import('@/components/batch/BatchFormDialog.vue'), {
    ids: [order.id],
    form,
    subtitle: describeOrder(order),
  } as never);
}
