/** Who may sign in. */
import { department } from '../departments/departments.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { demoPassword, newAccount, type Account } from './account.ts';
import { colleagues, profileOf } from './colleagues.ts';
import { rightsOf, roleIdOf, type RoleCode } from './permissions.ts';

/** Who works for the main account besides; each signs in as "owner" and the own name. */
const employees: [username: string, realname: string, role: RoleCode][] = [
  ['zhaoym', '赵一鸣', 'packer'],
  ['sunrx', '孙若曦', 'recorder'],
  ['qianhao', '钱浩', 'packer'],
  ['wuxt', '吴晓彤', 'service'],
  ['zhengkai', '郑凯', 'packer'],
  ['fengly', '冯丽雅', 'service'],
  ['chuyz', '褚远舟', 'recorder'],
  ['weiqing', '卫青岚', 'finance'],
  ['jiangbw', '蒋博文', 'packer'],
  ['shenjy', '沈佳怡', 'service'],
  ['hanlei', '韩磊', 'packer'],
  ['yangsq', '杨舒淇', 'recorder'],
];

/** The back office's users and the employees, also the deleted ones. Seeds and lists mostly want `staff`. */
export const accounts = seeded((data): Account[] => {
  const account = (id: number, username: string, realname: string, role: RoleCode, more: Partial<Account> = {}): Account =>
    newAccount(data, {
      id: `17600000000000002${String(id).padStart(2, '0')}`,
      username,
      realname,
      roleIds: [roleIdOf(role)],
      userCode: `VQ${1000 + id}`,
      createTime: moment(-400 + id * 37, '09:30:00'),
      ...more,
    });
  return [
    account(1, 'owner', '周岚', 'admin', { accountType: 1, profile: profileOf('owner', 1) }),
    account(2, 'clerk', '陈思远', 'recorder', { profile: profileOf('clerk', 2, { sex: 1 }) }),
    account(3, 'packer', '刘佳宁', 'packer', { mainAccount: 'owner' }),
    account(4, 'weak', '王梓涵', 'recorder', { password: '123456', profile: profileOf('weak', 4) }),
    account(5, 'expiring', '何俊杰', 'channel_boss', {
      accountType: 6,
      expireTime: moment(5, '23:59:59'),
      profile: profileOf('expiring', 5, { sex: 1 }),
    }),
    ...employees.map(([username, realname, role], index) =>
      account(20 + index, username, realname, role, { mainAccount: 'owner', createTime: moment(-330 + index * 25, '10:05:00') }),
    ),
    ...colleagues(data).map(({ username, realname, orgCode, role, more }, index) => account(40 + index, username, realname, role, { orgCode, ...more })),
  ];
});

/** Who works in the department of the demo accounts. */
export const staff = (data: DataSet): Account[] =>
  accounts(data).filter((account) => !account.deleted && account.orgCode === department.orgCode);

/** After a change of roles or of a department's rights: the server obeys at once, the app knows after its next sign-in. */
export function refreshRights(data: DataSet): void {
  for (const account of accounts(data)) account.permissions = rightsOf(data, account);
}

/** For the line that the development server prints. */
export const accountHints = [
  `owner / ${demoPassword}        周岚，全部权限`,
  `clerk / ${demoPassword}        陈思远，产品与订单`,
  `expiring / ${demoPassword}     何俊杰，账号即将到期`,
  'weak / 123456              王梓涵，登录后须重置密码',
  `owner + packer / ${demoPassword}  刘佳宁，员工登录`,
];
