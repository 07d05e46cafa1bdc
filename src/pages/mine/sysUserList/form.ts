/** The form of a back-office user as a table, and what of it the server gets. */
import SearchSelect from '@/components/choice/SearchSelect.vue';
import type { FormGroup } from '@/components/form/cards';
import type { FormRow } from '@/components/form/rows';
import type { OptionSource } from '@/composables/useOptions';
import { storedImages, toImageList, type ImageEntry } from '@/utils/files/image-list';
import { isMobileNumber } from '@/utils/numbers';
import { longestPassword } from '@/utils/password';
import { asText } from '@/utils/records';
import { checkSysUserUnique, type SysUser, type SysUserPlaces } from './calls';
import { activitiSyncOptions, sysUserIdentityOptions, type SysUserOptions } from './options';

/**
 * The values as the fields hold them: text throughout, apart from the picture, so a missing number
 * is an empty text and not null. sysUserForm fills it from a record, and sysUserBody turns it into
 * what the server gets.
 */
interface SysUserForm {
  /** Empty for a new one. */
  id: string;
  username: string;
  /**
   * Starts empty for an existing account too, whose form doesn't show the field.
   */
  password: string;
  /**
   * Only compared with the password; it is no part of the body.
   */
  confirmpassword: string;
  realname: string;
  workNo: string;
  sex: string;
  birthday: string;
  phone: string;
  email: string;
  telephone: string;
  /** A superior is responsible for departments. */
  userIdentity: string;
  /** These three are ids joined by ",". */
  departIds: string;
  selectedroles: string;
  selecteddeparts: string;
  accountType: string;
  activitiSync: string;
  domain: string;
  cosCdnBaseUrl: string;
  /**
   * The row of this field allows one picture at most, though the value is a list.
   */
  avatar: ImageEntry[];
}

/** Roles and departments are no part of the listed record. */
export const sysUserForm = (user: Partial<SysUser> & Partial<SysUserPlaces> = {}): SysUserForm => ({
  id: asText(user.id),
  username: asText(user.username),
  password: '',
  confirmpassword: '',
  realname: asText(user.realname),
  workNo: asText(user.workNo),
  sex: asText(user.sex),
  birthday: asText(user.birthday).slice(0, 10),
  phone: asText(user.phone),
  email: asText(user.email),
  telephone: asText(user.telephone),
  userIdentity: asText(user.userIdentity) || '1',
  departIds: asText(user.departIds),
  selectedroles: asText(user.selectedroles),
  selecteddeparts: asText(user.selecteddeparts),
  accountType: asText(user.accountType),
  activitiSync: asText(user.activitiSync) || '1',
  domain: asText(user.domain),
  cosCdnBaseUrl: asText(user.cosCdnBaseUrl),
  avatar: toImageList(user.avatar),
});

/**
 * The empty text has to be caught first, because Number('') is 0 and would be sent as a real
 * value: '2' gives 2, '' gives null.
 */
const numberOrNull = (text: string): number | null => (text === '' ? null : Number(text));

/**
 * Leaves out id and password, so whoever needs them in the request has to add them. Texts are
 * trimmed just as the checks trim them: ' 13800010001 ' passes and goes out without its blanks.
 * departIds goes out empty unless the identity is '2', since the hidden field may still hold what
 * was chosen before the identity was switched back. An identity that gives no number becomes 1.
 */
export const sysUserBody = (form: SysUserForm) => ({
  username: form.username.trim(),
  realname: form.realname.trim(),
  workNo: form.workNo.trim(),
  sex: numberOrNull(form.sex),
  birthday: form.birthday,
  email: form.email.trim(),
  phone: form.phone.trim(),
  telephone: form.telephone.trim(),
  userIdentity: Number(form.userIdentity) || 1,
  departIds: form.userIdentity === '2' ? form.departIds : '',
  selectedroles: form.selectedroles,
  selecteddeparts: form.selecteddeparts,
  accountType: numberOrNull(form.accountType),
  activitiSync: form.activitiSync,
  domain: form.domain.trim(),
  cosCdnBaseUrl: form.cosCdnBaseUrl.trim(),
  avatar: storedImages(form.avatar),
});

/**
 * `column` is the name the server checks, `key` the one in the form, as work_no and workNo show.
 * The order decides which message takenValue gives.
 */
const uniqueFields = [
  { column: 'username', key: 'username', label: '用户账号' },
  { column: 'work_no', key: 'workNo', label: '工号' },
  { column: 'phone', key: 'phone', label: '手机号' },
  { column: 'email', key: 'email', label: '邮箱' },
] as const;

/** What somebody else has already, as the user is told: the first in this order, whichever reply comes first. */
export async function takenValue(form: SysUserForm): Promise<string | undefined> {
  // All questions go out at once. An empty value isn't asked about and counts as free, so two
  // users without an email don't clash. form.id goes along, so that the user's own record isn't
  // taken for somebody else's.
  const free = await Promise.all(
    uniqueFields.map(({ column, key }) => !form[key].trim() || checkSysUserUnique(column, form[key].trim(), form.id)),
  );
  // The answers keep the order of uniqueFields. [true, true, false, false] gives index 2, the
  // phone, though the email is taken as well. If none is false the index is -1, which finds no
  // entry, and the result is undefined.
  const taken = uniqueFields[free.indexOf(false)];
  return taken && `${taken.label}已存在`;
}

const isEmail = (text: string): boolean => /^[\w.+-]+@[\w-]+(\.[\w-]+)+$/.test(text);
/**
 * A 0 with two or three more digits, a hyphen, then seven or eight digits of which the first isn't
 * 0: 0571-1234567 passes, 01012345678 and 010-02345678 don't.
 */
const isLandline = (text: string): boolean => /^0\d{2,3}-[1-9]\d{6,7}$/.test(text);

/**
 * What differs between the three rows that choose several ids; `assigned` adds what they have in
 * common.
 */
interface Assigned {
  readonly key: 'departIds' | 'selectedroles' | 'selecteddeparts';
  readonly label: string;
  readonly title: string;
  readonly source: OptionSource;
  /**
   * Shown while nothing is chosen; 请选择 if left out.
   */
  readonly none?: string;
  readonly shown?: (form: SysUserForm) => boolean;
  /** While it isn't known what the user has, nothing can be added to it: why it isn't. */
  readonly unknown?: () => string;
}

/** Nothing here empties a choice with one tap: it takes away what somebody may do. */
const assigned = ({ key, label, title, source, none = '请选择', shown, unknown = () => '' }: Assigned): FormRow<SysUserForm> => ({
  key,
  label,
  shown,
  kind: 'own',
  component: SearchSelect,
  // The count comes from the joined text: 'a,b,c' gives 已选 3 项. Emptiness is tested before that,
  // because splitting an empty text still gives one part and would count as 1. A reason from
  // unknown() goes before both texts and disables the choice, so that nobody saves a selection
  // that lacks what the user already has.
  props: (form) => ({
    source,
    label,
    title,
    searchPlaceholder: `搜索${title}名称 / 编码`,
    searchFields: ['label', 'sub'],
    placeholder: unknown() || (form[key] ? `已选 ${form[key].split(',').length} 项` : none),
    multiple: true,
    confirm: true,
    clearable: false,
    disabled: unknown() !== '',
  }),
});

/**
 * The id alone decides: without one the account's name can be typed and the password rows are
 * shown, with one neither is the case.
 */
const isNew = ({ id }: SysUserForm): boolean => !id;
/**
 * Spread into both password rows, so that they keep the same length limit and appear together.
 */
const password = { kind: 'password', maxLength: longestPassword, shown: isNew } as const;

/** Rows stand in the order in which they are checked. */
export const sysUserFormGroups = (
  { sexes, accountTypes, roles, departs }: SysUserOptions,
  placesUnknown: () => string,
): readonly FormGroup<SysUserForm>[] => [
  {
    title: '基础信息',
    rows: [
      { key: 'username', label: '用户账号', required: '请输入用户账号', placeholder: '请输入用户账号', disabled: (form) => !isNew(form) },
      { key: 'password', label: '登录密码', ...password, required: '请输入登录密码', placeholder: '请输入登录密码' },
      {
        key: 'confirmpassword',
        label: '确认密码',
        ...password,
        required: '两次输入的密码不一致',
        placeholder: '请重新输入登录密码',
        // Compared exactly, with case and blanks: Abc-123 against abc-123 fails. An empty
        // confirmation gets the same text from `required`.
        check: ({ password, confirmpassword }) => (password === confirmpassword ? undefined : '两次输入的密码不一致'),
      },
      { key: 'realname', label: '用户姓名', required: '请输入用户姓名', placeholder: '请输入用户姓名' },
      { key: 'workNo', label: '工号', required: '请输入工号', placeholder: '请输入工号' },
      { key: 'sex', label: '性别', kind: 'select', options: sexes },
      { key: 'birthday', label: '生日', kind: 'date', placeholder: '选择日期' },
      {
        key: 'phone',
        label: '手机号码',
        kind: 'digits',
        required: '请输入手机号',
        placeholder: '请输入手机号',
        // Trimmed as in sysUserBody, so the number that is checked is the one that is sent.
        check: ({ phone }) => (isMobileNumber(phone.trim()) ? undefined : '请输入正确格式的手机号'),
      },
      {
        key: 'email',
        label: '邮箱',
        placeholder: '请输入邮箱',
        // The field may stay empty, but only a truly empty text passes untested: a single blank is
        // trimmed and then fails as an address.
        check: ({ email }) => (email === '' || isEmail(email.trim()) ? undefined : '请输入正确的邮箱'),
      },
      {
        key: 'telephone',
        label: '座机',
        placeholder: '区号-号码，如 010-12345678',
        // Optional in the same way as the email, down to the single blank that is refused.
        check: ({ telephone }) => (telephone === '' || isLandline(telephone.trim()) ? undefined : '请输入正确的座机号码'),
      },
    ],
  },
  {
    title: '身份与分配',
    rows: [
      { key: 'userIdentity', label: '身份', kind: 'choice', options: sysUserIdentityOptions },
      assigned({ key: 'departIds', label: '负责部门', title: '选择负责部门', source: departs, shown: ({ userIdentity }) => userIdentity === '2' }),
      assigned({ key: 'selectedroles', label: '角色分配', title: '选择角色', source: roles, none: '请选择角色', unknown: placesUnknown }),
      assigned({ key: 'selecteddeparts', label: '部门分配', title: '选择部门', source: departs, unknown: placesUnknown }),
    ],
  },
  {
    title: '账号类型与其它',
    rows: [
      { key: 'accountType', label: '账号类型', kind: 'select', options: accountTypes },
      { key: 'activitiSync', label: '工作流引擎', kind: 'choice', options: activitiSyncOptions },
      { key: 'domain', label: '域名', placeholder: '请输入域名' },
      { key: 'cosCdnBaseUrl', label: 'CDN', placeholder: '请输入CDN地址' },
      { key: 'avatar', label: '头像', kind: 'pictures', max: 1, addText: '上传', storedText: '上传成功', now: true },
    ],
  },
];
