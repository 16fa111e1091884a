/*
 * Runs payments through the guard against scripted answers of the service, and checks what the
 * cashier sees, whether the bill stays marked, and how often the payment was sent. The host
 * attribute on the document decides the path: with it a lost answer leaves a mark and a dialog,
 * without it the bill's own payments are searched for the new one. Marks live in module memory as
 * well, so they are cleared before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, refused, toasts } from '../../../../tools/testing/main-page';
import { paymentForm } from '../../../../tools/testing/payment-form';
import { savedOrder } from '../../../../tools/testing/register-data';
import { draw } from '../../../shared/page/html';
import type { Payment, PaymentRequest } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { useCheckout } from '../checkout.fixture';
import { withPayment } from '../payment/unheard-payments';
import { cloudPaymentKey } from './cloud-payment-key';
import { hasPendingCloudPayment, markCloudPaymentPending } from './cloud-payment-marks';
import { confirmCloudPayment } from './confirm-cloud-payment';

const PAY = 'POST /api/orders/101/payments';
const READ = 'GET /api/orders/101';
const OPEN = 'GET /api/pos-access';
const PENDING = 'Payment confirmation pending';

describe('a payment on the Android register', () => {
  useCheckout();
  const order = savedOrder();
  const payment = { method_key: 'cash', amount: 36_000 } as PaymentRequest;
  const form = () => $<HTMLFormElement>('#payment-form')!;
  // What the bill held before the press: no payments yet. Any payment found later is therefore
  // new.
  const known = { payments: [], held: [], method: 'cash' };
  // The form is looked up at each call because the tests draw it anew, and the checkout counts as
  // current throughout.
  const pay = (bill = order, asked = payment) =>
    confirmCloudPayment(
      bill,
      asked,
      form(),
      () => true,
      now => withPayment(now, known),
    );
  const title = () => $('#app-modal-title')?.textContent;

  beforeEach(() => {
    document.documentElement.setAttribute('data-pos-bridge-host', 'android');
    draw($('#main-content')!, paymentForm({ due: 36_000 }));
    // The key exists only once the host attribute is set, so this has to come after it.
    markCloudPaymentPending(cloudPaymentKey(order)!, false);
  });

  test('that the service refuses for sure may be tried again', async t => {
    // A status of 400 with a message is a sure refusal, so the failure is passed on and the mark
    // removed.
    answerRequests(t, { [PAY]: refused(400, 'PAYMENT_METHOD', 'Not in use here.') });
    await assert.rejects(pay(), { message: 'Not in use here.' });
    assert.equal(hasPendingCloudPayment(cloudPaymentKey(order)), false);
    const key = $<HTMLButtonElement>('[data-checkout-key="pay"]')!;
    // The key shows progress while the payment is under way; caption and state must be back after
    // a failure too.
    assert.deepEqual([key.textContent, key.disabled, key.hasAttribute('aria-busy')], ['Pay', false, false]);
  });

  test('without an answer stays pending until the service shows the bill as settled', async t => {
    // A 502 is no refusal: the payment may have been taken.
    const lost = () => new Response('', { status: 502 });
    const paid = { status: 'paid', paid_total: 36_000 } as const;
    // Each case gives what the later read finds, whether the mark stays, the dialog's title and
    // the notices. Only a bill that is closed and of the same store settles the matter; a part
    // payment, another store's bill or a failed read leaves it pending.
    const cases: [bill: object | null, pending: boolean, shown: string | undefined, notices: string[]][] = [
      [paid, false, undefined, ['The server shows this bill as paid. You can view its receipt in Orders.']],
      [{ status: 'cancelled' }, false, undefined, ['This order can no longer receive payment.']],
      [{ status: 'partially_paid', paid_total: 6_000 }, true, PENDING, []],
      [{ ...paid, store_id: 8 }, true, PENDING, []],
      [null, true, PENDING, []],
    ];
    for (const [bill, pending, shown, notices] of cases) {
      // Clears what the previous case left on the page, so that only this case's dialog and
      // notices are found.
      for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
      draw($('#main-content')!, paymentForm({ due: 36_000 }));
      markCloudPaymentPending(cloudPaymentKey(order)!, false);
      const read = bill ? { data: { ...order, ...bill } } : lost;
      const sent = answerRequests(t, { [PAY]: lost, [READ]: read, [OPEN]: refused(403, 'FORBIDDEN') });
      assert.equal(await pay(), undefined);
      const found = [hasPendingCloudPayment(cloudPaymentKey(order)), title(), toasts()];
      assert.deepEqual(found, [pending, shown, notices], JSON.stringify(bill));
      // Drawing the orders isn't awaited by the payment, so its request gets a turn of the event
      // loop to go out.
      await new Promise(setImmediate);
      assert.equal(sent.filter(({ request }) => request === OPEN).length, pending ? 0 : 1, 'the orders are drawn anew');
      if (!pending) continue;
      // The second press meets the mark and is answered with the dialog, so the count of sent
      // payments stays at 1.
      assert.equal(await pay(), undefined);
      assert.equal(sent.filter(({ request }) => request === PAY).length, 1, 'sent once');
    }
  });

  test('goes on once somebody has looked and the service shows what is due', async t => {
    // Of 36000 the service shows 6000 as paid, which leaves the 30000 expected in the new form.
    const bill = { data: savedOrder({ status: 'partially_paid', paid_total: 6_000 }) };
    answerRequests(t, {
      [PAY]: () => new Response('', { status: 502 }),
      [READ]: bill,
      [OPEN]: refused(403, 'FORBIDDEN'),
      'GET /api/cashier-options': { data: { paymentMethods: state.posData!.paymentMethods } },
      'GET /api/cashier-profile': { data: state.cashierProfile },
      'GET /api/members/5/wallet': { data: { member: { id: 5 }, cards: [] } },
    });
    await pay();
    const take = () => $<HTMLButtonElement>('#take-unpaid')!;
    // Taking the money again isn't offered until the status has been checked.
    assert.ok(take().hidden);
    $('#check-payment-status')!.click();
    // The check runs on after the click, so the test looks again every 5 ms, at most 50 times. The
    // form further down is awaited in the same way.
    for (let tries = 0; tries < 50 && take().hidden; tries++) await new Promise(done => setTimeout(done, 5));
    take().click();
    const amount = () => $<HTMLInputElement>('#modal-root [name="amount"]');
    for (let tries = 0; tries < 50 && !amount(); tries++) await new Promise(done => setTimeout(done, 5));
    // The new form asks for the rest only, and the mark is gone, so this payment can be sent.
    assert.deepEqual([amount()?.value, hasPendingCloudPayment(cloudPaymentKey(order))], ['30000', false]);
  });

  test('is guarded only there, and only for bills that the service knows', () => {
    // An id of -5 fails the test for a positive number, and store 8 isn't the one the register is
    // set to.
    assert.deepEqual([savedOrder({ id: -5 }), savedOrder({ store_id: 8 })].map(cloudPaymentKey), [null, null]);
    document.documentElement.removeAttribute('data-pos-bridge-host');
    assert.equal(cloudPaymentKey(order), null);
  });

  test('in the office never waits on the tablet as well', async t => {
    // Away from the register's route there is no key, so the payment takes the unguarded path even
    // on an Android host.
    state.route = 'orders';
    const kept: string[] = [];
    // Records each change that would be kept on the device. The list has to stay empty, although
    // the doubles say that offline saving is available.
    const queueOfflineApiMutation = async (url: string) => void kept.push(url);
    connectAllBut({
      offline: { offlineBridgeAvailable: () => true, activateOfflineMode: async () => true, queueOfflineApiMutation },
    });
    const lost = () => Promise.reject(new TypeError('Failed to fetch'));
    // The read fails as well, so the payment can be neither found nor ruled out.
    answerRequests(t, { [PAY]: lost, [READ]: lost });
    await assert.rejects(pay(), /^TypeError: Nobody can tell yet/);
    assert.deepEqual(kept, []);
  });

  test('in a browser is sent once, and the bill tells what became of it', async t => {
    document.documentElement.removeAttribute('data-pos-bridge-host');
    // Matches the payment sent in both method and cashier; the two others each differ in one of
    // these.
    const mine = { id: 7, method_key: 'cash', created_by: state.boot!.user.id } as Payment;
    const others = [
      { ...mine, created_by: 99 },
      { ...mine, method_key: 'qris' },
    ];
    // One new match is taken as the payment, even among others. No match means that it hasn't
    // arrived. Two matches, or a bill that can't be read, leave the question open.
    const cases: [payments: Payment[] | null, told: RegExp | number][] = [
      [[mine], 7],
      [[...others, { ...mine, id: 8 }], 8],
      [others, /has not arrived/],
      [[mine, { ...mine, id: 8 }], /^Nobody can tell yet/],
      [null, /^Nobody can tell yet/],
    ];
    for (const [payments, told] of cases) {
      const lost = () => refused(503, 'BUSY');
      const sent = answerRequests(t, { [PAY]: lost, [READ]: payments ? { data: savedOrder({ payments }) } : lost });
      // A number stands for the payment that the returned bill must contain, a pattern for the
      // message of the failure.
      if (typeof told === 'number') assert.ok((await pay())!.data.payments.some(({ id }) => id === told));
      else await assert.rejects(pay(), ({ message }: Error) => told.test(message));
      // Whatever the bill tells, the payment itself goes out once per case.
      assert.equal(sent.filter(({ request }) => request === PAY).length, 1);
    }
  });
});
