/** How a refund is paid: asked for when it is audited and paid at once, and when it is confirmed later. */
import type { FormRow } from '@/components/form/rows';
import type { OptionSource } from '@/composables/useOptions';

export interface Payment {
  actionDate: string;
  payWay: string;
  refundNote: string;
}

/** A way that the list does not show was not chosen by the user, and nothing is paid by it. */
export function paymentRows<Form extends Payment>(ways: OptionSource, shown: (form: Form) => boolean = () => true): readonly FormRow<Form>[] {
  const isOffered = ({ payWay }: Form) => ways.options.value.some(({ value }) => value === payWay);
  return [
    { key: 'payWay', label: '打款方式', kind: 'select', options: ways, shown, check: (form) => (isOffered(form) ? undefined : '请选择打款方式') },
    { key: 'refundNote', label: '打款备注', kind: 'multiline', placeholder: '选填', shown },
  ];
}
