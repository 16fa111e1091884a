/*
 * Checks the wording of an order's stage, then drives a whole OrderTracker against a fake request
 * function, a fake EventSource and a mocked clock. `reply` decides what the next read brings,
 * `asked` collects the addresses read, and `told` collects what the tracker passes on to its
 * context. Nothing waits for real time: a test moves the clock and then lets pending promises run.
 * Each test of the tracker has to mount one, because the clean-up destroys it.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { idr } from '../../shared/money/rupiah';
import type { CustomerOrderRow } from '../../shared/records';
import { progress } from './order-progress';
import { type OrdersContext, OrderTracker } from './order-tracker';

/**
 * An unpaid, confirmed dine-in order of 50 000. `more` is spread last, so a case names just the
 * fields that matter to it.
 */
const row = (more: Partial<CustomerOrderRow> = {}): CustomerOrderRow => ({
  public_id: 'ord_1',
  request_public_id: 'r1',
  order_number: 'SO-1',
  status: 'confirmed',
  channel: 'dine_in',
  grand_total: 50_000,
  paid_total: 0,
  items: [{ quantity: 2, name: 'Soto' }],
  create_time: 1,
  ...more,
});
/**
 * With grand_total null the card shows a sentence instead of sums, and the pending status puts the
 * tracker on its 2-second pace.
 */
const waiting = row({ order_number: '', status: 'pending_approval', grand_total: null });

test('an order says how far it has come', () => {
  // Several of these rows match more than one stage, so the list pins the precedence too: a
  // delivery on the way wins over a kitchen that is done. The case with 50 000 paid meets the
  // demand for payment and falls through to the default text.
  const cases: [Partial<CustomerOrderRow>, string][] = [
    [{ status: 'pending_approval', kitchen_status: 'ready' }, 'Awaiting cashier approval'],
    [{ status: 'rejected' }, 'Rejected by cashier'],
    [{ status: 'cancelled', kitchen_status: 'ready' }, 'Cancelled'],
    [{ delivery_status: 'on_the_way', kitchen_status: 'completed' }, 'On the way'],
    [{ delivery_status: 'delivered', kitchen_status: 'pending' }, 'Delivered'],
    [{ kitchen_payment_required: 1, kitchen_status: 'ready' }, 'Waiting for payment'],
    [{ kitchen_payment_required: 1, paid_total: 50_000 }, 'Preparing your order'],
    [{ kitchen_status: 'ready' }, 'Ready'],
    [{ kitchen_status: 'completed' }, 'Prepared'],
  ];
  for (const [more, text] of cases) assert.equal(progress(row(more)), text);
});

describe('my orders', () => {
  usePage('<div id="orders"></div>');
  let reply: { data?: CustomerOrderRow[]; unpaid_order?: CustomerOrderRow | null } | Error;
  let asked: string[];
  let told: string[];
  let source: FakeSource | undefined;
  let tracker: OrderTracker | undefined;

  // Takes the place of the browser's stream. The last one built is kept in `source`, and `say`
  // runs the listener at once; it throws for an event nobody listens to.
  class FakeSource {
    static CLOSED = 2;
    readyState = 1;
    private readonly heard: Record<string, () => void> = {};
    constructor(readonly url: string) {
      source = this;
    }
    addEventListener(event: string, listener: () => void): void {
      this.heard[event] = listener;
    }
    say(event: string): void {
      this.heard[event]!();
    }
    close(): void {
      this.readyState = 2;
    }
  }

  const host = () => document.getElementById('orders')!;
  const shown = () => host().textContent!.replace(/\s+/g, ' ');
  const press = (name: string) => host().querySelector<HTMLElement>(`[data-orders="${name}"]`)!.click();
  // Twenty microtask turns are enough for a read to pass through its awaits, `catch` and
  // `finally`, after which the next poll is set.
  const settle = async () => {
    for (let turn = 0; turn < 20; turn++) await Promise.resolve();
  };
  const pass = async (ms: number) => {
    mock.timers.tick(ms);
    await settle();
  };
  // The earlier tracker goes first; otherwise both would answer the same clicks and page events.
  // `more` comes last and can replace the request function too.
  const mount = (more: Partial<OrdersContext> = {}) => {
    tracker?.destroy();
    tracker = new OrderTracker({
      request: async <Reply>(url: string) => {
        asked.push(url);
        if (reply instanceof Error) throw reply;
        return reply as Reply;
      },
      host: host(),
      storePublicId: 'a/b',
      tableCode: null,
      guestQrToken: null,
      tr: (text: string) => text,
      money: idr,
      toast: (message: string) => told.push(message),
      onBrowse: () => told.push('browse'),
      onAddItems: ({ public_id }) => told.push(`add to ${public_id}`),
      onOrders: rows => told.push(`${rows.length} orders`),
      onForget: () => told.push('forgotten'),
      ...more,
    });
    return tracker.refresh(true);
  };
  const hide = (hidden: boolean) => {
    Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  };

  beforeEach(() => {
    // Date is mocked along with the timers because freshness is measured against Date.now().
    mock.timers.enable({ apis: ['setTimeout', 'Date'], now: 1_000_000 });
    [reply, asked, told, source] = [{ data: [] }, [], [], undefined];
    Object.assign(globalThis, { EventSource: FakeSource });
    Object.defineProperty(document, 'hidden', { value: false, configurable: true });
    localStorage.clear();
  });
  afterEach(() => {
    tracker!.destroy();
    mock.timers.reset();
  });

  test('are read more often while somebody waits for the cashier, and rarely beside a live stream', async () => {
    reply = { data: [waiting] };
    assert.equal(await mount({ tableCode: 'A 1' }), 1);
    // The slash in the store id is encoded for a path and the space in the table code for a query,
    // hence %2F and a plus sign.
    assert.equal(asked[0], '/api/public/store/a%2Fb/my-orders?table=A+1');
    assert.equal(source!.url, '/api/public/store/a%2Fb/my-orders/events?table=A+1');
    // Goes in steps of one second, since the next poll is set in a promise after a read; one long
    // tick would count a single read.
    const readsIn = async (ms: number) => {
      const before = asked.length;
      for (let past = 0; past < ms; past += 1000) await pass(1000);
      return asked.length - before;
    };
    assert.equal(await readsIn(4000), 2);
    reply = { data: [row()] };
    await pass(2000);
    assert.equal(await readsIn(10_000), 2);
    source!.say('connected');
    await pass(100);
    // The read caused by `connected` came 100 ms after it, so the next is due at 15.1 seconds,
    // when the stream still counts as fresh.
    assert.equal(await readsIn(15_000), 1);
    // Nobody has heard of it for 25 seconds.
    await readsIn(15_000);
    assert.equal(await readsIn(10_000), 2);
    assert.equal(told.filter(text => text === '1 orders').length, 2, 'only news is passed on');
  });

  test('events close together cause one read; a hidden page reads nothing until somebody looks', async () => {
    await mount();
    for (let event = 0; event < 3; event++) source!.say('orders.changed');
    await pass(100);
    assert.equal(asked.length, 2);
    hide(true);
    assert.equal(source!.readyState, 2);
    // The hidden poll still comes round, but an unforced refresh of a loaded list does not read.
    await pass(120_000);
    assert.equal(asked.length, 2);
    hide(false);
    await settle();
    assert.equal(asked.length, 3);
  });

  test('show what is due, keep folded what is folded, and stay when a read fails', async () => {
    // The first order is 0.01 short, so it is not paid, though the balance is shown as Rp0.
    // Further below, a gap of 0.005 counts as paid.
    reply = {
      data: [row({ paid_total: 49_999.99, can_add_items: true, table_name: 'A3' }), { ...waiting, public_id: 'r2' }],
    };
    await mount();
    assert.match(
      shown(),
      /SO-1 Dine In · A3 .*Preparing your order.*items · 1 2×Soto Table bill totalRp50.000 Balance dueRp0/,
    );
    press('add');
    assert.equal(told.at(-1), 'add to ord_1');
    assert.equal(host().querySelector('[data-orders="forget"]'), null);
    host().querySelector('details')!.open = false;
    reply = new Error('offline');
    await tracker!.refresh(true);
    assert.match(shown(), /Your last verified orders are shown below.*SO-1/);
    assert.deepEqual(
      [...host().querySelectorAll('details')].map(({ open }) => open),
      [false, true],
    );
    reply = { data: [row({ paid_total: 49_999.995 }), row({ ...waiting, status: 'rejected', public_id: 'r2' })] };
    await tracker!.refresh(true);
    assert.match(shown(), /PaidRp50.000.*Rejected by cashier.*This request was not placed/);
    reply = { data: [row({ status: 'cancelled' })] };
    await tracker!.refresh(true);
    assert.match(shown(), /SO-1.*Cancelled.*There is nothing to pay/);
  });

  test('are forgotten here and in the other tabs, and a late reply brings none back', async () => {
    reply = { data: [row({ status: 'paid', paid_total: 50_000 })] };
    await mount();
    Object.assign(globalThis, { confirm: () => true });
    press('forget');
    await settle();
    assert.match(shown(), /No submitted orders yet/);
    assert.deepEqual(told.slice(-2), ['forgotten', 'Orders forgotten on this device.']);
    assert.equal(localStorage.getItem('nalvo.customer-orders-forgotten'), '1000000');

    await mount();
    // The event comes while this read is under way and moves the revision, so its rows are dropped
    // although the reply holds an order.
    const late = tracker!.refresh(true);
    dispatchEvent(new StorageEvent('storage', { key: 'nalvo.customer-orders-forgotten' }));
    await late;
    assert.match(shown(), /No submitted orders yet/);
  });

  test('are never said to be none when they couldn’t be read', async () => {
    reply = new Error('offline');
    await mount();
    assert.match(shown(), /Unable to restore your orders.* Browse menu/);
    assert.doesNotMatch(shown(), /No submitted orders yet/);
  });

  test('are forgotten here too when only the answer was lost', async () => {
    reply = { data: [row({ status: 'paid', paid_total: 50_000 })] };
    // While false, the next read still lists the order, so the failure is shown. Once true, the
    // list comes back empty and that counts as success.
    let isDone = false;
    const request = async <Reply>(url: string) => {
      if (url.endsWith('/forget')) {
        if (isDone) reply = { data: [] };
        throw new Error('offline');
      }
      return reply as Reply;
    };
    await mount({ request });
    Object.assign(globalThis, { confirm: () => true });
    press('forget');
    await settle();
    assert.deepEqual([told.at(-1), told.includes('forgotten')], ['offline', false]);
    isDone = true;
    press('forget');
    await settle();
    assert.deepEqual(told.slice(-2), ['forgotten', 'Orders forgotten on this device.']);
  });
});
