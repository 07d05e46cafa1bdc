/** The department of whoever is signed in, and its settings. */
import { accounts, department } from './accounts.ts';
import { newArea, ok } from './area.ts';
import { pageOf } from './list.ts';
import { seeded } from './store.ts';

export const departFeature = seeded(() => ({
  sysOrgCode: department.orgCode,
  /** 1: report links on the department's domain, 2: mini-program links. */
  reportLinkType: 1,
  /** 1: parcels hold products, 2: goods of the library. */
  warehouseMatchRule: 1,
  /** 1: a waybill may be taken in once for each file, 0: once for the department. */
  warehouseFileUniqueMode: 0,
  aiAuditTotalQuota: 12_000,
  aiAuditUsedCount: 480,
  productSettingDefaultValue: JSON.stringify({ hasCollectTrafficNo: 1, maxReportInterval: '30' }),
}));

export const departmentArea = newArea()
  .get('/sys/sysDepart/getLoginUserDepart', () => ok({ ...department, domain: 'baodan.velquo.example;bd2.velquo.example' }))
  .get('/sys/user/getCurrentUserDeparts', () => ok({ list: [department], orgCode: department.orgCode }))
  .get('/sys/user/queryUserComponentData', (c) => {
    const { departId, pageNo, pageSize } = c.var.params;
    const people = departId === department.id ? accounts(c.var.data) : [];
    return ok(pageOf(people.map(({ id, username, realname }) => ({ id, username, realname })), { pageNo, pageSize }));
  })
  .get('/quenta/qntDepartFeature/getDepartFeatureData', (c) => ok(departFeature(c.var.data)))
  .get('/quenta/qntDepartFeature/queryBySysOrgCode', (c) =>
    ok(c.var.params.sysOrgCode === department.orgCode ? departFeature(c.var.data) : null),
  );

/** Another way of working, for tests and walks: POST "/jeecg-boot/demo/department" {warehouseMatchRule: 2}. */
export const departmentControl = newArea().post('/demo/department', (c) => ok(Object.assign(departFeature(c.var.data), c.var.params)));
