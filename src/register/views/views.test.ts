/*
 * Draws views of the register into a test page and checks what the cashier sees when answers come
 * late, in another order or not at all. The service double answers by path from `service.answers`,
 * and a test swaps those answers, or holds one back, between two drawings. Page and subsystem
 * doubles are set up before each test, but `state` and `page` are shared objects, so several tests
 * put back what they changed. Some tests go through renderPOS, others call the one function under
 * test with a small drawing of their own.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { useRegisterService } from '../../../tools/testing/register-service';
import { until } from '../../../tools/testing/until';
import { draw, html, raw } from '../../shared/page/html';
import type { PosData } from '../../shared/records';
import { $ } from '../../shell/dom';
import { beginCacheGenerationKeeping } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { showCashierOrder, showCashierOrderPage } from '../workspace/orders/order-list-choice';
import { seekInOrders } from '../workspace/orders/sought-order';
import { afterPosPaint } from './after-paint';
import { beginDrawing } from './drawing';
import { bindOrders, withOrderHistory } from './orders-view';
import { renderPOS } from './render-pos';
import { withReservationConfig } from './reservations-view';
import { bindSeasonalPrices } from './seasonal-view';

describe('views of the register', () => {
  usePage(MAIN_PAGE);
  const service = useRegisterService();
  // A drawing that stays current, for functions called without renderPOS; the cast spares the
  // fields that these tests don't need.
  const drawing = { local: false, signal: null, isCurrent: () => true } as never;

  beforeEach(() => {
    drawMainPage();
    connectAllBut({});
  });

  // Keys come 199 ms apart on a mocked clock. The second one falls just before the first pause of
  // 200 ms is over and must start it again; otherwise the first timer would run within the next
  // 199 ms and add a second step to the request number.
  test('orders are looked for once the cashier stops typing', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    state.posView = 'orders';
    draw($('#main-content')!, html`<input id="cashier-order-search">`);
    bindOrders({} as PosData, drawing);
    const search = $<HTMLInputElement>('#cashier-order-search')!;
    const runs: number[] = [];
    for (const text of ['k', 'ko', 'kop']) {
      search.value = text;
      search.dispatchEvent(new Event('input'));
      t.mock.timers.tick(199);
      // Read after the 199 ms, so that a drawing started too early would show up in the
      // differences below.
      runs.push(page.posRenderRequest);
    }
    // The register may go over to its saved copy meanwhile; the search goes on there.
    state.cache = {};
    // Each key makes what is being drawn out of date; only the pause draws anew.
    assert.deepEqual([runs[1]! - runs[0]!, runs[2]! - runs[1]!], [1, 1]);
    // This last millisecond completes 200 since "kop" was typed, and exactly one more request
    // follows, with the whole word as the search.
    t.mock.timers.tick(1);
    assert.deepEqual([page.posRenderRequest - runs[2]!, state.cashierOrderSearch], [1, 'kop']);
  });

  test('orders that cannot be read without a network come from the saved copy', async () => {
    const copy = { orders: [{ id: 5 }] } as PosData;
    connectAllBut({
      offline: {
        activateOfflineMode: async () => {
          state.offlineMode.active = true;
          return true;
        },
        offlinePosData: async () => copy,
      },
    });
    // A fetch that gets no connection rejects with a TypeError, unlike an answer with an error
    // status; that is the case which must lead to the saved copy.
    service.answers['/api/orders'] = () => Promise.reject(new TypeError('Failed to fetch'));
    const shown = await withOrderHistory({} as PosData, beginDrawing({ force: false, local: true } as never));
    // The double has switched the shared state to offline. It goes back before the assertion, so
    // that a failed comparison doesn't leave later tests offline.
    state.offlineMode.active = false;
    // Compares identity: the very object of the saved copy must come back, not one merged from it.
    assert.equal(shown, copy);
  });

  // The list says "Laras" and the single order "Laras Ayu", so the longer name can appear only
  // once the details were read and painted. A background drawing begins in between, and must not
  // make that reading count as out of date.
  test('the details of the first order come although a live change begins to draw, and then waits', async () => {
    const first = savedOrder({ member_name: 'Laras' });
    const meta = { page: 1, page_count: 1, date: 'all', cashiers: [], statuses: [], channels: [] };
    service.answers['/api/orders'] = { data: [first], meta };
    service.answers['/api/orders/101'] = { data: { ...first, member_name: 'Laras Ayu' } };
    const detail = () => $('.cashier-order-detail')!;
    state.posView = 'orders';
    await renderPOS();
    assert.equal(detail().dataset['initialOrderDetail'], '101');
    beginDrawing({ force: false, local: false, background: true, signal: null, dish: null, lines: 0 });
    // First the queue of work after painting has its turn, then 20 ms are left for the answer to
    // be read and drawn.
    await new Promise(done => afterPosPaint(() => done(undefined)));
    await new Promise(done => setTimeout(done, 20));
    assert.match(detail().textContent!, /Laras Ayu/);
  });

  // Order 101 is chosen, then the list changes from 102, 101 to 103, 102. Its details must stay
  // although no row belongs to them any more, both after they were read and while they are still
  // being read.
  test('the receipt that was tapped last stays when the next order pushes its row off the page', async () => {
    const meta = { page: 1, page_count: 1, date: 'all', cashiers: [], statuses: [], channels: [] };
    // Changes which orders the list holds, and begins a new cache generation with it, so that the
    // next drawing meets the new list.
    const lists = (...ids: number[]) => {
      beginCacheGenerationKeeping([]);
      service.answers['/api/orders'] = { data: ids.map(id => savedOrder({ id })), meta };
    };
    for (const id of [101, 102, 103])
      service.answers[`/api/orders/${id}`] = { data: savedOrder({ id, member_name: `Tamu ${id}` }) };
    lists(102, 101);
    Object.assign(state, { posView: 'orders', cashierSelectedOrderId: null });
    await renderPOS();
    // Pushes 101 off the list, draws again and tells whether its details are still shown. Only the
    // details name "Tamu 101" by the answers set above.
    const staysInSight = async () => {
      lists(103, 102);
      await renderPOS(false, false, true);
      return /Tamu 101/.test($('.cashier-order-detail')!.textContent!);
    };
    await showCashierOrder(101);
    assert.ok(await staysInSight());

    // Second round: 102 is chosen and drawn first, so that the details of 101 aren't already on
    // the page when it is tapped.
    lists(102, 101);
    state.cashierSelectedOrderId = 102;
    await renderPOS();
    const known = service.answers['/api/orders/101']!;
    let answer = () => {};
    // Holds back just the first request for 101. It puts the usual answer back before it waits, so
    // a drawing that asks again meanwhile is served at once.
    service.answers['/api/orders/101'] = () => {
      service.answers['/api/orders/101'] = known;
      return new Promise(done => {
        answer = () => done(known);
      });
    };
    // Not awaited here: it can't end before `answer` is called below, and the new drawing has to
    // happen in between.
    const opening = showCashierOrder(101);
    assert.ok(await staysInSight(), 'while it is read');
    answer();
    await opening;
    state.cashierSelectedOrderId = null;
  });

  // Forty orders, eight to a page, make five pages. The bill sought is orders[30], id 270, which
  // stands on page 4 (places 24 to 31). The cashier turns to page 2 while the search still waits
  // for an answer, and page 2 must win.
  test('who turns the page while the bill just paid is still looked for stays there', async () => {
    const orders = Array.from({ length: 40 }, (_, place) => savedOrder({ id: 300 - place, create_time: 1e6 - place }));
    const meta = { page_count: 5, date: 'all', cashiers: [], statuses: [], channels: [] };
    let isSlow = true;
    let asked = 0;
    let letGo = () => {};
    service.answers['/api/orders'] = async (query: URLSearchParams) => {
      // A request without a page gives 0 here, and slice(-8, 0) then yields an empty list; such
      // requests aren't counted in `asked` either.
      const number = Number(query.get('page'));
      // The second request for a page is the one that hangs. The promise sets `letGo` in the same
      // step as the count, so whoever sees `asked === 2` can already release it.
      if (query.has('page') && ++asked === 2 && isSlow)
        await new Promise<void>(done => {
          letGo = done;
        });
      return { data: orders.slice(8 * (number - 1), 8 * number), meta: { ...meta, page: number } };
    };
    for (const order of orders) service.answers[`/api/orders/${order.id}`] = { data: order };
    seekInOrders(orders[30]!);
    state.posView = 'orders';
    const drawing = renderPOS();
    await until(() => asked === 2);
    isSlow = false;
    // The page is turned before the held answer is released, so that the answer of the search
    // comes after the cashier's choice.
    const turned = showCashierOrderPage(2);
    letGo();
    await Promise.all([drawing, turned]);
    assert.match($('.orders-pages')!.textContent, /2 \/ 5/);
    Object.assign(state, { cashierSelectedOrderId: null, cashierOrderPage: 1 });
  });

  // The list of reports is drawn anew as another element, so a scroll position of 400 can't simply
  // have been left over: it has to be noted before the drawing and set again after it.
  test('the sales reports stay where the cashier reads them when others order', async () => {
    const range = { store: { name: 'Menteng' }, range: { label: 'May' }, summary: {}, trend: [], top_items: [] };
    service.answers['/api/pos/reports/sales'] = { data: { ...range, channels: [], orders: [] } };
    state.boot!.permissions = { pos: { read: true }, reports: { read: true } } as never;
    state.boot!.user.role = 'admin_store';
    // Answers with the boot data changed above, so that asking for access again confirms the
    // permission for reports.
    service.answers['/api/pos-access'] = { bootstrap: state.boot };
    state.posView = 'reports';
    await renderPOS();
    const shown = $('.sales-view')!;
    shown.scrollTop = 400;
    beginCacheGenerationKeeping([]);
    await renderPOS(false, false, true);
    assert.deepEqual([$('.sales-view') === shown, $('.sales-view')!.scrollTop], [false, 400]);
  });

  // An end equal to the start is refused as well: nothing is sent and one notice appears. With an
  // end at 17:00 the form goes out, its texts turned into numbers: "25.000" becomes 25000 and an
  // empty member price null.
  test('a seasonal price needs an end after its start', async t => {
    const sent = answerRequests(t, { 'POST /api/seasonal-prices': { data: {} } });
    const field = (name: string, value: string) => html`<input name="${name}" value="${value}">`;
    const save = async (end: string) => {
      const fields = [field('item_id', '2'), field('price', '25.000'), field('member_price', '')];
      const times = [field('start_time', '2026-05-20T09:00'), field('end_time', end)];
      draw(
        $('#main-content')!,
        html`<form id="seasonal-price-form">${raw([...fields, ...times])}<input type="checkbox" name="active" checked><button type="submit" form="seasonal-price-form"></button></form>`,
      );
      // Each save draws a new form, so the handler has to be bound again before the form is
      // submitted.
      bindSeasonalPrices();
      $('#seasonal-price-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
      await new Promise(done => setTimeout(done, 10));
    };
    await save('2026-05-20T09:00');
    assert.deepEqual([sent, toasts()], [[], ['End date and time must be later than the start.']]);
    await save('2026-05-20T17:00');
    // 09:00 at the outlet is 02:00 UTC, seven hours earlier; months count from 0, so 4 is May. The
    // end at 17:00 lies eight hours later.
    const start_time = Date.UTC(2026, 4, 20, 2);
    const prices = { item_id: 2, price: 25_000, member_price: null, active: true };
    assert.deepEqual(sent[0], {
      request: 'POST /api/seasonal-prices',
      body: { store_id: 7, ...prices, start_time, end_time: start_time + 8 * 3_600_000 },
    });
  });

  // Four reservations give one category: "Teras" is named twice but listed once, and the empty and
  // the absent name add none.
  test('a saved copy sorts its reservations by the categories that they name', async () => {
    state.offlineMode.active = true;
    const reservations = [{ table_category: 'Teras' }, { table_category: '' }, {}, { table_category: 'Teras' }];
    const data = await withReservationConfig({ reservations } as PosData, drawing);
    assert.deepEqual(data.reservationConfig, { categories: [{ name: 'Teras' }] });
    state.offlineMode.active = false;
  });
});
