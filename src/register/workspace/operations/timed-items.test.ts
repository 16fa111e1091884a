/*
 * Tests what timed items charge and when they may be changed. The charge is checked against a
 * mocked clock; the rest runs with small fakes connected as the main page, where `String` replaces
 * translation and formatting. Because the fake dialog writes its body into the page, the tests can
 * read which buttons an order offers.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { connectMainPage } from './operations-context';
import { runningCharge } from './running-figures';
import { mountTimerButton, timerAction, timers } from './timed-items';

const MINUTE = 60_000;

describe('timed items', () => {
  usePage('<main></main><div id="modal-root"></div>');

  test('cost their started minutes, or their started blocks', t => {
    // Now is fixed at minute 100, so each case starts its session at 100 minutes less the elapsed
    // time.
    t.mock.timers.enable({ apis: ['Date'], now: 100 * MINUTE });
    // The price is 600 for 60 minutes, or 10 a minute. After 61 minutes that makes 610 by the
    // minute, but 1200 by the block, as a second block has begun. Ten seconds already cost one
    // full minute.
    const cases: [elapsed: number, rounding: string, charge: number][] = [
      [61 * MINUTE, 'minute', 610],
      [61 * MINUTE, 'block', 1200],
      [59 * MINUTE, 'block', 600],
      [10_000, 'minute', 10],
    ];
    for (const [elapsed, rounding, charge] of cases)
      assert.equal(runningCharge(100 * MINUTE - elapsed, 60, rounding, 600), charge);
    // The device's clock is an hour fast.
    connectMainPage({ trustedClockNow: () => 40 * MINUTE } as never);
    // By the trusted clock one minute has passed, which costs 10. The device's clock would make it
    // 61 minutes and 610.
    assert.equal(runningCharge(39 * MINUTE, 60, 'minute', 600), 10);
  });

  test('can be changed as long as the order is open, also after a deposit, and only with a connection', async () => {
    const state = {
      cashierTableOrder: { id: 5 },
      posData: { items: [{ id: 9, is_time_item: 1 }] },
      offlineMode: { active: true },
    };
    // Puts just the body on the page; title and footer are left out.
    const modal = ({ body }: { body: string }) => {
      document.querySelector('#modal-root')!.innerHTML = body;
    };
    const text = { tr: String, number: String, idr: String, dateTime: String };
    connectMainPage({ state, modal, can: () => true, noteDialog: () => () => true, ...text } as never);
    const line = { id: 1, item_id: 9, item_name: 'Ruang', notes: 'Putu', unit_price: 600, line_total: 600 };
    const session = { started_time: 1, unit_minutes: 60, rounding: 'minute' };
    const lines = [
      line,
      { ...line, timed_session: session },
      { ...line, timed_session: { ...session, ended_time: 2 } },
    ];
    const order = { id: 5, order_number: 'SO-1', status: 'confirmed', paid_total: 0, lines: [...lines, { id: 2 }] };
    // Draws the order with some fields changed and lists the operations of its buttons, in the
    // order of the lines.
    const offered = async (more = {}) => {
      await timers({ ...order, ...more } as never);
      const buttons = document.querySelectorAll<HTMLElement>('.timed-item [data-pos-operation]');
      return [...buttons].map(({ dataset }) => dataset['posOperation']);
    };
    assert.deepEqual(await offered(), []);
    assert.match(document.querySelector('.note.warn')!.textContent, /Note the time and take the money/);
    state.offlineMode.active = false;
    assert.deepEqual(await offered(), ['timer-start', 'timer-finish', 'timer-correct']);
    assert.equal(document.querySelector('.note.warn'), null);
    // Two guests have the same treatment: what tells their sessions apart is shown.
    assert.match(document.querySelector('.timed-item')!.textContent, /Putu · Rp600 \/ 1/);
    // A deposit leaves the bill open, so all three buttons stay.
    assert.equal((await offered({ status: 'partially_paid', paid_total: 1 })).length, 3);
    // A cancelled order and one with a closing time offer nothing, even with a connection.
    for (const closed of [{ status: 'cancelled' }, { closed_time: 1 }]) assert.deepEqual(await offered(closed), []);

    const main = document.querySelector('main')!;
    // Has the floor's panel but no actions of an order on show, so only the first of the two
    // places can get a button.
    main.innerHTML = '<aside class="cashier-occupied-panel"><dl class="cashier-occupied-totals"></dl></aside>';
    state.offlineMode.active = true;
    mountTimerButton();
    assert.equal(main.querySelector('button'), null);
    state.offlineMode.active = false;
    // Mounting runs twice to prove that the second call finds the button and adds none.
    for (let times = 0; times < 2; times++) mountTimerButton();
    assert.equal(main.querySelectorAll('[data-order-id="5"]').length, 1);
  });

  test('give the bill in hand its new price, and its payment opens', async () => {
    const ended = { id: 5, lines: [] };
    const taken: unknown[] = [];
    // The change succeeds, and the read after it returns the ended bill.
    const answers = { sendChange: async () => null, api: async () => ({ data: ended }) };
    const page = {
      state: { offlineMode: {} },
      modal() {},
      can: () => true,
      noteDialog: () => () => true,
      beginCacheGeneration() {},
    };
    connectMainPage({ ...page, ...answers, tr: String, takeNewerBill: (bill: unknown) => taken.push(bill) } as never);
    // Finishing asks no question about the quantity, so a bare button is enough as the control.
    await timerAction({ orderId: 5, lineId: 1, control: document.createElement('button') } as never, 'finish');
    // The bill read after the change is handed over exactly once.
    assert.deepEqual(taken, [ended]);
  });
});
