/** Who works for the business and its partners outside the department of the demo accounts. */
import { department, departments } from '../departments/departments.ts';
import { moment, type DataSet } from '../store.ts';
import type { Account } from './account.ts';
import type { RoleCode } from './permissions.ts';

const families = Object.entries({ 林: 'lin', 何: 'he', 高: 'gao', 罗: 'luo', 梁: 'liang', 宋: 'song', 唐: 'tang', 许: 'xu', 邓: 'deng', 曹: 'cao', 彭: 'peng' });
/** Men's and women's names by turns. */
const given = Object.entries({
  晓峰: 'xf', 雨桐: 'yt', 志远: 'zy', 文静: 'wj', 建国: 'jg', 思琪: 'sq', 浩然: 'hr', 美玲: 'ml', 子轩: 'zx', 丽娜: 'ln', 俊辉: 'jh', 雅琴: 'yq', 国栋: 'gd',
});

const posts: Record<string, RoleCode[]> = {
  集团财务部: ['finance', 'finance'],
  报单部: ['recorder', 'recorder', 'recorder', 'recorder'],
  客服部: ['service', 'service'],
};

/** Branches that were founded lately have nobody yet, nor have the newest partners. */
const newBranches = /^A01A0[34]/;
const staffedDepartments = 18;

type Colleague = Pick<Account, 'username' | 'realname' | 'orgCode'> & { readonly role: RoleCode; readonly more: Partial<Account> };

export function colleagues(data: DataSet): Colleague[] {
  const places = departments(data)
    .filter(({ id, orgCode }) => id !== department.id && !newBranches.test(orgCode))
    .slice(0, staffedDepartments);
  const people = places.flatMap((place) => (posts[place.departName] ?? ['channel_boss' as const]).map((role) => ({ place, role })));
  return people.map(({ place, role }, index): Colleague => {
    const [family, name] = [families[index % families.length]!, given[index % given.length]!];
    const leads = role === 'channel_boss';
    // Whoever leads the whole group keeps the system too.
    const person = index === 0 ? { username: 'admin', realname: '系统管理员', role: 'admin' as const } : { username: family[1] + name[1], realname: family[0] + name[0], role };
    return {
      ...person,
      orgCode: place.orgCode,
      more: {
        accountType: leads ? 5 : 2,
        createTime: moment(-395 + index * 8, '14:10:00'),
        status: index % 11 === 7 ? 2 : 1,
        deleted: index % 17 === 9,
        profile: profileOf(person.username, index + 10, {
          sex: index % given.length % 2 ? 2 : 1,
          userIdentity: leads ? 2 : 1,
          departIds: leads ? [place, ...places.filter(({ parentId }) => parentId === place.id)].map(({ id }) => id).join(',') : '',
          domain: place.domain,
        }),
      },
    };
  });
}

/** What the back office has on file about one of its users. */
export const profileOf = (username: string, number: number, more: Record<string, unknown> = {}): Account['profile'] => ({
  workNo: `G${String(number).padStart(4, '0')}`,
  sex: 2,
  birthday: `${1978 + (number % 23)}-0${1 + (number % 9)}-1${number % 10}`,
  phone: `139${20_000_000 + number * 73_129}`,
  email: `${username}@velquo.example`,
  telephone: '',
  userIdentity: 1,
  departIds: '',
  activitiSync: '1',
  domain: '',
  cosCdnBaseUrl: '',
  avatar: '',
  ...more,
});
