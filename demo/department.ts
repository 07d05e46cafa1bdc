/** The department of whoever is signed in, and its settings. */
import { department } from './accounts.ts';
import { newArea, ok } from './area.ts';
import { seeded } from './store.ts';

const departFeature = seeded(() => ({
  sysOrgCode: department.orgCode,
  /** 1: report links on the department's domain, 2: mini-program links. */
  reportLinkType: 1,
  warehouseMatchRule: 1,
  productSettingDefaultValue: JSON.stringify({ hasCollectTrafficNo: 1, maxReportInterval: '30' }),
}));

export const departmentArea = newArea()
  .get('/sys/sysDepart/getLoginUserDepart', () => ok({ ...department, domain: 'baodan.velquo.example;bd2.velquo.example' }))
  .get('/quenta/qntDepartFeature/getDepartFeatureData', (c) => ok(departFeature(c.var.data)));
