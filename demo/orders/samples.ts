/**
 * Numbers of orders with a story of their own, the same in every data set. Tests and walks find
 * them by their number; `seed.ts` tells what each of them holds.
 */
export const sampleOrders = {
  /** Wait to be reported; the upstream accepts the first and refuses the others for the reason named. */
  reportable: '2610000000000100',
  wrongPayTime: '2610000000000116',
  wrongAmount: '2610000000000117',
  missingField: '2610000000000118',
  wrongNumber: '26100000-119',
  missingImage: '2610000000000120',
  /** Of the shop's own goods: there is nobody to report it to. */
  own: '2610000000000130',
  /** Known to the upstream, but not yet here. */
  notSynced: '2610000000000140',
  /** The upstream has refused its copy, or deleted it. */
  upperRefused: '2610000000000121',
  upperDeleted: '2610000000000177',

  lost: '2610000000000203',
  refundAsked: '2610000000000206',
  refundPassed: '2610000000000209',
  refunded: '2610000000000210',
  financeApproved: '2610000000000224',
  /** Its refund is asked for and already in a settlement. */
  inSettlement: '2610000000000226',

  /** Two sets expected: one has come, the other lacks a component; its second parcel is on its way. */
  partialKit: '2610000000000302',
  fullKit: '2610000000000303',
  /** Shares its parcel with the full kit. */
  sharedParcel: '2610000000000304',
  problemParcel: '2610000000000305',
  /** Signed by hand, no parcel has been seen. */
  signedByHand: '2610000000000306',
  /** Its goods want a waybill and it has none. */
  noWaybill: '2610000000000300',

  /** More changes than a page of the log holds. */
  longHistory: '2610000000000400',
  /** The AI has read its pictures three times and wants a person to look. */
  aiReview: '2610000000000502',
} as const;

export type SampleOrder = keyof typeof sampleOrders;
