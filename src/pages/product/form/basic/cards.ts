/*
 * Describes the cards of the basic section as data: each row names a form field, and the `shown`
 * and `text` functions read the state around it when the row is drawn. Texts are derived, never
 * stored: goods come from `boundGoodsText`, links from counting what `parseBuyLinks` finds in
 * `buyUrl`. So an older product with one plain address there reads "已配置 1 个", and an empty one
 * "未配置".
 */
import ProjectPicker from '@/components/choice/ProjectPicker.vue';
import { column, columnShown, configuredText, type FormCard } from '../card';
import { parseBuyLinks } from './buy-links';
import { choosesOneCompany } from './companies';
import { boundGoodsText } from './goods';

/**
 * A card with empty `rows` carries only its title, note and permission here. Without its
 * permission a card is gone: with the few rights in `cards.test.ts`, `basics` and `buying` are all
 * that is left.
 */
export const basicCards: readonly FormCard[] = [
  { key: 'templates', title: '产品模板', note: '应用模板可一键带入常用配置', permission: 'product:save4Template', rows: [] },
  {
    key: 'basics',
    title: '基本信息',
    rows: [
      {
        key: 'projectId',
        label: '项目',
        kind: 'own',
        component: ProjectPicker,
        props: { clearable: true },
        models: { projectName: 'projectName' },
        required: '请选择项目',
        permission: column('projectId_dictText'),
      },
      { key: 'name', label: '产品名', required: '请输入产品名', placeholder: '请输入产品名', maxLength: 200 },
      { key: 'productCode', label: '产品编码', placeholder: '请输入', permission: column('productCode') },
      { key: 'goodsId', label: '商品/方案', kind: 'value', text: boundGoodsText, shown: columnShown('barcode') },
      { key: 'description', label: '描述', kind: 'multiline', placeholder: '产品描述（选填）' },
      {
        key: 'totalTaoGiftMoney',
        label: '总淘礼金',
        kind: 'decimal',
        placeholder: '0',
        permission: column('totalTaoGiftMoney'),
        // The `id` is empty until a product is stored, so a new one doesn't show this row.
        shown: ({ id }) => id !== '',
      },
      { key: 'singleCompanyId', label: '公司', kind: 'value', shown: choosesOneCompany },
    ],
  },
  {
    key: 'buying',
    title: '购买链接与样图',
    rows: [
      { key: 'buyUrl', label: '购买链接', kind: 'value', text: ({ buyUrl }) => configuredText(parseBuyLinks(buyUrl).length, '个') },
      { key: 'hasReportLinkSelect', label: '报单可选购买链接', kind: 'switch', permission: 'product:multiBuyLink111' },
      { key: 'buySampleImg', label: '商品样图', kind: 'pictures', max: 1, addText: '上传', now: true, storedText: '上传成功' },
    ],
  },
  { key: 'companies', title: '绑定公司', note: '佣金占比合计须为 100%', permission: 'product:companyManage', rows: [] },
];
