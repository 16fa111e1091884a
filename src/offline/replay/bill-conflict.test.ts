/*
 * Checks what becomes of a memo change that waited while others worked on the same bill. On an
 * open bill `laidOverBill` merges the lines of both sides; on a closed one `mend` drops the change
 * as moot.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Order, StoredMutation } from '../../shared/records';
import { laidOverBill, subjectOf } from './bill-conflict';
import { mend } from './change-life';

const bill = (notes: string, more: Partial<Order> = {}) =>
  ({ id: 7, status: 'confirmed', update_time: 2, notes, lines: [], payments: [], ...more }) as unknown as Order;

function memoChange(before: string, notes: string): [StoredMutation, Record<string, unknown>] {
  // The bill stands at update time 2, so expecting 1 makes this change outdated. `mend` reads the
  // bill after a 409 only because the body carries such a time.
  const body = { expected_update_time: 1, notes };
  const request = { method: 'PATCH', path: '/api/orders/7', body };
  return [{ request, optimistic: { was: subjectOf(bill(before), body) } } as unknown as StoredMutation, body];
}

test('what several people have written into the memo of a bill stands there together', () => {
  // In the third row others have removed "Pedas", which the typed text merely repeats, so it stays
  // gone. In the fourth the typed text replaces it, and their added line survives.
  const cases: [before: string, typed: string, elsewhere: string, now: string][] = [
    ['', 'Alergi kacang', 'Tanpa susu', 'Tanpa susu\nAlergi kacang'],
    ['Pedas', 'Pedas\nAlergi kacang', 'Pedas\nTanpa susu', 'Pedas\nTanpa susu\nAlergi kacang'],
    ['Pedas', 'Pedas\nAlergi kacang', '', 'Alergi kacang'],
    ['Pedas', 'Tidak pedas', 'Pedas\nTanpa susu', 'Tanpa susu\nTidak pedas'],
  ];
  for (const [before, typed, elsewhere, now] of cases)
    assert.equal(laidOverBill(...memoChange(before, typed), bill(elsewhere))?.['notes'], now);
});

test('a memo for a bill that was closed meanwhile asks nobody', async () => {
  const closed = bill('Tanpa susu', { status: 'completed', closed_time: 3 } as never);
  const [change, body] = memoChange('', 'Alergi kacang');
  const refusal = Object.assign(new Error('Closed.'), { status: 409 });
  const request = (async () => ({ data: closed })) as never;
  assert.equal(await mend(change, { path: '/api/orders/7', body }, refusal, request), 'moot');
});
