/** Departments as the back office keeps them: companies, what belongs to them, posts. */
import { findListed } from '@/utils/current-record';
import { apiDelete, apiGet, apiPost, apiPut, succeeded, type ListReply, type PageQuery, type ResponseEnvelope } from '@/utils/request';
import type { Figure, Id } from './values';

export const departApi = '/sys/sysDepart';

export interface SysDepart {
  id: Id;
  parentId?: Id | null;
  departName?: string;
  orgCode?: string;
  /** 1 company, 2 department, 3 post. */
  orgCategory?: Figure;
  departOrder?: Figure;
  mobile?: string | null;
  fax?: string | null;
  address?: string | null;
  memo?: string | null;
  /** Several are parted by ";". */
  domain?: string | null;
  miniShortCodes?: string | null;
  shopShowDomain?: string | null;
  expireTime?: string | null;
  delFlag?: Figure;
}

/** A row of the tree, behind its parent. */
export interface DepartTreeOption {
  readonly id: string;
  readonly departName: string;
  readonly orgCode: string;
  /** 0 for a department without parent. */
  readonly depth: number;
}

/** Depth first, in the server's order; what hangs below a deleted or unknown department is not there. */
export function flattenDepartTree(records: readonly SysDepart[]): DepartTreeOption[] {
  const children = new Map<string, SysDepart[]>();
  for (const record of records) {
    if (String(record.delFlag) === '1') continue;
    const parent = String(record.parentId ?? '');
    children.set(parent, [...(children.get(parent) ?? []), record]);
  }
  const rows: DepartTreeOption[] = [];
  const seen = new Set<string>();
  function walk(parent: string, depth: number): void {
    for (const { id, departName = '', orgCode = '' } of children.get(parent) ?? []) {
      // Two that name each other as parent would never end.
      if (seen.has(String(id))) continue;
      seen.add(String(id));
      rows.push({ id: String(id), departName, orgCode, depth });
      walk(String(id), depth + 1);
    }
  }
  walk('', 0);
  if (rows.length === 0) walk('0', 0);
  return rows;
}

/** The whole tree; rejects when it did not come, so that nobody takes it for empty. */
export const loadDepartTreeOptions = async (): Promise<DepartTreeOption[]> =>
  flattenDepartTree(succeeded(await apiGet<SysDepart[]>(`${departApi}/listAll`)) ?? []);

export const listDeparts = (query: PageQuery): Promise<ListReply<SysDepart>> => apiGet(`${departApi}/list`, query);

/** A department as it stands now; only its name finds it. */
export const getDepart = ({ id, departName }: SysDepart): Promise<ResponseEnvelope<SysDepart>> => findListed(listDeparts, id, { departName: `*${departName}*` });

let saves = 0;
/** Changes when a department is saved on this phone: pages that stay alive ask for the own one again. */
export const departVersion = (): number => saves;

/** A known department travels whole: what the body leaves out the server empties. */
export async function saveDepart(body: Partial<SysDepart>): Promise<ResponseEnvelope> {
  try {
    return await (body.id ? apiPut(`${departApi}/edit`, body) : apiPost(`${departApi}/add`, body));
  } finally {
    // Also after a lost reply, which may have been a success.
    saves++;
  }
}

/** With all that hangs below it. */
export const deleteDepart = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${departApi}/delete`, { id });
export const deleteDeparts = (ids: readonly Id[]): Promise<ResponseEnvelope> => apiDelete(`${departApi}/deleteBatch`, { ids: ids.join(',') });
