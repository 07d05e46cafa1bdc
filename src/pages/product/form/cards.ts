/** What each section holds. */
import * as cards from '@/components/form/cards';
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

/**
 * The `Record` over `SectionKey` makes the compiler ask for an entry here whenever a section is
 * added.
 */
export const sectionCards: Readonly<Record<SectionKey, readonly FormCard[]>> = {
  basic: basicCards,
  quota: quotaCards,
  refund: refundCards,
  upper: upperCards,
  report: reportCards,
  display: displayCards,
  other: otherCards,
};

/**
 * Picks the cards only. A row's own `shown` still has to be asked for, as the test does with
 * `isRowShown`.
 */
export const shownCards = (section: SectionKey, form: ProductForm): FormCard[] => cards.shownCards(sectionCards[section], form);
