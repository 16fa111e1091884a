/*
 * Publishes tickets and bills through a fake session and checks what that session received. The
 * real screen manager stays in use except for the creation of sessions, so the setup saved in
 * local storage still decides whether anything is shown. The session records into two arrays that
 * all tests share, and these are emptied before each test.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { CustomerDisplayInput } from '../../../bridge/customer-display/customer-snapshot';
import * as screenManager from '../../../bridge/customer-display/pos-screen-manager';
import { draw, html } from '../../../shared/page/html';
import type { Order, PosData } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import {
  cashierDisplayStoreKey,
  clearCustomerDisplay,
  customerDisplayEnabled,
  publishCustomerCart,
  publishCustomerOrder,
} from './customer-display-publishing';

describe('the customer display', () => {
  usePage('<div id="modal-root"></div>');
  const published: CustomerDisplayInput[] = [];
  const calls: string[] = [];
  // Keeps the store key and the data of each update, and notes a clear among the keys.
  const session = {
    update: (key: string, _: object, data: CustomerDisplayInput) => {
      calls.push(key);
      published.push(data);
    },
    clear: async () => void calls.push('clear'),
  };
  const last = () => published[published.length - 1]!;
  const data = {
    tables: [{ id: 4, name: 'A3' }],
    members: [{ id: 9, name: 'Ayu' }],
    items: [],
  } as unknown as PosData;
  // The sums fit together: 6 tax less 4 included, 2 fees and 1 tip add 5 to the subtotal of 45,
  // which makes 50. With 5 paid, 45 is due.
  const placed = {
    id: 31,
    order_number: 'MTG-31',
    channel: 'take_away' as string,
    subtotal: 45,
    tax_total: 6,
    included_tax_total: 4,
    fee_total: 2,
    tip_total: 1,
    grand_total: 50,
    paid_total: 5,
    lines: [
      {
        item_name: 'Teh',
        option_name: 'default_sku_name',
        toppings: [{ topping_name: 'Jelly' }, { name: 'Susu' }],
        notes: 'no ice',
        quantity: 1,
        unit_price: 45,
        line_total: 45,
      },
    ],
  } as unknown as Order;

  beforeEach(() => {
    connectSubsystems();
    const createCustomerSession = () => session as never;
    globalThis.NalvoScreenManager = { ...screenManager, createCustomerSession };
    state.boot = sessionOf({ stores: [{ logo_url: '/logo.png' }, { id: 8, public_id: '' }] });
    Object.assign(state, { storeId: 7, posData: data, order: null, editingOrderId: null });
    state.cart = [{ name: 'Kopi', optionName: 'Large', measureText: '0,5 kg', unitPrice: 10, quantity: 2 }];
    // The ids are text here and numbers in the data; the names must be found all the same.
    state.cartMeta = { ...emptyCartMeta(), table_id: '4', member_id: '9' };
    screenManager.saveConfig(localStorage, 's7', { purpose: 'customer_review' });
    // Emptied in place, because the session holds on to these very arrays.
    published.length = 0;
    calls.length = 0;
  });
  after(() => {
    globalThis.NalvoScreenManager = undefined;
    Object.assign(state, { boot: null, storeId: null, posData: null, order: null, editingOrderId: null, cart: [] });
    state.cartMeta = emptyCartMeta();
  });

  test('shows bills where the outlet set it up, or through the app', () => {
    assert.ok(customerDisplayEnabled());
    // Another purpose in the saved setup turns the display off, and publishing then does nothing
    // instead of failing.
    screenManager.saveConfig(localStorage, 's7', { purpose: 'public_library' });
    assert.ok(!customerDisplayEnabled());
    publishCustomerOrder(placed);
    assert.deepEqual(published, []);
    // The app's own display is enough, even with that other purpose still saved.
    globalThis.__KuvoCustomerDisplay = { publish: () => {} };
    assert.ok(customerDisplayEnabled());
    // The app's display is still present, yet this store isn't enabled. Its key is its id as text.
    state.storeId = 8;
    assert.deepEqual([customerDisplayEnabled(), cashierDisplayStoreKey()], [false, '8']);
    // Not reset before each test, so it has to be removed here for the tests that expect the
    // session.
    globalThis.__KuvoCustomerDisplay = undefined;
  });

  test('follows the ticket, but not while it is being paid', () => {
    publishCustomerCart();
    const { stage, table_name, member_name, lines, total, due, store_name, store_logo_url } = last();
    assert.deepEqual([stage, table_name, member_name, total, due], ['cart', 'A3', 'Ayu', 20, 20]);
    const line = { name: 'Kopi', detail: 'Large · 0,5 kg', quantity: 2, line_total: 20, state: 'current' };
    assert.deepEqual(lines, [line]);
    assert.deepEqual([calls, store_name, store_logo_url], [['s7'], 'Kopi Senja Menteng', '/logo.png']);

    // The payment form on the page holds the cart back: the emptied cart isn't published, and the
    // count stays at 1. Once the form is gone, the same cart shows as idle.
    draw($('#modal-root')!, html`<form id="payment-form"></form>`);
    state.cart = [];
    publishCustomerCart();
    assert.equal(published.length, 1);
    draw($('#modal-root')!, html``);
    publishCustomerCart();
    assert.equal(last().stage, 'idle');
    clearCustomerDisplay();
    assert.equal(calls.pop(), 'clear');
  });

  test('adds new lines to those of the placed bill', () => {
    // Both fields are needed to make the ticket an addition to the placed bill.
    Object.assign(state, { editingOrderId: 31, order: placed });
    publishCustomerCart();
    const { lines, tax_fees, total, paid, due, order_number } = last();
    // The bill's 50 and the new 2 × 10 make 70; less 5 paid, 65 is due. The new line brings no
    // charges, so taxes and fees stay at 5.
    assert.deepEqual([order_number, total, paid, due, tax_fees], ['MTG-31', 70, 5, 65, 5]);
    // Placed lines come before current ones. The placeholder option name is left out, and a
    // topping is named by either of its two fields.
    assert.deepEqual(
      (lines as { name: string; state: string; detail: string }[]).map(line => [line.name, line.state, line.detail]),
      [
        ['Teh', 'placed', 'Jelly, Susu · no ice'],
        ['Kopi', 'current', 'Large · 0,5 kg'],
      ],
    );
  });

  test('counts a session that has ended as one', () => {
    // The fraction is the session's measured length; the guest sees one session, not 1.433333 of
    // it.
    const line = { ...placed.lines[0]!, quantity: 1.433333, timed_session: { started_time: 1, ended_time: 2 } };
    publishCustomerOrder({ ...placed, lines: [line] } as never);
    assert.equal((last().lines as { quantity: number }[])[0]!.quantity, 1);
  });

  test('names the channel of a bill without a table', () => {
    // The bill is passed in directly and the state has no order. Without a table, the channel's
    // name takes the table's place.
    publishCustomerOrder(placed);
    assert.deepEqual([last().stage, last().table_name, last().due], ['checkout', 'Take Away', 45]);
  });
});
