/*
 * Checks the store of unsent entries with real browser storage: who owns them, what several
 * windows do to each other, the takeover of the former format, a full phone, and when sending is
 * tried again. Each test starts as user 7 on an emptied phone. An iframe plays the second window,
 * so its changes arrive as storage events, which the tests have to wait for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshPhone } from '../../test/app';
import { stubServer } from '../../test/stub-server';
import { forgetAccount } from './login';
import { apiGet } from './request';
import { setToken, setUserInfo } from './session';
import { onSendAgain, unsentEntries } from './unsent';

interface Parcel {
  trafficOrderNo: string;
  tries: number;
}

/**
 * Looks up the list of whoever is signed in at the time of the call; a list held in `own` stays
 * with the user it was opened for.
 */
const waiting = () => unsentEntries<Parcel>('collection');
const numbers = () => waiting().entries.value.map(({ trafficOrderNo }) => trafficOrderNo);
const parcel = (trafficOrderNo: string, tries = 0): Parcel => ({ trafficOrderNo, tries });

/** Its storage is that of another window: changes are heard here. */
const otherWindow = () => document.body.appendChild(document.createElement('iframe')).contentWindow!.localStorage;

function enterAs(id: string): void {
  setToken(`token of ${id}`);
  setUserInfo({ id });
}

beforeEach(() => {
  freshPhone();
  enterAs('7');
});
afterEach(() => vi.useRealTimers());

test('a sign-out and another user leave the entries to their own user', () => {
  const own = waiting();
  own.put(parcel('SF1'));
  own.put(parcel('SF2'));
  forgetAccount();
  expect(own.isOwn()).toBe(false);
  enterAs('8');
  // `own` is still the list of user 7, while numbers() opens that of user 8, which is empty.
  expect([own.isOwn(), numbers()]).toEqual([false, []]);
  enterAs('7');
  expect(numbers()).toEqual(['SF1', 'SF2']);
});

test('no window writes the entries of another one, and each learns of the other', async () => {
  const other = otherWindow();
  const own = waiting();
  const heard = vi.fn();
  own.onElsewhere(heard);
  own.put(parcel('SF1'));
  const key = Object.keys(other).find((name) => name.startsWith('traffic_collect_pending:'))!;
  // The stored form is the time of arrival and the entry. Only the key's end differs, as each
  // entry has its own text.
  other.setItem(key.replace('SF1', 'SF2'), JSON.stringify([1, parcel('SF2')]));
  own.put(parcel('SF1', 1));
  // SF2 comes last in spite of its time 1: times sort only what is found when a list is opened,
  // and later arrivals are appended.
  await vi.waitFor(() => expect(numbers()).toEqual(['SF1', 'SF2']));
  expect([own.isElsewhere(parcel('SF1')), own.isElsewhere(parcel('SF2'))]).toEqual([false, true]);

  // What is stored counts, before word of it has come.
  other.setItem(key, JSON.stringify([1, parcel('SF1', 2)]));
  expect(own.find('SF1')).toEqual(parcel('SF1', 2));
  other.removeItem(key);
  expect(own.find('SF1')).toBeUndefined();
  // By now find() has already dropped the entry from memory, so the former value must come from
  // the event itself.
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(parcel('SF1', 2), undefined));
  expect(numbers()).toEqual(['SF2']);
});

test('what an earlier version has kept in one text is taken over, also while it still runs in another window', async () => {
  // User 9 occurs in no other test here: lists stay open between tests, and only the first opening
  // takes over the former text by itself.
  const former = 'traffic_collect_pending:9';
  localStorage.setItem(former, JSON.stringify([parcel('SF1'), null, parcel('SF2')]));
  enterAs('9');
  expect(numbers()).toEqual(['SF1', 'SF2']);
  otherWindow().setItem(former, JSON.stringify([parcel('SF3')]));
  await vi.waitFor(() => expect(numbers()).toEqual(['SF1', 'SF2', 'SF3']));
  expect(localStorage.getItem(former)).toBeNull();
});

test("entries that the phone can't store are refused, and the others stay as they were", () => {
  const own = waiting();
  own.put(parcel('SF1'));
  // Kept so that the mock can pass other keys on without calling itself.
  const setItem = Storage.prototype.setItem;
  const refused = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    if (key.endsWith('SF3')) throw new DOMException('full', 'QuotaExceededError');
    setItem.call(this, key, text);
  });
  // SF1 and SF2 are written before SF3 fails, so SF1 has to get its text with 0 tries back and SF2
  // has to go.
  expect(own.putAll([parcel('SF1', 1), parcel('SF2'), parcel('SF3')])).toBe(false);
  refused.mockRestore();
  expect(own.entries.value).toEqual([parcel('SF1')]);
  expect(own.find('SF1')).toEqual(parcel('SF1'));
  expect(own.find('SF2')).toBeUndefined();
});

test('the next reply after a lost one, the network and time ask for another try', async () => {
  // Must come before onSendAgain, whose interval would otherwise run on the real clock.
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
  // One full retry interval, so exactly one more call.
  vi.advanceTimersByTime(20_000);
  expect(send).toHaveBeenCalledTimes(3);
  stop();
});
