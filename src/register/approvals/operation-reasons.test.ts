/*
 * Checks when `withOperationReason` asks for a reason, what it tells the service, and whether the
 * step that waits for the reason is run. Its promise answers true once the step ran and false when
 * the dialog was closed. `ask` starts a question, `choose` and `goOn` answer it, and `done`
 * collects the reason ids that the step received. The tests share `done`, so each has to leave it
 * empty, mostly with `splice(0)`.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, refused, toasts } from '../../../tools/testing/main-page';
import type { ReasonCategory } from '../../shared/records';
import { closeModal } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { useTicket } from '../ticket/ticket.fixture';
import { withOperationReason } from './operation-reasons';

const USE = 'POST /api/operation-reasons/use';

describe('a reason', () => {
  useTicket();
  beforeEach(() => {
    const reason = (id: number, data: object, more = {}) => ({
      id,
      name: `Reason ${id}`,
      active: 1,
      status: 'active',
      data,
      ...more,
    });
    // The category stands under `applies_to` in two of them and under `category` in the other, and
    // both forms have to be understood.
    const reasons = [
      reason(1, { applies_to: 'cancel_item' }),
      reason(2, { category: 'cancel_checkout' }),
      reason(3, { applies_to: 'refund' }, { status: 'inactive' }),
    ];
    state.posData!.operationReasons = reasons as never;
  });
  const done: (number | undefined)[] = [];
  const ask = (category: ReasonCategory) =>
    withOperationReason(category, 'Title', 'Text', { item_count: 1 }, reason => void done.push(reason?.id));
  const choose = (id: string) => Object.assign($<HTMLSelectElement>('[name="reason"]')!, { value: id });
  const goOn = async () => {
    $<HTMLFormElement>('#operation-reason-form')!.requestSubmit();
    await new Promise(setImmediate);
  };

  test('is asked for only where the outlet has some, and told to the service', async t => {
    const sent = answerRequests(t as TestContext, { [USE]: {} });
    await ask('refund');
    // The only refund reason is inactive, so no dialog opens and the step runs at once without a
    // reason.
    assert.deepEqual([done.splice(0), $('.modal')], [[undefined], null]);

    const optional = ask('cancel_item');
    await goOn();
    // Going on without a choice is allowed for `cancel_item`: the step gets undefined, and the
    // service is told nothing.
    assert.deepEqual([await optional, done.splice(0), sent.length], [true, [undefined], 0]);

    const required = ask('cancel_checkout');
    await goOn();
    // For `cancel_checkout` the same submit is held back until a reason is chosen.
    assert.deepEqual(done, [], 'none is chosen');
    choose('2');
    await goOn();
    assert.deepEqual([await required, done.splice(0)], [true, [2]]);
    const body = { store_id: 7, category: 'cancel_checkout', reason_id: 2, details: { item_count: 1 } };
    assert.deepEqual(sent, [{ request: USE, body }]);
  });

  test('is asked for as well where the register has loaded no more than its floor', async t => {
    const { operationReasons: data } = state.posData!;
    // An empty list together with `screenDataOnly` doesn't mean that the outlet has no reasons.
    // They are fetched before the question is decided.
    Object.assign(state.posData!, { operationReasons: [], screenDataOnly: true });
    state.boot!.permissions!.features = { read: true };
    answerRequests(t as TestContext, { 'GET /api/features/operation_reasons': { data } });
    // Nobody answers this question, so awaiting it would hang. The timer below gives the fetched
    // reasons time to arrive.
    void ask('cancel_checkout');
    await new Promise(done => setTimeout(done));
    assert.deepEqual([!!$('#operation-reason-form'), done], [true, []]);
  });

  test('is refused however the dialog is closed', async () => {
    for (const close of [() => $('.modal-close')!.click(), () => $('#keep-ticket')!.click(), () => closeModal()]) {
      const kept = ask('cancel_item');
      close();
      assert.equal(await kept, false);
    }
    assert.deepEqual(done, []);
  });

  test('that the service does not take can be given again', async t => {
    answerRequests(t as TestContext, { [USE]: refused(500, 'DOWN', 'Try again.') });
    const answer = ask('cancel_checkout');
    choose('2');
    await goOn();
    assert.deepEqual([toasts(), done, !!$('.modal')], [['Try again.'], [], true]);
    answerRequests(t as TestContext, { [USE]: {} });
    // The choice is not made again: the dialog kept reason 2 through the failure.
    await goOn();
    assert.deepEqual([await answer, done.splice(0)], [true, [2]]);
  });

  test('holds nobody up when the network fails and the register can work alone', async t => {
    answerRequests(t as TestContext, { [USE]: () => Promise.reject(new TypeError('Failed to fetch')) });
    // Read anew at each call, so the same open dialog first meets a register that can't work alone
    // and then one that can.
    let worksAlone = false;
    connectAllBut({ offline: { activateOfflineMode: async () => worksAlone } });
    const answer = ask('cancel_checkout');
    choose('2');
    await goOn();
    assert.match(toasts().join(), /^The POS server cannot be reached/);
    assert.deepEqual(done, []);
    worksAlone = true;
    await goOn();
    // The step runs with reason 2 although the service never took the report.
    assert.deepEqual([await answer, done.splice(0)], [true, [2]]);
  });
});
