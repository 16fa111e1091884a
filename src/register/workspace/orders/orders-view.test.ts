import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { answerRequests, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { answerRegister } from '../../../../tools/testing/register-reads';
import { sessionOf } from '../../../../tools/testing/session';
import { draw } from '../../../shared/page/html';
import type { Order, OrderHistoryPage, PosData } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { notePaintedData } from '../../views/opening/painted-data';
import { drawOrders } from '../../views/orders-view';
import { paintInFrame } from '../../views/view-painting';
import { normalizeCashierHistoryFilters } from './history-filters';
import { readCashierOrder } from './order-detail';
import { cashierDisplayOrderNumber } from './order-number';
import { receipt, selectCashierOrder } from './order-selection';
import { ordersPage } from './orders-page';
import { cashierOrdersReference } from './orders-view';
import { cashierOrderReceipt } from './receipt-panel';

const at = (time: string) => Date.parse(`${time}+07:00`);
const settle = () => new Promise(done => setTimeout(done));

describe('the orders view', () => {
  usePage('<div id="toast-stack"></div><main id="main-content"></main>');
  const FILTERS = {
    cashierOrderFilter: 'all',
    cashierOrderDate: 'all',
    cashierOrderCashier: 'all',
    cashierOrderStatus: 'all',
    cashierOrderPayment: 'all',
    cashierOrderPage: 1,
    cashierOrderSearch: '',
    cashierSelectedOrderId: null,
  };

  beforeEach(() => {
    connectSubsystems();
    const rights = { orders: { read: true, update: true }, payments: { create: true, update: true } };
    state.boot = sessionOf({ permissions: { pos: { read: true }, ...rights } });
    Object.assign(state, { ...FILTERS, storeId: 7, route: 'pos', posView: 'orders', cache: {} });
    $('#toast-stack')!.textContent = '';
  });
  after(() => {
    Object.assign(state, { ...FILTERS, boot: null, storeId: null, route: 'dashboard', posView: 'sale', cache: {} });
    Object.assign(state, { cashierOrderDate: 'latest', posData: null });
    state.offlineMode.active = false;
  });

  const historyOf = (rows: Order[], more: Partial<OrderHistoryPage> = {}): OrderHistoryPage => {
    const meta = {
      page: 2,
      page_count: 5,
      date: '2026-03-07',
      cashiers: ['Sari'],
      statuses: ['completed'],
      channels: [],
    };
    return { data: rows, meta, ...more };
  };
  async function show(data: Partial<PosData>): Promise<void> {
    state.posData = registerData({ salesTypes: [], ...data });
    paintInFrame('orders', await cashierOrdersReference(state.posData, false, true, () => {}), 'Orders');
    notePaintedData(state.posData, state.cache, Date.now(), '');
  }
  const panel = () => $('.cashier-order-detail')!.textContent.replace(/\s+/g, ' ');

  test('an order is called by the digits that people see', () => {
    const create_time = at('2024-10-12T23:30');
    const cases: [number: string, long: string, short: string, id?: number][] = [
      ['241012000123', '241012000123', '0123'],
      ['VN-TBL12-1F2E3D4C', 'TBL12', 'TBL12'],
      ['VN-00123-1F2E3D4C', '00123', '123'],
      ['VN-00123-1f2e3d4c', '2024101201234', '234'],
      ['OFF-1012-A1B2C3', '2024101200123', '123'],
      ['OFF-LOCAL', '2024101200017', '017', -17],
    ];
    for (const [order_number, long, short, id = 12_345] of cases) {
      const order = { id, order_number, create_time };
      assert.deepEqual([cashierDisplayOrderNumber(order), cashierDisplayOrderNumber(order, false)], [long, short]);
    }
  });

  test('without the service, the register filters and pages its own orders', () => {
    const order = (id: number, time: string, more: Partial<Order>) =>
      savedOrder({ id, create_time: at(time), staff_name: 'Sari', grand_total: 50, order_number: `M-${id}`, ...more });
    const orders = [
      order(1, '2026-03-07T23:00', { status: 'completed', paid_total: 50, channel: 'pickup', sales_type_id: 2 }),
      order(2, '2026-03-08T00:30', { status: 'partially_paid', paid_total: 20, staff_name: 'Budi' }),
      order(3, '2026-03-08T09:00', { status: 'cancelled' }),
      order(4, '2026-03-08T10:00', {}),
    ];
    const found = (filters: object) => {
      Object.assign(state, FILTERS, filters);
      return ordersPage(registerData({ orders, salesTypes: [] })).rows.map(({ id }) => id);
    };
    const cases: [filters: object, ids: number[]][] = [
      [{}, [4, 3, 2, 1]],
      [{ cashierOrderDate: 'latest' }, [4, 3, 2]],
      [{ cashierOrderDate: '2026-03-07' }, [1]],
      [{ cashierOrderFilter: 'open' }, [4, 2]],
      [{ cashierOrderFilter: 'paid' }, [1]],
      [{ cashierOrderFilter: 'pickup' }, [1]],
      [{ cashierOrderFilter: 'sales_type:2' }, [1]],
      [{ cashierOrderFilter: 'sales_type:77' }, [4, 3, 2, 1]],
      [{ cashierOrderStatus: 'completed' }, [1]],
      [{ cashierOrderPayment: 'paid' }, [1]],
      [{ cashierOrderPayment: 'partial' }, [2]],
      [{ cashierOrderPayment: 'unpaid' }, [4]],
      [{ cashierOrderCashier: 'Budi' }, [2]],
      [{ cashierOrderSearch: ' No.20260308 ' }, [4, 3, 2]],
      [{ cashierOrderPage: 9 }, [4, 3, 2, 1]],
    ];
    for (const [filters, ids] of cases) assert.deepEqual(found(filters), ids, JSON.stringify(filters));
    assert.equal(state.cashierOrderPage, 1);
  });

  test('shows the list before the details, but what is known already at once', async t => {
    const sent = answerRequests(t, {});
    const rows = [savedOrder({ id: 5 }), savedOrder({ id: 6, offline_pending: true })];
    await show({ orderHistory: historyOf(rows) });
    assert.equal($('.cashier-order-detail')!.dataset['initialOrderDetail'], '5');
    assert.match($('.orders-pages')!.textContent, /2 \/ 5/);

    state.cashierSelectedOrderId = 6;
    await show({ orderHistory: historyOf(rows) });
    assert.match(panel(), /Changes waiting for synchronization/);
    state.cashierSelectedOrderId = 5;
    const initial_detail = savedOrder({ id: 5, member_name: 'Laras Ayu' });
    await show({ orderHistory: historyOf(rows, { initial_detail }) });
    assert.match(panel(), /Laras Ayu/);
    assert.deepEqual(sent, []);
  });

  test('keeps the receipt that the cashier looks at when newer orders push its row off the page', async () => {
    const inHand = savedOrder({ id: 5, offline_pending: true, member_name: 'Laras Ayu' });
    const newer = registerData({ salesTypes: [], orderHistory: historyOf([savedOrder({ id: 6 })]) });
    const shown: (number | undefined)[] = [];
    for (const selected of [5, 4]) {
      state.cashierSelectedOrderId = selected;
      await cashierOrdersReference(newer, false, true, () => {}, inHand);
      shown.push(state.cashierSelectedOrderId!);
    }
    assert.deepEqual(shown, [5, 6]);

    // A change of the cashier's own reads everything anew; who turns the page wants what is on it.
    for (const force of [true, false]) {
      receipt.order = inHand;
      state.cashierSelectedOrderId = 5;
      await drawOrders(newer, { force, background: false });
      shown.push(state.cashierSelectedOrderId!);
    }
    assert.deepEqual(shown.slice(2), [5, 6]);
  });

  test('shows weights to the gram, as they were charged', () => {
    const [line] = savedOrder().lines;
    const crab = { ...line!, quantity: 0.825, sale_unit: 'kg' };
    draw($('#main-content')!, cashierOrderReceipt(savedOrder({ lines: [crab] })));
    assert.match($('.receipt-line .figure')!.textContent, /^0[.,]825$/);
  });

  test('offers what can be done with an order, here and by this person', () => {
    const buttons = (order: Order) => {
      draw($('#main-content')!, cashierOrderReceipt(order));
      return $$('.cashier-reference-actions .button span').map(({ textContent }) => textContent);
    };
    const paid = { status: 'completed', paid_total: 36_000, payments: [{ id: 1, status: 'paid', amount: 36_000 }] };
    const cases: [order: object, buttons: string[], offline?: boolean][] = [
      [{}, ['Print', 'Pay', 'Cancel']],
      [paid, ['Print', 'Email', 'Refund payment', 'Cancel', 'Reopen']],
      [{ ...paid, status: 'cancelled' }, ['Print']],
      [{ offline_pending: true }, ['Print', 'Pay', 'Sync now']],
      [paid, ['Print', 'Reopen'], true],
    ];
    for (const [order, expected, offline = false] of cases) {
      state.offlineMode.active = offline;
      assert.deepEqual(buttons(savedOrder(order)), expected, JSON.stringify(order));
    }
    state.offlineMode.active = false;
  });

  test('the figures of a rounded bill add up', async () => {
    await show({ orders: [savedOrder({ offline_pending: true, grand_total: 36_000, rounding_adjustment: -92 })] });
    assert.match(panel(), /Rounding ?-Rp92 ?Total ?Rp36\.000/);
  });

  test('a cancelled order costs nothing and says why', async () => {
    const operation_reasons = [
      { category: 'cancel_order', reason_name: 'Ganda', details: { cancellation_reason: 'Meja pindah' } },
    ];
    const order = savedOrder({ status: 'cancelled', offline_pending: true, operation_reasons });
    await show({ orders: [order] });
    assert.match($('.orders-row')!.textContent, /Rp0/);
    assert.match(panel(), /Balance due ?Rp0.*Cancellation reason ?Meja pindah/);
  });

  test('of several presses only the last one shows its order', async t => {
    const answers = new Map<string, (order: object) => void>();
    const answer = (id: string) => () => new Promise<object>(done => answers.set(id, data => done({ data })));
    answerRequests(t, { 'GET /api/orders/5': answer('5'), 'GET /api/orders/6': answer('6') });
    const rows = [savedOrder({ id: 5, order_number: 'M-5' }), savedOrder({ id: 6, order_number: 'M-6' })];
    await show({ orderHistory: historyOf(rows) });
    const first = selectCashierOrder(5);
    const second = selectCashierOrder(6);
    await settle();
    answers.get('6')!({ id: 6, member_name: 'Enam' });
    await second;
    answers.get('5')!({ id: 5, member_name: 'Lima' });
    await first;
    assert.match(panel(), /Enam/);
    assert.equal($('.orders-row.active')!.dataset['posOrder'], '6');
    assert.equal(await selectCashierOrder(99), false);
  });

  test('when the details fail, the first order asks for another try and a later one leaves the shown one', async t => {
    const rows = [savedOrder({ id: 5 }), savedOrder({ id: 6 })];
    answerRequests(t, {
      'GET /api/orders/5': refused(500, 'DOWN', 'The kitchen is on fire.'),
      'GET /api/orders/6': { data: { id: 6, member_name: 'Enam' } },
    });
    await show({ orderHistory: historyOf(rows) });
    await selectCashierOrder(5);
    assert.match(panel(), /Select an order to retry/);
    assert.deepEqual(toasts(), ['The kitchen is on fire.']);
    await selectCashierOrder(6);
    await selectCashierOrder(5);
    assert.match(panel(), /Enam/);
    assert.equal(state.cashierSelectedOrderId, 6);
    assert.equal($('.cashier-order-detail')!.inert, false);
  });

  test('an order is shown although another register works before it is pressed, and while its details are read', async t => {
    const rows = [savedOrder({ id: 5 }), savedOrder({ id: 6 })];
    const answer = () => {
      state.cache = {};
      return { data: { id: 6, member_name: 'Enam' } };
    };
    answerRegister(t, { 'GET /api/orders': historyOf(rows), 'GET /api/orders/6': answer });
    await show({ orderHistory: historyOf(rows) });
    state.cache = {};
    assert.equal(await selectCashierOrder(6), true);
    assert.match(panel(), /Enam/);
  });

  test('filters that the history no longer offers are taken back', () => {
    const history = historyOf([]);
    const data = registerData({ orders: [], salesTypes: [] });
    Object.assign(state, { cashierOrderCashier: 'Sari', cashierOrderStatus: 'paid', cashierOrderPage: 3 });
    assert.equal(normalizeCashierHistoryFilters(data, history), false);
    assert.equal(state.cashierOrderPage, 3);
    Object.assign(state, { cashierOrderCashier: 'Budi', cashierOrderFilter: 'sales_type:77' });
    assert.equal(normalizeCashierHistoryFilters(data, history), true);
    assert.deepEqual(
      [state.cashierOrderCashier, state.cashierOrderFilter, state.cashierOrderStatus, state.cashierOrderPage],
      ['all', 'all', 'paid', 1],
    );
  });

  describe('on the tablet', () => {
    beforeEach(() => document.documentElement.setAttribute('data-pos-bridge-host', 'android'));
    after(() => document.documentElement.removeAttribute('data-pos-bridge-host'));

    async function readsOf(t: TestContext, failure: Response, meanwhile = () => {}): Promise<number> {
      let reads = 0;
      answerRequests(t, {
        'GET /api/orders/5': () => {
          meanwhile();
          return reads++ ? { data: { id: 5 } } : failure;
        },
      });
      await readCashierOrder('/api/orders/5', {}).catch(() => {});
      return reads;
    }

    test('a read is tried again after a hiccup, as long as somebody waits for it', async t => {
      assert.equal(await readsOf(t, refused(503, 'BUSY')), 2);
      assert.equal(await readsOf(t, refused(500, 'BROKEN')), 1);
      const leave = () => Object.assign(state, { posView: 'sale' });
      assert.equal(await readsOf(t, refused(503, 'BUSY'), leave), 1);
    });
  });
});
