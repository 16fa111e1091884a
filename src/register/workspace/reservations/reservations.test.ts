/*
 * Runs the reservation list, its status changes, its editor and the start of a bill against a
 * drawn page and answered requests. The tests share one global state, so the session, the outlet,
 * the cache and the filters are set before each of them, while a test that fills the cart empties
 * it again. Where the order of events matters, a reply is held back by a promise until the test
 * lets it go.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData } from '../../../../tools/testing/register-data';
import { answerRegister } from '../../../../tools/testing/register-reads';
import { sessionOf } from '../../../../tools/testing/session';
import type { Order, PosData, Reservation } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import * as ticketDrafts from '../../ticket/drafts/pos-ticket-drafts';
import { startReservationBill } from './reservation-bill';
import { setReservationStatus } from './reservation-controls';
import { openPosReservation } from './reservation-editor';
import { reservationPage, shownReservations } from './reservation-page';

/**
 * Gives open promises and short timers 15 ms to run. A reply that is held back is still open
 * afterwards.
 */
const settled = () => new Promise(done => setTimeout(done, 15));
const everything = { create: true, read: true, update: true, delete: true };

describe('reservations at the register', () => {
  usePage(MAIN_PAGE);
  beforeEach(() => {
    connectSubsystems();
    $('#modal-root')!.textContent = '';
    Object.assign(state, { boot: sessionOf({ permissions: { reservations: everything } }), storeId: 7, cache: {} });
    // Under 'arrived' the rows that are seated or completed are shown and pending ones are not, so
    // the default row below is in view.
    Object.assign(state, {
      cashierReservationFilter: 'arrived',
      cashierReservationGroup: 'all',
      reservationDay: 'all',
    });
  });
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {}, cashierReservationFilter: 'pending' }));

  // The time lies half an hour before midnight in the outlet. A day cut by a clock one hour
  // further east would already put it on the 28th.
  const row = (id: number, more: Partial<Reservation>): Reservation => ({
    id,
    status: 'seated',
    customer_name: 'Melati',
    customer_phone: '0812',
    party_size: 2,
    reservation_time: Date.UTC(2026, 11, 27, 16, 30),
    ...more,
  });

  test('are found by the day in the outlet, and move only once the service knows them', t => {
    // It is 09:00 in Jakarta on the 27th. Only Date is mocked, so real timers go on running.
    t.mock.timers.enable({ apis: ['Date'], now: Date.UTC(2026, 11, 27, 2) });
    const rows = [row(1, {}), row(2, { status: 'completed', notes: 'Jendela' }), row(3, { status: 'pending' })];
    const ids = () => shownReservations(rows).map(({ id }) => id);
    assert.deepEqual(ids(), [1, 2]);
    // Half past eleven in Jakarta.
    state.reservationDay = '2026-12-27';
    assert.deepEqual(ids(), [1, 2]);
    state.reservationDay = '2026-12-28';
    assert.deepEqual(ids(), []);
    // Two days later it is the 29th. The chosen 28th is over, and the list is that of all days
    // again.
    t.mock.timers.tick(48 * 3_600_000);
    assert.deepEqual(ids(), [1, 2], 'A day that is over has no button to see that it is chosen.');
    // The word stands in the notes of row 2 with a capital letter, so notes are searched and case
    // makes no difference.
    state.reservationSearch = 'jendela';
    assert.deepEqual(ids(), [2]);
    // The stored number begins with the country code, the typed one with a zero and has blanks in
    // it. Both have to meet.
    rows[0]!.customer_phone = '+6281377770001';
    state.reservationSearch = '0813 7777 0001';
    assert.deepEqual(ids(), [1]);
    state.reservationSearch = '';
    state.reservationDay = 'all';
    state.cashierReservationFilter = 'pending';
    // A negative id belongs to a reservation that the service does not know yet, so a notice
    // stands where the status buttons would be.
    const page = reservationPage({ reservations: [row(-4, { status: 'pending' })] } as unknown as PosData);
    assert.match(page, /Synchronize before changing status/);
    assert.doesNotMatch(page, /data-pos-reservation-status/);
    state.cashierReservationFilter = 'arrived';
    // The order names reservation 1, so the page leads to order 9 and offers no second bill.
    const orders = [{ id: 9, reservation_id: 1, status: 'confirmed' }];
    const arrived = reservationPage({ reservations: [row(1, {})], orders } as unknown as PosData);
    assert.match(arrived, /data-pos-table-order="9"/);
    assert.doesNotMatch(arrived, /data-start-reservation-bill/, 'a bill that only this register knows of is theirs');
  });

  test('begin a bill of their own at their table, with what was typed there, whoever still sits at it', async t => {
    // The order is never answered. The test can see that it was asked for, and nothing is drawn
    // from it.
    const sent = answerRequests(t, { 'GET /api/orders/9': () => new Promise(() => {}) });
    const bill = { id: 9, store_id: 7, channel: 'dine_in', table_id: 3, status: 'confirmed', create_time: 1 } as Order;
    const tables = [2, 3].map(id => ({ id, name: `A${id}`, capacity: 4, active: true }));
    const types = [{ id: 5, name: 'Dine In', category: 'dine_in', channel: 'dine_in', active: 1, status: 'active' }];
    // Reservation 1 has no table, 2 has the table at which bill 9 is open, and 3 and 4 both have
    // table 2.
    const reservations = [row(1, {}), row(2, { table_id: 3 }), row(3, { table_id: 2, party_size: 5 })];
    reservations.push(row(4, { table_id: 2 }));
    state.posData = registerData({ orders: [bill], tables, salesTypes: types as never, reservations });
    const header = () => [state.cartMeta.table_id, state.cartMeta.reservation_id, state.cartMeta.guest_count];
    state.cart.push({ item_id: 1, name: 'Manicure', quantity: 1 } as never);
    assert.equal(startReservationBill(1), false);
    assert.match(toasts().at(-1)!, /^Assign a table before starting this bill\./);
    assert.equal(state.cart.length, 1, 'what was typed stays');
    state.cart.pop();

    // Bill 9 is at table 3 but names no reservation, so it is somebody else's. A new ticket begins
    // with table 3, reservation 2 and two guests, and no request goes out.
    startReservationBill(2);
    assert.deepEqual([header(), sent.length], [['3', 2, 2], 0]);
    // Now the bill names reservation 2, and the same press asks for that bill instead of beginning
    // another.
    state.posData.orders[0]!.reservation_id = 2;
    startReservationBill(2);
    await settled();
    assert.equal(sent.at(-1)!.request, 'GET /api/orders/9', 'a colleague has begun theirs');

    // A ticket typed at table 2 for one guest, without a reservation. Reservation 3 takes it over:
    // its id and its five guests go into the header, and the item stays.
    Object.assign(state.cartMeta, { channel: 'dine_in', table_id: '2', reservation_id: null, guest_count: 1 });
    state.cart.push({ item_id: 1, name: 'Manicure', quantity: 1 } as never);
    // Taken off again after the test, so that later ones begin without it.
    globalThis.NalvoTicketDrafts = ticketDrafts;
    t.after(() => Reflect.deleteProperty(globalThis, 'NalvoTicketDrafts'));
    // The second press finds the ticket bound to reservation 3 already and must leave it as it is,
    // with one item and not two.
    for (const _press of [1, 2]) {
      startReservationBill(3);
      await settled();
      assert.deepEqual([header(), state.cart.length], [['2', 3, 5], 1]);
    }
    // Reservation 4 has the same table, but the ticket there belongs to reservation 3 by now. It
    // is refused, and the ticket keeps its header and its item.
    assert.equal(startReservationBill(4), false, 'other guests have booked it as well');
    assert.match(toasts().at(-1)!, /^This table already has an unplaced ticket/);
    assert.deepEqual([header(), state.cart.length], [['2', 3, 5], 1]);
    state.cart.pop();
  });

  test('whose answer comes late leave the page alone to which somebody has gone on', async t => {
    drawMainPage();
    state.posData = registerData();
    const page = $('#main-content')!;
    // Once the change succeeds and once it is refused, since both answers can arrive after
    // somebody has left.
    for (const refusal of [false, true]) {
      Object.assign(state, { route: 'pos', posView: 'reservations' });
      // Filled when the request arrives. Called before that it would do nothing, and the change
      // would stay open, hence the wait before it is used.
      let answer: (reply: object) => void = () => {};
      answerRegister(t, { 'PATCH /api/resources/reservations/1': () => new Promise(tell => (answer = tell)) });
      const button = Object.assign(document.createElement('button'), { textContent: 'Confirm' });
      button.dataset['id'] = '1';
      const saved = setReservationStatus('confirmed', button);
      await settled();
      // Somebody goes on to the items while the change is under way. The text set by hand would be
      // gone if anything were drawn later.
      state.route = 'items';
      page.textContent = 'Items';
      answer(refusal ? refused(409, 'CHANGED') : { data: {} });
      // A refusal may reject here, which is of no interest: what counts is the page.
      await saved.catch(() => undefined);
      await settled();
      assert.equal(page.textContent, 'Items');
    }
    // The route is not among the things set before each test, so it is put on another one here.
    state.route = 'dashboard';
  });

  test('whose reply is lost is found in the list, and sent once', async t => {
    const stored: Reservation[] = [];
    const rules = { start_time: '09:00', end_time: '21:00' };
    const categories = [{ name: 'Kecil', min_people: 1, max_people: 4, remaining: 1 }];
    const sent = answerRequests(
      t,
      {
        'POST /api/resources/reservations': () => {
          // The row is stored with id 70 and then the reply is lost, so the register sees a failed
          // fetch although the service has it. `sent` is read when a request has come, by which
          // time it is set.
          stored.push({ ...(sent.at(-1)!.body as Reservation), id: 70 });
          throw new TypeError('Failed to fetch');
        },
      },
      {
        'GET /api/reservation-availability': { data: { rules, categories } },
        'GET /api/resources/reservations': () => ({ data: stored }),
        // The register is drawn anew afterwards.
        'GET /api/pos-access': () => new Promise(() => {}),
      },
    );
    await openPosReservation();
    // A value set by script fires no event, so the form is told of it by hand.
    const set = (name: string, value: string) => {
      const field = $<HTMLInputElement>(`#modal-root [name="${name}"]`)!;
      field.value = value;
      field.dispatchEvent(new Event('input', { bubbles: true }));
    };
    const typed = {
      customer_name: 'Melati',
      customer_phone: '0812',
      party_size: '2',
      date: '2026-12-29',
      arrival: '19:00',
    };
    for (const [name, value] of Object.entries(typed)) set(name, value);
    // The categories can be drawn only when the availability has been read, so the test waits
    // until there is one to press.
    while (!$('#modal-root [data-category]')) await settled();
    $$<HTMLElement>('#modal-root [data-category]').at(-1)!.click();
    $('#modal-root form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
    // One row shows that the lost request was not sent again. 19:00 in Jakarta is 12:00 UTC, and
    // the form is gone because the reservation was found in the list.
    assert.equal(stored.length, 1);
    assert.equal(stored[0]!.reservation_time, Date.UTC(2026, 11, 29, 12));
    assert.equal($('#modal-root form'), null);
  });
});
