/** Roles of customer users. */
import type { CustomerRole } from '../../src/api/customer-role.ts';
import { newArea, ok } from '../area.ts';
import { pageOf } from '../list.ts';
import { moment, seeded } from '../store.ts';

/**
 * Seeds nine customer roles and serves them page by page, with a keyword that must occur in the
 * role name, case included.
 */
export const roles = seeded((): (CustomerRole & { id: string; roleName: string })[] => {
  // More roles without a type than products have extended discount columns.
  const names: [name: string, userType?: number][] = [
    ['散客', 1],
    ['代理', 2],
    ['同行', 3],
    ['团长', 4],
    ['校园大使'],
    ['企业采购'],
    ['直播间'],
    ['社群老客'],
    ['线下门店'],
  ];
  // Ids follow the position, "1" to "9", so inserting a name in the middle shifts the later ids.
  // Creation offsets run from -380 to -212 in steps of 21. Spreading an undefined type adds no key
  // at all.
  return names.map(([roleName, userType], index) => ({
    id: String(index + 1),
    roleName,
    ...(userType && { userType }),
    createTime: moment(-380 + index * 21, '10:00:00'),
  }));
});

export const customerRoles = newArea().get('/quenta/qntRole/list', (c) =>
  ok(pageOf(roles(c.var.data), c.var.params, { keyword: (role, value) => role.roleName.includes(value) })),
);
