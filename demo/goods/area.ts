/** The goods library and its import. */
import { newArea } from '../area.ts';
import { goodsLibraryArea } from './goods.ts';
import { goodsImport } from './import.ts';

export const goodsArea = newArea();
for (const part of [goodsLibraryArea, goodsImport]) goodsArea.route('/', part);
