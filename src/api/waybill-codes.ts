/** Which scanned codes can be waybill numbers, and whose. */
import { compactCode } from '@/utils/waybill';

interface CourierRow {
  readonly name: string;
  readonly code: string;
  /** Of the whole number. */
  readonly pattern: RegExp;
}

/** The first that fits wins. */
const courierTable: readonly CourierRow[] = [
  { name: '顺丰速运', code: 'SF', pattern: /^SF(\d{10,13}|\d{9,10}[A-Z]{2})$/ },
  { name: '京东物流', code: 'JD', pattern: /^JD[A-Z\d]{10,14}$/ },
  { name: '中通快递', code: 'ZTO', pattern: /^ZTO?\d{10,12}$/ },
  { name: '圆通速递', code: 'YTO', pattern: /^YT[PO]?\d{10,14}$/ },
  { name: '申通快递', code: 'STO', pattern: /^STO?\d{8,11}$/ },
  { name: '韵达快递', code: 'YD', pattern: /^YD\d{10,13}$/ },
  { name: '极兔速递', code: 'JTSD', pattern: /^JT\d{12,15}$/ },
  { name: '邮政/EMS', code: 'EMS', pattern: /^([A-Z]{2}\d{9}[A-Z]{2}|50\d{11})$/ },
  { name: '德邦快递', code: 'DBL', pattern: /^DP[KLZ]\d{10,13}$/ },
  { name: '菜鸟速递', code: 'CNSD', pattern: /^(LP\d{12,14}|CNSD\d{8,12})$/ },
  { name: '百世快递', code: 'HTKY', pattern: /^HT(KY)?\d{8,15}$/ },
  { name: '安能物流', code: 'ANE', pattern: /^ANE\d{8,15}$/ },
  { name: '优速快递', code: 'UC', pattern: /^UC\d{8,15}$/ },
  { name: '跨越速运', code: 'KYE', pattern: /^KYE?\d{8,15}$/ },
  { name: '联邦快递', code: 'FEDEX', pattern: /^FEDEX\d{8,15}$/ },
  { name: 'UPS', code: 'UPS', pattern: /^1Z[A-Z\d]{16}$/ },
  { name: 'DHL', code: 'DHL', pattern: /^[A-Z]{3}\d{8,12}$/ },
];

/** Behind the number of one parcel of several: "-1-2". */
const parcelSuffix = /([_/-]\d+)+[_/-]?$/;

/**
 * A pattern must have no `g` flag, or `test` would go on from where its last call stopped. The
 * order of the rows counts: ANE12345678 also fits the DHL form of three letters and 8 to 12
 * digits, so that row has to stay behind.
 */
const courierOf = (code: string): CourierRow | undefined => courierTable.find(({ pattern }) => pattern.test(code));

function findCourier(code: unknown): CourierRow | undefined {
  const whole = compactCode(code);
  // The suffix is cut only if no row fits the whole: SF1390285500302-1-2 fits none,
  // SF1390285500302 is 顺丰速运.
  return courierOf(whole) ?? courierOf(whole.replace(parcelSuffix, ''));
}

export const courierName = (code: unknown): string => findCourier(code)?.name ?? '';
/** Without a look behind a parcel's suffix. */
export const courierNameOfWhole = (code: unknown): string => courierOf(compactCode(code))?.name ?? '';
export const courierNumberLabel = (code: unknown): string => {
  const name = courierName(code);
  return name && `${name}单号`;
};

interface WaybillClassification {
  readonly status: 'reject' | 'pass';
  /** Why not, as the user is told. */
  readonly reason?: string;
  readonly companyName?: string;
  readonly companyCode?: string;
  /**
   * In compact form, with a parcel's suffix still on it, even where the courier was found without.
   */
  readonly code: string;
}

const prefixes = 'JD SF YT YTO ST STO ZTO YD YUNDA HT HTKY DB DBL JT JNT EMS YZ YZPY KY KYE ANE UC UAPEX DHL UPS FEDEX'.split(' ');
/**
 * Lets short numbers through: JD12345 has too few characters for the 京东物流 row, and one digit less
 * than the general letter form below asks for.
 */
const prefixed = new RegExp(`^(${prefixes.join('|')})\\d{5,}$`);

/** In their order; a courier's own form comes between those of digits alone. */
export function classifyWaybillCode(scanned: unknown): WaybillClassification {
  const code = compactCode(scanned);
  const reject = (reason: string): WaybillClassification => ({ status: 'reject', reason, code });
  // Spreading undefined adds no keys, so a pass without a courier has neither `companyName` nor
  // `companyCode`.
  const pass = (courier?: CourierRow): WaybillClassification => ({
    status: 'pass',
    code,
    ...(courier && { companyName: courier.name, companyCode: courier.code }),
  });
  if (!code) return reject('未识别到有效条码');
  // Tested early because HTTP123456 would otherwise pass as letters with six digits.
  if (/^(HTTP|WWW)/.test(code)) return reject('疑似链接码，已忽略');
  // 13 digits, which the rule for 11 to 22 digits below would let pass.
  if (/^69\d{11}$/.test(code)) return reject('疑似商品条码，已忽略');
  // Nine digits, so it must come before the next line, which would reject 621234567.
  if (/^62\d{7}$/.test(code)) return pass();
  if (/^\d{8,10}$/.test(code)) return reject('疑似订单号，已忽略');
  const courier = findCourier(code);
  if (courier) return pass(courier);
  // What no row knows passes without a name if one of these forms fits. ABCD1234 fits none: four
  // digits, eight characters. ABCDE12345 gets in by the last one, which needs ten characters and a
  // digit.
  const isNumber =
    /^\d{11,22}$/.test(code) ||
    /^[A-Z]{2,5}\d{6,}([_/-]\d+)*[_/-]?$/.test(code) ||
    prefixed.test(code) ||
    (/^[A-Z\d_/-]{10,40}$/.test(code) && /\d/.test(code));
  return isNumber ? pass() : reject('疑似非运单号，已忽略');
}
