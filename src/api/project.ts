import { apiGet, type ListReply, type PageQuery } from '@/utils/request';

/** A report project, to which products and orders belong. */
export interface Project {
  id: string | number;
  name?: string;
}

export const listProjects = (query: PageQuery): Promise<ListReply<Project>> =>
  apiGet('/quenta/qntProject/list', query);
