/** The kinds of barcode that the camera reads, with the decoder's names for them. */
export const barcodeFormats = {
  CODE128: 'Code128',
  CODE39: 'Code39',
  CODE93: 'Code93',
  ITF: 'ITF',
  EAN13: 'EAN13',
  EAN8: 'EAN8',
} as const;

export type BarcodeFormat = keyof typeof barcodeFormats;
