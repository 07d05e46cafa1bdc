/*
 * Checks the holds from hold.ts against the running app and against a bare `apiGet`. Each test
 * makes a hold, sends the call, waits for `arrived`, looks at what may not have happened yet, and
 * releases. `release` must be awaited, as the checks after it count on the app having taken the
 * reply in.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { toast } from '@/platform/notices';
import { apiGet } from '@/utils/request';
import { freshPhone, nextRequest, openApp, requests } from './app';
import { holdReply, holdRequest } from './hold';

const path = '/quenta/qntProject/list';

test('a held reply stops the clock of the app and not that of the test, and is taken in by the end of its release', async () => {
  await openApp('/pages/mine/projectList', { as: 'owner' });
  await expect.element(page.getByRole('article').first()).toBeVisible();
  const reply = holdReply(path);
  await page.getByRole('button', { name: '查询' }).click();
  await reply.arrived;
  expect(await requests(path)).toHaveLength(2);
  toast('稍等', { duration: 100 });
  let looks = 0;
  // Ten looks 50 ms apart take some 450 ms, far beyond the toast's 100 ms.
  await expect.poll(() => ++looks, { interval: 50 }).toBe(10);
  await expect.element(page.getByText('稍等')).toBeVisible();
  await reply.release();
  await expect.element(page.getByText('稍等')).not.toBeInTheDocument();
});

test.each([
  ['answered by the server', holdReply, 1],
  ['still to be sent', holdRequest, 0],
])('%s: waits until it is let go, also when it fails', async (_, hold, seen) => {
  freshPhone();
  const told = vi.fn<() => void>();
  await nextRequest({ path, abort: true });
  const reply = hold(path);
  apiGet(path).catch(told);
  await reply.arrived;
  // 1 or 0: only `holdReply` sends the call before `arrived`.
  expect(await requests(path)).toHaveLength(seen);
  expect(told).not.toHaveBeenCalled();
  await reply.release();
  expect(told).toHaveBeenCalledOnce();
  expect(await requests(path)).toHaveLength(1);
});
