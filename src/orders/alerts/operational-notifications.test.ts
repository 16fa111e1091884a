/*
 * Opens the notices on a drawn main page with prepared replies, and checks where a press leads,
 * what each permission lets somebody see, and which reservations count. The follow helper sets the
 * session and state anew, presses one notice and returns the address it left behind. Of its three
 * bookings only Surya's counts: Tari's day is nine days past and Lia is already seated.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import type { Permissions } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { refreshNotificationCount } from '../../shell/navigation/notification-count';
import { state } from '../../shell/state';
import { openNotifications } from './operational-notifications';

const HOUR_MS = 3_600_000;

describe('what needs attention', () => {
  usePage(MAIN_PAGE);
  const order = savedOrder({ id: 101, order_number: 'SO-1', status: 'open' });
  const booked = (customer_name: string, status: string, hours: number) => ({
    customer_name,
    status,
    party_size: 2,
    reservation_time: Date.now() + hours * HOUR_MS,
  });
  const low = (name: string) => ({ name, stock_quantity: 1, low_stock_threshold: 5 });

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
  });
  after(() => void Object.assign(state, { boot: null, storeId: null, cache: {} }));

  /** Opens the notices as somebody who may, or may not, work at the register, and presses one. */
  async function follow(t: TestContext, pos_entry: boolean, name: string): Promise<string> {
    const all = { read: true };
    const permissions = { pos: all, orders: all, reservations: all, ingredients: all, inventory: all };
    state.boot = { ...sessionOf({ permissions }), pos_entry };
    Object.assign(state, { storeId: 7, route: 'dashboard', cache: {}, reservationDay: 'today' });
    // Starting from a known address shows whether a press changed it: a notice that opens a dialog
    // leaves '#dashboard' standing.
    location.hash = 'dashboard';
    answerRequests(t, {
      'GET /api/dashboard': {
        data: { open_orders: 1, low_stock: [low('Krupuk'), low('Kopi')], recent_orders: [order] },
      },
      'GET /api/resources/reservations': {
        data: [booked('Tari', 'pending', -9 * 24), booked('Surya', 'confirmed', 72), booked('Lia', 'seated', 1)],
      },
      'GET /api/resources/ingredients': { data: [{ id: 1, name: 'Kopi' }] },
      'GET /api/orders/101': { data: order },
    });
    await openNotifications();
    // The first match is pressed. The figures stand before the rows, so 'Low stock' finds its
    // figure, while a name finds its row.
    $$('#modal-root [data-attention]')
      .find(({ textContent }) => textContent.includes(name))!
      .click();
    return location.hash;
  }

  test('leads to where it is looked after', async t => {
    // Kopi is in the ingredients reply and Krupuk isn't, so their rows lead to different lists.
    // The figure covers both, and one ingredient among them is enough to send it to the ingredient
    // library.
    const cases: [pos_entry: boolean, name: string, address: string][] = [
      [true, 'SO-1', '#pos/orders'],
      [true, 'Surya', '#pos/reservations'],
      [false, 'Surya', '#operations'],
      [true, 'Krupuk', '#classic/tracking-stock'],
      [true, 'Kopi', '#classic/ingredient-library'],
      [true, 'Low stock', '#classic/ingredient-library'],
    ];
    for (const [pos_entry, name, address] of cases) assert.equal(await follow(t, pos_entry, name), address, name);
    await follow(t, true, 'Surya');
    // The row hands over its own status as the filter, and the 'today' that follow had set gives
    // way to 'all', since this booking is three days ahead.
    assert.deepEqual([state.cashierReservationFilter, state.reservationDay], ['confirmed', 'all']);
    // Without the register an order opens in place. The press doesn't wait for the order's
    // request, so the test has to wait for the detail to appear.
    assert.equal(await follow(t, false, 'SO-1'), '#dashboard');
    await until(() => $('.order-detail'));
  });

  test('is what the person may open, and none of it is denied', async t => {
    const read = { read: true };
    const data = { open_orders: 30, low_stock: [low('Krupuk')], recent_orders: [] };
    answerRequests(t, { 'GET /api/dashboard': { data }, 'GET /api/resources/ingredients': { data: [] } });
    const bell = $('#notification-button')!;
    // The 30 comes from open_orders although no recent order is listed, which also brings up the
    // text for open orders without rows. Nobody here may see reservations, so they aren't
    // requested and need no reply.
    const cases: [Permissions, count: string, figures: string, texts: RegExp][] = [
      [{ orders: read }, '30', '30Open orders', /30 order\(s\) still need attention/],
      [{ ingredients: read }, '1', '1Low stock', /Krupuk/],
      [{ finance: read }, '0', '', /Close/],
    ];
    for (const [permissions, count, figures, texts] of cases) {
      Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, route: 'dashboard', cache: {} });
      await openNotifications();
      assert.deepEqual([bell.dataset['count'], $('.attention-summary')!.textContent.trim()], [count, figures]);
      assert.match($('#modal-root')!.textContent, texts);
      assert.equal(bell.hidden, !figures);
    }
    answerRequests(t, { 'GET /api/dashboard': refused(403, 'SALES_TOTALS_FORBIDDEN') });
    // The bell is made visible first, so that finding it hidden afterwards is the work of the
    // refused request.
    bell.hidden = false;
    await refreshNotificationCount(true);
    assert.equal(bell.hidden, true);
  });

  test('is no reservation of a day that is over', async t => {
    // The press inside follow closes the dialog but leaves state and replies in place, so the
    // notices can simply be opened again.
    await follow(t, true, 'Surya');
    await openNotifications();
    assert.match($('.attention-summary')!.textContent, /1Reservations/);
    assert.doesNotMatch($('#modal-root')!.textContent, /Tari|Lia/);
  });
});
