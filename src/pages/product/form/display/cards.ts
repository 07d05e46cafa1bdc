/*
 * Lays out the display section as two cards, one of switches and one for who may see the product.
 * The audience rows are generated from `audienceLists`, so a list added there gets its row here,
 * and `visibleRange` decides which of them show. The WeChat blacklist doesn't depend on that
 * range.
 */
import { visibleRanges } from '@/api/product-rules';
import { column, type FormCard, type ProductRow } from '../card';
import type { FormKey } from '../record';
import { audienceLists, selectedCountText } from './audience';

const flag = (key: FormKey, label: string, hint?: string, permission?: string): ProductRow => ({ key, label, hint, kind: 'switch', permission });
/**
 * The permission follows from the key: 'hasShelf' asks for the column 'hasShelf_dictText'.
 * Renaming a key therefore changes the right it needs.
 */
const ownFlag = (key: FormKey, label: string, hint?: string): ProductRow => flag(key, label, hint, column(`${key}_dictText`));

export const displayCards: readonly FormCard[] = [
  {
    key: 'states',
    title: '展示与状态',
    rows: [
      ownFlag('hasShelf', '上架'),
      flag('hasShowQuota', '显示额度', '关闭后不对客户显示额度'),
      flag('hasActShow', '活动页显示', '关闭后不在报单端活动列表页显示'),
      flag('hasPresale', '预售', '适用于需要上传尾款图的场景'),
      ownFlag('autoSyncToJunior', '自动同步给下级', '允许该产品自动同步到下级系统'),
      ownFlag('hasSettlement', '已结算', '仅做标记'),
      ownFlag('hasSettlementNeedImg', '需收图结算', '仅做标记'),
      flag('hasOver', '已完结', '仅做标记；已完结产品在订单筛选中默认不显示'),
    ],
  },
  {
    key: 'audience',
    title: '可见范围',
    rows: [
      { key: 'visibleRange', label: '可见范围', kind: 'choice', options: visibleRanges },
      ...audienceLists.map(
        ({ key, label, range }): ProductRow => ({
          key,
          label,
          kind: 'value',
          // Counts the ids in the comma-separated text, blanks left out: '3, 8,' reads "已选 2 个",
          // and an empty list gives no text.
          text: (form) => selectedCountText(form[key]),
          // With '3' the two black lists show; the white ones are hidden but keep their ids.
          shown: ({ visibleRange }) => visibleRange === range,
        }),
      ),
      {
        key: 'blackWechatList',
        label: '微信号黑名单',
        hint: '对本产品及所有下级产品生效，名单内的微信号无法访问报单链接',
        kind: 'multiline',
        maxLength: 4000,
        placeholder: '多个微信号用逗号或换行分隔',
        permission: column('blackWechatList'),
      },
    ],
  },
];
