/*
 * Checks what is sent for an audit after the user has changed their mind: choices that no longer
 * apply stay in the form but must not reach the server.
 */
import { expect, test } from 'vitest';
import { today } from '@/utils/format';
import { auditBody, newAudit } from './refund-audit';

test.each([
  ['passed, to be paid some time', {}, { refundNote: undefined, afterPayment: false, estimatePaymentTime: today(), hasConfirmRefund: '0' }],
  ['passed and paid at once, with a note of its own', { paid: true, refundNote: '月结' }, { refundNote: '月结', afterPayment: false, estimatePaymentTime: today(), hasConfirmRefund: '1' }],
  ['put off after "paid" was chosen', { paid: true, refundNote: '月结', payLater: true, payDay: '2030-01-05' }, { afterPayment: true, estimatePaymentTime: '2030-01-05', hasConfirmRefund: '0', refundNote: undefined }],
  ['refused after both were chosen', { status: '2', paid: true, payLater: true }, { afterPayment: false, estimatePaymentTime: null, hasConfirmRefund: '0' }],
  ['passed after a reason was typed', { refusal: '金额不符' }, { auditStatus: '1', note: '' }],
] as const)('%s', (_, choices, sent) => {
  // `toMatchObject` wants an expected key to exist even if its value is undefined, so the note is
  // laid under the body in case the body leaves it out.
  expect({ refundNote: undefined, ...auditBody(['1'], { ...newAudit(), ...choices }) }).toMatchObject(sent);
});
