/** Report projects, to which products and orders belong. */
import { newArea, ok } from './area.ts';
import { pageOf } from './list.ts';
import { moment, seeded } from './store.ts';

interface Project {
  id: string;
  name: string;
  /** Spelled so on the wire. */
  decription: string;
  /** The shop system behind it. */
  platSource: number;
  gmtCreate: string;
  gmtModified: string;
}

export const projects = seeded((): Project[] => {
  const shops = ['京东自营', '天猫超市', '拼多多百亿补贴', '抖音商城', '品牌官网'];
  const names = [...shops, ...['华东', '华南', '华北', '西南'].flatMap((region) => shops.map((shop) => `${shop} ${region}`))];
  return names.map((name, index) => ({
    id: String(index + 1),
    name,
    platSource: [2, 1, 3, 4, 5][index % shops.length]!,
    decription: index % 3 ? '' : '每日 18 点前核对报单',
    gmtCreate: moment(-390 + index * 11, '09:00:00'),
    gmtModified: moment(-200 + index * 7, '16:30:00'),
  }));
});

export const projectArea = newArea().get('/quenta/qntProject/list', (c) => ok(pageOf(projects(c.var.data), c.var.params)));
