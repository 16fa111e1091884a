/*
 * Checks the choice of a menu the way a cashier makes it: the list is drawn into a page, given a
 * value and handed to `changePosCatalogMenu`, after which the tests read the ticket, the list and
 * the product grid. They all work on the one shared `state`, which is set back to an empty dine-in
 * ticket before each of them. The clock is mocked, because Breakfast is sold only until 10:00 and
 * its end decides much of what is offered.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData } from '../../../../tools/testing/register-data';
import { draw, html, raw } from '../../../shared/page/html';
import type { CartLine, PosData, SalesType } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { cartOrderPayload } from '../placing/order-payload';
import { cashierCatalogMenu, changePosCatalogMenu } from './catalog-menu-choice';
import { posMultiMenuControls } from './sales-type-lists';
import { posSelectedMenuUnavailable } from './selected-menu';

/**
 * `more` is spread last, so it can add a platform or a `multi_menu`, or replace one of the
 * defaults.
 */
const type = (id: number, name: string, channel: string, more: object = {}) =>
  ({ id, name, channel, active: 1, status: 'active', ...more }) as SalesType;
/**
 * The `multi_menu` makes a sales type a menu: this one stands below type 1 and ends at 10:00.
 */
const breakfast = { multi_menu: { parent_sales_type_id: 1, end_time: '10:00' } };
const salesTypes = [
  type(1, 'Dine In', 'dine_in'),
  type(2, 'Breakfast', 'dine_in', breakfast),
  type(3, 'Pickup', 'pickup'),
  type(4, 'GrabFood', 'delivery', { platform: 'grabfood' }),
];
const line: CartLine = { item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 5 };

describe("the ticket's menu", () => {
  usePage();
  before(connectSubsystems);
  beforeEach(t => {
    // An hour before Breakfast ends. The offset is written out, so the moment is the same in
    // whatever time zone the tests run.
    (t as TestContext).mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-03-02T09:00+07:00') });
    draw(
      document.body,
      html`<div id="modal-root"></div><div id="place"></div><input id="pos-search" value="kopi"><div id="product-grid"></div>`,
    );
    // With `posView` at 'catalog', a change of menu leaves the address alone; from 'sale' it could
    // move on to the catalog.
    Object.assign(state, { posData: registerData({ salesTypes }), cart: [], route: 'pos', posView: 'catalog' });
    // A dine-in ticket has a pickup code here so that a change of channel has something to clear.
    state.cartMeta = { ...emptyCartMeta(), sales_type_id: 1, pickup_code: 'A7' };
    // Without the right to create orders there are no choices, and `chooser` would find no list.
    state.boot = {
      user: { id: 1, role: 'staff' },
      stores: [],
      company: {},
      permissions: { orders: { read: true, create: true } },
    } as never;
  });
  after(() => {
    const ticket = { posData: null, cart: [], cartMeta: emptyCartMeta(), activeTab: {}, editingOrderId: null };
    Object.assign(state, { ...ticket, boot: null, route: 'dashboard', posView: 'sale' });
  });

  // Draws the list anew on every call, so it shows the state of that moment. Despite the `!` it
  // gives null when there is nothing to choose, which one check below relies on.
  function chooser(): HTMLSelectElement {
    draw($('#place')!, html`${raw(cashierCatalogMenu(state.posData!))}`);
    return $<HTMLSelectElement>('#pos-catalog-menu')!;
  }
  function choose(id: number): Promise<void> {
    const list = chooser();
    list.value = String(id);
    return changePosCatalogMenu(list);
  }

  test('is offered by channel, where there is more than one', t => {
    const groups = () => $$<HTMLOptGroupElement>('optgroup').map(group => [group.label, group.children.length]);
    chooser();
    assert.deepEqual(groups(), [
      ['Dine In', 2],
      ['Take Away', 1],
      ['Delivery', 1],
    ]);
    // Breakfast is over but still the ticket's menu. It leaves its group, which falls from 2 to 1,
    // and stands first as a disabled option, so that the list doesn't show another menu as chosen.
    (t as TestContext).mock.timers.setTime(Date.parse('2026-03-02T10:01+07:00'));
    state.cartMeta.sales_type_id = 2;
    const list = chooser();
    assert.deepEqual(
      [groups()[0], list.options[0]!.text, list.options[0]!.disabled],
      [['Dine In', 1], 'Breakfast', true],
    );
    state.editingOrderId = 5;
    assert.equal(chooser().disabled, true);
    // Has to be undone here: `beforeEach` doesn't reset it, and the list would stay disabled for
    // the checks that follow.
    state.editingOrderId = null;
    // The key is made from the ticket as it stands, so the two match. Once the notes change, the
    // payload differs from the key and the list opens again.
    state.cartMeta.localPlacement = { clientId: 'c', capturedAt: 1, key: JSON.stringify(cartOrderPayload()) };
    assert.equal(chooser().disabled, true, 'the ticket may have arrived');
    state.cartMeta.notes = 'Cepat';
    assert.equal(chooser().disabled, false, 'it is another one now');
    // Only Dine In is left, which is no menu, so the title takes the place of the list.
    state.posData!.salesTypes = salesTypes.slice(0, 1);
    assert.equal(chooser(), null);
    assert.equal($('#place')!.textContent, 'Menu');
  });

  test('changes at once on an empty ticket, which forgets what belonged to the other channel', async () => {
    await choose(4);
    assert.deepEqual(
      [state.cartMeta.sales_type_id, state.cartMeta.channel, state.cartMeta.pickup_code],
      [4, 'delivery', ''],
    );
    assert.equal($<HTMLInputElement>('#pos-search')!.value, '');
    assert.match($('#product-grid')!.textContent, /Air putih/, 'no longer only what the search found');
    state.posData!.salesTypes = salesTypes.slice(0, 2);
    // The list has no option 3 any more, so setting it leaves the value empty. That reads as 0,
    // which no choice has, and the ticket stays on 4.
    await choose(3);
    assert.equal(state.cartMeta.sales_type_id, 4, 'not offered');
  });

  test('asks before it leaves a ticket with lines, and stays when that cannot be kept', async () => {
    state.cart = [line];
    // The first answer declines and the last closes the question from outside, which counts as
    // declining. The second agrees, but the ticket can't be kept here, so all three end on menu 1
    // with the line in place.
    for (const answer of ['[data-keep-menu]', '[data-change-menu]', 'another screen']) {
      const list = chooser();
      list.value = '2';
      // Not awaited yet: the promise settles only once the question is closed. The dialog is
      // already open when the call returns, so its buttons can be pressed.
      const changed = changePosCatalogMenu(list);
      if (answer === 'another screen') closeModal();
      else $(answer)!.click();
      await changed;
      assert.deepEqual([list.value, state.cartMeta.sales_type_id, state.cart], ['1', 1, [line]], answer);
    }
  });

  test('is closed when it can no longer be sold from', t => {
    const closed = (sales_type_id: number | null, cart: CartLine[] = []) => {
      Object.assign(state, { cart, cartMeta: { ...emptyCartMeta(), sales_type_id } });
      return posSelectedMenuUnavailable();
    };
    // Type 9 doesn't exist. That closes the menu only for a ticket with lines, which were priced
    // by it; an empty one can still move to another.
    assert.deepEqual(
      [closed(null), closed(1), closed(2), closed(9), closed(9, [line])],
      [false, false, false, false, true],
    );
    (t as TestContext).mock.timers.setTime(Date.parse('2026-03-02T10:01+07:00'));
    assert.deepEqual([closed(1), closed(2)], [false, true]);
  });

  test('stands below its sales type in the setup of an order', () => {
    // `rows` are what the channel offers and `data` replaces parts of the register's data, so the
    // two can disagree about a menu.
    const lists = (selected: number, rows: SalesType[], data: Partial<PosData> = {}) => {
      state.cartMeta.sales_type_id = selected;
      draw($('#place')!, posMultiMenuControls({ salesTypes, ...data }, rows));
      return $$<HTMLSelectElement>('select').map(({ id, value, options }) => [
        id,
        value,
        [...options].map(({ text }) => text),
      ]);
    };
    const dineIn = salesTypes.slice(0, 2);
    const base = ['cashier-sales-type', '1', ['Dine In']];
    assert.deepEqual(lists(2, dineIn), [base, ['cashier-multi-menu', '2', ['Standard item prices', 'Breakfast']]]);
    assert.deepEqual(lists(1, dineIn.slice(0, 1)), [base]);
    state.cart = [line];
    // Breakfast is missing from the rows but still among all sales types. As the ticket has a
    // line, it is listed with a note.
    assert.deepEqual(lists(2, dineIn.slice(0, 1))[1]![2], ['Standard item prices', 'Breakfast · Unavailable']);
    assert.deepEqual(lists(1, [])[0]![2], ['Configure an active Sales Type in back office']);

    // Without tables, a held ticket with a line waits where it is, and the setup takes the next
    // sales type instead of the ticket's 2.
    state.posData!.tables = [];
    state.cartMeta.hold_all_items = true;
    assert.equal(lists(2, dineIn)[1]![1], '1', 'at a counter, the next guest gets the usual prices');
  });
});
