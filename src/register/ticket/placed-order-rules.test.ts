/*
 * Checks the rules for placed bills on small made-up orders: who still has to pay, which bill
 * stands on a table, what can be paid, split or cancelled, and which bills Pay offers without a
 * ticket. Table shapes and guest code lifetimes are checked at the end. Each test builds its
 * orders with the two helpers below and compares answers with expected ones, often several in one
 * array. The subsystems are connected afresh before each test, because one test replaces the
 * offline one.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { usePage } from '../../../tools/testing/page-globals';
import type { Order, OrderLine, PosData, Table } from '../../shared/records';
import { cashierTableShape } from '../../shared/table-shape';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { emptyCartMeta, state } from '../../shell/state';
import { guestQrLifetime } from './channel/floor-texts';
import { cashierCheckoutChoices } from './checkout-choices';
import {
  cancellationHasPayment,
  canSplitPlacedOrder,
  cashierCheckoutBill,
  cashierUnpaidOrder,
  tableOpenOrder,
} from './placed-order-rules';

/**
 * An open dine-in bill of 100 with nothing paid, so it counts as unpaid unless a test overrides a
 * field. The cast hides that the rest is undefined: canSplitPlacedOrder reads lines, so those must
 * be passed in.
 */
const bill = (fields: Partial<Order> = {}) =>
  ({ id: 1, status: 'open', channel: 'dine_in', grand_total: 100, paid_total: 0, ...fields }) as Order;
const lines = (...quantities: number[]) => quantities.map(quantity => ({ quantity }) as OrderLine);

describe('rules of placed bills', () => {
  usePage();
  beforeEach(connectSubsystems);
  // The state is one object for all modules, and the test about Pay writes both of these fields.
  after(() => {
    state.posData = null;
    state.cartMeta = emptyCartMeta();
  });

  test('a bill is unpaid until it is closed or its total is there', () => {
    // A total of 0 is answered before any money is compared, so the last zero bill can only be
    // refused through isOpenBill, by its closed_time. 99.99 of 100 doesn't cover the total.
    const cases: [boolean, Partial<Order> | null][] = [
      [true, {}],
      [false, null],
      [false, { paid_total: 100 }],
      [true, { paid_total: 99.99 }],
      [true, { grand_total: 0 }],
      [false, { grand_total: 0, closed_time: 5 }],
      [false, { status: 'cancelled' }],
    ];
    // Null goes through as it is instead of becoming a default bill, and the message names the
    // case that failed.
    for (const [unpaid, fields] of cases)
      assert.equal(cashierUnpaidOrder(fields && bill(fields)), unpaid, JSON.stringify(fields));
  });

  test("a table's bill is the newest that stands on it, merged ones included", () => {
    const orders = [
      bill({ id: 1, table_ids: [3, 4], create_time: 20 }),
      bill({ id: 2, table_id: 4, create_time: 30 }),
      bill({ id: 3, table_id: 4, create_time: 40, status: 'paid' }),
      bill({ id: 4, table_id: 4, create_time: 50, channel: 'pickup' }),
      bill({ id: 5, create_time: 60 }),
    ];
    // On table 4, bill 3 is paid and bill 4 is a pickup, which leaves 1 and 2, and 30 is later
    // than 20. Table 3 is reached only through the merged table_ids, and its number may come as
    // text.
    assert.deepEqual(
      ['3', 4, 5, ''].map(table => tableOpenOrder({ orders }, table)?.id),
      [1, 2, undefined, undefined],
    );
  });

  test('a bill that only this device knows is paid where it can be found again', () => {
    const uuid = '0b9c6a4e-1f2d-4c3b-9a8e-7d6f5e4c3b2a';
    const payable = (id: number, offline_client_id = uuid) => cashierCheckoutBill(bill({ id, offline_client_id }));
    // Ids 0 and 1.5 fail before anything else is asked. A negative id needs a client id that can
    // be found again, which 'draft' is not, while a positive one passes without that question.
    assert.deepEqual(
      [payable(-5), payable(0), payable(1.5), payable(-5, 'draft'), payable(5, '')],
      [true, false, false, false, true],
    );
    // With local-first enabled the client id is no longer looked at, so 'draft' passes too.
    connectAllBut({ offline: { localFirstEnabled: () => true } });
    assert.ok(payable(-5, 'draft'));
  });

  test('without a ticket, Pay offers what no table leads to', () => {
    const orders = [
      bill({ id: 1, table_id: 3 }),
      bill({ id: 2 }),
      bill({ id: 3, channel: 'pickup' }),
      bill({ id: -4 }),
    ];
    const offered = (view?: string) => cashierCheckoutChoices(view).map(({ id }) => id);
    state.posData = { orders, tables: [{ id: 3, active: 1 }] } as unknown as PosData;
    // Bill 1 is reached through table 3, and bill 3 is a pickup. Bill -4 is offered in none of
    // these lists.
    assert.deepEqual(offered('tables'), [2]);
    assert.deepEqual(offered('orders'), []);
    state.posData.tables = [];
    // No table leads to bill 1 any more, so it has to be offered here or it couldn't be reached.
    assert.deepEqual(offered('sale'), [1, 2, 3]);
    state.cartMeta.channel = 'pickup';
    assert.deepEqual(offered('sale'), [3]);
  });

  test('only a bill with enough for two can be split, and only before anybody pays', () => {
    const splits = (...quantities: number[]) => canSplitPlacedOrder(bill({ lines: lines(...quantities) }));
    // The line with quantity 0 is filtered out, which leaves a single portion. Either one line of
    // 2 or two lines of 1 will do.
    assert.deepEqual([splits(1), splits(1, 0), splits(2), splits(1, 1)], [false, false, true, true]);
    assert.ok(!canSplitPlacedOrder(bill({ lines: lines(2), paid_total: 1 })));
    // With a step of 2 a line of 2 is one smallest part, and 2 > 2 is false.
    globalThis.NalvoCheckoutSplit = { quantityStep: () => 2 } as never;
    assert.ok(!splits(2));
    globalThis.NalvoCheckoutSplit = undefined;
  });

  test('money that was given back was still taken, a deleted payment was not', () => {
    const payments = (fields: object) =>
      cancellationHasPayment(bill({ payments: [{ status: 'paid', ...fields }] as never }));
    // Both payments have the status 'paid', so delete_time alone makes the difference.
    assert.deepEqual([payments({}), payments({ delete_time: 5 })], [true, false]);
    assert.ok(cancellationHasPayment(bill({ paid_total: 1, payments: [] })));
  });

  test('tables have a shape, and guest codes a lifetime', () => {
    // By these cases size counts only without a type: 9 seats of type 'big' stay square, while 6
    // are round and 5 square. max_guests counts where capacity is missing.
    const tables: Partial<Table>[] = [
      { table_type: 'big', capacity: 9 },
      { table_type: 'round' },
      { capacity: 6 },
      { capacity: 5 },
      { max_guests: 6 },
    ];
    const shapes = tables.map(table => cashierTableShape(table as Table));
    assert.deepEqual(shapes, ['square', 'round', 'round', 'square', 'round']);
    assert.deepEqual([0, 1, 2].map(guestQrLifetime), ['Never expires', '1 hour', '2 hours']);
  });
});
