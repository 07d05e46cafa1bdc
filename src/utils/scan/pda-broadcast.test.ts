/*
 * Puts a fake shell on window and checks what the receiver makes of Android intents and of
 * refusals. Each row of the table goes through the bridge, as that shell has no scan plugin, and
 * is read back from onRaw. The last test adds a plugin and has first it, then the bridge as well,
 * refuse.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { BroadcastIntent } from '@/platform/shell';
import { startPdaBroadcast, type PdaBroadcastEvent } from './pda-broadcast';

afterEach(() => {
  delete window.velquoShell;
});

/** Sends one Android broadcast to a receiver that knows no names of its own. */
async function receive(intent: BroadcastIntent): Promise<PdaBroadcastEvent> {
  let send!: (intent: BroadcastIntent) => void;
  window.velquoShell = {
    registerReceiver(_, receiver) {
      // startPdaBroadcast registers before it returns and a promise's executor runs at once, so
      // `send` is set before the intent goes out.
      send = receiver;
      return () => undefined;
    },
  };
  const event = new Promise<PdaBroadcastEvent>((onRaw) => {
    // Without extras the default names apply. onCode would leave the row without a code waiting
    // forever; onRaw comes for that one too.
    startPdaBroadcast({ actions: ['scan'], extras: [], onCode: () => undefined, onRaw });
  });
  send(intent);
  return event;
}

test.each<[string, BroadcastIntent, Partial<PdaBroadcastEvent>]>([
  ['a text, by the order of the names', { extras: { data: 'B', barcode: ' A ' } }, { key: 'barcode', code: 'A' }],
  ['bytes up to the first zero', { extras: { barcode: [83, 70, 49, 0, 7] } }, { key: 'barcode', code: 'SF1' }],
  ['a text before bytes of an earlier name', { extras: { barcode: [65], value: 'B' } }, { key: 'value', code: 'B' }],
  ['the first of several texts', { extras: { barcode: ['SF1', 'SF2'] } }, { key: 'barcode', code: 'SF1' }],
  ["the intent's own data", { extras: { other: 'x' }, dataString: 'SF1' }, { key: 'data', code: 'SF1', dump: 'other=x' }],
  ['none', { action: 'scan', extras: { length: 3 } }, { action: 'scan', key: '', code: '', dump: 'length=3' }],
])('the code of a broadcast: %s', async (_, intent, expected) => {
  expect(await receive(intent)).toMatchObject(expected);
});

test('where the plugin can not listen, the bridge does', () => {
  const registerReceiver = vi.fn(() => () => undefined);
  window.velquoShell = { platform: 'android', registerReceiver, quentaScan: { startPdaBroadcastByJs: () => '忙' } };
  const listener = { actions: [' scan ', ''], extras: [], onCode: () => undefined };
  expect(startPdaBroadcast(listener)).toMatchObject({ mode: 'bridge', actions: ['scan'] });
  expect(() => startPdaBroadcast({ ...listener, actions: [' '] })).toThrow('未配置广播 action');
  // Throws on each call, since from Android 13 on a refused registration is tried once more
  // without the flag.
  registerReceiver.mockImplementation(() => {
    throw new Error('拒绝');
  });
  expect(() => startPdaBroadcast(listener)).toThrow('广播注册失败：拒绝');
});
