/** The accounts that the business has with upstream channels. */
import { idList, needs, newArea, ok, refuse, text, type Params } from './area.ts';
import { queueExport } from './exports.ts';
import { id, idsArray, idsText, takes, type Form } from './forms.ts';
import { pageOf, selectFrom } from './list.ts';
import { moment, newId, seeded, type DataSet } from './store.ts';

interface ChannelAccount {
  id: string;
  platformName: string;
  upperName: string;
  reportAccount: string;
  reportPassword: string;
  upperHome: string;
  /**
   * Null means without a place: inOrder puts such accounts after all that have one, the newest
   * first.
   */
  sortOrder: number | null;
  createTime: string;
  /**
   * Follows from platformName being "marnex"; fieldsOf works it out again at each change.
   */
  hasMarnex: boolean;
}

/**
 * Six platforms are dealt out over eight names, so the last two begin again with "marnex". The
 * first three accounts get the places 1 to 3, and the creation days run from 300 days ago to 90
 * days ago in steps of 30.
 */
export const upperConfigs = seeded((): ChannelAccount[] => {
  const platforms = ['marnex', 'marnex', '云采', 'marnex', '拼货通', '京选'];
  const names = ['华南总仓', '星河分销', '云采直供', '杭州老周', '拼货通一部', '京选礼品', '苏北联营', '川渝渠道'];
  return names.map((upperName, index) => ({
    id: String(index + 1),
    platformName: platforms[index % platforms.length]!,
    upperName,
    reportAccount: `vk_report${String(index + 1).padStart(2, '0')}`,
    reportPassword: `Channel-${7310 + index * 37}`,
    upperHome: `https://up${index + 1}.channel.example/quenta`,
    sortOrder: index < 3 ? index + 1 : null,
    createTime: moment(-300 + index * 30, '14:20:00'),
    hasMarnex: platforms[index % platforms.length] === 'marnex',
  }));
});

const root = '/quenta/qntUpperConfig';
const edit = needs('upperConfig:edit');
/**
 * A function and not a constant, because the body of a Response can be read only once.
 */
const gone = (): Response => refuse('渠道配置不存在');
const texts = ['platformName', 'upperName', 'reportAccount', 'reportPassword', 'upperHome'] as const;

/**
 * Builds all that a caller may set, for add and edit alike. The id and createTime are not among
 * it, and hasMarnex is derived, whatever the request says of it. The cast of sortOrder relies on
 * both routes having checked it with the form "place".
 */
function fieldsOf(params: Params) {
  const fields = Object.fromEntries(texts.map((name) => [name, text(params[name])])) as Record<(typeof texts)[number], string>;
  return { ...fields, sortOrder: params.sortOrder as number | null, hasMarnex: fields.platformName === 'marnex' };
}

const find = (data: DataSet, id: unknown): ChannelAccount | undefined => upperConfigs(data).find((one) => one.id === text(id));

/**
 * All or nothing: one unknown id refuses the whole request before anything is taken out.
 */
function remove(data: DataSet, ids: readonly string[]): Response {
  const list = upperConfigs(data);
  if (!ids.every((id) => find(data, id))) return gone();
  // The list is changed in place, since the data set goes on handing out this same array. The
  // accounts to keep are worked out before splice empties it.
  list.splice(0, Infinity, ...list.filter(({ id }) => !ids.includes(id)));
  return ok(null, '删除成功');
}

/**
 * Gives all the named accounts the same place. An empty list is refused, and so is one with an
 * unknown id, before the first account is changed.
 */
function setSort(data: DataSet, ids: readonly string[], sortOrder: unknown): Response {
  const found = ids.map((id) => find(data, id));
  if (found.length === 0 || found.includes(undefined)) return gone();
  for (const one of found) one!.sortOrder = sortOrder as number | null;
  return ok(null, '保存成功');
}

/** Those with a place come first. */
const inOrder = (list: readonly ChannelAccount[]): ChannelAccount[] =>
  [...list].sort((a, b) => (a.sortOrder ?? Infinity) - (b.sortOrder ?? Infinity) || (a.createTime < b.createTime ? 1 : -1));

/**
 * The text "3" does not fit, only the number 3 or null; null takes the place away again.
 */
const place: Form = { name: '整数或 null', fits: (value) => value === null || Number.isInteger(value) };

/** Which channels the WeChat user may bind, and since how many questions the account has been followed. */
const quickBinding = seeded(() => ({ asked: 0 }));
/**
 * The first three questions are answered with "not yet followed", the fourth and later ones with
 * the list of channels.
 */
const askedUntilTied = 3;
/**
 * The third has the name of an account that the seed creates, so the list can show a channel that
 * is bound from the start.
 */
const offered = [
  { upperOrgCode: 'A07A01', upperName: '江浙优选', reportAccount: 'vk_jz', upperHome: 'https://jz.channel.example/quenta' },
  { upperOrgCode: 'A07A02', upperName: '北方联采', reportAccount: 'vk_bf', upperHome: 'https://bf.channel.example/quenta' },
  { upperOrgCode: 'A07A03', upperName: '华南总仓', reportAccount: 'vk_report01', upperHome: 'https://up1.channel.example/quenta' },
];

export const upperConfigArea = newArea()
  .get(`${root}/list`, (c) => {
    // The wishes for column and order are taken out here; the list is sorted by inOrder before it
    // is cut into pages.
    const { column: _column, order: _order, ...params } = c.var.params;
    return ok(
      pageOf(inOrder(upperConfigs(c.var.data)), params, {
        keyword: ({ platformName, upperName, reportAccount }, value) =>
          [platformName, upperName, reportAccount].some((text) => text.toLowerCase().includes(value.toLowerCase())),
      }),
    );
  })
  .get(`${root}/queryById`, (c) => {
    const config = find(c.var.data, c.var.params.id);
    return config ? ok(config) : gone();
  })
  .post(`${root}/add`, edit, takes({ sortOrder: place }), (c) => {
    const fields = fieldsOf(c.var.params);
    // Platform and channel name are the two that must be filled in; the other texts may be empty.
    if (!fields.platformName || !fields.upperName) return refuse('请填写平台名和渠道名');
    // Without a place the new account still leads those without one, because its createTime is the
    // latest.
    upperConfigs(c.var.data).unshift({ id: newId(), ...fields, createTime: moment() });
    return ok(null, '添加成功');
  })
  .put(`${root}/edit`, edit, takes({ id, sortOrder: place }), (c) => {
    const config = find(c.var.data, c.var.params.id);
    if (!config) return gone();
    // The record itself is changed and not replaced, so id and createTime stay. Every field of
    // fieldsOf is overwritten, so the request has to bring them all, not just the changed ones.
    Object.assign(config, fieldsOf(c.var.params));
    return ok(null, '编辑成功');
  })
  .delete(`${root}/delete`, edit, (c) => remove(c.var.data, idList(c.var.params.id)))
  .delete(`${root}/deleteBatch`, edit, takes({ ids: idsText }), (c) => remove(c.var.data, idList(c.var.params.ids)))
  .post(`${root}/updateSort`, edit, takes({ id, sortOrder: place }), (c) => setSort(c.var.data, idList(c.var.params.id), c.var.params.sortOrder))
  .post(`${root}/batchUpdateSort`, edit, takes({ ids: idsArray, sortOrder: place }), (c) =>
    setSort(c.var.data, idList(c.var.params.ids), c.var.params.sortOrder),
  )
  .get(`${root}/exportXls`, (c) => {
    const rows = selectFrom(upperConfigs(c.var.data), c.var.params, { selections: ({ id }, value) => idList(value).includes(id) });
    // The first row is the head. The account's password is not among the exported columns.
    return queueExport(c.var.data, '渠道配置', [['平台', '渠道', '报单账号'], ...rows.map((one) => [one.platformName, one.upperName, one.reportAccount])]);
  })
  .get(`${root}/quickBindStatus`, needs('upperConfig:quickBind'), (c) => {
    const binding = quickBinding(c.var.data);
    // Asking is what moves the state on: each call counts, separately for each data set, before
    // the answer is chosen.
    const hasOpenid = ++binding.asked > askedUntilTied;
    // Worked out at each call and compared by name, so a channel whose account was deleted or
    // renamed is offered as not bound again.
    const known = new Set(upperConfigs(c.var.data).map(({ upperName }) => upperName));
    return ok({
      hasOpenid,
      openid: hasOpenid ? 'demo-openid' : '',
      followQrCodeUrl: hasOpenid ? '' : 'https://follow.velquo.example/code',
      upperList: hasOpenid ? offered.map((channel) => ({ ...channel, bound: known.has(channel.upperName) })) : [],
    });
  })
  .post(`${root}/bindByOpenid`, needs('upperConfig:quickBind'), takes({ upperOrgCodes: idsArray }), (c) => {
    // Codes that are not on offer are passed over, and the answer counts only the channels found.
    const chosen = offered.filter(({ upperOrgCode }) => idList(c.var.params.upperOrgCodes).includes(upperOrgCode));
    // The code is left out of the record, as an account has no such field. Each channel goes to
    // the front, so the last one chosen ends up first in the stored list.
    for (const { upperOrgCode: _, ...channel } of chosen) {
      upperConfigs(c.var.data).unshift({ id: newId(), ...channel, platformName: 'marnex', hasMarnex: true, reportPassword: 'Channel-7000', sortOrder: null, createTime: moment() });
    }
    return ok(null, `已绑定 ${chosen.length} 个渠道`);
  });
