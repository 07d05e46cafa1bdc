/** All that the server does in the warehouse; each file of this folder holds one concern. */
import { newArea } from '../area.ts';
import { parcelChangeArea } from './changes.ts';
import { parcelCollectionArea } from './collection.ts';
import { parcelContentArea } from './contents.ts';
import { conversionLogArea } from './conversions.ts';
import { parcelImportArea } from './imports.ts';
import { parcelIntakeArea } from './intake.ts';
import { parcelListArea } from './list.ts';
import { parcelMatchArea } from './matching.ts';
import { warehouseNodeArea } from './nodes.ts';
import { inboundReportArea } from './reports.ts';
import { schemeConvertArea } from './schemes.ts';

// One a line, by name: several people add theirs at the same time.
const parts = [
  conversionLogArea,
  inboundReportArea,
  parcelChangeArea,
  parcelCollectionArea,
  parcelContentArea,
  parcelImportArea,
  parcelIntakeArea,
  parcelListArea,
  parcelMatchArea,
  schemeConvertArea,
  warehouseNodeArea,
];

export const warehouseArea = newArea();
for (const part of parts) warehouseArea.route('/', part);
