/** A department as its form edits it, and as the server gets it. */
import type { DepartTreeOption, SysDepart } from '@/api/departments';
import { isMobileNumber } from '@/utils/numbers';
import { asText } from '@/utils/records';

export const departCategories = [
  { label: '公司', value: '1' },
  { label: '部门', value: '2' },
  { label: '岗位', value: '3' },
];

/** A company stays one; a department and a post can become each other. */
export const categoriesFor = ({ orgCategory }: Pick<DepartForm, 'orgCategory'>) =>
  departCategories.filter(({ value }) => (value === '1') === (orgCategory === '1'));

const textFields = ['parentId', 'mobile', 'fax', 'address', 'memo', 'domain', 'miniShortCodes', 'shopShowDomain'] as const;

export interface DepartForm extends Record<(typeof textFields)[number], string> {
  departName: string;
  orgCode: string;
  orgCategory: string;
  departOrder: string;
  expireTime: string;
}

const textsOf = (record: Partial<Record<(typeof textFields)[number], unknown>>) =>
  Object.fromEntries(textFields.map((key) => [key, asText(record[key])])) as Record<(typeof textFields)[number], string>;

/** Without a record a new company. */
export const departForm = (depart?: SysDepart): DepartForm => ({
  ...textsOf(depart ?? {}),
  departName: asText(depart?.departName),
  orgCode: asText(depart?.orgCode),
  orgCategory: depart ? asText(depart.orgCategory) || '2' : '1',
  departOrder: asText(depart?.departOrder ?? 0),
  expireTime: asText(depart?.expireTime),
});

export function departFormError({ departName, mobile }: DepartForm): string | undefined {
  if (!departName.trim()) return '请输入机构名称';
  return mobile && !isMobileNumber(mobile) ? '请输入正确的手机号码' : undefined;
}

/** Fields that the form doesn't know go back as they came. */
export function departBody(form: DepartForm, depart?: SysDepart): Partial<SysDepart> {
  const { departName, orgCategory, departOrder, expireTime } = form;
  return {
    ...depart,
    ...textsOf(form),
    departName: departName.trim(),
    orgCategory,
    departOrder: Number(departOrder) || 0,
    expireTime: expireTime || null,
  };
}

/** A department can't hang below itself or below what hangs below it: nobody would find them again. */
export function possibleParents(tree: readonly DepartTreeOption[], { id }: Pick<SysDepart, 'id'>): DepartTreeOption[] {
  const start = tree.findIndex((option) => option.id === String(id));
  if (start < 0) return [...tree];
  const below = tree.slice(start + 1).findIndex(({ depth }) => depth <= tree[start]!.depth);
  return [...tree.slice(0, start), ...(below < 0 ? [] : tree.slice(start + 1 + below))];
}
