import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { stubServer } from '../../test/stub-server';
import { forgetAccount } from './login';
import { apiGet } from './request';
import { clearAllStorage, setToken, setUserInfo } from './session';
import { onSendAgain, unsentEntries } from './unsent';

interface Parcel {
  no: string;
  tries: number;
}

const waiting = () => unsentEntries<Parcel>('collection', ({ no }) => no);
function enterAs(id: string): void {
  setToken(`token of ${id}`);
  setUserInfo({ id });
}

beforeEach(() => {
  clearAllStorage();
  enterAs('7');
});
afterEach(() => vi.useRealTimers());

test('a sign-out and another user leave the entries to their own user', () => {
  const own = waiting();
  own.put({ no: 'SF1', tries: 0 });
  own.put({ no: 'SF2', tries: 0 });
  forgetAccount();
  expect(own.isOwn()).toBe(false);
  enterAs('8');
  expect([own.isOwn(), waiting().list()]).toEqual([false, []]);
  enterAs('7');
  expect(waiting().list().map(({ no }) => no)).toEqual(['SF1', 'SF2']);
});

test('two windows work on the same entries', () => {
  const [one, other] = [waiting(), waiting()];
  one.put({ no: 'SF1', tries: 0 });
  other.put({ no: 'SF2', tries: 0 });
  one.put({ no: 'SF1', tries: 1 });
  other.drop('SF2');
  expect(one.list()).toEqual([{ no: 'SF1', tries: 1 }]);
  one.drop('SF1');
  expect(other.list()).toEqual([]);
});

test('an entry that the phone can\'t store is refused, and the others stay', () => {
  const entries = waiting();
  entries.put({ no: 'SF1', tries: 0 });
  const refused = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  expect(entries.put({ no: 'SF2', tries: 0 })).toBe(false);
  refused.mockRestore();
  expect(waiting().list()).toEqual([{ no: 'SF1', tries: 0 }]);
});

test('the next reply after a lost one, the network and time ask for another try', async () => {
  vi.useFakeTimers();
  const send = vi.fn();
  const stop = onSendAgain(send);
  const call = () => apiGet('/any', {}, { silentError: true }).catch(() => undefined);
  stubServer(() => ({ lost: true }));
  await call();
  stubServer(() => ({ body: { success: true } }));
  await call();
  expect(send).toHaveBeenCalledTimes(1);
  await call();
  expect(send).toHaveBeenCalledTimes(1);
  window.dispatchEvent(new Event('online'));
  expect(send).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(20_000);
  expect(send).toHaveBeenCalledTimes(3);
  stop();
});
