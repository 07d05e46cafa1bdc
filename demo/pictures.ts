/** Pictures for the demo data, drawn on request: `picture('parcel', 'SF1390285571046')` gives a stored path. */
import { newArea, refuse } from './area.ts';

/**
 * Derived from the keys of the drawings, so a new drawing extends what `picture` accepts without a
 * second list to keep in step.
 */
type Kind = keyof typeof drawings;

/** Without the signs that mean something in an address or in a list of paths. */
export const picture = (kind: Kind, label: string): string => `demo/${kind}/${label.replace(/[,#?%/\\]/g, ' ')}.svg`;

/**
 * One pass over the text, so the ampersand of a sign it has just written is not escaped again: "<"
 * becomes "&#60;".
 */
const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** The same label always gives the same look. */
function hash(text: string): number {
  // Starting at 7 gives the empty label a value too. The remainder keeps the sum below 1,000,003,
  // so the next multiplication by 31 stays an exact integer: "a" gives 7 * 31 + 97 = 314.
  let sum = 7;
  for (const sign of text) sum = (sum * 31 + sign.codePointAt(0)!) % 1_000_003;
  return sum;
}

/**
 * The viewBox has the same size as the picture, so coordinates in the content count in pixels.
 * Content goes in as it is: whatever comes from a label must have passed through `text` first.
 */
const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="sans-serif">${content}</svg>`;

/**
 * Escapes the content alone; `fill` and `more` land in the tag unchanged, so pass them fixed
 * strings or computed numbers, not pieces of a label.
 */
const text = (x: number, y: number, size: number, fill: string, content: string, more = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" fill="${fill}" ${more}>${escape(content)}</text>`;

const drawings = {
  /** A product on a coloured ground. */
  goods(label: string): string {
    // A hue from 0 to 359, shared by the ground, shadow, box and lettering, which differ in
    // saturation and lightness.
    const hue = hash(label) % 360;
    return svg(
      600,
      600,
      `<path d="M0 0h600v600H0z" fill="hsl(${hue} 45% 93%)"/>
<ellipse cx="300" cy="452" rx="150" ry="18" fill="hsl(${hue} 30% 78%)"/>
<rect x="190" y="150" width="220" height="300" rx="34" fill="hsl(${hue} 48% 52%)"/>
<rect x="190" y="150" width="70" height="300" rx="34" fill="hsl(${hue} 55% 62%)"/>
<rect x="226" y="240" width="148" height="120" rx="10" fill="#fff"/>
${text(300, 312, 34, `hsl(${hue} 45% 34%)`, label.slice(0, 4), 'text-anchor="middle" font-weight="700"')}
${text(300, 540, 30, `hsl(${hue} 25% 30%)`, label, 'text-anchor="middle"')}`,
    );
  },
  /** Somebody's portrait. */
  person(label: string): string {
    // The label itself is not drawn here. It shows through the hue alone, so two labels whose
    // hashes agree modulo 360 get the same portrait.
    const hue = hash(label) % 360;
    return svg(
      400,
      400,
      `<path d="M0 0h400v400H0z" fill="hsl(${hue} 45% 82%)"/><circle cx="200" cy="160" r="72" fill="hsl(${hue} 40% 46%)"/>
<path d="M60 400a140 140 0 0 1 280 0z" fill="hsl(${hue} 40% 46%)"/>`,
    );
  },
  /** A screenshot of a shop's order page; the label is "title|order number|amount". */
  order(label: string): string {
    // Missing parts become empty strings, and parts after the third are dropped.
    const [title = '', number = '', amount = ''] = label.split('|');
    const row = (y: number, name: string, value: string) =>
      text(40, y, 26, '#8a8f99', name) + text(680, y, 26, '#23262d', value, 'text-anchor="end"');
    // The title fills two lines, 15 characters and then up to 17 more; the rest is cut. The
    // thumbnail's colour depends on the title alone, so orders for one title match.
    return svg(
      720,
      1280,
      `<path d="M0 0h720v1280H0z" fill="#f4f4f6"/><path d="M0 0h720v220H0z" fill="#ff5a3c"/>
${text(40, 130, 40, '#fff', '交易成功', 'font-weight="700"')}${text(40, 176, 24, '#ffe2da', '感谢您的购买，期待再次光临')}
<rect x="20" y="250" width="680" height="260" rx="18" fill="#fff"/><rect x="40" y="290" width="180" height="180" rx="12" fill="hsl(${hash(title) % 360} 45% 82%)"/>
${text(244, 330, 28, '#23262d', title.slice(0, 15))}${text(244, 372, 24, '#8a8f99', title.slice(15, 32))}${text(680, 460, 30, '#23262d', `¥${amount}`, 'text-anchor="end"')}
<rect x="20" y="530" width="680" height="330" rx="18" fill="#fff"/>
${row(590, '订单编号', number)}${row(650, '实付款', `¥${amount}`)}${row(710, '支付方式', '在线支付')}${row(770, '配送方式', '快递')}`,
    );
  },
  /** A waybill label on a parcel. */
  parcel(label: string): string {
    // Left edge of the next bar. The callback below moves it on, so the bars have to be made from
    // left to right.
    let x = 150;
    // A label of 15 signs repeated three times gives 45, cut to 44 bars; labels under 15 signs
    // give fewer bars, an empty one none.
    const bars = Array.from(label.repeat(3).slice(0, 44), (sign, index) => {
      // Widths are 3, 5, 7 or 9. For "S" (code 83) at index 0, 83 % 4 is 3, so the bar is 9 wide;
      // with the gap of 3 the next one starts at 162.
      const width = 3 + ((sign.charCodeAt(0) + index) % 4) * 2;
      const bar = `<path d="M${x} 420h${width}v130h-${width}z"/>`;
      x += width + 3 + (index % 3) * 2;
      return bar;
    });
    // The hash modulo 800 plus 100 lies between 100 and 899, so the code in the corner has three
    // digits before its fixed ending.
    return svg(
      900,
      1200,
      `<path d="M0 0h900v1200H0z" fill="#b98f63"/><path d="M0 90h900v46H0z" fill="#d9c19f" opacity=".7"/>
<g transform="rotate(-2 450 600)"><rect x="90" y="230" width="720" height="760" rx="6" fill="#fdfdfb"/>
${text(130, 340, 58, '#111', '快递面单', 'font-weight="800"')}${text(770, 340, 40, '#111', `${(hash(label) % 800) + 100}-08`, 'text-anchor="end"')}
<g fill="#111">${bars.join('')}</g>${text(450, 600, 36, '#111', label, 'text-anchor="middle" letter-spacing="3"')}
<path d="M110 640h680M110 800h680" stroke="#222" stroke-width="3"/>
${text(130, 700, 32, '#222', '收  维阔仓储 · 浦东二仓')}${text(130, 750, 28, '#555', '上海市浦东新区样板路 88 号')}${text(130, 860, 30, '#222', '寄  客户代发')}</g>`,
    );
  },
};

/**
 * Serves the paths that `picture` builds, below "/sys/common/static/". The pattern demands an
 * ending of ".svg", which the handler relies on when it cuts four characters off.
 */
export const drawnPictures = newArea().get('/sys/common/static/demo/:kind/:label{.+\\.svg}', (c) => {
  const { kind, label } = c.req.param();
  // Checks own keys, so an inherited name such as "toString" is refused too, and the cast to
  // `Kind` below holds.
  if (!Object.hasOwn(drawings, kind)) return refuse('文件不存在', 404);
  return new Response(drawings[kind as Kind](label.slice(0, -4)), {
    headers: {
      'Content-Type': 'image/svg+xml',
      'Content-Security-Policy': "default-src 'none'",
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'max-age=3600',
    },
  });
});
