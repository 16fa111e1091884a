/*
 * Checks how an unpaid bill steers the menu page as new readings of the orders arrive: where
 * additions go, what the outcome dialog says, when the guest is taken to another table, and which
 * order a waiter is called for. The tests feed successive versions of one bill to the real
 * functions and look at the shared state and the page. Navigation and, where a test needs it,
 * fetch are replaced by mocks that record addresses or bodies.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { html } from '../../shared/page/html';
import type { CustomerOrderRow, GuestCartLine } from '../../shared/records';
import type { PlacedOrder } from '../../shared/requests/service/guests';
import { closeModal, modal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { menuPage, smallMenu } from '../frame/small-menu.fixture';
import { visit } from '../frame/visit';
import { followOutcome, showPlacedOrder } from '../sending/order-outcome';
import { restoreUnpaidOrder } from './order-additions';
import { mountServiceCalls, offerServiceCalls } from './table-assistance';

/**
 * An open dine-in bill at a3, the table that the visit is set to, which takes more items. Each
 * test overrides only what it is about.
 */
const bill = (more: Partial<CustomerOrderRow> = {}): CustomerOrderRow => ({
  public_id: 'ord_1',
  order_number: 'SO-1',
  status: 'confirmed',
  channel: 'dine_in',
  table_code: 'a3',
  table_name: 'A3',
  can_add_items: true,
  grand_total: 1,
  items: [],
  create_time: 1,
  ...more,
});

describe('an unpaid bill', () => {
  usePage(menuPage);
  let opened: string[];
  const banner = () => document.getElementById('customer-add-to-order')!;
  // Without an unpaid order of its own, restoreUnpaidOrder has to find the bill among the rows.
  const restore = (...rows: CustomerOrderRow[]) => restoreUnpaidOrder(rows, null);

  beforeEach((t: unknown) => {
    opened = [];
    // Records the address instead of leaving the page.
    (t as TestContext).mock.method(location, 'assign', (address: string) => void opened.push(address));
    Object.assign(state, { data: smallMenu(), cart: [], addToOrder: null, unpaidOrder: null, pendingRequest: null });
    Object.assign(visit, { storePublicId: 'shop', tableCode: 'a3' });
  });

  test('gets what is ordered next, until it takes no more', () => {
    restore(bill());
    assert.equal(state.addToOrder?.public_id, 'ord_1');
    assert.match(banner().textContent!, /Adding to existing order\s*SO-1 · A3/);
    // Still open, so it remains the unpaid order and the banner stays, with its other title.
    restore(bill({ can_add_items: false }));
    assert.equal(state.addToOrder, null);
    assert.match(banner().textContent!, /You have an unpaid order/);
    // A completed bill is not open, so no unpaid order is left and the banner hides.
    restore(bill({ status: 'completed', can_add_items: false }));
    assert.deepEqual([state.unpaidOrder, banner().hidden], [null, true]);
  });

  test('no longer asks to be paid once that is done', () => {
    const dialog = () => document.getElementById('guest-modal')!.textContent!.replace(/\s+/g, ' ');
    const order = { order_number: 'SO-1', grand_total: 1 } as PlacedOrder;
    showPlacedOrder(order);
    followOutcome([bill()]);
    assert.match(dialog(), /The kitchen has it.*Pay at cashier/);
    followOutcome([bill({ kitchen_payment_required: true })]);
    assert.match(dialog(), /Please pay first.*begins as soon as.*Pay at cashier/);
    // The paid total of 1 covers the grand total of 1.
    followOutcome([bill({ paid_total: 1 })]);
    assert.match(dialog(), /The kitchen has it.*Paid/);
    assert.doesNotMatch(dialog(), /pay first|Pay at cashier/);
    assert.equal(document.querySelector<HTMLElement>('#guest-modal [data-until-paid]')!.hidden, true);
    showPlacedOrder(order);
    // Nothing is owed on a total of 0, yet a cancelled order must not read as paid.
    followOutcome([bill({ status: 'cancelled', grand_total: 0 })]);
    assert.match(dialog(), /Order cancelled/);
    assert.doesNotMatch(dialog(), /Paid|Pay at cashier/);
    closeModal();
  });

  test('takes the guest to its table, but not away from a filled cart', () => {
    // One line is enough, since the move to another table depends on the cart being empty.
    state.cart = [{} as GuestCartLine];
    restore(bill({ table_code: 'b 2' }));
    assert.deepEqual([opened, state.addToOrder?.public_id], [[], 'ord_1']);
    state.cart = [];
    restore(bill({ table_code: 'b 2' }));
    // URLSearchParams writes the space in the table code as a plus sign.
    assert.deepEqual(opened, ['/menu/shop?table=b+2&add_to_order=ord_1']);
  });

  test('takes them there only once they have read what is open', async () => {
    modal(html`<h2>The kitchen has it.</h2>`);
    restore(bill({ table_code: 'b2' }));
    assert.deepEqual(opened, []);
    closeModal();
    // The move waits on the promise of the closed dialog, so pending callbacks need a turn before
    // the check.
    await Promise.resolve();
    assert.equal(opened.length, 1);

    modal(html`<h2>The kitchen has it.</h2>`);
    restore(bill({ table_code: 'b2' }));
    // This reading arrives while the dialog is open. The waiting callback takes up the newest
    // reading and not the one it was made for, so closing opens no second address.
    restore(bill({ table_code: 'b2', status: 'completed', can_add_items: false }));
    closeModal();
    await Promise.resolve();
    assert.deepEqual([opened.length, state.addToOrder], [1, null]);
  });

  test('leaves its guests at the table that it was moved to, with their cart, once it is paid', async t => {
    const asked: string[] = [];
    (t as unknown as TestContext).mock.method(globalThis, 'fetch', async (address: string) => {
      asked.push(address);
      return Response.json(smallMenu({ table: { code: 'b2', name: 'B2' } }));
    });
    const cart = [{ item_id: 1, quantity: 1, unitPrice: 1, variant_ids: [], toppings: [] } as unknown as GuestCartLine];
    state.cart = cart;
    restore(bill());
    // The filled cart keeps the guest at a3, although the bill is now at b2.
    restore(bill({ table_code: 'b2' }));
    assert.equal(visit.tableCode, 'a3');
    restore(bill({ table_code: 'b2', status: 'completed', can_add_items: false }));
    // Checked without waiting: the table and the stale mark are set before the new menu is
    // awaited.
    assert.deepEqual([visit.tableCode, state.catalogStale], ['b2', true]);
    // The mark goes once the menu of b2 has been read.
    await until(() => !state.catalogStale);
    assert.match(asked[0]!, /menu\?table=b2/);
    assert.deepEqual([state.data?.table?.name, state.cart, opened], ['B2', cart, []]);
  });

  test('is the one that a waiter comes for, not an older one that is paid', async t => {
    const asked: string[] = [];
    (t as unknown as TestContext).mock.method(globalThis, 'fetch', async (_url: string, { body }: RequestInit) => {
      asked.push(JSON.parse(String(body)).order_public_id);
      return Response.json({});
    });
    const callWaiter = async () => {
      document.querySelector<HTMLElement>('[data-call="waiter_call"]')!.click();
      // Waits until no call button is disabled, so that the next click is not lost on one.
      await until(() => !document.querySelector('[data-call]:disabled'));
    };
    mountServiceCalls('ord_0');
    offerServiceCalls(['ord_2', 'ord_1']);
    await callWaiter();
    offerServiceCalls(['ord_3', 'ord_2']);
    await callWaiter();
    // The first call goes to ord_2, the first one offered, and not to ord_0 from the mount. The
    // second stays with ord_2, which is still offered, although ord_3 now comes before it.
    assert.deepEqual(asked, ['ord_2', 'ord_2']);
  });
});
