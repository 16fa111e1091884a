/*
 * Runs one batch of changes over a small set of register data and compares the whole result, then
 * checks that bad sections and members that are no lists are refused.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { applyLocalChanges } from './local-changes';
import type { PosData } from './records';

test('changes are laid over the register data row by row, or over a whole member', () => {
  const data = { items: [{ id: 12, name: 'Teh' }, { id: 13 }], cashierProfile: {} } as unknown as PosData;
  const change = (section: string, key: string, value: unknown) => ({ section, key, value });
  // Row 12 is replaced, 13 removed, and the unknown 99 changes nothing; orders doesn't exist yet
  // and is created for its first row.
  applyLocalChanges(data, [
    change('data.items', '12', { id: 12, name: 'Teh tarik' }),
    change('data.items', '13', null),
    change('data.items', '99', null),
    change('data.orders', '-4', { id: -4 }),
    change('views.branding', '$', null),
  ]);
  assert.deepEqual(data, {
    items: [{ id: 12, name: 'Teh tarik' }],
    cashierProfile: {},
    orders: [{ id: -4 }],
    offlineViews: { branding: null },
  });
  // One name too many, no place in front, and a name that doesn't begin with a letter.
  for (const section of ['data.cashierProfile.printers', 'items', 'data.__proto__'])
    assert.throws(() => applyLocalChanges(data, [change(section, '$', 1)]), /Invalid local data section/, section);
  assert.throws(
    () => applyLocalChanges(data, [change('data.cashierProfile', '1', {})]),
    /Invalid local data collection/,
  );
});
