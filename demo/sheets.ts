/** Spreadsheets that are sent and received: the plain kind, one sheet of texts and numbers. */
import { crc32, deflateRawSync, inflateRawSync } from 'node:zlib';

/** Rows of a sheet, the head first. */
export type Sheet = (string | number | null | undefined)[][];

/** The rows of an uploaded file, or undefined when it holds no sheet that can be read. */
export async function readSheet(file: File): Promise<string[][] | undefined> {
  const bytes = Buffer.from(await file.arrayBuffer());
  // A zip archive begins with the bytes "PK", 3, 4, and an .xlsx file is such an archive. Only the
  // content decides here; the name and type of the file are not looked at.
  const isArchive = bytes.toString('latin1', 0, 4) === 'PK\x03\x04';
  // Text in UTF-8 holds no zero bytes, so a file with one that is no archive is something else,
  // such as a picture, and is turned away before it is split into cells.
  if (!isArchive && bytes.includes(0)) return undefined;
  // A damaged archive makes the buffer reads or the inflating throw; the caller gets undefined for
  // that, as for a workbook without the expected sheet.
  try {
    const rows = isArchive ? readWorkbook(bytes) : readText(bytes.toString('utf8'));
    // Rows of empty cells go first, among them those that readText leaves at the end. A row with a
    // lone "0" stays, because that text is not empty. Rounding to 15 digits then turns
    // 0.9399999999999999 into 0.94, but only in cells with ten or more decimals.
    return rows?.filter((row) => row.some(Boolean)).map((row) => row.map(withoutNoise));
  } catch {
    return undefined;
  }
}

/** Spreadsheet programs save 0.94 as 0.9399999999999999. */
const withoutNoise = (cell: string): string =>
  /^-?\d+\.\d{10,}(E[+-]?\d+)?$/i.test(cell) ? String(Number(Number(cell).toPrecision(15))) : cell;

/** The records of a sheet whose first row names their fields; other columns are ignored. */
export function recordsIn<Name extends string>(rows: readonly string[][], titles: Record<string, Name>): Partial<Record<Name, string>>[] {
  // Without rows the head is empty and so is the result.
  const [head = [], ...body] = rows;
  // Object.hasOwn keeps a title such as "constructor" from finding a member that every object
  // inherits. A column without a name keeps its place as undefined, so that the indexes still fit
  // the cells.
  const names = head.map((title) => (Object.hasOwn(titles, title) ? titles[title] : undefined));
  // A row shorter than the head gets '' for its missing cells. When two columns lead to the same
  // name, the later one wins.
  return body.map(
    (row) => Object.fromEntries(names.flatMap((name, index) => (name ? [[name, row[index] ?? '']] : []))) as Partial<Record<Name, string>>,
  );
}

/** Cells parted by commas or tabs; a quoted cell may hold both, and line ends. */
function readText(text: string): string[][] {
  // The last row is the open one: cells are added to it until a line ends.
  const rows: string[][] = [[]];
  // Each match is one cell and what ends it. The byte order mark goes first, or it would become
  // part of the first title.
  for (const [, quoted, plain = '', end] of text.replace(/^\uFEFF/, '').matchAll(/(?:"((?:[^"]|"")*)"|([^,\t\r\n]*))(,|\t|\r?\n|$)/g)) {
    // Within quotes a doubled quote stands for one: "5"" pipe" is read as 5" pipe.
    rows.at(-1)!.push((quoted?.replaceAll('""', '"') ?? plain).trim());
    // A line end or the end of the text opens another row, so the result ends in rows without
    // content, which readSheet drops.
    if (end !== ',' && end !== '\t') rows.push([]);
  }
  return rows;
}

/**
 * The reader looks for the sheet under this name alone, and the writer stores it there, so what is
 * written here can be read here.
 */
const firstSheet = 'xl/worksheets/sheet1.xml';

function readWorkbook(bytes: Buffer): string[][] | undefined {
  const parts = unpack(bytes);
  const sheet = parts.get(firstSheet);
  if (sheet === undefined) return undefined;
  // A text with mixed formatting is split over several t elements; joined, "Ab" and "c" are "Abc"
  // again.
  const textsIn = (xml = '') => [...xml.matchAll(/<t(?:\s[^>]*)?>([^<]*)<\/t>/g)].map(([, text]) => unescape(text)).join('');
  // Cells refer to these texts by position, so an item without text must keep its place as ''.
  const shared = [...(parts.get('xl/sharedStrings.xml') ?? '').matchAll(/<si>(.*?)<\/si>/gs)].map(([, item]) => textsIn(item));
  return [...sheet.matchAll(/<row[^>]*>(.*?)<\/row>/gs)].map(([, row = '']) => {
    const cells: string[] = [];
    for (const [, attributes = '', content = ''] of row.matchAll(/<c((?:\s[^>]*?)?)(?:\/>|>(.*?)<\/c>)/gs)) {
      // Numbers and references to shared texts stand in v; an inline text has no v and is taken
      // from its t elements.
      const value = unescape(/<v>([^<]*)<\/v>/.exec(content)?.[1]) || textsIn(content);
      // Empty cells may be left out.
      const letters = /r="([A-Z]+)/.exec(attributes)?.[1];
      // Letters count in base 26 from A = 1: "AB" is 1 * 26 + 2 = 28, hence index 27. A cell
      // without a reference follows the last one.
      const column = letters ? [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1 : cells.length;
      cells[column] = (attributes.includes('t="s"') ? (shared[Number(value)] ?? '') : value).trim();
    }
    // Array.from visits the gaps left by omitted cells and fills them with ''; map would skip
    // them.
    return Array.from(cells, (cell) => cell ?? '');
  });
}

const entities: Record<string, string> = { lt: '<', gt: '>', quot: '"', apos: "'", amp: '&' };
/**
 * One pass over the text, so that "&amp;lt;" becomes "&lt;" and is not decoded a second time.
 * Unknown names stay as they are.
 */
const unescape = (xml = ''): string =>
  xml.replace(/&(?:#(\d+)|(\w+));/g, (whole, code?: string, name = '') => (code ? String.fromCodePoint(Number(code)) : (entities[name] ?? whole)));
const escape = (text: string): string => text.replace(/[<>&"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** A sheet as an .xlsx file. */
export function writeWorkbook(sheet: Sheet): Buffer {
  // Texts are written inside their cells, which spares a part for shared texts. Null and undefined
  // become an empty text, so the cells after them keep their columns.
  const cell = (value: Sheet[number][number]) =>
    typeof value === 'number' ? `<c><v>${value}</v></c>` : `<c t="inlineStr"><is><t>${escape(value ?? '')}</t></is></c>`;
  const rows = sheet.map((row) => `<row>${row.map(cell).join('')}</row>`).join('');
  const office = 'http://schemas.openxmlformats.org';
  const relation = (type: string, target: string) =>
    `<Relationships xmlns="${office}/package/2006/relationships"><Relationship Id="rId1" Type="${office}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`;
  const contentType = 'application/vnd.openxmlformats-officedocument.spreadsheetml';
  return pack({
    '[Content_Types].xml': `<Types xmlns="${office}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/xl/workbook.xml" ContentType="${contentType}.sheet.main+xml"/><Override PartName="/${firstSheet}" ContentType="${contentType}.worksheet+xml"/></Types>`,
    '_rels/.rels': relation('officeDocument', 'xl/workbook.xml'),
    'xl/workbook.xml': `<workbook xmlns="${office}/spreadsheetml/2006/main" xmlns:r="${office}/officeDocument/2006/relationships"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relation('worksheet', 'worksheets/sheet1.xml'),
    [firstSheet]: `<worksheet xmlns="${office}/spreadsheetml/2006/main"><sheetData>${rows}</sheetData></worksheet>`,
  });
}

/** The texts in a zip archive, by name. */
function unpack(bytes: Buffer): Map<string, string> {
  const parts = new Map<string, string>();
  // The end record is searched from the back, since it closes the archive; the start of the
  // directory stands 16 bytes into it.
  const end = bytes.lastIndexOf('PK\x05\x06', undefined, 'latin1');
  if (end < 0) return parts;
  let at = bytes.readUInt32LE(end + 16);
  // Directory entries follow one another without a gap; the first other signature ends the loop.
  while (bytes.readUInt32LE(at) === 0x02014b50) {
    const [method, size] = [bytes.readUInt16LE(at + 10), bytes.readUInt32LE(at + 20)];
    const [nameSize, extraSize, noteSize] = [28, 30, 32].map((offset) => bytes.readUInt16LE(at + offset)) as [number, number, number];
    const file = bytes.readUInt32LE(at + 42);
    // The header in front of the content has its own lengths for name and extra field, which may
    // differ from those in the directory, so they are read again here.
    const start = file + 30 + bytes.readUInt16LE(file + 26) + bytes.readUInt16LE(file + 28);
    const content = bytes.subarray(start, start + size);
    parts.set(bytes.toString('utf8', at + 46, at + 46 + nameSize), (method === 8 ? inflateRawSync(content) : content).toString('utf8'));
    at += 46 + nameSize + extraSize + noteSize;
  }
  return parts;
}

/** A zip archive: thousands of orders stay small enough to be imported again. */
function pack(parts: Record<string, string>): Buffer {
  const files: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const [name, text] of Object.entries(parts)) {
    const whole = Buffer.from(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${text}`);
    const content = deflateRawSync(whole);
    // These 26 bytes are the same in the header before each file and in its directory entry.
    // Fields that are not written stay zero.
    const common = Buffer.alloc(26);
    common.writeUInt16LE(20, 0);
    common.writeUInt16LE(8, 4);
    common.writeUInt32LE(crc32(whole), 10);
    common.writeUInt32LE(content.length, 14);
    common.writeUInt32LE(whole.length, 18);
    common.writeUInt16LE(name.length, 22);
    const place = Buffer.alloc(14);
    // The directory finds a file by the offset of its header, so offset must grow by the full
    // length of each file, header included.
    place.writeUInt32LE(offset, 10);
    const file = Buffer.concat([Buffer.from('PK\x03\x04'), common, Buffer.from(name), content]);
    files.push(file);
    directory.push(Buffer.from('PK\x01\x02\x14\x00'), common, place, Buffer.from(name));
    offset += file.length;
  }
  const entries = Buffer.concat(directory);
  const end = Buffer.alloc(18);
  end.writeUInt16LE(files.length, 4);
  end.writeUInt16LE(files.length, 6);
  end.writeUInt32LE(entries.length, 8);
  // After the loop offset is the length of all files together, which is where the directory
  // starts.
  end.writeUInt32LE(offset, 12);
  return Buffer.concat([...files, entries, Buffer.from('PK\x05\x06'), end]);
}
