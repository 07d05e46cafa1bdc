/** The options of a field that says yes or no, by what it holds for them. */
export const flagOptions = [
  { label: '是', value: '1' },
  { label: '否', value: '0' },
];
export const ynOptions = [
  { label: '是', value: 'Y' },
  { label: '否', value: 'N' },
];
