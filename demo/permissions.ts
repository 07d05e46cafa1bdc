/** What the demo accounts may do. */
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

interface Rights {
  menus: string[];
  codes: string[];
}

const roles = {
  /** "*" would bring the prohibitions along, so that each right is held by its name. */
  owner: {
    menus: menus.map((menu) => menu.path),
    codes: rights.filter((code) => !variants.has(code)),
  },
  clerk: {
    menus: ['/quenta/product', '/quenta/order'],
    codes: [
      ...codesOf({
        order: 'edit statInfo userSelectSearch',
        product: 'search',
        ordercolumn: `
          account discount gmtCreate note orderNo orderStatus_dictText payTime platformName price productId_dictText
          projectId_dictText refundMoney trafficOrderNo`,
        productcolumn: 'discount gmtCreate hasShelf_dictText name productCode projectId_dictText',
      }),
      'restrict:refund_update_forbidden',
    ],
  },
  packer: {
    menus: ['/tarsel/warehouse-barcodes', '/tarsel/warehouse-entry-detail'],
    codes: rights.filter((code) => /^(warehouse|quenta:trafficCollect:)/.test(code)),
  },
} satisfies Record<string, Rights>;

export type Role = keyof typeof roles;

const held = new Map(Object.entries(roles).map(([role, { menus, codes }]) => [role, new Set([...menus, ...codes])]));

export const permissionsOf = (role: Role): ReadonlySet<string> => held.get(role)!;

/** The three lists as the app fetches them. A menu that the user may not open is declared only. */
export function permissionLists(role: Role) {
  const action = (code: string) => ({ action: code });
  const own = new Set<string>(roles[role].menus);
  return {
    auth: roles[role].codes.map(action),
    allAuth: [...menus.map((menu) => menu.path), ...rights, ...prohibitions].map(action),
    menu: menus
      .filter((menu) => own.has(menu.path))
      .map(({ path, name }) => ({ path, name, meta: { title: name }, children: [] })),
  };
}
