/**
 * Versions of the app. At first there is none to offer; a control call chooses another case:
 *
 *   fetch('/jeecg-boot/demo/version', { method: 'POST', body: '{"offer": "forced"}' })
 */
import { newArea, ok, refuse, text } from './area.ts';
import { moment, seeded } from './store.ts';

const packageSize = 3_481_600;

const offers = {
  none: { hasUpdate: false, latestVersionName: '1.1.18', latestVersionCode: 118 },
  optional: { hasUpdate: true },
  forced: { hasUpdate: true, forceUpdate: true },
  noAddress: { hasUpdate: true, forceUpdate: true, downloadUrl: '' },
};

const choice = seeded(() => ({ offer: 'none' as keyof typeof offers }));

export const versionControl = newArea()
  .post('/demo/version', (c) => {
    const offer = text(c.var.params.offer);
    if (!Object.hasOwn(offers, offer)) return refuse(`offer: ${Object.keys(offers).join(' | ')}`);
    choice(c.var.data).offer = offer as keyof typeof offers;
    return ok();
  })
  // Nothing that could be installed, but as long as announced.
  .get('/demo/velquo-admin.apk', () => new Response(new Uint8Array(packageSize)));

/** Open to everybody: the app asks before anyone has signed in. */
export const versions = newArea().get('/quenta/velquoAppVersion/checkUpdate', (c) =>
  ok({
    forceUpdate: false,
    latestVersionName: '1.2.0',
    latestVersionCode: 120,
    downloadUrl: new URL('/jeecg-boot/demo/velquo-admin.apk', c.req.url).href,
    fileSize: packageSize,
    updateContent: '1. 订单列表支持按物流状态筛选\n2. 扫码入库更快，弱光下也能识别\n3. 修复部分机型导出后无法打开文件的问题',
    releaseTime: moment(-1, '10:30:00').replace(' ', 'T'),
    ...offers[choice(c.var.data).offer],
  }),
);
