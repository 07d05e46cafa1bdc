/** What the tables of the tabs can't say: cards and controls of their own, by the keys of cards and rows. */
import type { FormParts } from '@/components/form/cards';
import AccountField from './fields/AccountField.vue';
import FigureField from './fields/FigureField.vue';
import FollowingField from './fields/FollowingField.vue';
import ImagesCard from './fields/ImagesCard.vue';
import InvoiceField from './fields/InvoiceField.vue';
import LabelsCard from './fields/LabelsCard.vue';
import MarkedField from './fields/MarkedField.vue';
import SkusField from './fields/SkusField.vue';

export const orderFormParts: FormParts = {
  cards: { labels: LabelsCard, images: ImagesCard },
  rows: {
    account: AccountField,
    invoiceFileName: InvoiceField,
    skuText: SkusField,
    reportFailReason: MarkedField,
    refundMoney: FollowingField,
    requestAmount: FollowingField,
    inRefundMoney: FigureField,
    profit: FigureField,
    upperOrderStatus_dictText: MarkedField,
  },
};
