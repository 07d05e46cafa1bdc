/** Everything about products that the server answers. */
import { newArea } from '../area.ts';
import { productActions } from './actions.ts';
import { productList } from './list.ts';
import { productLog } from './log.ts';
import { productSetters } from './setters.ts';

export const productArea = newArea().route('/', productActions).route('/', productList).route('/', productLog).route('/', productSetters);
