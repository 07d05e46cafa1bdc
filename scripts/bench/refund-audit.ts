/*
 * Times the steps of auditing refunds: opening the form, confirming it, and going on to the next
 * order. The page's own fetch is replaced, so that confirming costs no time on the network, and
 * the progress element tells when the next order has come.
 */
import type { Bench, Row } from '../bench.ts';

/** Refunds passed one after another, with a server that answers at once. */
export default async function refundAudit({ openPage, timeTap, medians }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  // Has to be registered before the page is opened, as init scripts run only in documents loaded
  // afterwards.
  await page.addInitScript(() => {
    const ask = window.fetch;
    window.fetch = (address, options) =>
      String(address).endsWith('/auditRefund') ? Promise.resolve(new Response('{"success":true}')) : ask(address, options);
  });
  await page.goto('/#/pages/order/immersiveAudit');
  // Runs on through the rounds, each of which moves two orders ahead: the first waits for 2 and 3,
  // the second for 4 and 5.
  let position = 1;
  const [opened, passed, stepped] = await medians(async () => {
    const sheet = await timeTap(page.getByRole('button', { name: '审核', exact: true }), '[role=dialog]');
    // Its entry has ended, as when somebody has read it.
    await page.waitForTimeout(500);
    const next = await timeTap(page.getByRole('button', { name: '确认审核' }), `progress[value="${++position}"]`);
    await page.waitForTimeout(500);
    const step = await timeTap(page.getByRole('button', { name: '下一单', exact: true }), `progress[value="${++position}"]`);
    await page.waitForTimeout(500);
    return [sheet, next, step];
  });
  await page.close();
  return [
    { name: 'ms from "审核" on a refund to its form', value: opened, aim: 100 },
    { name: 'ms from "确认审核" to the next order', value: passed, aim: 200 },
    { name: 'ms from "下一单" to the next order', value: stepped, aim: 200 },
  ];
}
