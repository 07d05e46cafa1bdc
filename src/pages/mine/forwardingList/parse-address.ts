/** Reads name, phone and address out of a text that somebody has copied from a chat or a shop. */
export interface ParsedAddress {
  bossName: string;
  bossPhone: string;
  province: string;
  city: string;
  district: string;
  detailAddress: string;
}

const phone = String.raw`1[3-9]\d{9}`;

const nameShapes = [
  /(?:收件人|姓名|联系人|收货人)[：:]\s*(\S{2,10})/,
  new RegExp(String.raw`^(\S{2,10})\s+${phone}`),
  new RegExp(String.raw`${phone}\s+(\S{2,10})`),
];

/** "地址" is also the end of "详细地址", which has a turn of its own. */
const regionShape = /(?:所在地区|(?:^|[^细])地址)[：:]\s*([^\n]+)/;
const detailShape = /详细地址[：:]\s*([^\n]+)/;

const province =
  /[^省]+省|北京市|天津市|上海市|重庆市|香港|澳门|台湾|内蒙古自治区|新疆维吾尔自治区|西藏自治区|宁夏回族自治区|广西壮族自治区/;
const city = /[^市]+市|[^州]+州|[^盟]+盟|[^地区]+地区/;
const district = /[^区县]+[区县]|[^旗]+旗/;

const region = /[省市区县]/;

/** Without labels: name, phone and address one behind the other, parted by commas, blanks or lines. */
function inSequence(text: string): { name: string; address: string } | undefined {
  const pieces = text.split(/[，,、；;|\s]+/);
  const place = pieces.findIndex((piece) => new RegExp(`^${phone}$`).test(piece));
  if (place < 0 || /[：:]/.test(text)) return undefined;
  const without = (name?: number): string => pieces.filter((_, index) => index !== place && index !== name).join(' ');
  const isName = (index: number): boolean => /^\D{2,10}$/.test(pieces[index] ?? '') && region.test(without(index));
  // The name stands beside the phone, and both at one end of the text.
  const beside = place === 1 || place === pieces.length - 1 ? [place - 1, place + 1] : [place + 1, place - 1];
  const name = beside.find(isName);
  const address = without(name);
  return region.test(address) ? { name: name === undefined ? '' : pieces[name]!.replace(/[（(]?收[）)]?$/, ''), address } : undefined;
}

const firstGroup = (text: string, shape: RegExp): string => shape.exec(text)?.[1]?.trim() ?? '';

function addressIn(text: string): string {
  const labelled = [regionShape, detailShape].map((shape) => firstGroup(text, shape)).filter(Boolean);
  const lines = labelled.length > 0 ? labelled : text.split('\n').filter((line) => region.test(line));
  return lines.map((line) => line.trim()).join(' ').trim();
}

export function parsePastedAddress(pasted: string): ParsedAddress {
  const text = pasted
    .trim()
    // A comma before a label parts it like a line.
    .replace(/[，,]\s*(?=[^，,：:\s]{2,6}[：:])/g, '\n')
    .replace(/^(收[件货]人|联系人|姓名|手机号码?|电话|所在地区|详细地址|收货地址|地址)[ \t]+/gm, '$1：')
    // Address books write phones in groups, and others glue them to the name.
    .replace(/(^|\D)(?:\+?86[ -]?)?(1[3-9]\d)[ -]?(\d{4})[ -]?(\d{4})(?!\d)/g, '$1 $2$3$4 ')
    .trim();
  const sequence = inSequence(text);
  let rest = sequence?.address ?? addressIn(text);
  const take = (shape: RegExp): string => {
    const piece = shape.exec(rest)?.[0] ?? '';
    if (piece) rest = rest.replace(piece, '').trim();
    return piece.trim();
  };
  return {
    bossName: sequence?.name ?? nameShapes.map((shape) => firstGroup(text, shape)).find(Boolean) ?? '',
    bossPhone: new RegExp(phone).exec(text)?.[0] ?? '',
    province: take(province),
    city: take(city),
    district: take(district),
    detailAddress: rest,
  };
}
