/*
 * Drives the page for collecting parcels in a real browser, from key strokes or the camera to the
 * cards, the sounds and what the server keeps. Each test begins on a reset phone and signs in
 * through openAs; most then scan by typing as a scanner gun would. Sending goes on in the
 * background, so the tests wait for texts or requests instead of looking once. Trouble is arranged
 * with nextRequest and has to be in place before the scan it is meant for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { pressBack } from '@/platform/pages';
import { forgetAccount } from '@/utils/login';
import { saveScanSource, type ScanSource } from '@/utils/scan-input/settings';
import { freshPhone, nextRequest, requests, signIn, startAt } from '../../../test/app';
import { stopClock } from '../../../test/hold';
import { keyboard, typedAt } from '../../../test/scanner-gun';
import { forgetFeedback, listen } from '../../../test/sounds';
import { listCollected } from './collectScan/calls';

const scanCall = '/quenta/trafficCollect/scan';
/**
 * The name may be just a part of the label, so a short number also finds cards whose longer number
 * contains it.
 */
const card = (no: string) => page.getByRole('article', { name: no });
const button = (name: string) => page.getByRole('button', { name });
/** In one go: a busy machine would tear the codes apart. */
const scan = (...numbers: string[]) => typedAt(performance.now(), numbers.map((no) => `${no}{Enter}`).join(''));

/**
 * The source is saved before the page starts, and the text is waited for so that no key is typed
 * before the page is there.
 */
async function openAs(account: string, source: ScanSource = 'bluetooth'): Promise<void> {
  await signIn(account);
  saveScanSource(source);
  startAt('/pages/warehouse/collectScan');
  await expect.element(page.getByText('仅显示当前账号')).toBeVisible();
}

async function remove(no: string): Promise<void> {
  // A contextmenu event stands for the long press that opens the sheet of actions.
  card(no).element().dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  await button('删除 删除揽件记录').click();
  // The sheet's own entry begins with the same word; last() takes the button of the question.
  await button('删除').last().click();
}

beforeEach(async () => {
  freshPhone();
  await forgetFeedback();
});
// Done after each test, so a stopped clock is not carried into the next one even when a test
// fails.
afterEach(() => vi.useRealTimers());

/** What becomes of the calls of a bad day, in turn. */
const badLine: Partial<Parameters<typeof nextRequest>[0]>[] = [
  {},
  { abort: true },
  {},
  { abort: 'afterwards' },
  { delay: 700 },
  {},
  { body: { success: false, message: '系统繁忙' } },
  {},
  { status: 502 },
];

/** On the server and on the phone; none while the server has not told. */
const count = () => Number(/揽件记录 (\d+)/.exec(document.body.textContent!)?.[1]);

test('on a bad day, with a change of shifts in its middle, the server has in the end each parcel once and from whoever scanned it', { timeout: 60_000 }, async () => {
  // Twelve numbers of equal length, so 100 gives YT99000000100 to YT99000000111. Equal length also
  // makes the sorted text order the same as the counting order, on which the comparison at the end
  // relies.
  const parcels = (from: number) => Array.from({ length: 12 }, (_, index) => `YT99000000${from + index}`);
  const [morning, guest, evening] = [parcels(100), ['YT9900000200', 'YT9900000201'], parcels(300)];
  await openAs('packer');
  // The nine outcomes repeat, so call 9 meets the first one again. Forty are arranged for 26
  // different parcels, which leaves trouble for the repeated tries as well.
  for (let call = 0; call < 40; call++) await nextRequest({ path: scanCall, ...badLine[call % badLine.length] });
  scan(...morning);
  // What is on its way stays on the phone of whoever leaves.
  forgetAccount();
  await openAs('owner');
  scan(...guest);
  forgetAccount();
  await openAs('packer');
  // The first parcel of the morning is scanned a second time and must still appear only once at
  // the end.
  scan(...evening, morning[0]!);

  // Each account is signed in again, because what it left unsent waits on the phone under that
  // account.
  for (const account of ['packer', 'owner']) {
    forgetAccount();
    await openAs(account);
    await vi.waitUntil(
      async () => {
        // At every look the failed ones are tapped for another try, until neither of the two texts
        // is left on the page.
        for (const failed of page.getByRole('button', { name: '同步失败' }).elements()) (failed as HTMLElement).click();
        return !/待同步|同步失败/.test(document.body.textContent!);
      },
      { timeout: 25_000, interval: 300 },
    );
  }
  const all = (await listCollected({ pageNo: 1, pageSize: 500 })).result!.records;
  const collected = all.filter(({ trafficOrderNo }) => trafficOrderNo!.startsWith('YT99'));
  const by = (name: string) => collected.filter(({ collectUserName }) => collectUserName === name).map(({ trafficOrderNo }) => trafficOrderNo).sort();
  // Whole lists are compared, so a lost parcel, one kept twice or one under the wrong name would
  // all show.
  expect(by('刘佳宁')).toEqual([...morning, ...evening]);
  expect(by('周岚')).toEqual(guest);
});

test('after three lost tries a parcel stands aside, and goes by itself when the server answers', async () => {
  await openAs('packer');
  // Three calls are lost, which uses up the tries the phone makes by itself; after them the card
  // asks for a tap.
  await nextRequest({ path: scanCall, abort: true, times: 3 });
  scan('SF7700001');
  await expect.element(card('SF7700001').getByText('待同步…')).toBeVisible();
  await expect.element(card('SF7700001').getByText('同步失败，点击重试')).toBeVisible();
  scan('SF7700002');
  await expect.element(card('SF7700001').getByText('已登记')).toBeVisible();
  await expect.element(card('SF7700001').getByText('同步失败')).not.toBeInTheDocument();
  // Three lost calls for the first parcel, one for the second, and one more for the first, which
  // nobody had tapped.
  expect(await requests(scanCall)).toHaveLength(5);
});

test('a parcel whose reply got lost counts, and is no repeated one', async () => {
  await openAs('packer');
  // count gives NaN until the page shows a number, and waitUntil goes on while the value is falsy.
  // It would also wait on a 0, so the account needs records to begin with.
  const before = await vi.waitUntil(count);
  // The server keeps the parcel and only the reply is lost. The phone sends it again, and the
  // server then knows the number already; this must not be shown as a repeated scan.
  await nextRequest({ path: scanCall, abort: 'afterwards' });
  scan('SF7700000000001');
  await expect.element(card('SF7700000000001').getByText('待同步')).toBeVisible();
  await expect.element(card('SF7700000000001').getByText('待同步')).not.toBeInTheDocument();
  expect(count()).toBe(before + 1);
  await expect.element(page.getByText('重复扫描，保留首次揽件记录')).not.toBeInTheDocument();
});

test('each scan is heard: taken, known, refused by the server, no room on the phone', async () => {
  await openAs('packer');
  // Browsers let a page sound after a real tap only.
  await page.getByRole('heading', { name: '揽件记录' }).click();
  const heard = listen();
  // The whole series so far is compared, so a sound too many fails as much as a missing one.
  const hears = async (...sounds: string[]) => vi.waitUntil(async () => (await heard()).join() === sounds.join(), { timeout: 20_000 });
  scan('SF7700001');
  await hears('logistics-success');
  await expect.element(card('SF7700001').getByText('已登记')).toBeVisible();
  scan('SF7700001');
  await expect.element(page.getByText('该物流单已揽件，请勿重复扫描')).toBeVisible();
  await hears('logistics-success', 'duplicate');
  await nextRequest({ path: scanCall, body: { success: false, message: '该单号已被锁定' } });
  scan('SF7700002');
  await expect.element(page.getByText('该单号已被锁定')).toBeVisible();
  // Only the last sound is compared, so it does not matter whether the phone made another one when
  // it took the scan.
  await vi.waitUntil(async () => (await heard()).at(-1) === 'logistics-fail', { timeout: 20_000 });

  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  scan('SF7700003');
  // Storage works again right after the scan, so the write that fails has to happen during the
  // scan itself.
  full.mockRestore();
  await expect.element(page.getByText('手机存储已满')).toBeVisible();
  await expect.element(card('SF7700003')).not.toBeInTheDocument();
});

test('after a refresh every parcel counts once and stands in its order', async () => {
  await openAs('packer');
  const before = await vi.waitUntil(count);
  const parcels = Array.from({ length: 25 }, (_, index) => `YT99000000${100 + index}`);
  scan(...parcels);
  await vi.waitUntil(async () => (await requests(scanCall)).length === parcels.length);
  await expect.element(page.getByText('待同步')).not.toBeInTheDocument();
  await button('刷新').click();
  // One call came from opening the page and the second comes from the button.
  await vi.waitUntil(async () => (await requests('/quenta/trafficCollect/page')).length === 2);
  await expect.element(button('刷新')).toBeVisible();
  expect(count()).toBe(before + parcels.length);
  const shown = page.getByRole('article').elements().map((article) => article.getAttribute('aria-label'));
  // Two are sent at once, so the server may have taken neighbours the other way round.
  const listed = (await listCollected({ pageNo: 1, pageSize: parcels.length })).result!.records.map(({ trafficOrderNo }) => trafficOrderNo!);
  expect(shown.slice(0, parcels.length)).toEqual(listed);
  // sort() changes `listed` in place, so the comparison with the order on the page has to come
  // first.
  expect(listed.sort()).toEqual(parcels);
});

test('a number that others have collected keeps its first record; a deleted one can be scanned anew', async () => {
  await openAs('packer');
  // Without a collectUserId the records of all collectors are listed; the page itself shows only
  // those of the account.
  const others = (await listCollected({ pageNo: 1, pageSize: 2 })).result!.records[1]!;
  scan(others.trafficOrderNo!);
  const row = card(others.trafficOrderNo!);
  await expect.element(row.getByText('重复扫描，保留首次揽件记录')).toBeVisible();
  await expect.element(row.getByText(others.collectUserName!)).toBeVisible();

  await remove(others.trafficOrderNo!);
  await expect.element(row).not.toBeInTheDocument();
  // Sooner it would be a gun that repeats itself.
  typedAt(performance.now() + 1000, `${others.trafficOrderNo}{Enter}`);
  await expect.element(row.getByText('刘佳宁')).toBeVisible();
});

test('a double tap takes a typed number and asks for no other', async () => {
  await openAs('packer');
  await page.getByRole('textbox', { name: '物流单号' }).fill('SF7700001');
  // With the clock stopped both taps fall into the same moment. The second finds the number
  // already taken and must not put a request for input in place of the message.
  stopClock();
  await page.getByRole('button', { name: '揽件', exact: true }).dblClick();
  await expect.element(card('SF7700001')).toBeVisible();
  await expect.element(page.getByText('已登记，正在同步')).toBeVisible();
});

test.each([
  ['a gun types into a field takes the place of what stood there', 30, 'SF88000001'],
  ['somebody types goes on where the field ends', 150, 'SF7788SF88000001'],
])('a number that %s', async (_, pace, taken) => {
  await openAs('packer');
  const field = page.getByRole('textbox', { name: '物流单号' });
  const type = keyboard();
  // The first round ends with Enter and is judged by the card; the second has no Enter and is
  // judged by what stands in the field.
  for (const end of ['{Enter}', '']) {
    await field.fill('');
    await type('SF7788', 150);
    await type('S', 300);
    // The first key of a code may come long before the others.
    await type('F', 200);
    // Only the pace of these keys differs. At 30 the code replaces SF7788 and leaves SF88000001;
    // at 150 it is added, which gives SF7788SF88000001.
    await type(`88000001${end}`, pace);
    // Exact, because SF88000001 is also the end of the longer number and would otherwise match the
    // wrong card.
    if (end) await expect.element(page.getByRole('article', { name: taken, exact: true })).toBeVisible();
    else await expect.element(field).toHaveValue(taken);
  }
});

test('a number whose deletion got no reply can be scanned anew', async () => {
  await openAs('packer');
  // The page has asked for the recent numbers by now, so the deleted one may be among those it
  // would turn away as known.
  await vi.waitUntil(async () => (await requests('/quenta/trafficCollect/recentNos')).length > 0);
  const no = page.getByRole('article').first().element().getAttribute('aria-label')!;
  await nextRequest({ path: '/quenta/trafficCollect/delete', abort: 'afterwards' });
  await remove(no);
  await expect.element(card(no)).not.toBeInTheDocument();
  scan(no);
  await expect.element(card(no)).toBeVisible();
  // A single call shows that the new scan was really sent, not just shown on the phone.
  expect(await requests(scanCall)).toMatchObject([{ body: { trafficOrderNo: no } }]);
});

test('the camera goes on to the next label, brings the photo, and stops when it is closed', async () => {
  const label = 'SF1234567890123';
  await openAs('packer', 'camera');
  await button('继续扫码').click();
  await expect.element(card(label)).toBeInTheDocument();
  // Still before the same one.
  await expect.element(page.getByText('该物流单已揽件，请勿重复扫描')).toBeVisible();
  await expect.element(page.getByRole('dialog', { name: '扫码' })).toBeVisible();
  pressBack();
  await expect.element(page.getByRole('switch', { name: '连续扫码' })).not.toBeChecked();
  // The label stayed before the camera and was read again, yet only one call went out, with the
  // address of the photo in it.
  expect(await requests(scanCall)).toMatchObject([{ body: { trafficOrderNo: label, collectSnapshot: expect.stringMatching(/^temp/) } }]);
});
