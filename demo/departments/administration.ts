/** What the back office does with departments: their records, rights, quota of AI audits and API keys. */
import { randomBytes } from 'node:crypto';
import { accounts, refreshRights } from '../accounts/accounts.ts';
import { withdrawnRights } from '../accounts/permissions.ts';
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { download } from '../exports.ts';
import { flag, id, idsText, number, oneOf, string, takes, timeOrNull } from '../forms.ts';
import { pageOf, selectFrom } from '../list.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { departFeature, departments, type Department } from './departments.ts';
import { notGivenAtFirst, permissionTree, rightsById } from './permission-tree.ts';

/**
 * Serves the administration of departments: their records, sheets for import and export, rights,
 * audit quota and API keys. Departments form a tree through parentId, while accounts, withdrawn
 * rights, settings and keys refer to them by orgCode. That code is therefore made once, when a
 * department is added, and neither editing nor importing over a known department changes it.
 * Handlers change the stored objects and arrays in place, after their checks have passed.
 */
const find = (data: DataSet, departId: unknown): Department | undefined => departments(data).find((one) => one.id === text(departId));

/** These and all that hangs below them. */
function withChildren(data: DataSet, ids: readonly string[]): ReadonlySet<string> {
  const found = new Set(ids);
  let before: number;
  // A child may stand before its parent in the list, so one pass is not enough. With C below B
  // below A, listed as C, B, A, and starting from A, the first pass finds B, the second C, and the
  // third adds nothing and ends the loop. The set only grows, so the loop ends even if parents
  // formed a circle.
  do {
    before = found.size;
    for (const { id: own, parentId } of departments(data)) if (found.has(parentId)) found.add(own);
  } while (found.size > before);
  return found;
}

/**
 * The literal names also give fieldsOf its key type, so a text field added here is copied and
 * typed together.
 */
const texts = ['departName', 'orgCategory', 'mobile', 'fax', 'address', 'memo', 'domain', 'miniShortCodes', 'shopShowDomain'] as const;

function fieldsOf(params: Params): Omit<Department, 'id' | 'orgCode' | 'expireTime' | 'delFlag'> {
  const given = Object.fromEntries(texts.map((name) => [name, text(params[name])])) as Record<(typeof texts)[number], string>;
  // An order that is missing or not a number becomes 0.
  return { ...given, parentId: text(params.parentId), departOrder: Number(params.departOrder) || 0 };
}

/** The next free code below a parent, two digits a level. */
function newOrgCode(data: DataSet, parent: Department | undefined): string {
  // Codes of all departments, since a code must be unique in the whole list.
  const codes = new Set(departments(data).map(({ orgCode }) => orgCode));
  for (let place = 1; ; place++) {
    // Takes the lowest free number: below A01, with A01A01 and A01A03 in use, the result is
    // A01A02. Without a parent the code starts at the top level. Padding never cuts, so the
    // hundredth place would read A100.
    const code = `${parent?.orgCode ?? ''}A${String(place).padStart(2, '0')}`;
    if (!codes.has(code)) return code;
  }
}

function add(data: DataSet, fields: ReturnType<typeof fieldsOf>, expireTime: string | null = null): void {
  const orgCode = newOrgCode(data, find(data, fields.parentId));
  // Put in front, so the newest department is listed first.
  departments(data).unshift({ ...fields, id: newId(), orgCode, expireTime, delFlag: '0' });
}

function remove(data: DataSet, ids: readonly string[]): Response {
  // Deleting a department takes everything below it along, so the check on accounts must cover the
  // whole branch.
  const gone = withChildren(data, ids);
  const list = departments(data);
  const codes = new Set(list.filter((one) => gone.has(one.id)).map(({ orgCode }) => orgCode));
  // Accounts know their department by code, not by id. Those already deleted do not hold a
  // department back.
  if (accounts(data).some(({ deleted, orgCode }) => !deleted && codes.has(orgCode))) return refuse('部门或其下级还有在用的账号，不能删除');
  // Replaces the contents and keeps the array, which is the one the store hands out. The filtered
  // list is complete before splice removes anything.
  list.splice(0, Infinity, ...list.filter((one) => !gone.has(one.id)));
  return ok(null, '删除成功');
}

/**
 * Parts of a value match, with case counting; the list and the export share these filters.
 */
const like = {
  domain: (one: Department, value: string) => one.domain.includes(value),
  miniShortCodes: (one: Department, value: string) => one.miniShortCodes.includes(value),
};

const form = { departName: string, orgCategory: oneOf('1', '2', '3'), departOrder: number, parentId: string, expireTime: timeOrNull };

/**
 * Export writes these headings and import reads by them, so an exported sheet can be imported
 * again.
 */
const columns = {
  机构编码: 'orgCode',
  机构名称: 'departName',
  手机号: 'mobile',
  地址: 'address',
  域名: 'domain',
  小程序短码: 'miniShortCodes',
  过期时间: 'expireTime',
} as const;

/**
 * A key belongs to a department through its organisation code, so it needs no change when the
 * department is renamed or moved.
 */
interface ApiKey {
  id: string;
  sysOrgCode: string;
  keyName: string;
  accessKeyId: string;
  accessKeySecret: string;
  status: 0 | 1;
  note: string;
  createTime: string;
}

/**
 * Eight random bytes make 16 hex digits for the id, twenty make 40 for the secret. A new key
 * starts with status 1.
 */
const newKey = (sysOrgCode: string, keyName: string, note: string, createTime = moment()): ApiKey => ({
  id: newId(),
  sysOrgCode,
  keyName,
  accessKeyId: `VQAK${randomBytes(8).toString('hex').toUpperCase()}`,
  accessKeySecret: randomBytes(20).toString('hex'),
  status: 1,
  note,
  createTime,
});

/**
 * Only departments with a domain start with a key, one each.
 */
const apiKeys = seeded((data): ApiKey[] =>
  departments(data)
    .filter(({ domain }) => domain)
    .map(({ orgCode }) => newKey(orgCode, '默认密钥', '仓库系统同步订单', moment(-120, '15:20:00'))),
);
const findKey = (data: DataSet, keyId: unknown): ApiKey | undefined => apiKeys(data).find((one) => one.id === text(keyId));

/** Records that the job has not been over yet. */
const calculation = seeded(() => ({ waiting: 128 }));

const depart = '/sys/sysDepart';
const permission = '/sys/permission';
const keys = '/sys/velquoApiKey';
const feature = '/quenta/qntDepartFeature';
const right = needs('/isystem/depart');
const unknown = () => refuse('部门不存在或已删除');

export const departmentAdministration = newArea()
  .get(`${depart}/list`, right, (c) => ok(pageOf(departments(c.var.data), c.var.params, like)))
  .get(`${depart}/listAll`, needs('/isystem/depart', '/isystem/user'), (c) => ok(departments(c.var.data)))
  .post(`${depart}/add`, right, takes(form), (c) => {
    const fields = fieldsOf(c.var.params);
    // Names are compared exactly and across all departments, not only among those with the same
    // parent.
    if (departments(c.var.data).some(({ departName }) => departName === fields.departName)) return refuse('机构名称已存在');
    add(c.var.data, fields);
    return ok(null, '添加成功');
  })
  .put(`${depart}/edit`, right, takes({ ...form, id }), (c) => {
    const { data, params } = c.var;
    const known = find(data, params.id);
    if (!known) return unknown();
    const fields = fieldsOf(params);
    // An empty or unchanged parent needs no check.
    if (fields.parentId && fields.parentId !== known.parentId) {
      // withChildren includes the department itself, so one test covers both cases. Without it a
      // branch could hang below itself and lose its link to the top.
      if (withChildren(data, [known.id]).has(fields.parentId)) return refuse('上级部门不能是自己或自己的下级');
      if (!find(data, fields.parentId)) return refuse('上级部门不存在');
    }
    // fieldsOf leaves out the expiry, so it is set separately. The code stays, even below a new
    // parent, because accounts and rights refer to it.
    Object.assign(known, fields, { expireTime: params.expireTime });
    return ok(null, '修改成功');
  })
  .delete(`${depart}/delete`, right, takes({ id }), (c) => remove(c.var.data, [text(c.var.params.id)]))
  .delete(`${depart}/deleteBatch`, right, takes({ ids: idsText }), (c) => remove(c.var.data, idList(c.var.params.ids)))
  .get(`${depart}/exportXls`, right, (c) => {
    // Object.keys and Object.values run in the same order, which keeps cells under their headings.
    const rows = selectFrom(departments(c.var.data), c.var.params, like).map((one) => Object.values(columns).map((name) => one[name]));
    return download('部门.xlsx', [Object.keys(columns), ...rows]);
  })
  .post(`${depart}/importExcel`, right, async (c) => {
    const { file } = c.var.params;
    const rows = file instanceof File ? await readSheet(file) : undefined;
    // Rows without a name are dropped. A missing file leaves records undefined, and the next line
    // refuses that like an empty sheet.
    const records = rows && recordsIn(rows, columns).filter(({ departName }) => departName);
    if (!records?.length) return refuse('表格中没有数据');
    // The code serves only to find a known department and is kept out of the fields. A row whose
    // code is unknown becomes a new department with a code from newOrgCode.
    for (const { orgCode, expireTime, ...fields } of records) {
      const known = departments(c.var.data).find((one) => one.orgCode === orgCode);
      // An empty expiry cell keeps the date that is already stored.
      if (known) Object.assign(known, fields, { expireTime: expireTime || known.expireTime });
      else add(c.var.data, fieldsOf({ ...fields, orgCategory: '1' }), expireTime || null);
    }
    return ok(null, `成功导入 ${records.length} 个部门`);
  })

  .get('/sys/role/queryTreeList', right, () => ok({ treeList: permissionTree, ids: [...rightsById.keys()] }))
  .get(`${permission}/queryDepartPermission`, right, (c) => {
    const known = find(c.var.data, c.var.params.departId);
    if (!known) return unknown();
    // Until rights have been saved for a department, the common starting set applies.
    const withdrawn = withdrawnRights(c.var.data).get(known.orgCode) ?? notGivenAtFirst;
    // What is stored is the withdrawn codes, so the answer is the keys of all the others.
    return ok([...rightsById].filter(([, code]) => !withdrawn.has(code)).map(([key]) => key));
  })
  // Only what differs from the list that the user started from changes: somebody else may have saved meanwhile.
  .post(`${permission}/saveDepartPermission`, right, takes({ departId: id, permissionIds: string, lastpermissionIds: string }), (c) => {
    const { data, params } = c.var;
    const known = find(data, params.departId);
    if (!known) return unknown();
    // If the user started from 1,2 and sends 2,3, then 3 is given, 1 is withdrawn, and every other
    // right stays as stored.
    const [now, last] = [new Set(idList(params.permissionIds)), new Set(idList(params.lastpermissionIds))];
    // A copy, because the starting set is shared by all departments without a record of their own.
    const withdrawn = new Set(withdrawnRights(data).get(known.orgCode) ?? notGivenAtFirst);
    for (const [key, code] of rightsById) {
      if (now.has(key) && !last.has(key)) withdrawn.delete(code);
      if (last.has(key) && !now.has(key)) withdrawn.add(code);
    }
    withdrawnRights(data).set(known.orgCode, withdrawn);
    // Must follow the set above, so that the refresh works from the new rights.
    refreshRights(data);
    return ok(null, '保存成功');
  })

  .post(`${feature}/rechargeAiAuditQuota`, right, takes({ sysOrgCode: string, rechargeQuota: number }), (c) => {
    const { data, params } = c.var;
    // departFeature creates a record for whatever code it is given, so unknown codes have to be
    // stopped here.
    if (!departments(data).some(({ orgCode }) => orgCode === params.sysOrgCode)) return unknown();
    const record = departFeature(data, String(params.sysOrgCode));
    // Adds to the total and leaves the used count alone: a department starting at 500 has 600
    // after a recharge of 100.
    record.aiAuditTotalQuota += Number(params.rechargeQuota);
    return ok(`充值成功，总额度 ${record.aiAuditTotalQuota} 次`);
  })
  .post(`${feature}/updateDataCalTypeAndCalculate`, right, (c) => {
    const job = calculation(c.var.data);
    // Read before it is cleared: the first call reports 128 records, later ones that nothing is
    // waiting.
    const done = job.waiting;
    job.waiting = 0;
    return ok(done ? `已更新并计算 ${done} 条记录` : '没有需要更新的记录');
  })

  .get(`${keys}/listByDepart`, right, takes({ sysOrgCode: string }), (c) =>
    ok(apiKeys(c.var.data).filter(({ sysOrgCode }) => sysOrgCode === c.var.params.sysOrgCode)),
  )
  .post(`${keys}/generate`, right, takes({ keyName: string, note: string, sysOrgCode: string }), (c) => {
    const { keyName, note, sysOrgCode } = c.var.params;
    if (text(note).length > 255) return refuse('备注最多255字');
    apiKeys(c.var.data).unshift(newKey(text(sysOrgCode), text(keyName), text(note)));
    return ok(null, '生成成功');
  })
  .put(`${keys}/edit`, right, takes({ id, keyName: string, note: string }), (c) => {
    const known = findKey(c.var.data, c.var.params.id);
    if (!known) return refuse('密钥不存在或已删除');
    if (text(c.var.params.note).length > 255) return refuse('备注最多255字');
    // Only name and note change; the id and secret of the key stay as they were generated.
    Object.assign(known, { keyName: text(c.var.params.keyName), note: text(c.var.params.note) });
    return ok(null, '修改成功');
  })
  .post(`${keys}/status`, right, takes({ id, status: flag }), (c) => {
    const known = findKey(c.var.data, c.var.params.id);
    if (!known) return refuse('密钥不存在或已删除');
    known.status = c.var.params.status as 0 | 1;
    return ok(null, '操作成功');
  })
  .delete(`${keys}/delete`, right, takes({ id }), (c) => {
    const list = apiKeys(c.var.data);
    // The position is needed because the key is cut out of the stored array itself.
    const place = list.findIndex((one) => one.id === text(c.var.params.id));
    if (place < 0) return refuse('密钥不存在或已删除');
    list.splice(place, 1);
    return ok(null, '删除成功');
  });
