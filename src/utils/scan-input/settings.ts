/** Where the warehouse pages take their codes from: chosen once for each phone. */
import { readStorage, writeStorage } from '@/platform/storage';
import { defaultBroadcastExtras } from '../scan/pda-broadcast';

/**
 * The values are what phones have stored. If one is renamed, a phone that chose it falls back to
 * the camera.
 */
export const scanSources = [
  { value: 'camera', title: '相机扫码', desc: '手机 / PDA 摄像头识别，可保留面单快照' },
  {
    value: 'bluetooth',
    title: '蓝牙扫码枪',
    desc: 'HID/键盘模式：系统蓝牙里配对后，扫码枪把条码打进页面（需设置回车后缀）',
  },
  { value: 'keyboard', title: 'PDA 键盘模拟', desc: '扫码头把条码当按键输出，页面用常驻输入框接收（需配对回车后缀）' },
  { value: 'broadcast', title: 'PDA 广播', desc: '扫码头以广播发送，按 action / 字段名接收，最稳但需按机型填配置' },
] as const;

/**
 * Follows the list above: a new entry there is at once a valid type and accepted by
 * `readScanSource`.
 */
export type ScanSource = (typeof scanSources)[number]['value'];

/**
 * True for both sources whose codes arrive as key strokes. The page then takes the keys and keeps
 * the focus on its capture input.
 */
export const isKeyboardSource = (source: ScanSource): boolean => source === 'keyboard' || source === 'bluetooth';

interface PdaBroadcastConfig {
  /** Key of the preset it began with, or empty. */
  readonly preset: string;
  readonly actions: readonly string[];
  readonly extras: readonly string[];
}

interface PdaBroadcastPreset {
  readonly key: string;
  readonly name: string;
  readonly actions: readonly string[];
  readonly extras: readonly string[];
}

// prettier-ignore
const makes: readonly PdaBroadcastPreset[] = [
  {
    key: 'urovo',
    name: '优博讯 Urovo',
    actions: [
      'com.urovo.rcv.message', 'urovo.rcv.message', 'android.intent.action.SCANRESULT', 'com.urovo.scan.rcv.message',
      'com.android.server.scannerservice.broadcast',
    ],
    extras: ['barcode', 'value', 'scanResult', 'barcodeString', 'scannerdata', 'data', 'barcode_string'],
  },
  {
    key: 'newland',
    name: '新大陆 Newland',
    actions: ['com.nlscan.android.scanresult', 'nlscan.action.SCANNER_RESULT'],
    extras: ['SCAN_BARCODE1', 'barcode', 'data'],
  },
  {
    key: 'idata',
    name: 'iData / ACTION_DECODE_DATA',
    actions: ['android.intent.ACTION_DECODE_DATA'],
    extras: ['barcode_string', 'barcode', 'data'],
  },
  { key: 'sunmi', name: '商米 Sunmi', actions: ['com.sunmi.scanner'], extras: ['data', 'barcode'] },
  {
    key: 'honeywell',
    name: '霍尼韦尔 Honeywell',
    actions: ['com.honeywell.barcode.broadcast', 'com.se4500.onDecodeComplete'],
    extras: ['data', 'se4500'],
  },
];

/** Listens for all of the makes above and one more. */
const common: PdaBroadcastPreset = {
  key: 'common',
  name: '通用（全量监听·推荐）',
  actions: [...makes.flatMap(({ actions }) => actions), 'com.zkc.scancode'],
  extras: defaultBroadcastExtras,
};

/**
 * `common` is built from `makes` alone. Entries added here directly, like `zebra`, don't widen
 * what it listens for.
 */
export const pdaBroadcastPresets: readonly PdaBroadcastPreset[] = [
  ...makes,
  { key: 'dongda', name: '东大集成', actions: ['com.android.server.scannerservice.broadcast'], extras: ['scannerdata'] },
  {
    key: 'zebra',
    name: 'Zebra DataWedge',
    actions: ['com.velquo.quenta.SCAN'],
    extras: ['com.motorolasolutions.emdk.datawedge.data_string'],
  },
  common,
];

const sourceKey = 'warehouseScanSource';
const broadcastKey = 'warehousePdaBroadcast';
/**
 * Raising this makes `parsed` reject what phones hold with a lower number, lists of their own
 * included; they then get `common`.
 */
const configVersion = 2;

export function readScanSource(): ScanSource {
  const stored = readStorage(sourceKey);
  // Nothing stored and a value no longer offered both end as the camera.
  return scanSources.find(({ value }) => value === stored)?.value ?? 'camera';
}

/**
 * An open page doesn't notice by itself; it reads the source again in `refreshSource`, as when it
 * is shown.
 */
export const saveScanSource = (source: ScanSource): void => writeStorage(sourceKey, source);

/** Entries stand on lines of their own or between commas. */
export function splitConfigList(value: unknown): string[] {
  // Only text is split: `a, b，c` gives three entries, while `a,b` inside an array stays one. Null
  // and undefined count as empty.
  const parts = Array.isArray(value) ? value.map((part) => String(part ?? '')) : String(value ?? '').split(/[\n,，]/);
  return parts.map((part) => part.trim()).filter(Boolean);
}

export function readPdaBroadcastConfig(): PdaBroadcastConfig {
  const text = readStorage(broadcastKey);
  // Nothing stored becomes an empty record, not undefined, so the preset stays empty and only the
  // lists are filled in below.
  const stored = text ? parsed(text) : {};
  // An older form knew fewer devices.
  if (!stored) return { preset: common.key, actions: common.actions, extras: common.extras };
  // Decides for each list on its own, so stored actions can go with the common extras. An empty
  // list never leaves a receiver with nothing to listen for.
  const listed = (value: unknown, otherwise: readonly string[]) => {
    const list = splitConfigList(value);
    return list.length > 0 ? list : otherwise;
  };
  return {
    preset: String(stored.preset ?? ''),
    actions: listed(stored.actions, common.actions),
    extras: listed(stored.extras, common.extras),
  };
}

/**
 * Undefined for broken JSON as well as for a form that is too old.
 */
function parsed(text: string): Record<string, unknown> | undefined {
  try {
    const value = JSON.parse(text) as Record<string, unknown> | null;
    // A missing version gives NaN, which fails the comparison; so do `null` and `true`, which are
    // valid JSON but no record.
    return Number(value?.configVersion) >= configVersion ? value! : undefined;
  } catch {
    return undefined;
  }
}

export function savePdaBroadcastConfig({ preset, actions, extras }: PdaBroadcastConfig): void {
  // Blank entries are dropped before storing. A list that ends up empty is stored as such and read
  // back as the common one.
  const config = { preset, actions: splitConfigList(actions), extras: splitConfigList(extras), configVersion };
  writeStorage(broadcastKey, JSON.stringify(config));
}
