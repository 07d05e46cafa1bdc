/** The usual words for what is wrong with a parcel's goods; a remark holds them beside free text. */
export const problemRemarkPresets = ['少货', '破损', '外包装破损', '空包', '漏发', '错发', '受潮'] as const;

const wordsOf = (remark: string): string[] => remark.split(/[、,，]/).map((word) => word.trim()).filter(Boolean);

export const hasPreset = (remark: string, preset: string): boolean => wordsOf(remark).includes(preset);

export function togglePreset(remark: string, preset: string): string {
  const words = wordsOf(remark);
  return (words.includes(preset) ? words.filter((word) => word !== preset) : [...words, preset]).join('、');
}
