/** What keeps a product from being saved: the first fault, with the section where the user finds it. */
import { formError } from '@/components/form/rows';
import { hasPermission } from '@/utils/permissions';
import { productCompaniesError } from '../basic/companies';
import { shownCards } from '../cards';
import { skusError } from '../quota/skus';
import { refundWordOf } from '../refund/cards';
import { refundRulesError } from '../refund/refund-rules';
import { roleValuesError } from '../refund/role-values';
import { missingRoles } from '../refund/ways';
import { productFormSections, type SectionKey } from '../sections';
import type { ProductDraft } from './draft';

/**
 * The message for the user, and the section that has to be opened for it to make sense.
 */
export interface ProductFault {
  readonly section: SectionKey;
  readonly text: string;
}

/**
 * Anything falsy means no fault. `false` is allowed so that a check can be written as a condition,
 * `&&` and its text.
 */
type Check = readonly [section: SectionKey, error: string | false | undefined];

/**
 * The order of the checks decides which fault the user hears of first. All of them have already
 * been evaluated when the list arrives, so none may rely on an earlier one having passed.
 */
function firstFault(checks: readonly Check[]): ProductFault | undefined {
  const failed = checks.find(([, error]) => error);
  // `find` does not narrow the type, but it only returns a check whose error is truthy, and that
  // can only be a string.
  return failed && { section: failed[0], text: failed[1] as string };
}

/** Before anything is asked. */
export const faultBeforeQuestions = ({ form, roleDiscounts = [], roleProfits = [] }: ProductDraft): ProductFault | undefined =>
  firstFault([
    ['basic', form.name.trim() === '' && '请输入产品名'],
    ...productFormSections().flatMap(({ key }) => shownCards(key, form).map((card) => [key, formError(card.rows, form)] as const)),
    ['refund', roleValuesError(roleDiscounts, refundWordOf(form))],
    ['refund', refundRulesError(form)],
    ['upper', roleValuesError(roleProfits, '固定赚点')],
  ]);

/**
 * Only 'done' lets a save through. For the SKUs, 'loading' and 'failed' have texts of their own,
 * because the user can wait out the first but has to reopen the product after the second.
 */
type LoadState = 'loading' | 'failed' | 'done';

/** Right before it is sent. What should have been loaded and was not would be emptied. */
export const faultBeforeSending = (draft: ProductDraft, skuLoad: LoadState, textLoad: LoadState = 'done'): ProductFault | undefined =>
  firstFault([
    ...(hasPermission('productcolumn:skuList')
      ? ([
          ['quota', skuLoad === 'loading' && '规格加载中，请稍后再保存'],
          ['quota', skuLoad === 'failed' && '规格加载失败，请重新打开产品后再保存'],
          ['quota', skusError(draft.form)],
        ] as const)
      : []),
    ['refund', missingRoles(draft).length > 0 && '用户类型的设置加载失败，请重试后再保存'],
    ['basic', draft.companiesLoaded && productCompaniesError(draft.form)],
    ['other', textLoad !== 'done' && '报单页内容加载失败，请重试后再保存'],
  ]);
