/*
 * Checks which sales types the register offers and what ends up on the ticket, with one fixed list
 * of rows and the shared state. The calls under test write to the ticket's header in the state,
 * and the tests read the result from there. Opening hours depend on the trusted clock, which a
 * double ties to a mocked date.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import type { Order, PosData, SalesType } from '../../../shared/records';
import { emptyCartMeta, state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import {
  cashierTicketSalesType,
  ensureSalesTypeSelection,
  salesTypeRows,
  salesTypesForBill,
  selectedSalesTypeName,
  selectPosOrderChannel,
  selectPosSalesType,
} from './ticket-sales-type';

/**
 * The defaults make a row that is in use; "more" overrides single fields to break or extend that.
 */
const type = (id: number, name: string, channel: string, more: object = {}) =>
  ({ id, name, channel, active: 1, status: 'active', ...more }) as SalesType;
/**
 * Rows 6, 7 and 8 each fail one condition of being in use. Row 9 passes them itself, but its base
 * is row 6, so it drops out too. Row 5 is a menu of row 1 that is open from 07:00 to 10:30.
 */
const data = {
  tables: [{ id: 4, name: 'A3' }],
  salesTypes: [
    type(1, 'Dine In', 'dine_in'),
    type(2, 'GoFood', 'pickup', { platform: 'gofood' }),
    type(3, 'Pickup', 'pickup'),
    type(4, 'Delivery', 'delivery'),
    type(5, 'Breakfast', 'dine_in', {
      multi_menu: { parent_sales_type_id: 1, start_time: '07:00', end_time: '10:30' },
    }),
    type(6, 'Old', 'dine_in', { status: 'inactive' }),
    type(7, 'Gone', 'dine_in', { delete_time: 5 }),
    type(8, 'Off', 'dine_in', { active: 0 }),
    type(9, 'Orphan', 'dine_in', { multi_menu: { parent_sales_type_id: 6 } }),
  ],
} as unknown as PosData;

describe("the ticket's sales type", () => {
  // Only the date is mocked. The written offset fixes the instant, whatever zone the machine runs
  // in.
  const clock = (t: TestContext, time: string) =>
    t.mock.timers.enable({ apis: ['Date'], now: Date.parse(`2026-03-02T${time}:00+07:00`) });

  beforeEach(() => {
    // Reads the date at each call, so it follows a later setTime as well.
    connectDoubles({ offline: { trustedClockNow: () => Date.now() } });
    state.cartMeta = emptyCartMeta();
    state.cart = [];
  });
  after(() => {
    state.cartMeta = emptyCartMeta();
    Object.assign(state, { cart: [], order: null, editingOrderId: null });
  });

  test('is one that can be used now', t => {
    clock(t, '09:00');
    assert.deepEqual(
      salesTypeRows(data).map(({ id }) => id),
      [1, 2, 3, 4, 5],
    );
    t.mock.timers.setTime(Date.parse('2026-03-02T12:00:00+07:00'));
    assert.deepEqual(
      salesTypeRows(data).map(({ id }) => id),
      [1, 2, 3, 4],
    );
    // Row 5 closed at 10:30, but the bill's own id lets it back in. A deleted row stays out even
    // for a bill that has it.
    const bill = { sales_type_id: 5 } as Order;
    assert.equal(salesTypesForBill(bill, data).at(-1)!.id, 5, 'who only changes its table leaves a bill on its menu');
    assert.ok(!salesTypesForBill({ sales_type_id: 7 } as Order, data).some(({ id }) => id === 7));
    // A refused choice leaves the header as it was.
    assert.ok(!selectPosSalesType(data, 5));
    assert.equal(state.cartMeta.sales_type_id, null);
  });

  test('is one that the service sells from now, whatever the tablet takes the time for', t => {
    clock(t, '12:00');
    // The device says 12:00 and the trusted clock 09:00; the menu counts as open by the latter.
    connectDoubles({ offline: { trustedClockNow: () => Date.parse('2026-03-02T09:00:00+07:00') } });
    assert.ok(salesTypeRows(data).some(({ id }) => id === 5));
  });

  test('follows the channel, its own sales types before those of platforms', () => {
    state.cartMeta.table_id = '4';
    // GoFood, row 2, stands first in the list, yet row 3 is taken. Leaving dine-in also clears the
    // table.
    assert.ok(selectPosOrderChannel(data, 'pickup'));
    assert.deepEqual([state.cartMeta.sales_type_id, state.cartMeta.table_id], [3, '']);
    assert.ok(selectPosSalesType(data, '4'));
    assert.equal(state.cartMeta.channel, 'delivery');
    // An unknown channel is refused before anything changes. A known one without sales types is
    // still set, with no sales type.
    assert.ok(!selectPosOrderChannel(data, 'drive_in'));
    assert.equal(state.cartMeta.channel, 'delivery');
    selectPosOrderChannel({ salesTypes: [] }, 'dine_in');
    assert.equal(state.cartMeta.sales_type_id, null);
  });

  test('stays with what was priced by a menu that has closed since', t => {
    clock(t, '12:00');
    state.cartMeta.sales_type_id = 5;
    state.cart = [{ name: 'Bubur', quantity: 1, unitPrice: 20 }];
    // With a line on the ticket the closed menu is kept; once the cart is empty, the usual row 1
    // replaces it.
    ensureSalesTypeSelection(data);
    assert.equal(state.cartMeta.sales_type_id, 5);
    state.cart = [];
    ensureSalesTypeSelection(data);
    assert.equal(state.cartMeta.sales_type_id, 1);
  });

  test('is that of the bill which the ticket adds to', () => {
    // No row has id 77: it is copied from the order without a lookup, and the name comes from the
    // order too.
    const order = { id: 31, channel: 'delivery', sales_type_id: 77, sales_type_name: 'Catering' } as Order;
    Object.assign(state, { editingOrderId: 31, order });
    ensureSalesTypeSelection(data);
    assert.deepEqual([state.cartMeta.channel, state.cartMeta.sales_type_id], ['delivery', 77]);
    assert.equal(selectedSalesTypeName(data), 'Catering');
    Object.assign(state, { editingOrderId: null, order: null });
    assert.equal(selectedSalesTypeName(data), 'Choose sales type');
  });

  test('is named with its table and the menu it belongs to', () => {
    Object.assign(state.cartMeta, { table_id: '4', sales_type_id: 5 });
    assert.equal(cashierTicketSalesType(data), 'A3 · Dine In · Breakfast');
    // The table id is still 4, but a table is named only for dine-in.
    Object.assign(state.cartMeta, { channel: 'delivery', sales_type_id: 4 });
    assert.equal(cashierTicketSalesType(data), 'Delivery');
  });
});
