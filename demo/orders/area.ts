/** All that the server does with orders; each file of this folder holds one concern. */
import { newArea } from '../area.ts';
import { aiAuditArea } from './ai-audit.ts';
import { aiResultArea } from './ai-results.ts';
import { adminBankArea } from './cards.ts';
import { orderChoices } from './choices.ts';
import { orderExports } from './exports.ts';
import { orderFormArea } from './form.ts';
import { homeFigures } from './home.ts';
import { orderList } from './list.ts';
import { orderImports } from './imports.ts';
import { kitArea } from './kits.ts';
import { orderLog } from './log.ts';
import { payoutArea } from './payouts.ts';
import { recycledOrders } from './recycled.ts';
import { refundArea } from './refund.ts';
import { orderSetters } from './setters.ts';
import { shippingArea } from './shipping.ts';
import { orderSkuArea } from './skus.ts';
import { orderStatusArea } from './status.ts';
import { upstreamArea } from './upstream.ts';
import { waybillArea } from './waybills.ts';

/**
 * An area is served once it stands in this list, since the loop below mounts nothing else. A new
 * file in this folder therefore needs both an import and an entry here.
 */
const parts = [
  homeFigures,
  orderList,
  recycledOrders,
  orderStatusArea,
  refundArea,
  orderSetters,
  orderFormArea,
  orderSkuArea,
  shippingArea,
  upstreamArea,
  waybillArea,
  kitArea,
  orderExports,
  orderImports,
  payoutArea,
  adminBankArea,
  aiAuditArea,
  aiResultArea,
  orderLog,
  orderChoices,
];

export const orderArea = newArea();
// Mounting at the root leaves the paths as the parts declare them, so
// `/quenta/aiImageParseResult/queryByOrderId` is reached under just that path. Parts have to keep
// their full prefixes and must not claim each other's paths.
for (const part of parts) orderArea.route('/', part);
