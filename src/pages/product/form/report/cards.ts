/*
 * Describes the two cards of the report section as data: what a customer has to fill in, and the
 * limits on reporting. The list is built once on import, so whatever depends on the current form
 * or on rights is given as a function and asked later. The rules about waybills, counts and
 * receiving by the piece come from `interlocks`, from which `productBody` also takes them, so that
 * the form and the saved product agree.
 */
import { hiddenReportFieldOptions } from '@/api/product-rules';
import { isNumberOrEmpty } from '@/utils/numbers';
import { column, columnShown, type FormCard } from '../card';
import { collectsCount, collectsTrafficNo, isDiscountRefundWay, isPieceReceiveMode, needsTrafficNo, showAddress } from '../interlocks';
import type { FormKey } from '../record';

/**
 * `as const` keeps `kind` the literal 'switch' instead of a string, also where a row spreads the
 * result and adds to it.
 */
const collects = (key: FormKey, label: string, hint?: string) => ({ key, label, hint, kind: 'switch' }) as const;
/** Most have a column of their own. */
const collectsOwn = (key: FormKey, label: string, hint?: string) => ({
  ...collects(key, label, hint),
  permission: column(`${key}_dictText`),
});

export const reportCards: readonly FormCard[] = [
  {
    key: 'collected',
    title: '报单收集',
    note: '客户报单时需要填写/上传的内容',
    rows: [
      { ...collects('hasCollectCompleteImg', '收集完成图', '不收集时，用户不用传图即可申请返款'), disabled: isPieceReceiveMode },
      { ...collectsOwn('hasOptionalOrderImg', '订单图非必填', '报单页订单图可传可不传'), disabled: isPieceReceiveMode },
      collects('hasCollectMultiOrder', '支持收集多单', '订单号支持多单输入，并自动拆分为多笔订单'),
      {
        ...collects('hasCollectMcount', '收集件数', '按折扣时需勾选；到手价、固定金额默认收集，不受此开关控制'),
        // Only a discount way leaves the choice to the user. `collectsCount` also decides what is
        // saved: a stored 1 under way '2' goes out as 0.
        disabled: (form) => !isDiscountRefundWay(form),
        on: collectsCount,
      },
      collectsOwn('hasCollectCommentImg', '收集评价图'),
      collectsOwn('hasCollectGuanguangImg', '收集逛逛图'),
      collectsOwn('hasCollectShippingAddress', '收集发货地址'),
      {
        ...collectsOwn('hasCollectTrafficNo', '收集物流单号', '勾选收集运费/刷货产品/已返款可填物流时强制开启'),
        // While something else needs the waybill number, the switch can't be turned off. With
        // freight collected and this field stored as 0, 1 is saved.
        disabled: (form) => isPieceReceiveMode(form) || needsTrafficNo(form),
        on: collectsTrafficNo,
      },
      {
        ...collects('hasCollectExpressCompany', '收集快递公司', '填写物流单号时需同时选择快递公司'),
        // `columnShown` returns a function, so it is called here to combine both conditions. A
        // stored 1 without a waybill number is saved as 0, whatever this row shows.
        shown: (form) => collectsTrafficNo(form) && columnShown('hasCollectExpressCompany_dictText')(),
      },
      collectsOwn('syncTrafficNoToUpper', '物流单同步给上级', '推单时同步物流单号，需上级产品也开启收集物流单号'),
      collectsOwn('hasCollectFreightFee', '收集运费', '运费参与返款计算，在原返款基础上加上该值'),
      {
        ...collects('hasRefundFillTraffic', '已返款可填物流/运费', '已返款订单仍可补充/修改物流单号和运费，已签收的物流单号仍不可改'),
        shown: columnShown('hasRefundFillTraffic_dictText'),
      },
      collectsOwn('hasSupportUpdatePrice', '支持修改金额', '客户可在报单查单页修改金额'),
      { ...collects('hasPremiseDiscount', '报单时填折扣', '报单时要求填写折扣'), permission: column('hasPremiseDiscount') },
      collectsOwn('hasRefundedUploadOverImg', '已返款支持传完成图'),
      { ...collectsOwn('hasShuahuo', '刷货产品'), changed: showAddress },
      {
        key: 'reportAddressCount',
        label: '展示地址数',
        hint: '报单页每批随机展示的刷货地址数',
        kind: 'count',
        min: 1,
        max: 100,
        placeholder: '1',
        // A hidden count is saved as it was when the form was opened: with 3 stored and 9 typed, 3
        // is sent once `hasShuahuo` is off.
        shown: ({ hasShuahuo }) => hasShuahuo,
      },
    ],
  },
  {
    key: 'limits',
    title: '报单限制',
    rows: [
      { key: 'startTime', label: '开始报单', kind: 'date', time: '00:00:00', placeholder: '不限' },
      { key: 'endTime', label: '结束报单', kind: 'date', time: '23:59:59', placeholder: '不限' },
      {
        // Drawn with `maxOrderPrice` beside it.
        key: 'minOrderPrice',
        label: '金额范围',
        hint: '不在范围内不能提交',
        kind: 'decimal',
        placeholder: '最小',
        permission: column('minOrderPrice'),
        // Takes both ends of the range, because `maxOrderPrice` has no row of its own in this card
        // to report its fault.
        check({ minOrderPrice, maxOrderPrice }) {
          // Comes before the comparison: text that is no number would become NaN, which compares
          // as false, and the range would pass.
          if (!isNumberOrEmpty(maxOrderPrice)) return '金额范围格式错误';
          // An empty maximum sets no limit. Without this condition it would count as 0, and a
          // minimum of 50 alone would look reversed. An empty minimum does count as 0, and equal
          // ends are allowed.
          const isReversed = maxOrderPrice.trim() !== '' && Number(minOrderPrice) > Number(maxOrderPrice);
          return isReversed ? '金额范围的最小值不能大于最大值' : undefined;
        },
      },
      { key: 'maxReportInterval', label: '付款天数限制', hint: '付款超过该天数禁止报单', kind: 'whole', unit: '天', placeholder: '不限' },
      {
        key: 'reportHiddenFields',
        label: '隐藏字段',
        hint: '隐藏后客户报单不用填；隐藏金额则订单金额默认为 0',
        kind: 'choice',
        multiple: true,
        options: hiddenReportFieldOptions,
      },
    ],
  },
];
