/** Whoever looks something up in another app finds the field as they left it. */
import { expect, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { ask } from '@/platform/notices';
import { openApp, startAt } from './app';
import { lookAway } from './look-away';
import { openSamples } from './orders';

const open = (address: string) => (): Promise<void> => openApp(`/pages/${address}`, { as: 'owner' });

/**
 * The order has to exist first, as the address of its form takes the id.
 */
async function openOrder(): Promise<void> {
  const [order] = await openSamples(['fullKit']);
  startAt(`/pages/order/form?id=${order!.id}`);
}
async function openRefund(): Promise<void> {
  await openOrder();
  await page.getByRole('radio', { name: '返款信息' }).click();
}

type Step = string | ((field: Locator) => Promise<unknown>);
const clear: Step = (field) => field.fill('');
const tap: Step = (field) => field.click();
const away: Step = () => lookAway();

// Each row gives the label, the value expected at the end, the way to the form and the steps.
// After the return, typing goes on at the caret: in 'sf1890123' it was moved behind 'sf1', so
// '234567' lands there and SF1234567890123 comes out. Where Enter came between, the next tap
// starts over: 'Vel' is replaced and only 'quo' stays. In the last row nobody waits for the answer
// to the notice, so the page comes back at once.
test.each<[string, string, () => Promise<void>, Step[]]>([
  ['返款金额', '85', openRefund, [clear, '8', away, '5']],
  ['返款金额', '85', openRefund, [tap, away, tap, '85']],
  ['每组', '30', open('goodsLibrary/edit?id=5221'), [clear, '3', away, '0']],
  ['密码', 'Velquo', open('mine/userForm'), [tap, 'Vel', away, tap, 'quo']],
  ['密码', 'Velquo', open('mine/userForm'), [tap, away, tap, 'Velquo']],
  // The keyboard's Enter has ended the visit.
  ['密码', 'quo', open('mine/userForm'), [tap, 'Vel', away, '{Enter}', tap, 'quo']],
  ['物流单号', 'SF1234567890123,YT1234567890', openOrder, [clear, 'sf1890123,yt1234567890{Home}{ArrowRight>3/}', away, '234567']],
  ['物流单号', 'SF1234567890123', openOrder, [clear, 'sf1234567890123', away]],
  // The field doesn't get the focus back.
  ['物流单号', 'SF1234567890123', openOrder, [clear, 'sf1234567890123', () => lookAway(() => void ask({ title: '有新版本' }))]],
])('%s: %s, case %$', async (name, expected, openForm, steps) => {
  await openForm();
  const field = page.getByLabelText(name, { exact: true }).last();
  // Strings are typed at whatever has the focus, not into the field by name, so a lost focus or
  // caret shows up as a wrong value.
  for (const step of steps) await (typeof step === 'string' ? userEvent.keyboard(step) : step(field));
  await userEvent.tab();
  expect((field.element() as HTMLInputElement).value).toBe(expected);
});
