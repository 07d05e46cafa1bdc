/*
 * Checks when custom fields may be saved and when they count as another product's, without opening
 * a page.
 */
import { expect, test } from 'vitest';
import { areInherited, fieldsError, newField, type EditableField } from './custom-fields';

/**
 * Valid on its own, so a row names just what differs.
 */
const field = (values: Partial<EditableField>) => ({ ...newField(1), fieldLabel: '店铺名', ...values });

test.each<[Partial<EditableField>[], string | undefined]>([
  [[], undefined],
  [[{ fieldType: 'text', optionValue: '红\n蓝' }], undefined],
  [[{ fieldLabel: '' }], '请填写完整'],
  [[{ fieldType: 'select' }], '下拉框需要填可选值'],
  [[{ fieldType: 'select', optionValue: '红\n蓝' }], '可选值请用英文逗号分隔'],
  [[{ fieldType: 'select' }, { fieldLabel: '' }], '下拉框需要填可选值'],
])('%o: %s', (fields, error) => {
  expect(fieldsError(fields.map(field))).toBe(error);
});

test('fields of the upstream product are only looked at', () => {
  // A missing product id does not count as foreign, and 7 equals '7'.
  expect(areInherited([{ productId: 7 }, {}], '7')).toBe(false);
  expect(areInherited([{ productId: 7 }, { productId: 88_000 }], '7')).toBe(true);
});
