/*
 * Checks how the replies to a push are read and which custom field a failure leads to, by calling
 * the functions directly, without page or server. Handwritten replies go through `toPushResult`,
 * whose failures are then grouped and copied. The field tests share one list of definitions and
 * one order, so the message alone decides the outcome.
 */
import { describe, expect, test } from 'vitest';
import type { ShelfDefineField } from '@/api/product';
import { failedOrderNos, groupPushFailures, toPushResult, type PushReply } from './push';
import { resolveExtendFieldFix } from './push-fix';

describe('what the upstream answered', () => {
  // No reply at all counts as success, and a message from the server wins over both default texts.
  test.each<[PushReply | undefined, string]>([
    [undefined, '推送成功'],
    [{ message: '成功 3 单' }, '成功 3 单'],
    [{ failResultView: [{ id: 1 }] }, '有订单推送失败'],
    [{ failReasons: ['余额不足'] }, '有订单推送失败'],
  ])('%o → %s', (reply, message) => expect(toPushResult(reply).message).toBe(message));

  test('a reason that names a listed product is not told twice', () => {
    // Product 6 has no name. As every text contains the empty string, it must not swallow the
    // reason about the lost order.
    const { productReasons } = toPushResult({
      productFailResultView: [{ productId: 5, productName_dictText: '牙刷', orderCount: 2, message: '未配置上级' }, { productId: 6 }],
      failReasons: ['产品“牙刷”未配置上级', '1 个订单已丢单'],
    });
    expect(productReasons).toMatchObject([
      { productId: 5, productName: '牙刷', orderCount: 2, message: '未配置上级' },
      { productId: 6, productName: '', message: '-' },
      { productName: '', message: '1 个订单已丢单' },
    ]);
  });

  test('orders stand under their product, and each number is copied once', () => {
    // 5 and '5' are one product, shown under the name told first. Order A counts twice in its
    // group but is copied once.
    const { failures } = toPushResult({
      failResultView: [
        { productName: '牙刷', orderNo: 'A' },
        { productId: 5, productName: '冰箱', orderNo: 'B' },
        { productName: '牙刷', orderNo: 'A' },
        { productId: '5', productName: '冰箱（新）' },
        { orderNo: '' },
      ],
    });
    expect(groupPushFailures(failures).map(({ productName, failures: rows }) => [productName, rows.length])).toEqual([
      ['牙刷', 2],
      ['冰箱', 2],
      ['未识别产品', 1],
    ]);
    expect(failedOrderNos(failures)).toBe('A\nB');
  });
});

describe('the custom field that is missing', () => {
  const field = (fieldName: string, fieldLabel: string, more: Partial<ShelfDefineField> = {}): ShelfDefineField => ({ fieldName, fieldLabel, required: 'Y', ...more });
  const fields = [
    field('complete_extend_field1', '签收码'),
    field('extend_field1', '备注', { required: 'N' }),
    field('extend_field2', '昵称'),
    field('extendField3', ' 付款方式 ', { fieldType: 'select', optionValue: '微信，支付宝\n银行卡,' }),
    field('extend_field4', '门店'),
  ];
  // With 昵称 filled, 备注 optional and 签收码 not a report field, the fallback lands on 付款方式, ahead of
  // the equally empty 门店.
  const order = { id: 1, extendField2: '小熊' };

  test.each([
    ['扩展字段[付款方式]缺失', 'extendField3'],
    ['扩展字段必填：扩展字段【 备注 】缺失', 'extendField1'],
    ['扩展字段[不存在]缺失', 'extendField3'],
    ['资料不全', 'extendField3'],
    ['扩展字段[签收码]缺失', undefined],
  ])('%s → %s', (message, expected) => expect(resolveExtendFieldFix(message, fields, order)?.field).toBe(expected));

  test('a choice keeps its options', () => {
    // Both kinds of comma and the line break part the options; the comma at the end adds no empty
    // one.
    const options = ['微信', '支付宝', '银行卡'].map((text) => ({ label: text, value: text }));
    expect(resolveExtendFieldFix('', fields, order)?.control).toMatchObject({ kind: 'select', options });
  });
});
