/** Known in every data set, as their numbers tell. */
export const sampleParcels = {
  /** Of no order. */
  unmatched: 'SF1390285500811',
  locked: 'SF1390285500812',
  /** Single goods only, in the library mode. */
  single: 'SF1390285500813',
  problem: 'SF1390285500814',
} as const;
