/*
 * Signs in through completeLogin against a stubbed server, and checks that nothing of the former
 * account is left and which tab opens. Storage and pages are set up afresh before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { tinyPage } from '../../test/phone';
import { stubServer } from '../../test/stub-server';
import { configurePages, tabBar, topRoute } from '@/platform/pages';
import { getDictItemsCached } from './dict';
import { handOver, takeHandover } from './handover';
import { completeLogin } from './login';
import { clearAllStorage, getPermissionList, setAllPermissionList, setPermissionList } from './session';
import { tabBarItems } from './tabs';

beforeEach(() => {
  clearAllStorage();
  configurePages({ routes: tabBarItems.map(({ path }, tab) => tinyPage(path, undefined, { tab })), tabs: tabBarItems });
});

test('whoever signs in after an expired session finds nothing of the former account', async () => {
  setPermissionList(['/quenta/order']);
  setAllPermissionList(['/quenta/order']);
  handOver('warehouseListNeedsRefresh', true);
  const dicts = { success: true, result: { bank: [{ text: '甲', value: 1 }] } };
  stubServer(() => ({ body: dicts }));
  await getDictItemsCached('bank');

  // From here the server says 乙, so 甲 in the last check would be the former account's cached
  // reply.
  dicts.result.bank[0]!.text = '乙';
  // The permission request fails, so the empty list below comes from clearing the session, not
  // from new lists; the sign-in must succeed all the same.
  stubServer((call) => (call.includes('/sys/permission') ? { lost: true } : { body: dicts }));
  expect(await completeLogin({ success: true, result: { token: 'other' } })).toBe(true);
  expect(getPermissionList()).toEqual([]);
  expect(takeHandover('warehouseListNeedsRefresh')).toBeUndefined();
  expect((await getDictItemsCached('bank')).result).toEqual([{ text: '乙', value: '1' }]);
});

test('the tab bar shows what the account may see before its first page has loaded', async () => {
  const menu = ['/tarsel/warehouse-barcodes'];
  stubServer(() => ({ body: { success: true, result: { allAuth: ['/quenta/order'], menu } } }));
  await completeLogin({ success: true, result: { token: 'packer' } });
  expect(topRoute()).toBe('pages/tabbar/warehouse');
  // The first three tabs are hidden, so the sign-in lands on the fourth, the first one still
  // visible.
  expect(tabBar.hidden).toEqual([true, true, true, false, false]);
});
