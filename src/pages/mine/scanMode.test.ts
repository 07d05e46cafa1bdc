/*
 * Checks the page where the owner picks how codes are scanned, by trying out a scanner gun and a
 * PDA broadcast and then saving. The broadcast test puts a small shell on window that hands over
 * the page's receiver, so the test can send scans itself. What was saved is read from storage,
 * after the page has closed or has stopped listening.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openApp } from '../../../test/app';
import { topRoute } from '@/platform/pages';
import type { BroadcastIntent } from '@/platform/shell';
import { readStorage, writeStorage } from '@/platform/storage';

// The shell is a global, so one left behind would still be there for the next test.
afterEach(() => {
  delete window.velquoShell;
});

const open = () => openApp('/pages/mine/scanMode', { as: 'owner' });
const button = (name: string) => page.getByRole('button', { name });
const actions = page.getByLabelText('广播 action（一行一个）');

test('a scanner gun can be tried out and chosen', async () => {
  await open();
  // A marker in place of real settings: saving the Bluetooth choice must leave the stored
  // broadcast settings as they are.
  writeStorage('warehousePdaBroadcast', 'kept');
  await expect.element(page.getByRole('radio', { name: '相机扫码' })).toBeChecked();
  await page.getByText('蓝牙扫码枪', { exact: true }).click();
  const input = page.getByPlaceholder('扫码结果会显示在下面');
  // Two codes in a row show that the field is emptied after Enter; otherwise the second scan would
  // be added to the first.
  for (const code of ['SF1234567890123', 'YT8812345678901']) {
    await input.fill(code);
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByText(`最近识别：${code}`)).toBeVisible();
    await expect.element(input).toHaveValue('');
  }
  await button('保存').click();
  await vi.waitUntil(() => topRoute() !== 'pages/mine/scanMode');
  expect(readStorage('warehouseScanSource')).toBe('bluetooth');
  expect(readStorage('warehousePdaBroadcast')).toBe('kept');
});

test('broadcasts: a preset, own changes, what a scan sends, saved', async () => {
  // Assigned when the page registers its receiver, so it can't be called before listening has
  // started.
  let send!: (intent: BroadcastIntent) => void;
  const stop = vi.fn();
  window.velquoShell = {
    registerReceiver(_, receive) {
      send = receive;
      return stop;
    },
  };
  await open();
  await page.getByText('PDA 广播', { exact: true }).click();
  expect((actions.element() as HTMLTextAreaElement).value.split('\n')).toHaveLength(12);
  await button('商米 Sunmi').click();
  // A line break alone holds no action, so listening must not start.
  await actions.fill('\n');
  await button('开始监听 30 秒').click();
  await expect.element(page.getByText('请先填写广播 action')).toBeVisible();
  await actions.fill('com.sunmi.scanner\nown.scan');
  await button('开始监听 30 秒').click();
  await expect.element(page.getByText('已监听 2 个 action · 兼容模式')).toBeVisible();
  send({ action: 'own.scan', extras: { data: 'SF1' } });
  await expect.element(page.getByText('最近识别：SF1')).toBeVisible();
  // The code is looked for under the extras data and barcode. "text" is neither, so the raw
  // broadcast is shown in place of a code.
  send({ action: 'own.scan', extras: { text: 'SF2' } });
  await expect.element(page.getByText('action=own.scan · 未解析到条码 · extras: text=SF2')).toBeVisible();
  await button('保存').click();
  // Saving ends the listening, though its 30 seconds are not over, and must call the stop function
  // just once.
  await vi.waitUntil(() => stop.mock.calls.length === 1);
  // The preset's name and extras are kept beside the actions that were edited by hand.
  expect(JSON.parse(readStorage('warehousePdaBroadcast'))).toEqual({
    preset: 'sunmi',
    actions: ['com.sunmi.scanner', 'own.scan'],
    extras: ['data', 'barcode'],
    configVersion: 2,
  });
});
