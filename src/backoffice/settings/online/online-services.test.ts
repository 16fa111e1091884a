/*
 * Works the online settings screens in a test page, with prepared answers in place of a server.
 * The screen tests draw a page, change fields and press buttons through events, wait with settled,
 * and then look at the requests that were sent or at what the page shows. One test calls the
 * period and label readers directly. The tests share the document and the global state, which
 * beforeEach sets back to the same session and outlet.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { distance, point } from '../../../shared/map/location-policy';
import { draw, html } from '../../../shared/page/html';
import type { DeliveryRules, OnlineOutletRules } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { services } from '../../../shell/services';
import { page, state } from '../../../shell/state';
import { renderClassic } from '../../framework/pages/menu-pages';
import type { OnlineServicePage } from '../../framework/pages/online-service';
import { renderBlacklist } from './customer-blacklist';
import { mount as mountOrigin } from './delivery-origin-editor';
import { renderDeliverySettings } from './delivery-settings';
import { mount as mountOutlet } from './online-outlet';
import { parsePeriods } from './online-outlet-hours';
import { infoSelection } from './online-outlet-labels';
import { renderQueueSettings } from './online-queue-settings';
import { renderPublicLibrary } from './public-library-settings';
import { renderReservationSettings } from './reservation-settings';

/**
 * Ten milliseconds let pending promises and timers without delay finish before anything is
 * asserted.
 */
const settled = () => new Promise(done => setTimeout(done, 10));
/**
 * Rights on settings alone. The test of queue and blacklist sets wider ones, because changing the
 * queue also takes a right on features.
 */
const permissions = { settings: { read: true, update: true } };

describe('online services of an outlet', () => {
  usePage(MAIN_PAGE);
  beforeEach(() => {
    connectSubsystems();
    globalThis.NalvoDeliveryLocationPolicy = { point, distance };
    globalThis.NalvoDeliveryOriginEditor = { mount: mountOrigin };
    draw($('#app-shell')!, html`<main id="main-content"></main>`);
    // These two elements survive the redraw of the shell, so toasts and dialogs of an earlier test
    // have to be emptied separately.
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, cache: {} });
  });
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  const field = (name: string) => $<HTMLInputElement>(`form [name="${name}"]`)!;
  const submit = async () => {
    // Built like a real submit: it bubbles up to outer listeners, and being cancelable it lets
    // preventDefault work.
    $('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
  };

  test('an emptied fee stops the save where it can be seen, and both lists are stored', async t => {
    const rules: DeliveryRules = {
      pickup_location: { latitude: -6.2, longitude: 106.8 },
      active: true,
      area_km: 0.1,
      minimum_order_amount: 0,
      fee_mode: 'distance',
      opening_hours: [{ id: 'h', start: '09:00', end: '21:00' }],
      distance_fees: [{ id: 'd', max_km: 0.1, fee: 15_000 }],
      time_fees: [{ id: 't', start: '00:00', end: '00:00', fee: 10_000 }],
    };
    const reads = { 'GET /api/delivery-settings': { data: { rules } } };
    const sent = answerRequests(t, { 'PUT /api/delivery-settings': { data: {} } }, reads);
    await renderDeliverySettings();
    const fee = $<HTMLInputElement>('[data-rows="distance_fees"] [name="fee"]')!;
    fee.value = '';
    // Changing the mode hides the panel that holds the emptied fee, so the save below meets an
    // error nobody can see.
    $('[data-fee-mode="time"]')!.click();
    assert.equal(fee.closest<HTMLElement>('[data-fee-panel]')!.hidden, true);
    await submit();
    // Nothing was sent, and the panel with the missing fee is open again.
    assert.deepEqual([sent.length, fee.closest<HTMLElement>('[data-fee-panel]')!.hidden], [0, false]);
    // The point separates thousands here: the stored fee is expected to be 12500, not twelve and a
    // half.
    fee.value = '12.500';
    $('[data-fee-mode="time"]')!.click();
    // Tries to remove the only time fee, which must stay and be answered with a toast.
    $('[data-rows="time_fees"] [data-remove-row]')!.click();
    assert.deepEqual(toasts(), ['Keep at least one rule.']);
    await submit();
    const { rules: stored } = sent[0]!.body as { rules: DeliveryRules };
    // The mode is now by time, yet the distance fees are sent with their new amount too. The time
    // fees and the pickup location arrive as they were loaded.
    assert.deepEqual(
      [stored.fee_mode, stored.distance_fees, stored.time_fees, stored.pickup_location],
      ['time', [{ id: 'd', max_km: 0.1, fee: 12_500 }], rules.time_fees, rules.pickup_location],
    );
  });

  test('whoever widens the area is told where delivery costs nothing', async t => {
    const rules: DeliveryRules = {
      pickup_location: null,
      active: true,
      area_km: 5,
      minimum_order_amount: 0,
      fee_mode: 'distance',
      opening_hours: [],
      distance_fees: [{ id: 'd', max_km: 5, fee: 15_000 }],
      time_fees: [{ id: 't', start: '08:00', end: '20:00', fee: 10_000 }],
    };
    answerRequests(t, {}, { 'GET /api/delivery-settings': { data: { rules } } });
    await renderDeliverySettings(true);
    const told = () => $('[data-free]')!.textContent;
    // The area and the last distance fee both end at 5 km, so no distance is free.
    assert.equal(told(), '');
    field('area_km').value = '10';
    // Setting a value from code fires no event, so the input event is sent by hand. The area now
    // reaches 10 km, while the fees still stop at 5.
    field('area_km').dispatchEvent(new Event('input', { bubbles: true }));
    assert.equal(told(), 'Beyond 5 KM, delivery is free.');
    $('[data-fee-mode="time"]')!.click();
    // The only time fee covers 08:00 to 20:00, and no opening hours limit delivery yet, so the
    // rest of the day is free.
    assert.equal(told(), 'At other hours, delivery is free.');
    $('[data-add-row="opening_hours"]')!.click();
    assert.equal(told(), 'At other hours, delivery is free.', 'from 20:00 to 21:00');
    // Closing at 20:00, when the time fee ends, leaves no delivery hour without a fee.
    field('end').value = '20:00';
    field('end').dispatchEvent(new Event('input', { bubbles: true }));
    assert.equal(told(), '', 'nobody delivers at other hours');
  });

  test('without stored rules, tables can be booked on every day for two weeks', async t => {
    // The empty list means that nothing is stored, so the screen has to start from its own
    // defaults.
    const sent = answerRequests(t, { 'PUT /api/settings': { data: {} } }, { 'GET /api/settings': { data: [] } });
    await renderReservationSettings();
    // All days are on by default, so this click turns them off. The same button turns them on
    // again below.
    $('[data-all-days]')!.click();
    await submit();
    assert.equal(sent.length, 0, 'guests need a day to choose');
    $('[data-all-days]')!.click();
    // Earlier than the default start of 09:00, so this save has to stop as well.
    field('end_time').value = '08:00';
    field('end_time').dispatchEvent(new Event('input', { bubbles: true }));
    await submit();
    assert.equal(sent.length, 0);
    field('end_time').value = '21:00';
    field('end_time').dispatchEvent(new Event('input', { bubbles: true }));
    await submit();
    // Apart from the end time, which was typed again, these are the defaults: each weekday,
    // fourteen days ahead and ten bookings a slot.
    assert.deepEqual((sent[0]!.body as { value: unknown }).value, {
      active: true,
      weekdays: [1, 2, 3, 4, 5, 6, 0],
      advance_days: 14,
      start_time: '09:00',
      end_time: '21:00',
      capacity_per_slot: 10,
      table_categories: [],
    });
  });

  test('an outlet that takes no reservations says so where online booking is set up', async t => {
    for (const value of [true, false]) {
      answerRequests(
        t,
        {},
        { 'GET /api/settings': { data: [{ scope: 'sales', key: 'reservations_enabled', value }] } },
      );
      await renderReservationSettings(true);
      // The link to the settings must be missing when reservations are taken and present when they
      // are not, so its absence equals the value.
      assert.equal($('#main-content a[href="#settings"]') === null, value);
    }
  });

  test('queue and blacklist stay with their outlet, and never cover what was opened after a save', async t => {
    const requests = { 'PUT /api/queue-settings': { data: {} }, 'DELETE /api/features/blacklist/3': { data: {} } };
    const category = { id: 1, name: 'Meja kecil', code: 'A', data: { serial: 'A', min_people: 1, max_people: 4 } };
    const reads = {
      'GET /api/queue-settings': { data: { rules: { active: true }, categories: [category] } },
      'GET /api/features/blacklist': { data: [{ id: 3, name: '0812', code: '0812', data: { phone: '0812' } }] },
    };
    answerRequests(t, requests, reads);
    // renderClassic is to reach the screens through this global, so the real renderers are put
    // behind it and chosen by kind.
    globalThis.NalvoOnlineServiceSettings = {
      render: own => (own.kind === 'queue' ? renderQueueSettings : renderBlacklist)(own as OnlineServicePage),
    };
    state.boot!.permissions = { settings: { read: true, update: true }, features: { update: true, delete: true } };
    // How each screen starts a save: the queue submits its form, the blacklist removes a contact
    // and confirms. Neither waits, so the request is still under way when the page is left.
    const save: Record<string, () => unknown> = {
      'queue-settings': () => $('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true })),
      blacklist() {
        $('[data-remove-contact]')!.click();
        $('[data-answer="yes"]')!.click();
      },
    };
    // Raises the request counter and sets the route before it draws, so that work begun for an
    // earlier page can be told apart.
    const open = (view: string) => {
      page.routeRequest += 1;
      Object.assign(state, { route: 'classic', classicView: view });
      return renderClassic();
    };
    // Puts another page on the screen and then waits. An answer that comes late and still draws
    // would replace the text checked here.
    const leave = async () => {
      page.routeRequest += 1;
      state.route = 'receivables';
      draw($('#main-content')!, html`Credit Sales`);
      await settled();
      assert.equal($('#main-content')!.textContent, 'Credit Sales');
    };
    for (const view of Object.keys(save)) {
      // Not awaited, so leaving overtakes the first load. The second time the page loads fully,
      // and leaving overtakes the save instead.
      void open(view);
      await leave();
      await open(view);
      save[view]!();
      await leave();
    }
  });

  test('posters that come and go leave typed slides alone', async t => {
    const poster = { id: 3, url: '/public-library-media/3', alt_text: 'Kopi' };
    const library = {
      public_path: '/public-library/menteng',
      posters: [poster],
      poster_interval_seconds: 10,
      draft_enabled: true,
      draft_interval_seconds: 5,
      show_queue: true,
      drafts: [],
    };
    answerRequests(
      t,
      { 'DELETE /api/public-library/posters/3': () => new Response(null, { status: 204 }) },
      { 'GET /api/public-library': { data: library } },
    );
    await renderPublicLibrary();
    $('[data-add-draft]')!.click();
    // Typed but not saved. The library still answers with no drafts, so drawing the whole page
    // from it would lose this title.
    field('title').value = 'Selamat datang';
    $('[data-remove-poster]')!.click();
    $('[data-answer="yes"]')!.click();
    await settled();
    assert.deepEqual([$$('.poster-grid img').length, field('title').value], [0, 'Selamat datang']);
  });

  test('a poster whose reply got lost is shown, and is there once', async t => {
    const poster = { id: 3, url: '/public-library-media/3', alt_text: 'Kopi.png' };
    const library = { public_path: '/x', posters: [] as (typeof poster)[], poster_interval_seconds: 10, drafts: [] };
    // The poster is stored and yet the answer is a 503, as when the work was done but its reply
    // never arrived.
    const arrive = () => {
      library.posters.push(poster);
      return Response.json({ error: { message: 'Try again.' } }, { status: 503 });
    };
    // Answers with the library as it stands at each request, so a read after the upload finds the
    // new poster.
    const reads = { 'GET /api/public-library': () => ({ data: library }) };
    answerRequests(t, { 'POST /api/public-library/posters': arrive }, reads);
    await renderPublicLibrary();
    const chooser = $<HTMLInputElement>('[data-add-posters]')!;
    const { File } = document.defaultView!;
    // The files property of an input accepts only a FileList, so a plain array has to be put there
    // by defining the property anew.
    Object.defineProperty(chooser, 'files', { value: [new File(['x'], 'Kopi.png')] });
    chooser.dispatchEvent(new Event('change', { bubbles: true }));
    await settled();
    // The upload counts as done although its reply was an error. Each further POST would have
    // added the poster again, so one picture also shows that it was sent once.
    assert.deepEqual([$$('.poster-grid img').length, toasts()], [1, ['Screen poster uploaded.']]);
  });

  test('periods are read as they are typed, and labels once each', () => {
    // Null stands for a text that is refused, an empty list for a text without periods. An end may
    // be 24:00 and is stored as 00:00, but a start may not, and hours need two digits. Only the
    // full day is marked all_day.
    const cases: [string, unknown][] = [
      ['22:00-02:00', [{ start: '22:00', end: '02:00' }]],
      ['00:00-24:00', [{ start: '00:00', end: '00:00', all_day: true }]],
      [
        '08:00 - 12:00, 17:00-24:00',
        [
          { start: '08:00', end: '12:00' },
          { start: '17:00', end: '00:00' },
        ],
      ],
      ['', []],
      ['8:00-12:00', null],
      ['24:00-02:00', null],
      ['08:00-24:30', null],
    ];
    for (const [text, periods] of cases) assert.deepEqual(parsePeriods(text), periods, text);
    // The ticks come back in preset order, the typed "halal" merges with the ticked preset, and
    // "Vegan" follows as a label of its own.
    assert.deepEqual(infoSelection('dietary', ['Halal', 'Vegetarian'], 'halal, Vegan'), [
      'Vegetarian',
      'Halal',
      'Vegan',
    ]);
    // One character over the limit of 80.
    assert.throws(() => infoSelection('dietary', [], 'x'.repeat(81)), /80 characters/);
  });

  test('a text that names no period is shown though its part was closed, and no table is left out', async t => {
    const sent = answerRequests(
      t,
      { 'PUT /api/online-outlets/7': { data: {} } },
      {
        'GET /api/online-outlets/7': {
          data: { rules: { by_week: true }, tables: [{ id: 1, name: 'A1' }], photos: [] },
        },
      },
    );
    await mountOutlet({ ...services, host: $('#main-content')!, storeId: 7, editable: true });
    const delivery = field('delivery_periods_3');
    field('delivery_hours_enabled').checked = true;
    // Lacks the minutes, so it cannot be read as a period.
    delivery.value = '8-12';
    await submit();
    // The error is put on the field by a timer that starts after the save has failed, hence a
    // second wait.
    await settled();
    assert.deepEqual([sent.length, delivery.closest('details')!.open], [0, true]);
    delivery.value = '17:00-02:00';
    await submit();
    const { by_week, table_ids, delivery_hours } = sent[0]!.body as OnlineOutletRules;
    // No table choice was stored and the only box is ticked, so null is sent and later tables are
    // included. The period may run past midnight.
    assert.deepEqual([by_week, table_ids, delivery_hours!.days[3]!.end], [true, null, '02:00']);
  });

  test('a table that is closed for now can be ordered from again when it opens', async t => {
    const tables = [1, 2].map(id => ({ id, name: `A${id}` }));
    // Table 7 is in the stored choice but not among the listed tables, so the form has no box for
    // it.
    const reads = { 'GET /api/online-outlets/7': { data: { rules: { table_ids: [1, 7] }, tables, photos: [] } } };
    const sent = answerRequests(t, { 'PUT /api/online-outlets/7': { data: {} } }, reads);
    await mountOutlet({ ...services, host: $('#main-content')!, storeId: 7, editable: true });
    // A change away from the tables, so the first save has something to send while the choice of
    // tables stays as loaded.
    field('info_introduction').value = 'Buka tiap hari';
    await submit();
    // Swaps table 1 for table 2. Table 7 cannot be ticked or unticked here and must still be in
    // the second request.
    for (const box of $$<HTMLInputElement>('form [name="table_ids"]')) box.checked = box.value === '2';
    await submit();
    assert.deepEqual(
      sent.map(({ body }) => (body as OnlineOutletRules).table_ids),
      [
        [1, 7],
        [2, 7],
      ],
    );
  });
});
