/*
 * Checks what stays and what goes when a ticket is begun, left or added to a bill. The tests work
 * on the one shared `state`, so each first brings it into the situation it needs, then calls the
 * ticket functions and compares fields. Together they cover the next guest, the sales channel, the
 * delivery details, the kept draft and the move to a bill.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { savedOrder } from '../../../tools/testing/register-data';
import type { PosData } from '../../shared/records';
import { emptyCartMeta, state } from '../../shell/state';
import { selectPosOrderChannel, selectPosSalesType } from './channel/ticket-sales-type';
import * as store from './drafts/pos-ticket-drafts';
import { cashierSavedDrafts } from './drafts/ticket-draft';
import { selectBill } from './open-bill';
import { refreshCart } from './panel/refresh-cart';
import { cartOrderPayload } from './placing/order-payload';
import { line, menu, setTicket, useTicket } from './ticket.fixture';
import { addTicketTo, beginTicket, leaveTicket, nextGuest } from './ticket-in-hand';

/**
 * Shares its channel with the dine-in type it belongs to, so a test can tell a kept channel from a
 * kept price list.
 */
const lounge = { id: 2, name: 'Lounge', channel: 'dine_in', multi_menu: { parent_sales_type_id: 1 } };
const takeAway = { id: 3, name: 'Take Away', channel: 'pickup' };
const inUse = { active: 1, status: 'active', fee_ids: [] };

describe('the ticket in hand', () => {
  useTicket();
  before(() => {
    globalThis.NalvoTicketDrafts = store;
  });

  const FIELDS = ['cart', 'cartMeta', 'order', 'editingOrderId', 'cashierTableOrder', 'cashierPrintSelection'] as const;
  // Holds the state's own objects, not copies. A change made inside them would show in an earlier
  // result too.
  const held = () => Object.fromEntries(FIELDS.map(field => [field, state[field]]));
  const sell = (...types: object[]) => {
    state.posData!.salesTypes = types.map(type => ({ ...type, ...inUse })) as unknown as PosData['salesTypes'];
  };

  test('has nothing of the guest before, whatever they had', () => {
    beginTicket();
    const fresh = held();
    assert.deepEqual(fresh['cartMeta'], { ...emptyCartMeta(), sales_type_id: 1 });
    const bill = savedOrder({ id: 31, store_id: 7, sales_type_id: 77, guest_count: 4, member_id: 2, table_id: 4 });
    const guests = { member_id: '3', notes: 'Cepat', manual_discount_percent: 20, reservation_id: 5, guest_count: 6 };
    // Functions, because each situation has to be set up just before its own check: a ticket with
    // lines, a header alone, an opened bill, and a header followed by a bill.
    const states = [
      () => setTicket([line(1)], guests),
      () => setTicket([], guests),
      () => beginTicket({ bill, tableId: 4 }),
      () => {
        beginTicket({ header: guests });
        selectBill(bill, 4);
      },
    ];
    for (const hold of states) {
      hold();
      // Shows that the situation really differs from an empty ticket; otherwise the comparison
      // after `nextGuest` would prove nothing.
      assert.notDeepEqual(held(), fresh);
      beginTicket(nextGuest());
      assert.deepEqual(held(), fresh);
    }
  });

  test('is sold in the channel that the cashier chose until they begin afresh; a price list is for one guest', () => {
    sell(menu().salesTypes[0]!, lounge, takeAway);
    const sold = () => [state.cartMeta.channel, state.cartMeta.sales_type_id];
    // Price list 2 is chosen before anyone has ordered. The pickup bill opened in between doesn't
    // use it up, so the next guest still gets it.
    selectPosSalesType(state.posData!, 2);
    beginTicket({ bill: savedOrder({ id: 31, channel: 'pickup', sales_type_id: 3 }) });
    assert.deepEqual(sold(), ['pickup', 3]);
    beginTicket(nextGuest());
    assert.deepEqual(sold(), ['dine_in', 2], 'it waits for whoever orders first');
    // One refresh with a line on the ticket counts as an order. After it the next guest is back on
    // price list 1, though still in the same channel.
    state.cart = [line(1)];
    refreshCart();
    state.cart = [];
    beginTicket(nextGuest());
    assert.deepEqual(sold(), ['dine_in', 1]);
    // A channel that was chosen outlasts the guest; `beginTicket` without arguments goes back to
    // the first one.
    selectPosOrderChannel(state.posData!, 'pickup');
    beginTicket(nextGuest());
    assert.deepEqual(sold(), ['pickup', 3]);
    beginTicket();
    assert.deepEqual(sold(), ['dine_in', 1]);
    // A stall that has no seats.
    sell(takeAway);
    beginTicket();
    assert.deepEqual(sold(), ['pickup', 3]);
  });

  test('takes of a delivery whom it goes to, and not what else the bill knows of it', () => {
    // `typed` and `notes` should reach the ticket, while `known` stands for what only the bill
    // should have.
    const notes = 'Ring twice';
    const typed = { customer_name: 'Rani', customer_phone: '0812', address: 'Jalan Kali 7', province: '', city: '' };
    const known = { postal_code: '10310', latitude: -6.2, longitude: 106.8, delivery_fee: 15_000 };
    beginTicket({ bill: savedOrder({ id: 31, channel: 'delivery', delivery: { ...typed, notes, ...known } }) });
    assert.deepEqual(state.cartMeta.delivery, { ...typed, notes });
    // One that an earlier version has kept.
    Object.assign(state.cartMeta.delivery, known);
    // The extra fields are now in the state itself, so the payload has to leave them out on its
    // own.
    assert.deepEqual(cartOrderPayload().delivery, { ...typed, notes });
  });

  test('is kept for whom it was typed, or stays', () => {
    // Drafts of earlier runs would otherwise be listed along with the one expected below.
    localStorage.clear();
    setTicket([line(1)], { table_id: '4' });
    // While an order is being sent the ticket can't be left, and its line must still be there
    // afterwards.
    state.submittingOrder = true;
    assert.ok(!leaveTicket());
    state.submittingOrder = false;
    assert.equal(state.cart.length, 1);
    assert.ok(leaveTicket());
    assert.deepEqual(
      cashierSavedDrafts().map(({ meta, cart }) => [meta.table_id, cart.length]),
      [['4', 1]],
    );
  });

  test('goes to the bill that its guests have by now, at the prices of its menu', () => {
    setTicket([line(1)], { table_id: '4', member_id: '1', notes: 'Cepat' });
    // Keeps the list itself, because the strict `equal` below compares identity and not contents.
    const { cart } = state;
    // Table and guest count come from the bill, the note from the ticket. The bill has no member,
    // so the ticket's member 1 stays.
    addTicketTo(savedOrder({ id: 31, table_id: 5, sales_type_id: 1, guest_count: 3, member_id: null }));
    const { table_id, member_id, notes, guest_count } = state.cartMeta;
    assert.deepEqual([table_id, member_id, notes, guest_count], ['5', '1', 'Cepat', 3]);
    assert.equal(state.cart, cart, 'open editors know it by its list');
    // The line must have taken the price of the bill's menu, 18,000, and the ticket must now be
    // editing bill 31.
    assert.deepEqual([state.editingOrderId, cart[0]!.unitPrice], [31, 18_000]);
  });
});
