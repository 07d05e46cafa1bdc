/** What each section holds. */
import { isRowShown } from '@/components/form/rows';
import { hasPermission } from '@/utils/permissions';
import { basicCards } from './basic/cards';
import type { FormCard } from './card';
import { displayCards } from './display/cards';
import { otherCards } from './other/cards';
import { quotaCards } from './quota/cards';
import type { ProductForm } from './record';
import { refundCards } from './refund/cards';
import { reportCards } from './report/cards';
import type { SectionKey } from './sections';
import { upperCards } from './upper/cards';

export const sectionCards: Readonly<Record<SectionKey, readonly FormCard[]>> = {
  basic: basicCards,
  quota: quotaCards,
  refund: refundCards,
  upper: upperCards,
  report: reportCards,
  display: displayCards,
  other: otherCards,
};

/** A card without rows is a component of its own, which knows whether there is something to show. */
export const shownCards = (section: SectionKey, form: ProductForm): FormCard[] =>
  sectionCards[section].filter(
    ({ permission, rows }) => hasPermission(permission) && (rows.length === 0 || rows.some((row) => isRowShown(row, form))),
  );
