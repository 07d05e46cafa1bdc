/*
 * Runs the app in a real browser against a test server and follows an offered update from the
 * automatic check to the installer. Tests that need an installer put a mocked shell on the window;
 * without it the app takes the plain browser's way. The server's offer is set before the app
 * starts, so the first check already meets it. Held replies and a steered clock fix the order in
 * which checks, navigation and downloads overlap, and the tests then look at the route, the
 * visible text and the calls to the mocks.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, requests, signIn, startAt, tellServer } from '../../../test/app';
import { holdReply, passTime, stopClock } from '../../../test/hold';
import { settled } from '../../../test/phone';
import { relaunch, topRoute } from '@/platform/pages';
import type { PackageInstaller } from '@/platform/shell';
import { autoCheckAppUpdate } from '@/utils/app-update';

const checkPath = '/quenta/velquoAppVersion/checkUpdate';
/**
 * Must agree with the size that the test server offers. The page shows it as 3.3 MB: 3,481,600 /
 * 1024² is about 3.32.
 */
const packageSize = 3_481_600;
const button = (name: string) => page.getByRole('button', { name });

/**
 * The answers the test server can be told to give. Other answers are queued with nextRequest
 * instead.
 */
type Offer = 'none' | 'optional' | 'forced' | 'noAddress';

/**
 * The order matters: the server knows its offer before the app starts and can check for it. The
 * address decides whether the update page opens at once or has to be brought up by the automatic
 * check.
 */
async function openOffer(offer: Offer, address = '/pages/update/index'): Promise<void> {
  freshPhone();
  await tellServer('version', { offer });
  await signIn('owner');
  startAt(address);
}

/** A phone whose installer does as the test says. */
function installPackages() {
  // Removal and installation succeed unless a test says otherwise. The download has no result of
  // its own, so a test that starts one must give it first.
  const packages = {
    download: vi.fn<PackageInstaller['download']>(),
    remove: vi.fn<PackageInstaller['remove']>().mockResolvedValue(),
    install: vi.fn<PackageInstaller['install']>().mockResolvedValue(),
  };
  // Has to be in place before the update is started, as startUpdate asks for the installer at that
  // moment.
  window.velquoShell = { platform: 'Android', packages };
  return packages;
}

// The shell hangs on the window and would outlast its test; the next one may count on a plain
// browser.
afterEach(() => {
  delete window.velquoShell;
});

test('an offered update is shown after the start and can be put aside, a forced one only in a browser', async () => {
  // The faked clock also moves on with real time, so waiting for elements still comes to an end
  // while the test skips ahead.
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  await openOffer('optional', '/pages/tabbar/mine');
  // Brings the check that follows the start forward instead of waiting for it.
  vi.advanceTimersByTime(1500);
  await expect.element(page.getByText('v1.2.0 · 3.3 MB')).toBeVisible();
  await button('稍后再说').click();
  await autoCheckAppUpdate();
  expect(topRoute()).toBe('pages/tabbar/mine');

  await tellServer('version', { offer: 'forced' });
  vi.advanceTimersByTime(30_000);
  await autoCheckAppUpdate();
  // A forced offer without an installer leaves the user where he is, because the browser could not
  // carry it out.
  expect(topRoute()).toBe('pages/tabbar/mine');

  installPackages();
  vi.advanceTimersByTime(30_000);
  await autoCheckAppUpdate();
  await expect.element(page.getByText('强制更新')).toBeVisible();
  // With a forced offer neither way out may be there: not closing, and not putting it off.
  await expect.element(button('关闭')).not.toBeInTheDocument();
  await expect.element(button('稍后再说')).not.toBeInTheDocument();
  // The browser's own way back is held too: it brings a message, and the route stays.
  history.back();
  await expect.element(page.getByText('请先完成版本更新')).toBeVisible();
  expect(topRoute()).toBe('pages/update/index');
});

test('who leaves the offer while it still loads is not called back', async () => {
  // The answer that the app got in another test serves no longer.
  await passTime(120_000);
  // Catches the automatic check, the first of two requests to the same path; the second comes from
  // the update page itself.
  const check = holdReply(checkPath);
  await openOffer('optional', '/pages/tabbar/mine');
  await check.arrived;
  // Set before the first reply is let go. Otherwise the page could open and get its answer before
  // anything holds it.
  const offer = holdReply(checkPath);
  await check.release();
  await offer.arrived;
  await button('关闭').click();
  // Gives a pending return to the update page time to show itself before the late answer arrives.
  await passTime(1200);
  await offer.release();
  expect(topRoute()).toBe('pages/tabbar/mine');
});

test('a forced update outlives the end of an old session', async () => {
  // Time stands still from here, so the waits below move it by exact amounts.
  stopClock();
  installPackages();
  await openOffer('forced', '/pages/tabbar/mine');
  await passTime(1500);
  await expect.poll(topRoute).toBe('pages/update/index');
  // Relaunching at the login page takes the update page away, as the end of a session would. The
  // forced offer has to come back by itself within the 1200 ms that follow.
  relaunch('/pages/login/login?expired=1');
  await expect.poll(topRoute).toBe('pages/login/login');
  await passTime(1200);
  await expect.element(page.getByText('强制更新')).toBeVisible();
});

test('downloads, tries again after an incomplete package, and hands over to the installer', async () => {
  const packages = installPackages();
  await openOffer('forced');

  // A success by its status, but 1000 bytes are fewer than the 3,481,600 offered, so the package
  // counts as incomplete.
  packages.download.mockResolvedValueOnce({ status: 200, size: 1000 });
  await button('立即更新').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(`安装包不完整（1000/${packageSize} 字节），请重试`);
  // Once before the download, to clear an older file, and once more to drop the incomplete one.
  expect(packages.remove).toHaveBeenCalledTimes(2);
  expect(packages.install).not.toHaveBeenCalled();

  // Stands in until the download is called; the promise then puts its own resolver here, and the
  // test decides when the package is complete.
  let finish = () => {};
  packages.download.mockImplementationOnce(({ onProgress }) => {
    // 2,000,000 of 3,481,600 bytes are 57.4 percent, shown as 57. The second report would be 28
    // and must not pull the figure back.
    onProgress(2_000_000, packageSize);
    onProgress(1_000_000, packageSize);
    return new Promise((resolve) => (finish = () => resolve({ status: 200, size: packageSize })));
  });
  await button('立即更新').click();
  await expect.element(page.getByText('57%')).toBeVisible();
  // A new try clears the message of the one before.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  finish();
  await expect.element(page.getByText('请在系统安装界面完成安装')).toBeVisible();
  // The 120 in the file name is the offered version code. The first, incomplete try must not have
  // reached the installer, hence exactly one call.
  expect(packages.install).toHaveBeenCalledExactlyOnceWith('_doc/velquo-admin-120.apk');
  // The hand-over does not prove that the user installed anything, so the button comes back for
  // another try.
  await expect.element(button('立即更新')).toBeVisible();
});

// One row for each stage that can fail: a bad status, a rejected download, which counts as status
// 0, and an installer whose error has no text, so that the general hint appears.
test.each<[string, (packages: ReturnType<typeof installPackages>) => void, string]>([
  ['server', ({ download }) => download.mockResolvedValue({ status: 404, size: 0 }), '安装包下载失败（状态码 404）'],
  ['network', ({ download }) => download.mockRejectedValue(new Error('offline')), '安装包下载失败（状态码 0）'],
  [
    'installer',
    ({ download, install }) => {
      download.mockResolvedValue({ status: 200, size: packageSize });
      install.mockRejectedValue(new Error());
    },
    '安装未完成：请允许安装未知来源应用后重试',
  ],
])('a failure of the %s leaves the browser as the other way', async (_, arrange, message) => {
  arrange(installPackages());
  // Set after installPackages, which replaces the whole shell and would drop it.
  const openOutside = (window.velquoShell!.openOutside = vi.fn());
  await openOffer('optional');
  await button('立即更新').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(message);
  await button('改用浏览器下载 ›').click();
  // The address must be complete with its origin, since it is opened outside the app.
  expect(openOutside).toHaveBeenCalledExactlyOnceWith(`${location.origin}/jeecg-boot/demo/velquo-admin.apk`);
});

test('leaving the page ends the download', async () => {
  const { download, install } = installPackages();
  let finish = () => {};
  // This download ignores the abort signal and can still succeed later. That shows the page itself
  // stops there and does not rely on the installer to obey.
  download.mockReturnValue(new Promise((resolve) => (finish = () => resolve({ status: 200, size: packageSize }))));
  await openOffer('optional');
  await button('立即更新').click();
  await expect.element(page.getByText('正在下载安装包')).toBeVisible();
  await button('关闭').click();
  // The signal is the one given to the first download; leaving the page must have aborted it.
  expect(download.mock.calls[0]![0].signal.aborted).toBe(true);
  finish();
  // Lets the steps after the finished download run, so that a wrong installation would have been
  // seen.
  await settled();
  expect(install).not.toHaveBeenCalled();
});

test('without an installer the browser opens the package, the store on iOS', async () => {
  // Keeps the test from opening a real window while recording the address.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await openOffer('optional');
  await button('立即更新').click();
  expect(open.mock.lastCall?.[0]).toMatch(/velquo-admin\.apk$/);

  // An installer is present this time, so the platform alone must send the user to the store.
  installPackages();
  window.velquoShell!.platform = 'iOS';
  await openOffer('optional');
  await button('前往 App Store').click();
  // One call from the plain browser and one from iOS, counted over the whole test.
  expect(open).toHaveBeenCalledTimes(2);
  expect((await requests(checkPath))[0]?.query).toMatchObject({ appType: 'ios', versionCode: '118' });
});

test.each(['', 'javascript:alert(1)'])('an offer that leads nowhere forces nobody: "%s"', async (downloadUrl) => {
  // Keeps the check that follows the start from coming in between.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await openOffer('none', '/pages/tabbar/mine');
  // Forced in name, with a version above the installed 118, so the address is the one thing that
  // keeps it from binding the user.
  const result = { hasUpdate: true, forceUpdate: true, latestVersionCode: 120, downloadUrl };
  await nextRequest({ path: checkPath, body: { success: true, result }, times: 9 });
  startAt('/pages/update/index');
  await button('立即更新').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('版本下载地址未配置，请联系管理员');
  expect(open).not.toHaveBeenCalled();
  // The button exists although the offer says forced: forcedUpdate also asks for an address. The
  // page was started directly, so there is none to return to and the app goes to its index page.
  await button('稍后再说').click();
  expect(topRoute()).toBe('pages/index/index');
});

test('says when the check failed, and that an offer of the installed version is none', async () => {
  await openOffer('none', '/pages/tabbar/mine');
  // The replies are queued in order: the first check fails, and the one after the tap gets an
  // offer whose code 118 equals the installed one.
  await nextRequest({ path: checkPath, status: 500 });
  await nextRequest({ path: checkPath, body: { success: true, result: { hasUpdate: true, latestVersionCode: 118 } } });
  startAt('/pages/update/index');
  await expect.element(page.getByText('无法连接版本服务，请检查网络后重试')).toBeVisible();
  await button('重新检查').click();
  // An offer flagged hasUpdate is still shown as none when its version is not newer.
  await expect.element(page.getByText('当前版本 v1.1.18（118）')).toBeVisible();
});
