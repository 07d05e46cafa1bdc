/*
 * Runs the product filter fields through `useFilter` and compares both results: the query for the
 * server and the chips for the user. Each case then removes its chips one by one and expects none
 * to remain.
 */
import { expect, test } from 'vitest';
import { useFilter } from '@/components/filter/useFilter';
import { useOptions } from '@/composables/useOptions';
import { productFilterFields } from './filters';

/**
 * With no options loaded, a chosen config can only show its raw id, hence the chip "上级配置 5".
 */
const noOptions = useOptions(() => Promise.resolve([]));

// Barcodes are trimmed in the query, goods names are not. `productSource` is sent as
// `hasUpperProduct`, 'brick' as '1' and 'self' as '0'. An end date gets 23:59:59 so that its whole
// day counts. Chips follow the order of the fields, not of the values.
test.each<[values: Record<string, string>, query: Record<string, string>, chips: string[]]>([
  [{ projectId: '3', projectName: '京东自营' }, { projectId: '3' }, ['项目 京东自营']],
  [{ barcode: ' 6901 ', goodsName: ' 牛奶' }, { barcode: '6901', goodsName: ' 牛奶' }, ['商品名称 牛奶', '商品条码 6901']],
  [{ barcode: '  ' }, {}, []],
  [{ upperConfigId: '5', productSource: 'brick' }, { upperConfigId: '5', hasUpperProduct: '1' }, ['上级配置 5', '产品来源 搬砖产品']],
  [{ productSource: 'self' }, { hasUpperProduct: '0' }, ['产品来源 自营产品']],
  [{ hasShelf: '0', hasOver: 'N' }, { hasShelf: '0', hasOver: 'N' }, ['上架 已下架', '完结 否']],
  [{ refundCalWay: '9', inRefundCalWay: '1' }, { refundCalWay: '9', inRefundCalWay: '1' }, ['返款方式 固定金额', '成本方式 报单金额*(1-折扣)']],
  [{ gmtCreate_end: '2026-01-31' }, { gmtCreate_end: '2026-01-31 23:59:59' }, ['创建 不限~2026-01-31']],
  [
    { gmtCreate_begin: '2026-01-01', gmtCreate_end: '2026-01-31' },
    { gmtCreate_begin: '2026-01-01 00:00:00', gmtCreate_end: '2026-01-31 23:59:59' },
    ['创建 2026-01-01~2026-01-31'],
  ],
  [{ receiveMode: '1' }, { receiveMode: '1' }, []],
])('%o', (values, query, chips) => {
  const filter = useFilter(productFilterFields(noOptions, noOptions));
  Object.assign(filter.values, values);
  expect(filter.query()).toEqual(query);
  expect(filter.chips.value.map(({ label, text }) => `${label} ${text}`)).toEqual(chips);

  // A range with two ends is a single chip, so removing it has to clear both.
  for (const { key } of filter.chips.value) filter.remove(key);
  expect(filter.chips.value).toEqual([]);
});
