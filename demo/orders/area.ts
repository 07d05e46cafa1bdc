/** All that the server does with orders; each file of this folder holds one concern. */
import { newArea } from '../area.ts';
import { adminBankArea } from './cards.ts';
import { orderChoices } from './choices.ts';
import { homeFigures } from './home.ts';
import { orderList } from './list.ts';
import { kitArea } from './kits.ts';
import { orderLog } from './log.ts';
import { orderSetters } from './setters.ts';
import { orderStatusArea } from './status.ts';
import { upstreamArea } from './upstream.ts';
import { waybillArea } from './waybills.ts';

const parts = [homeFigures, orderList, orderStatusArea, orderSetters, upstreamArea, waybillArea, kitArea, orderLog, orderChoices, adminBankArea];

export const orderArea = newArea();
for (const part of parts) orderArea.route('/', part);
