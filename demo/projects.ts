/** Report projects, to which products and orders belong. */
import { needs, newArea, ok, refuse, text } from './area.ts';
import { pageOf } from './list.ts';
import { products } from './products/products.ts';
import { moment, newId, seeded } from './store.ts';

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
  // Five shops, then the same five for each of four regions: 25 names. As the shops keep their
  // order throughout, index % 5 still tells the shop; index 7 is the third shop in the first
  // region and gets platSource 3.
  const names = [...shops, ...['华东', '华南', '华北', '西南'].flatMap((region) => shops.map((shop) => `${shop} ${region}`))];
  // The offset of gmtModified stays above that of gmtCreate over the whole list: at index 24 it is
  // -32 against -126.
  return names.map((name, index) => ({
    id: String(index + 1),
    name,
    platSource: [2, 1, 3, 4, 5][index % shops.length]!,
    decription: index % 3 ? '' : '每日 18 点前核对报单',
    gmtCreate: moment(-390 + index * 11, '09:00:00'),
    gmtModified: moment(-200 + index * 7, '16:30:00'),
  }));
});

const root = '/quenta/qntProject';
/**
 * A function and not a shared constant, because the body of a Response can be sent only once.
 */
const gone = (): Response => refuse('项目不存在');
const nameless = (): Response => refuse('项目名称不能为空');

export const projectArea = newArea()
  .get(`${root}/list`, (c) => ok(pageOf(projects(c.var.data), c.var.params)))
  .post(`${root}/add`, needs('project:edit'), (c) => {
    const [name, decription] = [text(c.var.params.name), text(c.var.params.decription)];
    if (!name) return nameless();
    // New projects go to the front of the list and start with platSource 1, whatever was sent.
    projects(c.var.data).unshift({ id: newId(), name, decription, platSource: 1, gmtCreate: moment(), gmtModified: moment() });
    return ok(null, '添加成功');
  })
  .put(`${root}/edit`, needs('project:edit'), (c) => {
    const project = projects(c.var.data).find(({ id }) => id === text(c.var.params.id));
    const name = text(c.var.params.name);
    if (!project) return gone();
    if (!name) return nameless();
    // Writes into the stored project itself; id, platSource and gmtCreate stay as they are.
    Object.assign(project, { name, decription: text(c.var.params.decription), gmtModified: moment() });
    return ok(null, '编辑成功');
  })
  .delete(`${root}/delete`, needs('project:delete'), (c) => {
    const list = projects(c.var.data);
    const index = list.findIndex(({ id }) => id === text(c.var.params.id));
    // Must come before the splice: with an index of -1 it would remove the last project.
    if (index < 0) return gone();
    // A project that products still point to is kept, or their projectId would lead nowhere. Ids
    // are compared as text, since a product may hold its own in another type.
    if (products(c.var.data).some(({ projectId }) => String(projectId) === list[index]!.id)) return refuse('该项目下还有产品，不能删除');
    list.splice(index, 1);
    return ok(null, '删除成功');
  });
