/** The update page's state: the offer, and the way from the download to the system's installer. */
import { computed, ref, shallowRef } from 'vue';
import { toast } from '@/platform/notices';
import { openOutside } from '@/platform/outside';
import { onUnload } from '@/platform/pages';
import { nativeShell, type PackageInstaller } from '@/platform/shell';
import { checkAppUpdate, type AppVersionInfo } from '@/utils/app-update';

const downloadTimeout = 120_000;

/**
 * Call it while the page is being set up, since it registers for the page's unloading. The page
 * runs check first; startUpdate and openInBrowser work on the offer that check has stored.
 */
export function useUpdate() {
  const updateInfo = shallowRef<AppVersionInfo>();
  // True from the start, so that the time before the first answer does not pass for the absence of
  // an update.
  const updateChecking = ref(true);
  const updateError = ref('');
  const downloading = ref(false);
  const installing = ref(false);
  const downloadProgress = ref(0);
  /** Without an address nobody could comply. */
  const forcedUpdate = computed(() => {
    const info = updateInfo.value;
    return Boolean(info?.hasUpdate && info.forceUpdate && info.downloadUrl);
  });

  // Belongs to the latest download. Leaving the page aborts it, and downloadAndInstall then stops
  // before the installer.
  let download: AbortController | undefined;
  onUnload(() => download?.abort());

  async function check(): Promise<void> {
    updateChecking.value = true;
    updateError.value = '';
    // A failed check is expected as a result with its failed flag set, not as an exception.
    const info = await checkAppUpdate(true);
    if (info.failed) updateError.value = '无法连接版本服务，请检查网络后重试';
    // Dropping a failed answer also makes forcedUpdate false, so a broken connection locks nobody
    // in.
    updateInfo.value = info.failed ? undefined : info;
    updateChecking.value = false;
  }

  function openInBrowser(): void {
    // Needs an offer already stored by check; before that, updateInfo is undefined and this would
    // throw.
    openOutside(updateInfo.value!.downloadUrl);
  }

  async function startUpdate(): Promise<void> {
    const info = updateInfo.value;
    if (!info?.downloadUrl) {
      updateError.value = '版本下载地址未配置，请联系管理员';
      return;
    }
    // A second tap stops here. It works because downloadAndInstall sets downloading before its
    // first await, leaving no gap between the two flags for a tap to slip through.
    if (downloading.value || installing.value) return;
    const installer = nativeShell()?.packages;
    // The store installs on iOS; in a plain browser the user opens the downloaded package.
    if (info.platform === 'ios' || !installer) openInBrowser();
    else await downloadAndInstall(info, installer);
  }

  async function downloadAndInstall(info: AppVersionInfo, installer: PackageInstaller): Promise<void> {
    const file = `_doc/velquo-admin-${info.latestVersionCode}.apk`;
    // A file that cannot be removed, for instance because it does not exist, must not stop the
    // update.
    const removeFile = () => installer.remove(file).catch(() => undefined);
    // A fresh controller for each try, since an aborted one cannot be used again. The signal is
    // kept apart so that this run goes on watching its own.
    const { signal } = (download = new AbortController());
    updateError.value = '';
    downloadProgress.value = 0;
    downloading.value = true;
    // Clears what an earlier try may have left under the same name.
    await removeFile();

    // A rejected download becomes status 0, so it takes the same path as a bad HTTP status.
    const { status, size } = await installer
      .download({ url: info.downloadUrl, file, retries: 1, timeout: downloadTimeout, onProgress: showProgress, signal })
      .catch(() => ({ status: 0, size: 0 }));
    // The user has left the page.
    if (signal.aborted) return;
    downloading.value = false;
    // The status comes first, then the size: 1000 of 3,481,600 bytes is incomplete. A size of 0 is
    // taken as not reported and passes.
    const failure =
      status !== 200
        ? `安装包下载失败（状态码 ${status}）`
        : size > 0 && size < info.fileSize
          ? `安装包不完整（${size}/${info.fileSize} 字节），请重试`
          : '';
    if (failure) {
      updateError.value = failure;
      await removeFile();
      return;
    }

    // The one place that sets 100, as showProgress stops at 99.
    downloadProgress.value = 100;
    // Follows downloading without an await between them, so startUpdate stays blocked throughout.
    installing.value = true;
    try {
      await installer.install(file);
      toast('请在系统安装界面完成安装', { duration: 3000 });
    } catch (error) {
      // An installer may reject without text or even without an error; the user then reads the
      // hint about unknown sources.
      updateError.value = `安装未完成：${(error as Error | undefined)?.message || '请允许安装未知来源应用后重试'}`;
    }
    installing.value = false;
  }

  /** Never falls when the download starts anew, and is full only once the package is complete. */
  function showProgress(received: number, total: number): void {
    // Without a known total there is no percentage to work out, and a total of 0 would divide by
    // zero.
    if (total <= 0) return;
    const percent = Math.floor((received * 100) / total);
    // After 57, a report of 28 leaves 57. A full 100 shows as 99 until the status and size have
    // been checked.
    downloadProgress.value = Math.min(99, Math.max(downloadProgress.value, percent));
  }

  return {
    updateInfo,
    updateChecking,
    updateError,
    downloading,
    installing,
    downloadProgress,
    forcedUpdate,
    check,
    startUpdate,
    openInBrowser,
  };
}
