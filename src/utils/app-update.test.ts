/*
 * Checks when an update that the user put aside stays hidden, by storing a record and asking about
 * one offered version. The record may also be a bare version code.
 */
import { expect, test } from 'vitest';
import { freshPhone } from '../../test/app';
import { isUpdateSkipped } from './app-update';
import { setStorageValue } from './storage';

const offered = { latestVersionCode: 120, downloadUrl: 'https://example.com/120.apk' };
/**
 * Six and eight days lie on either side of the time after which a skipped update is offered again.
 */
const daysAgo = (days: number) => Date.now() - days * 86_400_000;

test.each([
  ['six days ago', { versionCode: 120, url: offered.downloadUrl, at: daysAgo(6) }, true],
  ['eight days ago', { versionCode: 120, url: offered.downloadUrl, at: daysAgo(8) }, false],
  ['without an address', { versionCode: 120, url: '', at: daysAgo(1) }, true],
  ['at another address', { versionCode: 120, url: 'https://example.com/new.apk', at: daysAgo(1) }, false],
  ['an older version', { versionCode: 119, url: offered.downloadUrl, at: daysAgo(1) }, false],
  ['a bare version code', 120, true],
  ['nothing', '', false],
])('put aside: %s', (_, stored, skipped) => {
  freshPhone();
  setStorageValue('quenta_admin_skip_app_version', stored);
  expect(isUpdateSkipped(offered)).toBe(skipped);
});
