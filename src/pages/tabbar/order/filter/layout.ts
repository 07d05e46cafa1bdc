/** How the order filters are laid out in their drawer. */
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { advancedOrderFilters, dateRangeOrderFilters, keywordOrderFilters } from './fields';

/**
 * For a date range this is the begin key, which stands for the whole range.
 */
const keys = (fields: readonly { readonly key: string }[]): string[] => fields.map(({ key }) => key);

/**
 * Takes the advanced filters as an argument, so those left out for want of the AI audit get no
 * place here either. They are split by besideUsers: the marked ones go to the user tab, the rest
 * to the property tab, and each lands on exactly one card. trafficOrderNo is filtered out of the
 * keyword filters because the basic tab already shows it.
 */
export function orderFilterLayout(advanced: ReturnType<typeof advancedOrderFilters>): FilterLayout {
  // The keys written out here must match those of orderFilterFields letter by letter, as plain
  // strings are not checked against it. Date ranges need the suffix "_begin"; "gmtCreate" alone
  // would name no filter.
  return {
    title: '筛选订单',
    subtitle: '按基础、用户、属性与时间分区域设置',
    tabs: [
      {
        key: 'basic',
        label: '基础',
        cards: [
          {
            title: '项目与产品',
            description: '按项目、订单状态、产品与产品来源定位',
            fields: ['projectIds', 'orderStatuses', 'productIds', 'productSource'],
          },
          { title: '上级与渠道', description: '按上级订单状态与渠道状态过滤', fields: ['upperOrderStatus', 'upperChannelStatus'] },
          { title: '物流', description: '按物流单号定位', fields: ['trafficOrderNo'] },
        ],
      },
      {
        key: 'user',
        label: '用户',
        cards: [
          {
            title: '用户信息',
            description: '按用户、微信号、微信昵称与用户类型过滤',
            fields: ['userIds', 'account', 'registerWechatNickName', 'roleIds'],
          },
          {
            title: '文本扩展',
            description: '按备注、编码、条码、地址等文本条件过滤',
            fields: ['upperConfigIds', ...keys(keywordOrderFilters).filter((key) => key !== 'trafficOrderNo'), ...keys(advanced.filter(({ besideUsers }) => besideUsers))],
          },
        ],
      },
      {
        key: 'extend',
        label: '属性',
        cards: [
          {
            title: '订单属性',
            description: '按图片、发票、结算、平台与异常等状态过滤',
            fields: keys(advanced.filter(({ besideUsers }) => !besideUsers)),
          },
        ],
      },
      {
        key: 'date',
        label: '时间',
        cards: [
          {
            title: '报单与打款',
            description: '按报单、打款、上级打款与渠道打款时间过滤',
            fields: ['gmtCreate_begin', 'confirmRefundTime_begin', 'upperConfirmRefundTime_begin', 'inRefundTime_begin'],
          },
          { title: '其他时间', description: '按公司变更、付款、收货、返款与结算时间过滤', fields: keys(dateRangeOrderFilters) },
        ],
      },
    ],
  };
}
