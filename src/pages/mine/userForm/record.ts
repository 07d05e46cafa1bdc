/** What the form holds of a customer, how it starts and what is saved. */
import { listCustomerUsers, type CustomerUser } from '@/api/customer-user';
import type { CustomerRole } from '@/api/customer-role';
import { settings } from '@/settings';
import { isRecord, recordsOf } from '@/utils/records';
import { apiGet, requestClient, type ResponseEnvelope } from '@/utils/request';
import { requestSigner } from '@/utils/signer';

const newUser = {
  account: '',
  password: settings.defaultUserPassword,
  roleId: '' as CustomerUser['roleId'],
  userType: 1 as CustomerRole['userType'],
  taxPayerType: '' as CustomerUser['taxPayerType'],
  autoAdjustCompany: 0 as CustomerUser['autoAdjustCompany'],
  channelSource: 1 as CustomerUser['channelSource'],
  hasSupportInvoice: '' as CustomerUser['hasSupportInvoice'],
  state: 1 as CustomerUser['state'],
  wechatName: '',
  wechatNickName: '',
  phone: '',
  alipayName: '',
  alipayAccount: '',
  wechatPayCode: '',
  aliPayCode: '',
  kefuSystemUserId: '' as CustomerUser['kefuSystemUserId'],
  belongEmployeeId: '' as CustomerUser['belongEmployeeId'],
  belongChannelBossId: '' as CustomerUser['belongChannelBossId'],
  introducerId: '' as CustomerUser['introducerId'],
  hasGroupOwner: 0 as CustomerUser['hasGroupOwner'],
  hasTalent: 0 as CustomerUser['hasTalent'],
  talentCode: '',
  remark: '',
};

export type UserForm = typeof newUser;

export const newUserForm = (): UserForm => ({ ...newUser });

/** Every value as the server holds it, also where it holds none: what nobody touches goes back as it came. */
export function toUserForm(user: CustomerUser): UserForm {
  const held = Object.keys(newUser).map((key) => [key, user[key as keyof CustomerUser] ?? null]);
  return { ...(Object.fromEntries(held) as UserForm), password: '', remark: user.remark || user.note || '' };
}

/** Looks into the list where the server doesn't give the record by its id; another customer is never taken for it. */
export async function loadCustomer(id: string): Promise<ResponseEnvelope<CustomerUser>> {
  const reply = await apiGet<CustomerUser>('/quenta/qntUser/queryById', { id }, { silentError: true }).catch(() => undefined);
  if (reply?.success && isRecord(reply.result, id)) return reply;
  const { result, ...envelope } = await listCustomerUsers({ id, pageSize: 1 });
  if (!envelope.success) return { ...envelope, result: undefined };
  const user = recordsOf(result).find((one) => isRecord(one, id));
  return user ? { ...envelope, result: user } : { success: false, message: '该用户已被删除' };
}

interface SaveFlags {
  /** 1: the discounts of the customer's orders follow the new user type. */
  hasUpdateOrder: 0 | 1;
  /** 1: the orders of the former employee go to the new one. */
  hasTransferBelongEmployeeOrders: 0 | 1;
}

export function saveCustomerUser(form: UserForm, stored: CustomerUser | undefined, flags: SaveFlags): Promise<ResponseEnvelope> {
  const { password, ...fields } = form;
  const data = {
    ...fields,
    ...flags,
    account: form.account.trim(),
    // The older twin would bring a cleared remark back.
    ...((form.remark || stored?.note) && { note: form.remark }),
    ...(stored ? { id: stored.id } : { password }),
  };
  const url = `/quenta/qntUser/${stored ? 'edit' : 'add'}`;
  const header = { 'X-Sign': requestSigner.getSign(url, data), 'X-TIMESTAMP': requestSigner.getDateTimeToString() };
  return requestClient.request({ url, method: stored ? 'PUT' : 'POST', data, header });
}
