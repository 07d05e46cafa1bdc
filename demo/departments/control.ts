import { newArea, ok } from '../area.ts';
import { departFeature } from './departments.ts';

/** Another way of working, for tests and walks: POST "/jeecg-boot/demo/department" {warehouseMatchRule: 2}. */
export const departmentControl = newArea().post('/demo/department', (c) => ok(Object.assign(departFeature(c.var.data), c.var.params)));
