/** What signed-in users ask about their own department. */
import { staff } from '../accounts/accounts.ts';
import { newArea, ok } from '../area.ts';
import { pageOf } from '../list.ts';
import { departFeature, department, departments } from './departments.ts';

/**
 * Answers what signed-in users ask about their own department, which is always the one fixed in
 * department. The full record is looked up in the stored list, so edits made by the back office
 * show here.
 */
export const ownDepartmentArea = newArea()
  .get('/sys/sysDepart/getLoginUserDepart', (c) => ok(departments(c.var.data).find(({ id }) => id === department.id)))
  .get('/sys/user/getCurrentUserDeparts', () => ok({ list: [department], orgCode: department.orgCode }))
  .get('/sys/user/queryUserComponentData', (c) => {
    const { departId, pageNo, pageSize } = c.var.params;
    // Another department gives an empty page, not a refusal.
    const people = departId === department.id ? staff(c.var.data) : [];
    return ok(pageOf(people.map(({ id, username, realname }) => ({ id, username, realname })), { pageNo, pageSize }));
  })
  .get('/quenta/qntDepartFeature/getDepartFeatureData', (c) => ok(departFeature(c.var.data)))
  .get('/quenta/qntDepartFeature/queryBySysOrgCode', (c) => {
    const { data, params } = c.var;
    // Without this check, asking for an unknown code would create settings for it; the answer is
    // null instead.
    const known = departments(data).some(({ orgCode }) => orgCode === params.sysOrgCode);
    return ok(known ? departFeature(data, String(params.sysOrgCode)) : null);
  });
