/*
 * Lists, finds, saves and deletes report projects through requests under one root path.
 */
import { findListed } from '@/utils/current-record';
import { apiDelete, apiGet, apiPost, apiPut, type ListReply, type PageQuery, type ResponseEnvelope } from '@/utils/request';
import type { Id } from './values';

const root = '/quenta/qntProject';

/** A report project, to which products and orders belong. */
export interface Project {
  id: Id;
  name?: string;
  /** Spelled so on the wire. */
  decription?: string | null;
  gmtCreate?: string;
  gmtModified?: string;
}

export const listProjects = (query: PageQuery): Promise<ListReply<Project>> => apiGet(`${root}/list`, query);

/**
 * Goes through the list request, and uses nothing of the given project but its id.
 */
export const getProject = ({ id }: Project): Promise<ResponseEnvelope<Project>> => findListed(listProjects, id);

/**
 * An undefined id alone means a new project, which is posted; with any other id the project is put
 * as an edit.
 */
export const saveProject = (project: Pick<Project, 'name' | 'decription'> & { id?: Id }): Promise<ResponseEnvelope> =>
  project.id === undefined ? apiPost(`${root}/add`, project) : apiPut(`${root}/edit`, project);

export const deleteProject = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${root}/delete`, { id });
