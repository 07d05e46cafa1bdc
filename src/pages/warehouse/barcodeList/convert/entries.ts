/** Where single goods become sets of a scheme. */
import type { BatchAction } from '../batch';
import type { CardAction } from '../card/actions';

export const convertSelected: readonly BatchAction[] = [];
export const convertOne: readonly CardAction[] = [];
