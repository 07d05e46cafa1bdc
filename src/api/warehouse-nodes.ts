/** The inbound catalogue: folders, and files that hold the waybill records. */
import { apiGet, apiPost, type ResponseEnvelope } from '@/utils/request';
import { numberIfExact, type Id } from './values';

/** The id of a file is the `groupId` of its waybill records. */
export interface WarehouseNode {
  id: Id;
  name?: string;
  /** 1: a folder; anything else: a file. */
  nodeType?: number | string;
  /** None at the top. */
  parentId?: Id | null;
  /** Nodes directly inside a folder. */
  childCount?: number;
  /** Waybill records in a file. */
  barcodeCount?: number;
  createTime?: string;
}

export const folderType = 1;
export const fileType = 2;

export const isFolderNode = ({ nodeType }: Pick<WarehouseNode, 'nodeType'>): boolean => Number(nodeType) === folderType;

const root = '/quenta/warehouse/group';

/** What lies directly in a folder, or at the top. */
export const listWarehouseGroups = (query: { parentId?: Id; keyword: string }): Promise<ResponseEnvelope<WarehouseNode[] | null>> =>
  apiGet(`${root}/list`, query);

/** Every folder and file of the catalogue. */
export const listAllWarehouseNodes = (): Promise<ResponseEnvelope<WarehouseNode[] | null>> => apiGet(`${root}/all`);

/** Every folder of the catalogue. */
export const listWarehouseFolders = (): Promise<ResponseEnvelope<WarehouseNode[] | null>> => apiGet(`${root}/folder/list`);

/** Without a parent it stands at the top. */
export const createWarehouseGroup = ({ name, nodeType, parentId }: { name: string; nodeType: number; parentId?: Id }): Promise<ResponseEnvelope> =>
  apiPost(`${root}/create`, { name, nodeType, ...(parentId !== undefined && { parentId: numberIfExact(parentId) }) });

export const renameWarehouseGroup = (id: Id, name: string): Promise<ResponseEnvelope> =>
  apiPost(`${root}/rename`, { id: numberIfExact(id), name });

/** To a folder, or to the top. */
export const moveWarehouseGroups = (ids: readonly Id[], target: Id | null): Promise<ResponseEnvelope> =>
  apiPost(`${root}/move`, { ids: ids.map(numberIfExact), targetParentId: target === null ? null : numberIfExact(target) });

/** A folder goes with all that it holds. */
export const deleteWarehouseGroups = (ids: readonly Id[]): Promise<ResponseEnvelope> => apiPost(`${root}/delete`, ids.map(numberIfExact));
