/*
 * Checks the tick boxes on one small tree, with every state drawn as a string of eight signs.
 * Grants enter through ticksOf, taps through toggleTick, and permissionIds turns ticks back into
 * ids. The tests can share the tree because the functions only read it.
 */
import { expect, test } from 'vitest';
import { branchesOf, permissionIds, tickAll, ticksOf, toggleTick, visibleRows, type PermissionTreeNode, type Ticks } from './permission-tree';

const node = (key: string, ...children: PermissionTreeNode[]): PermissionTreeNode => ({ key, title: key, children });
const tree = [node('order', node('buttons', node('edit'), node('delete')), node('fields', node('price'), node('note'))), node('home')];
/**
 * Has to list the tree from top to bottom, parents before children: drawn() places its signs by
 * it, and the last test compares the expanded rows with it.
 */
const keys = ['order', 'buttons', 'edit', 'delete', 'fields', 'price', 'note', 'home'];

/** One sign for each key, in the order of the tree. */
const drawn = (ticks: Ticks): string => keys.map((key) => ({ ticked: '✓', half: '-', none: '.' })[ticks.get(key) ?? 'none']).join('');

test.each([
  ['nothing', [], '........'],
  ['all leaves: the menus above are complete without entries of their own', ['edit', 'delete', 'price', 'note'], '✓✓✓✓✓✓✓.'],
  ['one leaf', ['order', 'buttons', 'edit', 'home'], '--✓....✓'],
  ['half below half', ['order', 'buttons', 'edit', 'fields', 'note'], '--✓.-.✓.'],
  ['a menu with nothing below it stays granted', ['order', 'fields'], '-...-...'],
])('granted: %s', (_, granted, expected) => {
  // In 'one leaf' order and buttons are granted, yet drop to half because delete is missing. In
  // the last row nothing below fields is ticked, so only its own grant keeps it half, and that
  // makes order half as well.
  expect(drawn(ticksOf(tree, granted))).toBe(expected);
});

test.each([
  ['a half-ticked menu takes all below it', ['edit'], ['order'], '✓✓✓✓✓✓✓.'],
  ['a ticked one leaves all', ['edit', 'delete', 'price', 'note'], ['order'], '........'],
  ['one of several leaves', ['edit', 'delete', 'price', 'note'], ['edit'], '--.✓✓✓✓.'],
  ['the last leaf goes, up to the top', ['edit'], ['edit'], '........'],
  ['the missing leaf comes, up to the top', ['edit', 'price', 'note'], ['delete'], '✓✓✓✓✓✓✓.'],
  ['a branch on and off, then one leaf of it', ['edit', 'note'], ['fields', 'fields', 'note'], '--✓.-.✓.'],
  ['an unknown key', ['home'], ['gone'], '.......✓'],
])('tapped: %s', (_, granted, taps, expected) => {
  // Each tap works on the ticks the previous one returned. With edit and note granted, the first
  // tap on fields ticks price and note, the second clears both, and the tap on note brings back
  // that one alone.
  expect(drawn(taps.reduce((ticks, key) => toggleTick(tree, ticks, key), ticksOf(tree, granted)))).toBe(expected);
});

test('menus of which only a part is granted go along, behind what is ticked', () => {
  // The ticked edit comes first; order and buttons follow as halves in the order in which they
  // were granted, since a Map keeps the place of a key that is set again.
  expect(permissionIds(ticksOf(tree, ['order', 'buttons', 'edit']))).toEqual(['edit', 'order', 'buttons']);
  // Also ids that stand in no menu.
  expect(permissionIds(tickAll([...keys, 'hidden']))).toEqual([...keys, 'hidden']);
});

test('only what is expanded shows what is below it', () => {
  const shown = (...expanded: string[]) => visibleRows(tree, new Set(expanded)).map(({ key, depth }) => `${depth}${key}`);
  expect(shown()).toEqual(['0order', '0home']);
  expect(shown('order', 'fields')).toEqual(['0order', '1buttons', '1fields', '2price', '2note', '0home']);
  expect(visibleRows(tree, new Set(branchesOf(tree))).map(({ key }) => key)).toEqual(keys);
});
