import { apiGet, type PageQuery, type PageResult, type ResponseEnvelope } from '@/utils/request';

/** A report project, to which products and orders belong. */
export interface Project {
  id: string | number;
  name?: string;
}

export const listProjects = (query: PageQuery): Promise<ResponseEnvelope<PageResult<Project> | Project[]>> =>
  apiGet('/quenta/qntProject/list', query);
