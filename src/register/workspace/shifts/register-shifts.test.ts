/*
 * These tests run starting, listing, viewing, printing and summing up register shifts against a
 * drawn page, with requests answered by doubles. Before each test the page, the session and the
 * shared state are set anew, since the shift code reads and writes that state directly. Tests then
 * press the start button or draw the shift view, and look at the requests sent, the toasts, the
 * button and the totals on the page. Several replies change the cache, the network or the view
 * while a request is still running, because the order of events is what those tests are about.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { RegisterShift } from '../../../shared/records';
import { beginCacheGenerationKeeping } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { afterPosPaint } from '../../views/after-paint';
import { printCashierShift } from './print-cashier-shift';
import { recoverQueuedCashierShift } from './queued-opening';
import { cashierShiftRecords, startCashierShift } from './register-shifts';
import { loadCashierShiftSummary } from './shift-summary';
import { renderCashierShift } from './shift-view';

/**
 * Store 7 and operator 3 are the pair that makes this shift one's own; with no end_time it counts
 * as open. Tests vary a copy of it to get another person's shift or an ended one.
 */
const SHIFT: RegisterShift = { id: 5, store_id: 7, operator_id: 3, opening_cash: 100, start_time: 10 };
const SHIFTS = '/api/register-shifts';

describe('register shifts', () => {
  usePage(MAIN_PAGE);
  let button: HTMLButtonElement;

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    // A start counts as current only on the route 'pos', so any other route would drop the reply
    // in silence. With the view on 'orders', a successful start does not go on to draw the shift
    // view.
    Object.assign(state, { boot: sessionOf({ stores: [{}] }), storeId: 7, route: 'pos', posView: 'orders', cache: {} });
    // A start still noted here from an earlier test would make the next one return before it sends
    // anything.
    Object.assign(state, { cashierShiftView: 'current', cashierShiftOpening: null });
    document.querySelector('#modal-root')!.innerHTML =
      '<input id="cashier-opening-cash" value="100"><button>Start shift</button>';
    button = document.querySelector('#modal-root button')!;
  });

  test('open once, however often the button is pressed, and stand in the list at once', async t => {
    // Only the POST has an answer here, so the list that is read further down has to come from the
    // rows which the start itself kept.
    const sent = answerRequests(t, { [`POST ${SHIFTS}`]: { data: SHIFT } });
    // The first call disables the button and notes the start before it first waits, so the second
    // call, made in the same turn, already finds both and returns.
    await Promise.all([startCashierShift(button), startCashierShift(button)]);
    assert.deepEqual(sent, [{ request: `POST ${SHIFTS}`, body: { store_id: 7, opening_cash: 100 } }]);
    assert.equal(button.textContent, 'Shift open');
    // No reading is forced, so the kept rows answer: the new shift in front of the rows kept
    // before, of which there were none.
    assert.deepEqual(await cashierShiftRecords(), [SHIFT]);

    // The successful start left the button disabled. It is enabled again so that nothing but the
    // amount can hold the next start back.
    button.disabled = false;
    document.querySelector<HTMLInputElement>('#cashier-opening-cash')!.value = '-5';
    await startCashierShift(button);
    assert.equal(toasts().at(-1), 'Enter a valid opening cash amount.');
    // Still the one POST of the first start: neither the listing nor the refused amount of -5 has
    // sent anything.
    assert.equal(sent.length, 1);
  });

  test('are opened although a reply got lost, and not when they are another’s', async t => {
    // A rejected fetch stands for a reply that got lost: the shift may have been opened all the
    // same.
    const lost = () => Promise.reject(new TypeError('Failed to fetch'));
    // The GET lists the shift as open, which is how the start learns that its request did arrive.
    const sent = answerRequests(t, { [`POST ${SHIFTS}`]: lost, [`GET ${SHIFTS}`]: { data: [SHIFT] } });
    await startCashierShift(button);
    assert.ok(button.disabled);
    // Looking the shift up must take the place of sending it again, or a second opening could go
    // out.
    assert.equal(sent.filter(({ request }) => request.startsWith('POST')).length, 1);

    // This time the service does answer, but with a shift of operator 9. It fails the check
    // against the own store and operator and must not pass for a start.
    answerRequests(t, { [`POST ${SHIFTS}`]: { data: { ...SHIFT, operator_id: 9 } } });
    button.disabled = false;
    // A start puts back the label it found, so the text left by the first start has to go before
    // the next one.
    button.textContent = 'Start shift';
    await startCashierShift(button);
    assert.equal(toasts().at(-1), 'Refresh this register to check whether the shift started.');
    assert.deepEqual([button.disabled, button.textContent], [false, 'Start shift']);
  });

  test('are there although other registers place orders all the time', async t => {
    let asked = 0;
    const answer = () => {
      asked++;
      // The cache is replaced during each reading, as if orders kept coming in, so the second
      // reading is disturbed just like the first.
      state.cache = {};
      return { data: [SHIFT] };
    };
    answerRequests(t, { [`GET ${SHIFTS}`]: answer });
    // Two readings and no more: the first is repeated because of the change, and the rows of the
    // second are taken although the cache changed again. Without that limit a busy shop would
    // never get its list.
    assert.deepEqual([await cashierShiftRecords(true), asked], [[SHIFT], 2]);
  });

  describe('in the view, while others sell', () => {
    const totals = () => document.querySelector('[data-cashier-shift-totals]')?.textContent;
    // Stands for an order from elsewhere: a new cache generation begins, and no cached reads are
    // named to be kept.
    const order = () => beginCacheGenerationKeeping([]);
    // Waits for the paint and another 20 ms, so that replies which settle after it can also reach
    // the page.
    const painted = () => new Promise(done => afterPosPaint(() => setTimeout(done, 20)));
    // With background true the view is drawn as a refresh, with false as if someone had opened it.
    // Neither forces a reading.
    const show = (background: boolean) =>
      renderCashierShift({ force: false, signal: null, background }, () => true, null);
    // Version 2 is the lowest that the summary code accepts, so these totals are not turned down
    // as counted in the old way.
    const summary = (collected_total: number) => ({ data: { summary_version: 2, payments: [], collected_total } });

    beforeEach(() => {
      state.posView = 'shift';
      // The report double hands record and sums through and prints nothing but the collected
      // total, so a test can tell from the text which summary was drawn.
      globalThis.NalvoShiftReport = {
        capture: (_state: object, record: object, sums: object) => ({ token: '1', record, summary: sums }),
        render: (_record: object, { collected_total }: { collected_total: number }) => `Sales ${collected_total}`,
        expectedCash: () => 0,
      } as never;
    });
    afterEach(() => {
      globalThis.NalvoShiftReport = undefined;
    });

    test('older totals that come late do not take the place of newer ones', async t => {
      // Holds the resolver of each summary request in the order of asking, so the test decides
      // which reply comes first.
      const answers: ((reply: object) => void)[] = [];
      answerRequests(t, {
        [`GET ${SHIFTS}`]: { data: [SHIFT] },
        'GET /api/register-shift-summary': () => new Promise<object>(done => answers.push(done)),
      });
      await show(false);
      await painted();
      // The new generation comes while the first summary is still awaited, and the background
      // drawing then asks for a second one.
      order();
      await show(true);
      await painted();
      // Replies arrive in reverse: request 1, the newer, brings 300, and then request 0 brings
      // 200. The page has to read 300 after both.
      for (const [place, collected] of [
        [1, 300],
        [0, 200],
      ] as const) {
        answers[place]!(summary(collected));
        await painted();
        assert.match(totals()!, /Sales 300/);
      }
    });

    test('totals are shown although the network went while they were read', async t => {
      const { active } = state.offlineMode;
      // The flag belongs to shared state, so it is put back for the tests that follow.
      t.after(() => Object.assign(state.offlineMode, { active }));
      // The flag flips before the reply is handed over, so the reading began in one network state
      // and ends in the other. The totals it brought still have to be shown.
      const goes = () => {
        state.offlineMode.active = !active;
        return summary(200);
      };
      answerRequests(t, { [`GET ${SHIFTS}`]: { data: [SHIFT] }, 'GET /api/register-shift-summary': goes });
      await show(false);
      await painted();
      assert.match(totals()!, /Sales 200/);
    });

    test('what was taken in cash since the last one stands where the next one is started', async t => {
      const ended = { ...SHIFT, end_time: 900 };
      const line = () => document.querySelector<HTMLElement>('[data-cash-since-shift]')!;
      // The own shift ended at 900, so the time since then begins at 901. The first reply fits and
      // has cash, so the line shows. The second has no cash to tell of, and the third starts at
      // 10, which is another period, so both leave the line empty and hidden.
      const cases: [reply: object, text: string][] = [
        [{ start_time: 901, cash_revenue: 25_000 }, 'Cash taken since your last shift: Rp25.000'],
        [{ start_time: 901, cash_revenue: 0 }, ''],
        [{ start_time: 10, cash_revenue: 25_000 }, ''],
      ];
      for (const [data, text] of cases) {
        // The shift of operator 9 ended later, at 2000, and comes first. Taking its end instead of
        // the own 900 would make the reply that starts at 901 look wrong.
        answerRequests(t, {
          [`GET ${SHIFTS}`]: { data: [{ ...SHIFT, operator_id: 9, end_time: 2000 }, ended] },
          'GET /api/register-shift-summary': { data },
        });
        await show(false);
        await painted();
        assert.deepEqual([line().textContent, line().hidden], [text, !text]);
      }
    });

    test('can be printed when an order comes while the printers are looked up', async t => {
      const opened: unknown[] = [];
      globalThis.NalvoPosOperations = {
        mount() {},
        printShift: async (profile: unknown) => opened.push(profile),
      } as never;
      t.after(() => {
        globalThis.NalvoPosOperations = undefined;
      });
      answerRequests(t, {
        [`GET ${SHIFTS}`]: { data: [SHIFT] },
        'GET /api/register-shift-summary': summary(200),
        'GET /api/cashier-profile': async () => {
          // While the print waits for this reply, an order comes in and the view is drawn again.
          // The print must still go through with what it was asked for.
          order();
          await show(true);
          await painted();
          return { data: {} };
        },
      });
      await show(false);
      await painted();
      await printCashierShift();
      // Exactly one: the redrawing neither stops the print nor sets off a second one.
      assert.equal(opened.length, 1);
    });
  });

  test('are found again in the queue of the device until they are closed there', async () => {
    const binding = { schema: 1, companyId: 1, storeId: 7, userId: 3 } as const;
    // A shift opened on the device has a negative id of its own, here -8, and names the queued
    // mutation that opened it.
    const opened = { ...SHIFT, id: -8, offline_pending: true, offline_mutation_id: 'a' };
    const opening = {
      mutationId: 'a',
      storeId: 7,
      userId: 3,
      optimistic: { data: opened },
      request: { method: 'POST', path: SHIFTS, body: { store_id: 7 } },
    };
    // The close names the shift by its id on the device, in the path '/-8/close'. That is what
    // ties it to the opening.
    const close = { ...opening, mutationId: 'b', request: { method: 'PATCH', path: `${SHIFTS}/-8/close`, body: {} } };
    connectAllBut({ offline: { offlineStatusMatchesSession: () => true } });
    // Puts a queue in place for one lookup and takes it away again, so that no case sees the
    // mutations of the one before.
    const recover = async (mutations: object[], rows: RegisterShift[] = []) => {
      globalThis.POSBridge = { getOfflineMutations: async () => ({ mutations, total: mutations.length }) } as never;
      const found = await recoverQueuedCashierShift(rows, binding, () => true);
      globalThis.POSBridge = undefined as never;
      return found;
    };
    // Compared by identity: the shift comes back as the very object which the queue holds. The
    // cases below it give null: closed in the queue, already among the rows, opened by user 4, or
    // already ended.
    assert.equal(await recover([opening]), opened);
    assert.equal(await recover([opening, close]), null);
    assert.equal(await recover([opening], [opened]), null);
    assert.equal(await recover([{ ...opening, userId: 4 }]), null);
    assert.equal(await recover([{ ...opening, optimistic: { data: { ...opened, end_time: 5 } } }]), null);
  });

  test('have the summary that their close saved, and none that was counted in the old way', async t => {
    const ended = { ...SHIFT, end_time: 20 };
    const summary = { summary_version: 2, payments: [], collected_total: 0 } as never;
    // Nothing answers requests yet, so this passes only when the saved summary is handed back as
    // it is. Its empty payments are fine because 0 was collected.
    assert.equal(await loadCashierShiftSummary({ ...ended, summary }), summary);
    // Without a saved summary the service is asked. Its version 1 lies below the required 2, so
    // the load fails instead of showing figures counted another way.
    const sent = answerRequests(t, { 'GET /api/register-shift-summary': { data: { summary_version: 1 } } });
    await assert.rejects(loadCashierShiftSummary(ended), /Update the server to calculate shift sales correctly/);
    assert.equal(sent.length, 1);
  });

  test('bring a saved handover whole, also where the history lists less of it', async t => {
    const whole = { id: 2, closing_operator_name: 'Sari', order_count: 4, money_divisor: 100, summary: {} };
    answerRequests(t, { 'GET /api/register-handovers/2': { data: whole } });
    // The history's own id, 902, differs from the handover's id, 2. The request goes by
    // handover_id.
    const listed: RegisterShift = { ...SHIFT, id: 902, record_type: 'handover', handover_id: 2 };
    await loadCashierShiftSummary(listed);
    // The listed object itself is filled in. Everything from the handover is there except its id:
    // 902 stays, because the history goes by it.
    assert.deepEqual(listed, { ...SHIFT, record_type: 'handover', handover_id: 2, ...whole, id: 902 });
  });
});
