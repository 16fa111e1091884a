/*
 * Drives the functions that change the bills in hand against the shared `state`, and compares four
 * of its fields after a step. Within a test nothing is reset: an expectation includes what the
 * earlier steps left behind, so a step can't be moved or dropped alone.
 */
import assert from 'node:assert/strict';
import { beforeEach, it } from 'node:test';
import type { Order } from '../../shared/records';
import { state } from '../../shell/state';
import {
  extendBill,
  forgetBill,
  leaveBills,
  replaceBill,
  selectBill,
  showBill,
  showBillOperations,
  stopExtendingBill,
} from './open-bill';

/**
 * Store 7 equals the outlet set before each test; with another one the functions would ignore the
 * bill as coming too late.
 */
const bill = (id: number, more: Partial<Order> = {}) => ({ id, store_id: 7, ...more }) as Order;

/** In hand, added to, selected, with open operations. */
const inHand = () => [
  state.order?.id ?? null,
  state.editingOrderId,
  state.cashierTableOrder?.id ?? null,
  state.cashierTableOperations,
];

beforeEach(() => {
  state.storeId = 7;
  leaveBills();
});

it('keeps what belongs to a bill together', () => {
  const cases: [string, () => unknown, ReturnType<typeof inHand>][] = [
    ['a bill that is paid is not selected', () => showBill(bill(1)), [1, null, null, null]],
    ['a selected one is in hand', () => selectBill(bill(2)), [2, null, 2, null]],
    ['its operations open', () => showBillOperations(2), [2, null, 2, 2]],
    ['and stay with a newer copy', () => selectBill(bill(2)), [2, null, 2, 2]],
    ['but go with the selection of another', () => selectBill(bill(3)), [3, null, 3, null]],
    ['adding to it ends the selection', () => extendBill(bill(3)), [3, 3, null, null]],
    ['a late payment of another bill leaves the ticket where it is', () => showBill(bill(2)), [3, 3, null, null]],
    ['as does a closed one', () => forgetBill(bill(2)), [3, 3, null, null]],
    ['afterwards it can still be printed', () => stopExtendingBill(), [3, null, null, null]],
    ['a selected bill', () => selectBill(bill(6)), [6, null, 6, null]],
    ['leaves its table once it is paid', () => showBill(bill(6, { status: 'paid' })), [6, null, null, null]],
    ['another outlet’s bill comes too late', () => selectBill(bill(4, { store_id: 8 })), [6, null, null, null]],
  ];
  for (const [what, act, expected] of cases) {
    act();
    assert.deepEqual(inHand(), expected, what);
  }
});

it('follows a bill from the device to its id at the service', () => {
  extendBill(bill(-3));
  // The former id -3 still matches the shown and the extended bill, so both go on to 101. Nothing
  // was selected, and the result is true because the bill was shown.
  assert.equal(replaceBill(bill(101), -3), true);
  assert.deepEqual(inHand(), [101, 101, null, null]);
  // Another register has moved its guests.
  replaceBill(bill(101, { channel: 'dine_in', table_id: 4 }));
  assert.equal(state.cartMeta.table_id, '4');
  state.cartMeta.localPlacement = { clientId: 'a', capturedAt: 1, key: '{}', sent: true };
  replaceBill(bill(101, { channel: 'dine_in', table_id: 6 }));
  assert.equal(state.cartMeta.table_id, '4', 'what was sent without an answer stays the same order');
  // `leaveBills` doesn't touch `cartMeta`, so this would otherwise stay for whatever runs next.
  delete state.cartMeta.localPlacement;
  // Bill 5 is nowhere in hand: the result is false, and 101 stays for the next step.
  assert.equal(replaceBill(bill(5)), false);
  forgetBill(bill(101));
  assert.deepEqual(inHand(), [null, null, null, null]);
});
