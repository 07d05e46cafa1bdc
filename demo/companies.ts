/** Companies that issue invoices, by id. */
export const companies: Record<string, string> = {
  301: '维阔供应链（上海）有限公司',
  302: '杭州岚石贸易有限公司',
  303: '苏州川合电子商务有限公司',
};
