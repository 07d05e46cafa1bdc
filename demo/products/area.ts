import { newArea } from '../area.ts';
import { productList } from './list.ts';

export const productArea = newArea().route('/', productList);
