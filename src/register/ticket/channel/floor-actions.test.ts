import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { draw, html, raw } from '../../../shared/html';
import type { Order } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { chooseCashierBill } from '../checkout-choices';
import { openPlacedOrderCancellation, repaintCashierFloor, toggleTableOrderOperations } from './floor-actions';
import { selectCashierTable } from './ticket-table';

const floor = (...tables: string[]) => html`<section class="cashier-table-layout">
  <div class="cashier-table-board">
    <header class="cashier-board-head"></header>
    <div class="cashier-table-grid">${raw(tables.map(name => html`<button><strong>${name}</strong><span>＋</span></button>`))}</div>
  </div>
  <details data-cashier-older-orders="7"><summary>Older</summary></details>
  <input id="cashier-pickup-code">
</section>`;

describe('the floor', () => {
  usePage('<div id="toast-stack"></div><main id="main-content"></main><div id="modal-root"></div>');
  const calls: string[] = [];
  const bill = { id: 31, paid_total: 0, grand_total: 50, order_number: 'MTG-31' } as Order;
  const salesTypes = [
    { id: 2, channel: 'dine_in', active: 0, status: 'active', platform: 'breakfast' },
    { id: 1, channel: 'dine_in', active: 1, status: 'active' },
  ];

  beforeEach(() => {
    calls.length = 0;
    connectAllBut({
      workspace: {
        cashierTableSetup: () => floor('T1', 'T10', 'T2'),
        followShownBill: async () => {},
        openOrderCancellation: async ({ id }) => void calls.push(`cancel ${id}`),
      },
      orders: { cancelOrder: async id => void calls.push(`check and cancel ${id}`) },
      registerCatalog: {
        renderPOS: async () => calls.push('draw'),
        refreshLocalPosView: async () => calls.push('draw from loaded data'),
      },
    });
    state.boot = sessionOf({ permissions: { pos: { read: true }, orders: { create: true } } });
    Object.assign(state, {
      storeId: 7,
      route: 'pos',
      posView: 'tables',
      cashierTableOrder: bill,
      editingOrderId: null,
    });
    state.posData = { tables: [], orders: [], salesTypes } as never;
    state.cartMeta = emptyCartMeta();
    state.cart = [];
    location.hash = '#pos/tables';
    draw($('#main-content')!, html`<section class="cashier-table-layout">Old</section>`);
    $('#toast-stack')!.textContent = '';
  });
  after(() => {
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', posData: null, cart: [] });
    Object.assign(state, { cashierTableOrder: null, cashierTableOperations: null, cashierOlderOrdersOpen: null });
    state.cashierTableNameSort = undefined;
    state.cartMeta = emptyCartMeta();
  });

  test('is drawn anew in its place, its tables by name and its old orders as they were left', () => {
    const names = () => $$('.cashier-table-grid strong').map(name => name.textContent);
    assert.ok(repaintCashierFloor());
    assert.deepEqual(names(), ['T1', 'T2', 'T10']);
    const sort = $<HTMLSelectElement>('.cashier-board-head select')!;
    sort.value = 'desc';
    sort.dispatchEvent(new Event('change'));
    assert.deepEqual(names(), ['T10', 'T2', 'T1']);
    repaintCashierFloor();
    assert.deepEqual([names()[0], $$<HTMLSelectElement>('select').map(({ value }) => value)], ['T10', ['desc']]);

    const older = $<HTMLDetailsElement>('details')!;
    for (const open of [true, false]) {
      older.open = open;
      older.dispatchEvent(new Event('toggle'));
      assert.equal(state.cashierOlderOrdersOpen, open ? 7 : null);
    }
    const code = $<HTMLInputElement>('#cashier-pickup-code')!;
    code.value = 'K7';
    code.dispatchEvent(new Event('input'));
    assert.equal(state.cartMeta.pickup_code, 'K7');
    state.posView = 'orders';
    assert.ok(!repaintCashierFloor());
    assert.equal($('details'), older);
  });

  test("the selected bill's operations open and close, and cancelling one with money is checked", async () => {
    state.cashierTableEdit = { orderId: 31, quantities: {} };
    toggleTableOrderOperations('31');
    assert.deepEqual([state.cashierTableOperations, state.cashierTableEdit], [31, null]);
    toggleTableOrderOperations(32);
    assert.equal(state.cashierTableOperations, 31);
    toggleTableOrderOperations(31);
    assert.equal(state.cashierTableOperations, null);

    calls.length = 0;
    await openPlacedOrderCancellation(32);
    await openPlacedOrderCancellation(31);
    state.cashierTableOrder = { ...bill, paid_total: 20 };
    await openPlacedOrderCancellation('31');
    assert.deepEqual(calls, ['cancel 31', 'check and cancel 31']);
  });

  test('a free table starts a ticket and opens the catalog', async () => {
    await selectCashierTable(4);
    const { channel, table_id, sales_type_id } = state.cartMeta;
    assert.deepEqual([channel, table_id, sales_type_id, location.hash], ['dine_in', '4', 1, '#pos/catalog']);

    // Its menu has closed since.
    state.cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    state.cartMeta.sales_type_id = 2;
    await selectCashierTable('4');
    assert.deepEqual([state.cart.length, state.cartMeta.sales_type_id, calls], [1, 2, ['draw']]);

    state.posData!.salesTypes = [];
    await selectCashierTable(5);
    state.submittingOrder = true;
    await selectCashierTable(5);
    state.submittingOrder = false;
    assert.equal(state.cartMeta.table_id, '4');
    assert.deepEqual(toasts(), ['Configure an active dine-in Sales Type in back office.']);
  });

  test('one of several bills is chosen by number and what is due', () => {
    const chosen: number[] = [];
    chooseCashierBill([bill, { ...bill, id: -4, order_number: 'OFF-4', paid_total: 60 }], id => chosen.push(id));
    const choices = $$('.bill-choices button');
    assert.deepEqual(
      choices.map(({ textContent }) => textContent),
      ['MTG-31 · Rp50', 'OFF-4 · Rp0'],
    );
    choices[1]!.click();
    assert.deepEqual([chosen, $('.modal')], [[-4], null]);
  });
});
