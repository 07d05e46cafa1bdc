/** The filters and the sorting of the product list. */
import { parentRefundStatuses, refundWays } from '@/api/product-rules';
import ProjectPicker from '@/components/choice/ProjectPicker.vue';
import type { FilterCard, FilterLayout, FilterTab } from '@/components/filter/FilterDrawer.vue';
import type { FilterField } from '@/components/filter/useFilter';
import { flagOptions, ynOptions } from '@/components/form/yes-no';
import { companyControl } from '@/components/product/company-shares';
import type { OptionSource } from '@/composables/useOptions';
import type { SelectOption } from '@/utils/dict';

/**
 * Shared by the product's own shelf state and that of the upper product. The values are the texts
 * '1' and '0', not booleans, so code that compares them has to compare with text.
 */
const shelfOptions = [
  { label: '已上架', value: '1' },
  { label: '已下架', value: '0' },
];

/**
 * The key does two jobs: it names the filter value and it forms the column permission.
 * choice('hasOver', ...) asks for productcolumn:hasOver_dictText, so renaming a key here also
 * changes the right that the field asks for. Fields whose right doesn't follow this pattern, such
 * as companyId with companyIds_dictText, are written out in full instead.
 */
const choice = (key: string, label: string, chip: string, options: readonly SelectOption[]): FilterField => ({
  key,
  label,
  chip,
  kind: 'choice',
  options,
  permission: `productcolumn:${key}_dictText`,
});

/**
 * Leaves out kind and chip, and its permission has no _dictText ending: text('barcode', ...) asks
 * for productcolumn:barcode. Callers that need more spread the result and add to it, as barcode
 * does with trimmed and id with a shorter chip.
 */
const text = (key: string, label: string): FilterField => ({ key, label, permission: `productcolumn:${key}` });

/** In the order in which the chips show. */
export const productFilterFields = (companies: OptionSource, upperConfigs: OptionSource): readonly FilterField[] => [
  {
    key: 'projectId',
    label: '项目',
    kind: 'own',
    component: ProjectPicker,
    models: { projectName: 'projectName' },
    permission: 'productcolumn:projectId_dictText',
  },
  text('productCode', '产品编码'),
  text('goodsName', '商品名称'),
  { ...text('barcode', '商品条码'), trimmed: true },
  { ...text('id', '产品 ID'), chip: '产品ID' },
  {
    key: 'upperConfigId',
    label: '上级配置',
    kind: 'search',
    options: upperConfigs,
    searchHint: '搜索平台/上级名',
    emptyText: '暂无上级配置',
    permission: 'productcolumn:upperReportPlatform',
  },
  { ...text('upperProductId', '上级产品 ID'), chip: '上级产品ID' },
  {
    key: 'productSource',
    label: '来源',
    chip: '产品来源',
    kind: 'choice',
    options: [
      { label: '搬砖产品', value: 'brick' },
      { label: '自营产品', value: 'self' },
    ],
    // The choice goes out under another name: 'brick' becomes hasUpperProduct '1' and 'self'
    // becomes '0'. Whatever isn't 'brick' ends as '0', so a third source would need a branch of
    // its own here.
    send: (value) => ({ hasUpperProduct: value === 'brick' ? '1' : '0' }),
  },
  {
    key: 'companyId',
    label: '所属公司',
    chip: '公司',
    ...companyControl(companies),
    blank: '全部公司',
    permission: 'productcolumn:companyIds_dictText',
  },
  choice('hasShelf', '上架状态', '上架', shelfOptions),
  choice('upperShelfStatus', '上级上架', '上级上架', shelfOptions),
  choice('hasOver', '是否完结', '完结', ynOptions),
  choice('hasActShow', '是否活动页', '活动页', ynOptions),
  choice('hasPresale', '是否预售', '预售', ynOptions),
  choice('hasShuahuo', '是否刷货', '刷货', flagOptions),
  choice('hasShowQuota', '显示额度', '显示额度', ynOptions),
  choice('hasCollectTrafficNo', '收集物流', '收集物流', flagOptions),
  choice('hasCollectMcount', '收集件数', '收集件数', flagOptions),
  choice('hasCollectShippingAddress', '收集地址', '收集地址', flagOptions),
  choice('hasCollectFreightFee', '收集运费', '收集运费', flagOptions),
  choice('hasRefundFillTraffic', '已返款可填物流', '已返款可填物流', flagOptions),
  choice('autoSyncToJunior', '同步下级', '同步下级', flagOptions),
  choice('syncTrafficNoToUpper', '物流单同步上级', '物流单同步上级', flagOptions),
  choice('hasSettlement', '已结算', '已结算', flagOptions),
  choice('hasSettlementNeedImg', '需收图结算', '需收图结算', flagOptions),
  choice('parentRefundStatus', '上级返款', '上级返款', parentRefundStatuses),
  choice('refundCalWay', '返款方式', '返款方式', refundWays),
  choice('inRefundCalWay', '成本方式', '成本方式', refundWays),
  {
    key: 'gmtCreate_begin',
    end: 'gmtCreate_end',
    label: '日期区间',
    chip: '创建',
    kind: 'dateRange',
    permission: 'productcolumn:gmtCreate',
  },
  // Decided by the account's channels; no control shows or changes it.
  { key: 'receiveMode', label: '', chipText: () => '' },
];

/**
 * The field names are plain strings, so the compiler doesn't notice one that matches no key in
 * productFilterFields. Rename a key there and here together.
 */
const card = (title: string, description: string, fields: string[]): FilterCard => ({ title, description, fields });

/**
 * Each entry in a card is the key of a field from productFilterFields. The order here is that of
 * the drawer and is independent of the chips: upperProductId stands before upperConfigId here, but
 * after it in the field list. The date range is listed by gmtCreate_begin alone, since that field
 * names gmtCreate_end as its own end. receiveMode is in no card, which keeps it out of the drawer;
 * a new field likewise has to be added to a card to get its place.
 */
const tabs: readonly FilterTab[] = [
  {
    key: 'keyword',
    label: '关键词',
    cards: [
      card('关键词检索', '按项目、编码、条码等精确定位', [
        'projectId',
        'productCode',
        'goodsName',
        'barcode',
        'id',
        'upperProductId',
        'upperConfigId',
        'companyId',
      ]),
    ],
  },
  {
    key: 'status',
    label: '状态',
    cards: [
      card('产品来源', '搬砖产品（有上级）/ 自营产品', ['productSource']),
      card('上下架与状态', '上架、完结、活动与预售等产品属性', [
        'hasShelf',
        'upperShelfStatus',
        'hasOver',
        'hasActShow',
        'hasPresale',
        'hasShuahuo',
        'hasShowQuota',
      ]),
    ],
  },
  {
    key: 'collect',
    label: '收集',
    cards: [
      card('报单收集', '报单页需要客户填写的内容', [
        'hasCollectTrafficNo',
        'hasCollectMcount',
        'hasCollectShippingAddress',
        'hasCollectFreightFee',
      ]),
    ],
  },
  {
    key: 'settle',
    label: '结算',
    cards: [
      card('结算与同步', '返款后的物流补充、结算与同步开关', [
        'hasRefundFillTraffic',
        'autoSyncToJunior',
        'syncTrafficNoToUpper',
        'hasSettlement',
        'hasSettlementNeedImg',
      ]),
    ],
  },
  {
    key: 'refund',
    label: '返款',
    cards: [card('返款与成本', '上级返款状态与返款/成本计算方式', ['parentRefundStatus', 'refundCalWay', 'inRefundCalWay'])],
  },
  {
    key: 'date',
    label: '时间',
    cards: [card('创建时间', '按产品创建日期过滤', ['gmtCreate_begin'])],
  },
];

/**
 * A constant, whereas productFilterFields is a function: the layout holds only titles and keys,
 * while the fields need the option sources for companies and upper configurations that the caller
 * passes in.
 */
export const productFilterLayout: FilterLayout = {
  title: '筛选产品',
  subtitle: '按项目、状态、收集、结算与返款分区域设置',
  tabs,
};

/** The server knows these sort keys; an empty one is its own order. */
export const productSortOptions = [
  { label: '默认', value: '' },
  { label: '创建时间倒序', value: 'a.gmt_create desc' },
  { label: '创建时间升序', value: 'a.gmt_create asc' },
  { label: '上架产品在前', value: 'a.has_shelf desc,a.gmt_create desc' },
  { label: '置顶在前', value: 'a.top_order asc,a.gmt_create desc' },
];
