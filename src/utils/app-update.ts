/** Which version is installed, whether the server offers a newer one, and the prompt at start-up. */
import { isWebAddress } from '@/platform/outside';
import { livePages, navigateTo, topPage, topRoute } from '@/platform/pages';
import { nativeShell } from '@/platform/shell';
import { appVersion, systemInfo } from '@/platform/system';
import { apiGet } from './request';
import { getStorageValue, setStorageValue } from './storage';

export const updatePagePath = '/pages/update/index';

export interface InstalledVersion {
  versionName: string;
  versionCode: number;
}

/** What the server tells about the newest version. */
interface OfferedVersion {
  hasUpdate: boolean;
  /** The update may not be put off. */
  forceUpdate: boolean;
  latestVersionName: string;
  latestVersionCode: number;
  /** The package, or the store's page on iOS; empty when there is none that may be opened. */
  downloadUrl: string;
  /** Bytes; 0 when not given. */
  fileSize: number;
  updateContent: string;
  releaseTime: string;
}

export interface AppVersionInfo extends OfferedVersion {
  failed: false;
  currentVersionName: string;
  currentVersionCode: number;
  platform: 'android' | 'ios';
}

interface FailedVersionCheck {
  failed: true;
  hasUpdate: false;
  platform?: AppVersionInfo['platform'];
}

const versionTimeout = 8000;

export function getAppVersion(): Promise<InstalledVersion> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('获取版本信息超时')), versionTimeout);
    readVersion()
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

async function readVersion(): Promise<InstalledVersion> {
  const { name, code } = (await nativeShell()?.installedVersion?.()) ?? appVersion;
  return { versionName: name || appVersion.name, versionCode: Number.parseInt(String(code), 10) || 0 };
}

const reuseTime = 30_000;
let lastCheck: { info: AppVersionInfo; at: number } | undefined;

/** Never rejects. Unless forced, an answer of the last half minute serves again. */
export async function checkAppUpdate(force = false): Promise<AppVersionInfo | FailedVersionCheck> {
  if (!force && lastCheck && Date.now() - lastCheck.at < reuseTime) return lastCheck.info;
  const installed = await getAppVersion().catch(() => undefined);
  if (!installed) return { failed: true, hasUpdate: false };

  const platform = systemInfo().platform === 'ios' ? 'ios' : 'android';
  const reply = await apiGet<Partial<OfferedVersion>>(
    '/quenta/velquoAppVersion/checkUpdate',
    { appType: platform, versionCode: installed.versionCode },
    { loading: false, silentError: true },
  ).catch(() => undefined);
  if (!reply?.success) return { failed: true, hasUpdate: false, platform };

  const offered = reply.result ?? {};
  const latestVersionCode = Number(offered.latestVersionCode) || 0;
  // The server's flag alone never offers the installed version or an older one.
  const isNewer = latestVersionCode > installed.versionCode;
  const info: AppVersionInfo = {
    failed: false,
    hasUpdate: isNewer && Boolean(offered.hasUpdate),
    // A browser has nothing to install: what can't be put aside would lock its user out for good.
    forceUpdate: isNewer && Boolean(offered.forceUpdate) && Boolean(nativeShell()),
    latestVersionName: offered.latestVersionName ?? '',
    latestVersionCode,
    downloadUrl: isWebAddress(offered.downloadUrl ?? '') ? offered.downloadUrl! : '',
    fileSize: Number(offered.fileSize) || 0,
    updateContent: offered.updateContent ?? '',
    releaseTime: offered.releaseTime ?? '',
    currentVersionName: installed.versionName,
    currentVersionCode: installed.versionCode,
    platform,
  };
  lastCheck = { info, at: Date.now() };
  return info;
}

/** An update that the user put aside. */
interface SkippedUpdate {
  versionCode: number;
  url: string;
  at: number;
}

// The prefix stands in the name too, as in the session's keys.
const skippedKey = 'quenta_admin_skip_app_version';
const skipTime = 7 * 86_400_000;

export function skipUpdate({ latestVersionCode, downloadUrl }: AppVersionInfo): void {
  const skipped: SkippedUpdate = { versionCode: latestVersionCode, url: downloadUrl, at: Date.now() };
  setStorageValue(skippedKey, skipped);
}

/** Whether the user put this very version aside within the last week. */
export function isUpdateSkipped(info: Pick<AppVersionInfo, 'latestVersionCode' | 'downloadUrl'>): boolean {
  const stored = getStorageValue(skippedKey);
  // Earlier versions of the app stored the bare version code.
  const skipped: SkippedUpdate =
    stored !== null && typeof stored === 'object'
      ? (stored as SkippedUpdate)
      : { versionCode: Number(stored), url: '', at: 0 };
  return (
    info.latestVersionCode > 0 &&
    skipped.versionCode === info.latestVersionCode &&
    (!skipped.url || !info.downloadUrl || skipped.url === info.downloadUrl) &&
    (!skipped.at || Date.now() - skipped.at <= skipTime)
  );
}

const pause = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Opens the update page when there is something to offer. A failed check is made once more. */
export async function autoCheckAppUpdate(): Promise<void> {
  let info = await checkAppUpdate();
  if (info.failed) {
    await pause(5000);
    info = await checkAppUpdate(true);
  }
  if (info.failed || !info.hasUpdate) return;
  const below = topPage.value;
  offerUpdate(info);
  await pause(1200);
  // The sign-in page that follows an expired session closes every page. A user who left it stays where they went.
  if (below && !livePages.includes(below)) offerUpdate(info);
}

function offerUpdate(info: AppVersionInfo): void {
  if (!info.forceUpdate && isUpdateSkipped(info)) return;
  if (topRoute() !== updatePagePath.slice(1)) navigateTo(`${updatePagePath}?auto=1`);
}
