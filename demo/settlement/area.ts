/** From parcels to money: claims, confirmed prices, bills. */
import { newArea } from '../area.ts';
import { billArea, bills } from './bills.ts';
import { claimArea } from './claims.ts';
import { confirmArea } from './confirms.ts';
import { settlePriceArea } from './prices.ts';

export const settlementArea = newArea();
// Claims and confirmations tell which of them have been billed, so the bills come first.
for (const path of ['/quenta/logisticsClaim/*', '/quenta/warehouse/settleConfirm/*']) {
  settlementArea.use(path, (c, next) => {
    bills(c.var.data);
    return next();
  });
}
for (const part of [billArea, claimArea, confirmArea, settlePriceArea]) settlementArea.route('/', part);
