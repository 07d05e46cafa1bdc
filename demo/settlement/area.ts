/** From parcels to money: claims, confirmed prices, bills. */
import { newArea } from '../area.ts';
import { billArea } from './bills.ts';
import { claimArea } from './claim-list.ts';
import { confirmArea } from './confirms.ts';
import { settlePriceArea } from './prices.ts';

export const settlementArea = newArea();
for (const part of [billArea, claimArea, confirmArea, settlePriceArea]) settlementArea.route('/', part);
