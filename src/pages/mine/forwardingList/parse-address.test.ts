/*
 * Runs pasted texts through parsePastedAddress as a table, with labels, without them and with
 * parts missing. The six fields are joined by bars, so a row shows both what was found and what
 * stayed empty.
 */
import { expect, test } from 'vitest';
import { parsePastedAddress } from './parse-address';

const phone = '13800010001';

test.each([
  [`收货人：张三\n手机号码：${phone}\n所在地区：广东省 深圳市 南山区\n详细地址：科技园路1号`, '张三|13800010001|广东省|深圳市|南山区|科技园路1号'],
  ['详细地址：科技园路1号', '|||||科技园路1号'],
  ['详细地址：科技园路1号\n所在地区：广东省深圳市南山区', '||广东省|深圳市|南山区|科技园路1号'],
  [`张三 ${phone}`, '张三|13800010001||||'],
  [`${phone} 李四`, '李四|13800010001||||'],
  ['地址：北京市朝阳区建国路1号', '||北京市||朝阳区|建国路1号'],
  ['地址：湖北省恩施土家族苗族自治州恩施市舞阳大街8号', '||湖北省|恩施土家族苗族自治州恩施市||舞阳大街8号'],
  [`尾号${phone}99`, '|13800010001||||'],
  ['王五\n浙江省杭州市余杭区联创街12号', '||浙江省|杭州市|余杭区|联创街12号'],
])('%j', (text, expected) => {
  // The order fixes each field's place: a lone street follows five bars.
  const { bossName, bossPhone, province, city, district, detailAddress } = parsePastedAddress(text);
  expect([bossName, bossPhone, province, city, district, detailAddress].join('|')).toBe(expected);
});
