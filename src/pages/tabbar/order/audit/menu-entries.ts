/** AI audits of the selected orders' pictures. */
import type { AuditedImages } from '@/api/ai-audit';
import { batchEntry, forOrders } from '../batch/actions';
import { auditTitles } from './batch-form';
import { openBatchAudit } from './open';

/**
 * The code is used twice: batchEntry lists it as the entry's permission and hands it on as the
 * right that forOrders passes along before the ids reach the dialog.
 */
const entry = (images: AuditedImages, code: string) =>
  batchEntry(auditTitles[images], code, (permission) => forOrders(permission, (tab, { ids }) => openBatchAudit(tab, images, ids)));

export const aiAuditEntries = [
  entry('order', 'ordercolumn:orderImgAiAuditStatus'),
  entry('complete', 'ordercolumn:completeImgAiAuditStatus'),
];
