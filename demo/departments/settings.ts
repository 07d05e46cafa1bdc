/** What the department's settings page reads and writes: one record a department, and who hears of reports. */
import { accounts } from '../accounts/accounts.ts';
import { features } from '../accounts/rights.ts';
import { needs, newArea, ok, refuse, text } from '../area.ts';
import { listOf, number, string, takes, truth } from '../forms.ts';
import { pageOf } from '../list.ts';
import { picture } from '../pictures.ts';
import { moment, seeded } from '../store.ts';
import { departFeature } from './departments.ts';

/** Accounts that follow the official account. */
const bindings = seeded((data) =>
  accounts(data)
    .filter(({ username }) => ['owner', 'clerk', 'zhaoym'].includes(username))
    .map((account, index) => ({
      id: String(index + 1),
      nickname: ['海边的风', '云朵', ''][index],
      headimgurl: index === 2 ? '' : picture('goods', account.realname),
      sysUserId: account.id,
      sysUserRealname: account.realname,
      sysUserUsername: account.username,
      createTime: moment(-index * 9, '10:12:00'),
    })),
);

/**
 * Made once from the names under the feature scope, such as "feature:hasStopJuniorPush" for that
 * name, and passed to both routes that change something here.
 */
const settingRights = features.feature.trim().split(/\s+/).map((name) => `feature:${name}`);

export const departmentSettings = newArea()
  .put(
    '/quenta/qntDepartFeature/edit',
    needs(...settingRights),
    takes({ refundRules: listOf({}), autoPushOrder: truth, autoRefundOrder: truth, hasStopJuniorPush: truth, reportLinkType: number, refundDesc: string }),
    (c) => {
      const { data, params, user } = c.var;
      // Has to come before the merge below: params are copied whole, sysOrgCode with them, so a
      // foreign code must be turned away first.
      if (text(params.sysOrgCode) !== user.orgCode) return refuse('只能修改本部门的设置');
      // Fields that were not sent keep their value.
      Object.assign(departFeature(data, user.orgCode), params);
      return ok(null, '编辑成功');
    },
  )
  .get('/quenta/qntWxMpBind/list', (c) => {
    // Indexed once, so that the page's records don't each search the accounts.
    const byId = new Map(accounts(c.var.data).map((account) => [account.id, account]));
    const page = pageOf(bindings(c.var.data), c.var.params);
    // Worked out on reading, so it follows the account as it is now. An account that is no longer
    // found counts as deleted too: undefined is not false, which gives 1.
    return ok({ ...page, records: page.records.map((one) => ({ ...one, sysUserDelFlag: byId.get(one.sysUserId)?.deleted === false ? 0 : 1 })) });
  })
  .delete('/quenta/qntWxMpBind/delete', needs(...settingRights), (c) => {
    const all = bindings(c.var.data);
    const index = all.findIndex(({ id }) => id === text(c.var.params.id));
    if (index < 0) return refuse('绑定不存在');
    // Changes the array in place; a filtered copy would leave the binding where it was.
    all.splice(index, 1);
    return ok(null, '解绑成功');
  });
