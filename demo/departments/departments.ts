/** The departments and their settings. */
import { moment, newId, seeded, type DataSet } from '../store.ts';

export interface Department {
  id: string;
  parentId: string;
  departName: string;
  orgCode: string;
  /** 1 company, 2 department, 3 post. */
  orgCategory: string;
  departOrder: number;
  mobile: string;
  fax: string;
  address: string;
  memo: string;
  domain: string;
  /** Several are parted by ";". */
  miniShortCodes: string;
  shopShowDomain: string;
  expireTime: string | null;
  delFlag: '0' | '1';
}

/** In which the demo accounts work. */
export const department = { id: '1760000000000000100', orgCode: 'A01A02', departName: '维阔华东运营部' };

const cities = ['上海', '杭州', '苏州', '广州', '深圳', '成都', '武汉', '青岛', '厦门', '长沙', '郑州', '西安'];
const traders = ['岚石', '川合', '启航', '万象', '佳禾', '远山'];

/** Each company with what belongs to it directly behind it. */
export const departments = seeded((): Department[] => {
  const list: Department[] = [];
  function add(parent: Department | undefined, departName: string, more: Partial<Department> = {}): Department {
    const place = list.filter((one) => one.parentId === (parent?.id ?? '')).length + 1;
    const made: Department = {
      id: newId(),
      parentId: parent?.id ?? '',
      departName,
      orgCode: `${parent?.orgCode ?? ''}A${String(place).padStart(2, '0')}`,
      orgCategory: parent ? '2' : '1',
      departOrder: place - 1,
      mobile: `138${String(20_000_000 + list.length * 73_129).slice(0, 8)}`,
      fax: '',
      address: `${cities[list.length % cities.length]}市中山路${18 + list.length * 3}号`,
      memo: '',
      domain: '',
      miniShortCodes: '',
      shopShowDomain: '',
      // One has run out, some are about to, one never does.
      expireTime: list.length === 7 ? null : moment(list.length * 23 - 40, '23:59:59'),
      delFlag: '0',
      ...more,
    };
    list.push(made);
    return made;
  }
  const group = add(undefined, '维阔供应链集团', { expireTime: moment(900, '23:59:59'), domain: 'www.velquo.example' });
  add(group, '集团财务部');
  add(group, department.departName, {
    id: department.id,
    expireTime: moment(420, '23:59:59'),
    domain: 'baodan.velquo.example;bd2.velquo.example',
    miniShortCodes: 'vqhd;vqhd2',
    shopShowDomain: 'shop.velquo.example',
  });
  for (const name of ['维阔华南运营部', '维阔西南运营部']) add(add(group, name), '仓储组', { orgCategory: '3' });
  for (const [index, city] of cities.entries()) {
    const trader = traders[index % traders.length]!;
    const company = add(undefined, `${city}${trader}贸易有限公司`, { domain: `${'abcdefghijkl'[index]}${index + 1}.partner.example` });
    add(company, '报单部');
    if (index % 3 === 0) add(company, '客服部');
  }
  return list;
});

type FeatureRecord = Record<string, unknown> & {
  sysOrgCode: string;
  warehouseMatchRule: number;
  aiAuditTotalQuota: number;
  aiAuditUsedCount: number;
};

const features = seeded(() => new Map<string, FeatureRecord>());

/** The settings of a department, by its organisation code: the signed-in user's own unless another is named. */
export function departFeature(data: DataSet, orgCode = department.orgCode): FeatureRecord {
  const known = features(data);
  let record = known.get(orgCode);
  if (!record) {
    const own = orgCode === department.orgCode;
    record = {
      sysOrgCode: orgCode,
      /** 1: report links on the department's domain, 2: mini-program links. */
      reportLinkType: 1,
      /** 1: parcels hold products, 2: goods of the library. */
      warehouseMatchRule: 1,
      /** 1: a waybill may be taken in once for each file, 0: once for the department. */
      warehouseFileUniqueMode: 0,
      aiAuditTotalQuota: own ? 12_000 : 500,
      aiAuditUsedCount: own ? 480 : 35,
      wechatBindModule: own,
      hasReceiveOrderNotify: 1,
      quentaDesc: own ? '18 点前提交的订单当日审核，返款按规则到账。' : '',
      quentaBackgroundColor: own ? '#bfdbfe' : '',
      refundRules: own ? [{ id: '1', limitPrice: '500', dayNumber: '3' }, { id: '2', limitPrice: '3000', dayNumber: '7' }] : [],
      refundDesc: own ? '<p>收货后 <b style="color:#c43232">7 天</b> 内上传完成图。</p><p style="text-align:center">逾期不返</p>' : '',
      productSettingDefaultValue: JSON.stringify({ hasCollectTrafficNo: 1, maxReportInterval: '30' }),
    };
    known.set(orgCode, record);
  }
  return record;
}
