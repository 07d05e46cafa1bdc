/** The customer form as tables: five tabs, their cards and rows in the order in which they show. */
import type { CustomerUser } from '@/api/customer-user';
import { personControl, type CustomerOptions, type PersonField } from '@/components/customer/options';
import type { FormCard } from '@/components/form/cards';
import type { FormRow, RowBase } from '@/components/form/rows';
import type { OptionSource } from '@/composables/useOptions';
import { formatDateTime, isFlagOn } from '@/utils/format';
import { asText } from '@/utils/records';
import type { UserForm } from './record';

export interface UserFormTab {
  readonly key: 'basic' | 'payment' | 'relation' | 'talent' | 'other';
  readonly label: string;
  readonly cards: readonly FormCard<UserForm>[];
}

type Row = FormRow<UserForm>;
type Key = keyof UserForm;

const column = (name: string): string => `usercolumn:${name}`;
const text = (key: Key, label: string, more: Partial<RowBase<UserForm>> = {}): Row => ({ key, label, placeholder: label, permission: column(key), ...more });
const flag = (key: Key, label: string, hint: string, more: Partial<RowBase<UserForm>> = {}): Row => ({
  key,
  label,
  hint,
  kind: 'switch',
  values: [0, 1],
  permission: column(`${key}_dictText`),
  ...more,
});
type Stored = CustomerUser | undefined;
/** What was stored and can't be chosen reads as the record names it. */
const unlisted =
  (stored: Stored, key: Key, text = `${key}_dictText`) =>
  (form: UserForm): string | undefined =>
    asText(form[key]) === asText(stored?.[key as keyof CustomerUser]) ? asText(stored?.[text as keyof CustomerUser]) : undefined;
const select = (stored: Stored, key: Key, label: string, options: OptionSource, permission = column(`${key}_dictText`)): Row => ({
  key,
  label,
  kind: 'select',
  options,
  blank: '请选择',
  permission,
  unlisted: unlisted(stored, key),
});
/** `others` are those whom another row of the same field offers. */
const person = (stored: Stored, key: PersonField, label: string, options: CustomerOptions, permission: string, others?: OptionSource): Row => ({
  key,
  label,
  ...personControl(options, key),
  permission,
  unlisted: (form: UserForm) =>
    others?.options.value.find(({ value }) => value === asText(form[key]))?.label ??
    unlisted(stored, key, key === 'belongEmployeeId' ? 'employeeName' : undefined)(form),
});

/** `stored` is absent for a new customer. */
export const userFormTabs = (options: CustomerOptions, stored: Stored): readonly UserFormTab[] => [
  {
    key: 'basic',
    label: '基础信息',
    cards: [
      {
        key: 'basic',
        title: '基础信息',
        note: '登录账号、用户类型与启用状态',
        rows: [
          { key: 'account', label: '账号', placeholder: '必填', required: '请填写账号' },
          { key: 'password', label: '密码', kind: 'password', placeholder: '必填', required: '请填写密码', shown: !stored },
          {
            key: 'roleId',
            label: '用户类型',
            kind: 'select',
            options: options.roles,
            placeholder: '选择用户类型',
            required: '请选择用户类型',
            permission: column('userType_dictText'),
            unlisted: unlisted(stored, 'roleId'),
            changed(form) {
              form.userType = options.roles.options.value.find(({ value }) => value === form.roleId)?.userType ?? '';
            },
          },
          select(stored, 'taxPayerType', '纳税人分类', options.taxPayerTypes),
          flag('autoAdjustCompany', '自动调整公司', '纳税人分类为一般纳税人时可开启', { shown: ({ taxPayerType }) => Number(taxPayerType) === 1 }),
          select(stored, 'channelSource', '渠道来源', options.channelSources),
          select(stored, 'hasSupportInvoice', '能否开票', options.invoicing),
          // The back office ties it to the column of bank cards. It can't be emptied: that would shut the customer out.
          { key: 'state', label: '状态', kind: 'select', options: options.states, permission: column('bankCardNumber'), unlisted: unlisted(stored, 'state') },
        ],
      },
    ],
  },
  {
    key: 'payment',
    label: '收款信息',
    cards: [
      {
        key: 'payment',
        title: '收款信息',
        note: '返款与对账使用的收款账号',
        rows: [
          text('wechatName', '微信号'),
          text('alipayName', '支付宝姓名', { required: '请填写支付宝姓名' }),
          text('alipayAccount', '支付宝账号', { required: '请填写支付宝账号' }),
          text('wechatPayCode', '微信收款码'),
          text('aliPayCode', '支付宝收款码'),
        ],
      },
    ],
  },
  {
    key: 'relation',
    label: '归属关系',
    cards: [
      {
        key: 'relation',
        title: '归属关系',
        note: '助手、员工、渠道总与介绍人归属',
        rows: [
          person(stored, 'kefuSystemUserId', '绑定助手', options, column('kefuSystemUserId_dictText')),
          person(stored, 'belongEmployeeId', '所属员工', options, column('employeeName')),
          person(stored, 'belongChannelBossId', '所属渠道总', options, 'user:belongChannelBossId', options.channelBossesOfType6),
          // The same field, with the people whom accounts of type 6 may choose.
          person(stored, 'belongChannelBossId', '所属渠道总1', { ...options, channelBosses: options.channelBossesOfType6 }, 'user:accountType6', options.channelBosses),
          person(stored, 'introducerId', '介绍人', options, column('introducerId_dictText')),
        ],
      },
    ],
  },
  {
    key: 'talent',
    label: '团长信息',
    cards: [
      {
        key: 'talent',
        title: '团长信息',
        note: '群主与团长身份标记',
        rows: [
          flag('hasGroupOwner', '是否是群主', '标记该用户为群主账号'),
          flag('hasTalent', '是否团长', '开启后可生成团长编码'),
          {
            key: 'talentCode',
            label: '团长编码',
            kind: 'value',
            text: ({ talentCode }) => talentCode || '保存后自动生成',
            permission: column('talentCode'),
            shown: ({ hasTalent, talentCode }) => isFlagOn(hasTalent) || Boolean(talentCode),
          },
        ],
      },
    ],
  },
  {
    key: 'other',
    label: '时间与备注',
    cards: [
      ...(stored
        ? [
            {
              key: 'time',
              title: '时间',
              note: '系统记录，不可修改',
              rows: [{ key: 'account', label: '注册时间', kind: 'value', text: () => formatDateTime(stored.gmtCreate || stored.createTime) } as const],
            },
          ]
        : []),
      {
        key: 'remark',
        title: '备注',
        note: '用户别名等备注信息',
        rows: [{ key: 'remark', label: '备注', kind: 'multiline', placeholder: '用户别名' }],
      },
    ],
  },
];
