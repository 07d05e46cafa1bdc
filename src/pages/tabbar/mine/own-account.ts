import { requestClient } from '@/utils/request';

/** The signed-in employee's own record; main accounts have none. */
export interface OwnEmployee {
  account?: string;
  mainAccount?: string;
}

export const fetchOwnEmployee = () =>
  requestClient.request<OwnEmployee>({ url: '/quenta/qntEmployee/currentInfo', method: 'GET', loading: false });

/** Ends the session on the server. Nobody waits for it, so that it never covers the sign-in page. */
export const sendLogout = (token: string) =>
  requestClient.request({ url: '/sys/logout', method: 'POST', header: { 'X-Access-Token': token }, loading: false });
