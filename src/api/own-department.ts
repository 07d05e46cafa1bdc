/** The department of whoever is signed in. */
import { apiGet, succeeded } from '@/utils/request';

interface OwnDepartment {
  /** Several are parted by ";", or as people part them; the first one counts. */
  domain?: string;
}

/** Where its customers report, as "https://…"; empty for a department without a domain. */
export async function loadDepartmentSite(): Promise<string> {
  const department = succeeded(await apiGet<OwnDepartment>('/sys/sysDepart/getLoginUserDepart'));
  const domain = department?.domain?.split(/[;；,，\s]+/).find(Boolean)?.replace(/^https?:\/\/|\/+$/g, '');
  return domain ? `https://${domain}` : '';
}
