/** What the recycle bin calls its three kinds of records, in the order of its tabs. */
export const recycleTabTexts = {
  order: {
    menu: '/quenta/QntOrderRecycle',
    label: '订单',
    unit: '条',
    desc: '恢复误删订单，或彻底清理不再需要的数据',
    placeholder: '输入订单号，多个可用逗号分隔',
    tip: '删除时间倒序 · 支持批量恢复',
    empty: '没有找到已删除的订单',
    emptySub: '换个条件试试，或确认订单是否已被彻底删除',
  },
  product: {
    menu: '/recyclebin/product',
    label: '产品',
    unit: '个',
    desc: '查看已删除产品，恢复后重新回到产品列表',
    placeholder: '输入产品名或产品 ID',
    tip: '删除时间倒序 · 支持批量恢复',
    empty: '没有找到已删除的产品',
    emptySub: '换个条件试试，或确认产品是否已被彻底删除',
  },
  user: {
    menu: '/recyclebin/user',
    label: '用户',
    unit: '个',
    desc: '查看已删除用户，恢复后重新回到用户列表',
    placeholder: '搜索账号',
    tip: '注册时间倒序 · 仅支持恢复',
    empty: '没有找到已删除的用户',
    emptySub: '换个条件试试，或确认用户是否已被彻底删除',
  },
} as const;

/**
 * Derived from the keys above, so a new kind there makes the compiler ask for its entry in each
 * table typed by RecycleKind.
 */
export type RecycleKind = keyof typeof recycleTabTexts;
/**
 * Object.keys keeps the order in which these keys are written: order, product, user. Moving a
 * block moves its tab, and may change which kind opens first.
 */
export const recycleKinds = Object.keys(recycleTabTexts) as RecycleKind[];
