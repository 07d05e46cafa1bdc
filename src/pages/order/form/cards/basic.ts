/*
 * Builds the cards of the order form for basics, status, custom fields and everything else. Plain
 * rows come from the helpers in ./rows, while the user and product pickers and the discount switch
 * are written out because they need a component or values of their own. Callbacks receive the
 * order being edited, whereas `stored` holds the one to compare with, so a rule can tell what was
 * there before the edit. Product, SKU and option state comes in through the page object. The name
 * of a newly chosen customer lives here, beside the order.
 */
import { ref } from 'vue';
import { hasStatus } from '@/api/order-rules';
import ProductPicker from '@/components/choice/ProductPicker.vue';
import UserPicker from '@/components/choice/UserPicker.vue';
import type { FormCard } from '@/components/form/cards';
import { useOptions, type OptionSource } from '@/composables/useOptions';
import { sysUserDictCode } from '@/utils/dict';
import { followSource } from '@/utils/follow-source';
import { formatDateTime, isFlagOn, isMissing } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import { asText } from '@/utils/records';
import { getUserInfo } from '@/utils/session';
import type { Order } from '@/api/order';
import type { OrderPage } from '../context';
import { column } from '../record';
import {
  amount,
  choice,
  day,
  isStored,
  moment,
  ownAmount,
  ownText,
  ownValue,
  statusOf,
  storedValue,
  text,
  value,
  yesNo,
  type OrderRow,
} from './rows';

/**
 * Passed to options.dictionary as a dictionary code, the way sysUserDictCode is for the
 * assistants. The condition keeps couriers with status 1, and sort_no sets their order. The
 * courier row uses expressCompanyName both as its key and as its text field, so the name itself is
 * what the order holds.
 */
const couriers = 'qnt_express_company where status=1 order by sort_no asc,company_name,company_name';

/**
 * One filled field out of the four is enough, and the three customer rows then appear together. An
 * order with nothing but an avatarUrl therefore shows them too, with the nickname written as '-'.
 * An order without an id never passes, whatever its fields hold.
 */
const isKnownCustomer = (order: Order): boolean =>
  isStored(order) && ['registerAccount', 'registerWechatNickName', 'userAlias', 'avatarUrl'].some((field) => !isMissing(order[field]));
/** The server knows it, and the screen shows it only then. */
const happened = (key: string, label: string): OrderRow => ownValue(key, label, { shown: (order) => isStored(order) && !isMissing(order[key]) });

/**
 * The wording of one picker. `search` sets the title as placeholder first and spreads this object
 * after it, so a placeholder given here wins and one left out leaves the title standing, as in the
 * courier row.
 */
interface Search {
  title: string;
  searchHint: string;
  emptyText: string;
  placeholder?: string;
}
/** `text` is the record's field that names what is chosen, also to whom it can't be offered. The right bears its name. */
const search = (key: string, label: string, text: string, options: OptionSource | ((order: Order) => OptionSource), sheet: Search): OrderRow => ({
  key,
  label,
  kind: 'search',
  permission: column(text),
  // Read from the order at each call, so the name comes with the record and doesn't depend on
  // loaded options.
  unlisted: (order) => asText(order[text]),
  options,
  placeholder: sheet.title,
  ...sheet,
});

/** Whoever reports an order is nobody's assistant for it. */
const assistants = (all: OptionSource): OptionSource =>
  useOptions(async () => {
    // The load has to end before state and options are read. A failure noted in the state is
    // turned into a throw, so that this loader fails as well instead of passing off a filtered
    // list as the answer. The filter compares strictly with the user's id as text, so an option
    // goes only if its value is that same string.
    await all.load();
    if (all.state.value === 'failed') throw new Error();
    return all.options.value.filter(({ value }) => value !== asText(getUserInfo()?.id));
  });

/**
 * Each call creates its own `reporter` and its own assistants source, so two sets of cards share
 * neither. The `custom` helper makes five rows for a prefix, and the permission function is
 * optional: the extendField rows get a right from it, the completeExtendField rows get none.
 */
export function basicCards({ stored, options, choices, skus, product, shippingAddresses, productPicked }: OrderPage): readonly FormCard<Order>[] {
  const custom = (prefix: string, hint: string, permission?: (key: string) => string): OrderRow[] =>
    [1, 2, 3, 4, 5].map((place) => {
      // Counts from 1, so 'extendField' gives extendField1 to extendField5. The same key names the
      // order's field, finds the caption and is handed to the permission function, so the three
      // must keep the same spelling.
      const key = `${prefix}${place}`;
      return text(key, () => product.captions[key] ?? '', {
        placeholder: `${hint}${place}`,
        // A caption that is absent or empty hides the row, so the '' the label falls back to
        // belongs to a hidden row. Label and condition are functions because the captions can
        // change with the product; the permission is worked out once, when the rows are built.
        shown: () => Boolean(product.captions[key]),
        permission: permission?.(key),
      });
    });
  /** The name of the chosen customer; the server gets his id alone. */
  const reporter = ref<string>();

  // The array is built once per call. What depends on the order or on page state sits in functions
  // such as `shown`, `disabled` and `check`; a value read directly here would stay as it was at
  // the time of the call.
  return [
    {
      key: 'basic',
      title: '基础信息',
      rows: [
        {
          key: 'userId',
          label: '报单用户',
          kind: 'own',
          component: UserPicker,
          // A picked name goes into `reporter` and not into the order. Until then `reporter` is
          // undefined and the order's own userId_dictText is used. Since `??` falls back only on
          // null or undefined, an empty name from the picker stays empty and doesn't bring the old
          // one back.
          props: (order) => ({
            label: '报单用户',
            userName: reporter.value ?? order.userId_dictText,
            'onUpdate:userName': (name: string) => (reporter.value = name),
          }),
          permission: column('registerAccount'),
          // The picker gives way once the order carries a registerAccount. On a stored order the
          // account row of the next group then shows it as a plain value.
          shown: ({ registerAccount }) => isMissing(registerAccount),
          // Each has his own.
          changed: (order, before) => followSource(order, 'shippingAddressId', before, order.userId, ''),
        },
      ],
      groups: [
        {
          title: '用户信息',
          rows: [
            value('registerAccount', '账号', { shown: isKnownCustomer }),
            value('account', '微信号', { shown: isKnownCustomer }),
            value('registerWechatNickName', '微信昵称', {
              shown: isKnownCustomer,
              // Name 'Ann' with alias 'A1' gives 'Ann/A1', a missing name gives '-/A1', and with
              // neither the row reads '-'. An empty string counts as missing here.
              text: ({ registerWechatNickName: name, userAlias: alias }) => `${name || '-'}${alias ? `/${alias}` : ''}`,
            }),
            storedValue('hasSupportInvoice_dictText', '能否开票'),
          ],
        },
        {
          title: '产品与金额',
          rows: [
            {
              key: 'productId',
              label: '产品',
              kind: 'own',
              component: ProductPicker,
              props: { onChange: productPicked },
              models: { productName: 'productName' },
            },
            {
              key: 'hasUpdateDiscount',
              label: '沿用新产品折扣',
              hint: '打开后，订单折扣和成本将修改为新产品设置',
              kind: 'switch',
              values: [0, 1],
              shown: product.isAnother,
              // As it will stand.
              on: ({ hasUpdateDiscount }) => !product.isKnown() || isFlagOn(hasUpdateDiscount),
              // Belongs together with `on` above: while the product isn't known the switch reads
              // as on and can't be moved, even if hasUpdateDiscount is 0. Once it is known, the
              // flag alone decides the position.
              disabled: () => !product.isKnown(),
              changed: product.followTerms,
            },
            storedValue('projectId_dictText', '项目'),
            storedValue('productCode', '产品编码'),
            storedValue('companyName', '公司'),
            storedValue('sourceCompanyName', '源公司'),
            happened('companyChangeTime', '公司变更时间'),
            happened('followTime', '跟单时间'),
            storedValue('invoiceFileName', '发票'),
            amount('price', '金额', {
              required: true,
              least: 0,
              // Objects only when a price that was stored has been cleared. With 100 stored and
              // the field emptied the message appears; an order stored without a price passes this
              // check while still empty. A new price is also handed to followSource together with
              // the order as it was, for the sake of actualPayMoney.
              check: (order) => (isMissing(order.price) && !isMissing(stored.value.price) ? '请填写金额' : undefined),
              changed: (order, before) => followSource(order, 'actualPayMoney', before, order.price, order.price),
            }),
            ownAmount('taoGiftMoney', '淘礼金'),
            ownAmount('maxSettlePrice', '最大结算金额'),
            ownAmount('approveBeforeMoney', '核准前金额'),
            { ...text('orderNo', '订单号', { required: true, placeholder: '请输入订单号', copied: true }), kind: 'code' },
            value('skuText', '规格', { below: true, shown: () => skus.shown.value }),
          ],
        },
      ],
    },
    {
      key: 'status',
      title: '状态',
      rows: [
        choice('orderStatus', '订单状态', choices.orderStatus, {
          shown: isStored,
          // What was chosen by mistake can be taken back.
          disabled: () => statusOf(stored.value) > 9 && !hasStatus(stored.value, 'refused') && hasPermission('order:disableUpdateOrderStatus'),
        }),
        text('auditFailReason', '审核失败原因', { shown: (order) => hasStatus(order, 'refused') }),
        choice('platMatchStatus', '匹配状态', choices.platMatchStatus, { permission: column('platMatchStatus_dictText') }),
        choice('exceptionStatus', '异常状态', choices.exceptionStatus, { permission: column('exceptionStatus_dictText') }),
        text('exceptionReason', '异常原因', {
          permission: column('exceptionStatus_dictText'),
          // Number() lets 99 and '99' both match, while a missing or empty status gives NaN or 0
          // and hides the row. The reason uses the same right as the status it explains.
          shown: ({ exceptionStatus }) => Number(exceptionStatus) === 99,
        }),
        text('lostOrderReason', '丢单原因', { permission: 'order:recordOrder', shown: (order) => hasStatus(order, 'lost') }),
        value('reportFailReason', '推送失败', { shown: ({ failProcessStatus }) => Number(failProcessStatus) === 1 }),
      ],
    },
    { key: 'custom', title: '扩展字段', rows: [...custom('extendField', '扩展字段', column), ...custom('completeExtendField', '收货扩展')] },
    {
      key: 'others',
      title: '备注与其它',
      rows: [
        {
          ...search('shippingAddressId', '发货地址', 'shippingAddressInfo', shippingAddresses, {
            title: '选择发货地址',
            searchHint: '搜索收货人/电话/地址',
            emptyText: '该用户暂无地址',
            placeholder: '选择地址',
          }),
          // Addresses belong to a user, so there is nothing to choose from until userId is set. It
          // stands after the spread because `search` takes no such setting.
          disabled: ({ userId }) => isMissing(userId),
        },
        search('forwardingAddressId', '转寄地址', 'forwardingAddressInfo', options.forwardingAddresses, {
          title: '选择转寄地址',
          searchHint: '搜索转寄地址',
          emptyText: '暂无转寄地址',
          placeholder: '选择地址',
        }),
        text('customerNote', '客户备注'),
        ownText('note', '管理员备注'),
        choice('financialTag', '财务标签', choices.financialTag, { permission: column('financialTag_dictText'), blank: '请选择' }),
        ownText('jdAccount', '京东账号'),
        ...[text('receiveGoodCity', '收件省市'), text('goodName', '商品名称'), text('alipayName', '支付宝名称')].map((row) => ({
          ...row,
          permission: column('jdAccount'),
        })),
        search('customerInfoId', '客户', 'customerWechatNumber', options.customers, {
          title: '选择客户',
          searchHint: '搜索客户名/微信号',
          emptyText: '暂无客户',
        }),
        yesNo('hasOrderImgAudit', '订单图已确认'),
        yesNo('hasCompleteImgAudit', '完成图已确认'),
        yesNo('hasToLedger', '登记到台账', [1, 0]),
        search('belongAssistantId', '所属助手', 'belongAssistantId_dictText', assistants(options.dictionary(sysUserDictCode)), {
          title: '选择所属助手',
          searchHint: '搜索姓名/账号',
          emptyText: '暂无用户',
          placeholder: '选择助手',
        }),
        search('belongGroupId', '所属群主', 'belongGroupOwner', options.groupOwners, {
          title: '选择所属群主',
          searchHint: '搜索账号/微信名',
          emptyText: '暂无群主',
          placeholder: '选择群主',
        }),
        moment('gmtCreate', '报单时间', { shown: isStored }),
        moment('payTime', '付款时间'),
        day('receiptTime', '收货日期', { kept: false }),
        ownText('agentNote', '(项目名)', { placeholder: '代理额外增加字段' }),
        ownText('agentSecondNote', '(折扣)', { placeholder: '代理额外增加字段' }),
        { ...ownText('trafficOrderNo', '物流单号'), kind: 'waybills' },
        search('expressCompanyName', '快递公司', 'expressCompanyName', options.dictionary(couriers), {
          title: '选择快递公司',
          searchHint: '搜索快递公司',
          emptyText: '暂无快递公司',
        }),
        ownText('receiverInfo', '收货地址'),
        ownText('receiverPhone', '收货电话'),
        value('productNote', '产品备注'),
        value('productNote2', '产品备注2'),
        storedValue('hasSettlement_dictText', '是否已结算'),
        choice('bossSettlementStatus', '老板结算状态', choices.bossSettlementStatus, {
          shown: isStored,
          permission: column('bossSettlementStatus_dictText'),
        }),
        ownValue('belongEmployeeId_dictText', '所属员工'),
        value('gmtModified', '修改时间', { shown: isStored, text: ({ gmtModified }) => formatDateTime(gmtModified) }),
        ownValue('hasShuahuo_dictText', '是否刷货单'),
      ],
    },
  ];
}
