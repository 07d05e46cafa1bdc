/** What the back office's roles may do, and what their holders fetch of it. */
import { seeded, type DataSet } from '../store.ts';
import { actions, columns, features, menus, prohibitions } from './rights.ts';

const codesOf = (family: Record<string, string>): string[] =>
  Object.entries(family).flatMap(([scope, names]) =>
    names
      .trim()
      .split(/\s+/)
      .map((name) => `${scope}:${name}`),
  );

const rights = [actions, columns, features].flatMap(codesOf);

/** Those that switch the app to another way of working instead of adding to it. */
const variants = new Set(['product:refundCalByServiceFee', 'product:linkAddCode', 'user:accountType6']);

const pathOf = (menu: { path: string }): string => menu.path;

/** "*" would bring the prohibitions along, so that each right is held by its name. */
const everything = [...menus.map(pathOf), ...rights.filter((code) => !variants.has(code))];

const recording = [
  '/quenta/product',
  '/quenta/order',
  ...codesOf({
    order: 'edit statInfo userSelectSearch',
    product: 'batchOperate offShelf onShelf search',
    ordercolumn: `
      account discount gmtCreate note orderNo orderStatus_dictText payTime platformName price productId_dictText
      projectId_dictText refundMoney registerAccount trafficOrderNo`,
    productcolumn: 'discount gmtCreate hasShelf_dictText name productCode projectId_dictText',
  }),
  'restrict:refund_update_forbidden',
];

interface SystemRole {
  readonly id: string;
  readonly roleName: string;
  readonly roleCode: string;
  /** Made by the department for its employees. */
  readonly forEmployees: boolean;
  readonly rights: readonly string[];
}

const role = (id: number, roleCode: string, roleName: string, rights: readonly string[], forEmployees = true): SystemRole => ({
  id: `1760000000000003${String(id).padStart(3, '0')}`,
  roleCode,
  roleName,
  forEmployees,
  rights,
});

const roleTable = [
  role(1, 'admin', '主管理员', everything, false),
  role(2, 'channel_boss', '渠道总', everything, false),
  role(3, 'recorder', '录单员', recording),
  role(4, 'service', '客服', recording),
  role(5, 'finance', '财务', recording),
  role(6, 'packer', '仓库员', [
    '/tarsel/warehouse-barcodes',
    '/tarsel/warehouse-entry-detail',
    ...rights.filter((code) => /^(warehouse|quenta:trafficCollect:)/.test(code)),
  ]),
  // Sees customers, and changes nothing of them but their bank cards.
  role(7, 'user_viewer', '用户查看', rights.filter((code) => code.startsWith('usercolumn:'))),
];

export type RoleCode = 'admin' | 'channel_boss' | 'recorder' | 'service' | 'finance' | 'packer' | 'user_viewer';

export const systemRoles = (): readonly SystemRole[] => roleTable;

export const roleIdOf = (code: RoleCode): string => roleTable.find((one) => one.roleCode === code)!.id;

/** What departments have been refused, by organisation code; what is not listed is granted. */
export const withdrawnRights = seeded(() => new Map<string, ReadonlySet<string>>());

/** What someone may do at this moment: what the roles give and the department was not refused. */
export function rightsOf(data: DataSet, { roleIds, orgCode }: { roleIds: readonly string[]; orgCode: string }): ReadonlySet<string> {
  const withdrawn = withdrawnRights(data).get(orgCode);
  const held = roleTable.filter((one) => roleIds.includes(one.id)).flatMap((one) => one.rights);
  return new Set(withdrawn ? held.filter((code) => !withdrawn.has(code)) : held);
}

/** The three lists as the app fetches them. A menu that the user may not open is declared only. */
export function permissionLists(own: ReadonlySet<string>) {
  const action = (code: string) => ({ action: code });
  const paths = new Set(menus.map(pathOf));
  return {
    auth: [...own].filter((code) => !paths.has(code)).map(action),
    allAuth: [...paths, ...rights, ...prohibitions].map(action),
    menu: menus
      .filter((menu) => own.has(menu.path))
      .map(({ path, name }) => ({ path, name, meta: { title: name }, children: [] })),
  };
}
