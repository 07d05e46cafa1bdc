/** What the tables of the sections can't say: cards and controls of their own, by the keys of cards and rows. */
import { h } from 'vue';
import type { FormParts } from '@/components/form/cards';
import BuyLinksField from './basic/BuyLinksField.vue';
import CompaniesCard from './basic/CompaniesCard.vue';
import GoodsField from './basic/GoodsField.vue';
import SingleCompanyField from './basic/SingleCompanyField.vue';
import TemplatesCard from './basic/TemplatesCard.vue';
import AudienceField from './display/AudienceField.vue';
import LongTextField from './other/LongTextField.vue';
import SkusCard from './quota/SkusCard.vue';
import type { FormKey } from './record';
import RefundRulesField from './refund/RefundRulesField.vue';
import RefundWayNote from './refund/RefundWayNote.vue';
import RoleDiscountsCard from './refund/RoleDiscountsCard.vue';
import AmountRangeField from './report/AmountRangeField.vue';
import BuyCheckNote from './report/BuyCheckNote.vue';
import ProfitField from './upper/ProfitField.vue';
import UpperAccountField from './upper/UpperAccountField.vue';
import UpperEntryButton from './upper/UpperEntryButton.vue';
import UpperLinkField from './upper/UpperLinkField.vue';
import UpperQuotaField from './upper/UpperQuotaField.vue';

/**
 * The keys must match those in the card tables. `skus` and `roleDiscounts` have no rows there, so
 * without their entries here these cards would have nothing to edit. A component can serve several
 * rows, as `AudienceField` does for four lists. The `satisfies` covers `rows` alone: a row key
 * that is no field of the form fails to compile there.
 */
export const productFormParts: FormParts = {
  cards: { templates: TemplatesCard, companies: CompaniesCard, skus: SkusCard, roleDiscounts: RoleDiscountsCard },
  asides: { channel: UpperEntryButton },
  feet: {
    limits: BuyCheckNote,
    // `way` is the name of a form field, not its value. The small function component is there to
    // pass it, so that one note can serve two cards.
    refundWay: () => h(RefundWayNote, { way: 'refundCalWay' }),
    // The same note for the upstream side, bound to `inRefundCalWay`, which is chosen apart from
    // the product's own way.
    upperRefund: () => h(RefundWayNote, { way: 'inRefundCalWay' }),
  },
  rows: {
    goodsId: GoodsField,
    singleCompanyId: SingleCompanyField,
    buyUrl: BuyLinksField,
    refundRules: RefundRulesField,
    upperConfigId: UpperAccountField,
    upperReportUrl: UpperLinkField,
    upperQuota: UpperQuotaField,
    profitDiscount: ProfitField,
    minOrderPrice: AmountRangeField,
    whiteUserList: AudienceField,
    whiteRoleList: AudienceField,
    blackUserList: AudienceField,
    blackRoleList: AudienceField,
    planHtml: LongTextField,
    reportPopupsTip: LongTextField,
  } satisfies Partial<Record<FormKey, unknown>>,
};
