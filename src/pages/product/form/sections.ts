/** The sections of the form, in their order, and what stands above them. */
import type { ProductForm } from './record';
import { showUpperSection } from './upper/channel';

/**
 * The order here is the order `nextFormSection` walks through; `as const` makes the keys a closed
 * type.
 */
const sections = [
  { key: 'basic', label: '基础' },
  { key: 'quota', label: '额度规格' },
  { key: 'refund', label: '返款' },
  { key: 'upper', label: '上级' },
  { key: 'report', label: '报单' },
  { key: 'display', label: '显示' },
  { key: 'other', label: '其他' },
] as const;

type FormSection = (typeof sections)[number];
export type SectionKey = FormSection['key'];

/**
 * Asks for the permissions at each call, so the list follows the current user.
 */
export const productFormSections = (): FormSection[] => sections.filter(({ key }) => key !== 'upper' || showUpperSection());

export function nextFormSection(active: SectionKey): FormSection | undefined {
  const offered = productFormSections();
  // Without the upper section, 'refund' leads to 'report'. The last section gives undefined; a key
  // that is not offered gives index -1 and so the first section.
  return offered[offered.findIndex(({ key }) => key === active) + 1];
}

export const formTitle = ({ id, name }: ProductForm): string => name || (id ? '未命名产品' : '新增产品');

export const formSubtitle = ({ id, productCode, projectName }: ProductForm): string =>
  [projectName, productCode, id && `ID ${id}`].filter(Boolean).join(' · ') || '填写产品信息后保存';
