/*
 * Opens payments on a page with prepared answers and checks the form, the requests sent, the
 * toasts and the address. The answers must be in place before a payment is opened, because opening
 * asks for them at once. Tests about timing hold an answer back, change the screen meanwhile, and
 * then let it go. Those about stalled answers mock the clock instead of waiting.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, endsWithin, refused, stalled, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import type { PrintNotice } from '../../../print';
import { draw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { cashierTableSetup } from '../../workspace/floor/table-floor';
import { noteOpenShift } from '../../workspace/shifts/missing-shift';
import { useCheckout } from '../checkout.fixture';
import { openPayment } from './open-payment';

/**
 * Bill 101 is the one that savedOrder makes unless told otherwise.
 */
const PAY = 'POST /api/orders/101/payments';
const OPTIONS = 'GET /api/cashier-options';

describe('the payment of a bill', () => {
  const register = useCheckout();
  const wallet = (id: number) => {
    // Member 6 gets card 60, so a test can tell whose card was picked. The balance of 20000 is
    // less than the usual 36000 due, which shows the limit of a card.
    const card = { id: id * 10, balance: 20_000, active: 1, eligible: 1, prepaid_enabled: 1, card_name: 'Senja' };
    return { data: { member: { id, available_points: 40 }, cards: [card] } };
  };
  const reads = {
    // A function, so that the state is read when the request comes and not when the suite is set
    // up.
    [OPTIONS]: () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
    'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
    'GET /api/members/5/wallet': wallet(5),
    'GET /api/members/6/wallet': wallet(6),
  };
  const open = async (order: Order, people = 1) => {
    // The fees count as current, so no request to renew them is sent.
    await openPayment(order, { people, feesCurrent: true });
    // The page of these tests can't divide by a cent.
    $('#payment-form [name="amount"]')?.setAttribute('step', 'any');
  };
  const field = (name: string) => $<HTMLInputElement>(`#payment-form [name="${name}"]`)!;
  const chosen = () => $('.method.active')?.dataset['methodKey'];
  const press = (...keys: string[]) => {
    // The clicks follow each other without a wait, so two presses of pay both come before any
    // answer.
    for (const key of keys) $(`[data-checkout-key="${key}"]`)!.click();
  };
  // Waits 20 ms of real time for answers to work through. With setTimeout mocked it would not end
  // by itself, so those tests use endsWithin.
  const settled = () => new Promise(resolve => setTimeout(resolve, 20));

  test('begins with cash, or as a gift where nothing is left to pay', async t => {
    answerRequests(t, reads);
    await open(savedOrder());
    assert.deepEqual([chosen(), field('amount').value], ['cash', '36000']);
    // With a total of 0 nothing is due, and the gift is chosen in place of cash.
    await open(savedOrder({ grand_total: 0 }));
    assert.deepEqual([chosen(), field('amount').value], ['free', '0']);
  });

  test('reads what every payment needs while the fees are renewed, and wallets of those who are on the bill then', async t => {
    // The renewed bill names member 6, so the wallet that is asked for shows which copy of the
    // bill was used.
    const renewed = savedOrder({ member_id: 6, update_time: 2000 });
    const sent = answerRequests(t, {
      ...reads,
      'PATCH /api/orders/101/checkout-adjustments': async () => {
        // The renewal is answered only after both other reads were asked for. If opening waited
        // for the fees first, this would never come true.
        await until(() => [OPTIONS, 'GET /api/cashier-profile'].every(read => asked().includes(read)));
        return { data: renewed };
      },
    });
    // Stands after the answers that use it, which works because they call it only once a request
    // arrives.
    const asked = () => sent.map(({ request }) => request);
    // Opened without the helper, since here the fees have to be renewed.
    await openPayment(savedOrder());
    assert.ok($('#payment-form'));
    assert.deepEqual(
      asked().filter(request => request.endsWith('/wallet')),
      ['GET /api/members/6/wallet'],
    );
  });

  test('says that the bill was sent to the printer until it hears that it wasn’t printed', async t => {
    answerRequests(t, reads);
    await open(savedOrder());
    let notify: PrintNotice | undefined;
    connectAllBut({
      print: {
        // Keeps the notice for later and returns null, which means no preview, so the caption
        // stays at sent.
        openReceipt: (_id, _type, _now, _popup, _lines, options) => {
          notify = options?.notify;
          return null;
        },
      },
    });
    const tile = $('[data-payment-action="print"]')!;
    tile.click();
    assert.equal(tile.textContent!.trim(), '✓ Sent to printer');
    // The late notice must do two things: put the old caption back and reach the cashier as a
    // toast.
    notify!('No paper.', 'error');
    assert.deepEqual([tile.textContent!.trim(), toasts().at(-1)], ['Print bill', 'No paper.']);
  });

  test('asks a lite register for what the bill comes to at its main one, unless that has taken the money', async t => {
    answerRequests(t, reads);
    // Changed further down; the double reads it at each call, so the second opening sees the paid
    // copy.
    let there = savedOrder({ grand_total: 45_000 });
    connectAllBut({ offline: { readBillOfMain: async () => there } });
    await open(savedOrder());
    // 45000 comes from the main register; the bill in hand still says 36000.
    assert.equal(field('amount').value, '45000');
    // Otherwise the first form would still be found by the check below.
    $('#modal-root')!.textContent = '';
    there = savedOrder({ status: 'paid', paid_total: 45_000, grand_total: 45_000 });
    await open(savedOrder());
    assert.deepEqual([$('#payment-form'), toasts()], [null, ['This bill is already paid.']]);
  });

  test('a method that is chosen again begins a new amount', async t => {
    answerRequests(t, reads);
    await open(savedOrder());
    press('4', '00', '00');
    const typed = field('amount').value;
    // The same method again, which changes nothing but makes the amount fresh. Without that, the
    // next keys would go on from 40000 and give 4000050000.
    $('[data-method-key="cash"]')!.click();
    press('5', '00', '00');
    assert.deepEqual([typed, field('amount').value], ['40000', '50000']);
  });

  test('does with what the register knows, but not for a bill that was just saved', async t => {
    // Only the options are refused. An ordinary bill falls back on the methods the register has; a
    // saved one must report the failure.
    answerRequests(t, { ...reads, [OPTIONS]: refused(500, 'X', 'Out of order.') });
    await open(savedOrder());
    assert.equal(chosen(), 'cash');
    $('#modal-root')!.textContent = '';
    await openPayment(savedOrder(), { feesCurrent: true, savedBill: true });
    assert.deepEqual([$('#payment-form'), toasts()], [null, ['Out of order.']]);
  });

  test('never waits for good for an answer that stops on its way', async t => {
    // The time limits of the requests run on the mocked clock, so the test takes no real time.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const member = savedOrder({ member_id: 5 });
    // Neither the options nor the wallet ever arrive, and the form has to open all the same.
    answerRequests(t, { ...reads, [OPTIONS]: stalled, 'GET /api/members/5/wallet': stalled });
    await endsWithin(t, 20_000, openPayment(member, { feesCurrent: true }));
    assert.ok($('#payment-form'), 'the register knows how the outlet is paid');
    $('#modal-root')!.textContent = '';
    answerRequests(t, { ...reads, 'GET /api/cashier-profile': stalled });
    // Bills are paid in the office, too.
    for (const route of ['orders', 'pos']) {
      // The same outcome is expected on both routes.
      state.route = route;
      await endsWithin(t, 20_000, openPayment(member, { feesCurrent: true }));
      assert.equal($('#payment-form'), null);
      assert.equal(toasts().at(-1), 'Cannot refresh print settings: The POS server connection timed out.');
    }
  });

  test('opens while the tablet copies the outlet, which waits for whoever takes money', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    let copying = 0;
    // Counts the copies begun and never finishes one.
    const persistOfflineSnapshot = () => {
      copying += 1;
      return stalled();
    };
    connectAllBut({ offline: { persistOfflineSnapshot } });
    answerRequests(t, reads);
    await endsWithin(t, 20_000, openPayment(savedOrder(), { feesCurrent: true }));
    // The count proves that a copy was really under way; without it the test would pass even if
    // none had started.
    assert.ok(copying && $('#payment-form'));
  });

  test('lets go of who has gone elsewhere', async t => {
    // Leaves the screen in the middle of opening, just as the profile is answered.
    const leave = () => {
      location.hash = '#pos/shift';
      return { data: state.cashierProfile };
    };
    answerRequests(t, { ...reads, 'GET /api/cashier-profile': leave });
    await open(savedOrder());
    // Neither a form nor a message may reach the screen that came next.
    assert.deepEqual([$('#payment-form'), toasts()], [null, []]);
  });

  test('types an amount on its keys, and begins anew after it has set one itself', async t => {
    answerRequests(t, reads);
    await open(savedOrder());
    // Each key goes on from what the one before left, so the order matters: the point reads as 0,
    // 5 makes it 0.5, and after clear, 1 and 00 make 100 and back leaves 10.
    const amounts = [
      ['.', '0'],
      ['5', '0.5'],
      ['clear', ''],
      ['1', '1'],
      ['00', '100'],
      ['back', '10'],
    ].map(([key, amount]) => {
      press(key!);
      return [field('amount').value, amount];
    });
    for (const [found, expected] of amounts) assert.equal(found, expected);
    $('[data-method-key="wallet"]')!.click();
    // The card holds 20000 of the 36000 due. As the form set this amount itself, the 7 replaces it
    // and isn't added at its end.
    assert.equal(field('amount').value, '20000');
    press('7');
    assert.equal(field('amount').value, '7');
  });

  test('knows whose points and cards may pay', async t => {
    answerRequests(t, reads);
    // Guest 5 is also the bill's own member and must be listed once, ahead of guest 6.
    await open(savedOrder({ guests: [{ member_id: 6, name: 'Bima' }, { member_id: 5 }] }));
    const choices = $$<HTMLOptionElement>('[name="member_id"] option').map(({ value }) => value);
    assert.deepEqual(choices, ['', '5', '6']);
    $('[data-method-key="points"]')!.click();
    assert.deepEqual([field('amount').disabled, field('points_used').required], [true, true]);
    // Typed for member 5. After the change to member 6 the points are 0 again, and the card is
    // that member's own, 60.
    field('points_used').value = '8';
    field('member_id').value = '6';
    field('member_id').dispatchEvent(new Event('change'));
    assert.deepEqual([field('points_used').value, field('member_card_account_id').value], ['0', '60']);

    // Without the right to read members, the methods that need a member's points or card are gone.
    state.boot!.permissions = { orders: { update: true } };
    await open(savedOrder());
    assert.deepEqual(
      $$('.method').map(({ dataset }) => dataset['methodKey']),
      ['cash', 'card', 'free'],
    );
  });

  test('is sent once for two presses; a part of it leads to the next person', async t => {
    const part = { ...savedOrder({ paid_total: 12_000, status: 'partially_paid' }) };
    const sent = answerRequests(t, { ...reads, [PAY]: { data: part } });
    // Three people share 36000, so the first part is 12000.
    await open(savedOrder(), 3);
    // The keys 1, 2, 00 and 0 make 12000. The second pay comes while the first is still on its
    // way.
    press('1', '2', '00', '0', 'pay', 'pay');
    await settled();
    const payments = sent.filter(({ request }) => request === PAY).map(({ body }) => body as Record<string, string>);
    assert.deepEqual([payments.length, payments[0]!['amount'], payments[0]!['method_key']], [1, '12000', 'cash']);
    // One of three has paid: two people are left, and 36000 less 12000 is 24000.
    assert.deepEqual([field('split_people').value, field('amount').value], ['2', '24000']);
  });

  test('of a part tells what is still due on the floor below, where nothing else may come to tell it', async t => {
    // The floor is drawn from this data, with the bill still unpaid, so that only a repaint can
    // show the new rest.
    Object.assign(state, { posView: 'sale', posData: { ...state.posData!, tables: [], orders: [savedOrder()] } });
    draw($('#main-content')!, cashierTableSetup(state.posData!));
    answerRequests(t, { ...reads, [PAY]: { data: savedOrder({ paid_total: 12_000, status: 'partially_paid' }) } });
    await open(savedOrder());
    press('1', '2', '00', '0', 'pay');
    await settled();
    // The s flag lets the dot cross line breaks between the status and the rest due.
    assert.match($('.open-order')!.textContent, /Partially paid.*24\.000/s);
    // Takes the floor away again, so that it isn't left for the tests that follow.
    $('#main-content')!.textContent = '';
  });

  test('goes on with the rest of a bill, although the print settings are refused this time', async t => {
    answerRequests(t, reads);
    await open(savedOrder());
    const part = savedOrder({ paid_total: 12_000, status: 'partially_paid' });
    // Set after the first opening, so the profile was read once and is refused only when the form
    // comes back for the rest.
    answerRequests(t, { [PAY]: { data: part }, ...reads, 'GET /api/cashier-profile': refused(422, 'X', 'Not now.') });
    press('1', '2', '00', '0', 'pay');
    await settled();
    // The partial payment is the only message: the refused settings aren't reported, because those
    // read a moment ago serve.
    assert.deepEqual([field('amount')?.value, toasts()], ['24000', ['Partial payment recorded.']]);
  });

  test('closes the bill within a rounding error, and prints what the outlet wants', async t => {
    Object.assign(state.cashierProfile!.print_rules, {
      auto_order_bill_after_place: true,
      auto_customer_bill_after_checkout: true,
      auto_finance_bill_after_checkout: true,
    });
    // Paid is 0.005 less than the 36000 due, which still counts as settled.
    answerRequests(t, { ...reads, [PAY]: { data: savedOrder({ paid_total: 35_999.995, status: 'paid' }) } });
    await open(savedOrder());
    // Opened a second time on purpose: one press must still lead to one payment and one copy of
    // each print.
    await open(savedOrder());
    press('pay');
    await settled();
    assert.deepEqual(register.printed, ['bill 101', 'receipt 101', 'finance 101']);
    assert.deepEqual([$('#payment-form'), location.hash], [null, '#pos/orders']);
    assert.deepEqual(toasts(), ['Payment marked done. Inventory and points updated.']);
  });

  test('keeps the next ticket, which somebody began while the payment was on its way', async t => {
    const automatic = { auto_checkout_enabled: true, auto_checkout_modes: { dine_in: true } };
    Object.assign(state.cashierProfile!.behavior, { ...automatic, open_new_order_after_checkout: true });
    state.posData!.tables = [];
    const paid = { data: savedOrder({ paid_total: 36_000, status: 'paid' }) };
    // Pays once and lets a ticket begin at one of two moments: while the payment is on its way, or
    // while the next screen is being fetched. It returns the size of the cart, the address, and
    // whether that screen was asked for.
    const payWith = async ({ onPay = () => {}, onNextScreen = () => {} }) => {
      Object.assign(state, { cart: [], posView: 'orders' });
      const sent = answerRequests(t, {
        ...reads,
        // The next screen ends here.
        'GET /api/pos-access'() {
          // The hook runs before the refusal, so the ticket is there when the next screen gives
          // up.
          onNextScreen();
          return refused(403, 'FORBIDDEN');
        },
        [PAY]() {
          onPay();
          return paid;
        },
      });
      await open(savedOrder());
      press('pay');
      await settled();
      const drawnAnew = sent.some(({ request }) => request === 'GET /api/pos-access');
      return [state.cart.length, location.hash, drawnAnew];
    };
    // Nobody began anything, so the cart is empty and the next screen is drawn.
    assert.deepEqual(await payWith({}), [0, '#pos', true]);
    const begin = () => void state.cart.push({ item_id: 1, quantity: 1 } as never);
    // The new ticket is already there when the payment is answered: it is kept, and no other
    // screen is fetched over it.
    assert.deepEqual(await payWith({ onPay: begin }), [1, '#pos/sale', false]);
    // The last guest's catalog is there until then, and a scanner doesn't wait.
    assert.deepEqual(await payWith({ onNextScreen: begin }), [1, '#pos/catalog', true]);
    state.cart = [];
  });

  test('of a saved bill leaves whoever has gone on where they are', async t => {
    // Turns on the receipt, whose printing is the moment at which each step below happens.
    state.cashierProfile!.print_rules.auto_customer_bill_after_checkout = true;
    const steps: [name: string, step: () => void, address: string][] = [
      ['nobody', () => {}, '#pos/orders'],
      ['on the way to a menu', () => Object.assign(location, { hash: '#pos/catalog' }), '#pos/catalog'],
      ['the next payment that opens', () => Object.assign(state, { checkoutOpening: true }), '#pos/tables'],
      ['a table that was pressed', () => Object.assign(state.cartMeta, { table_id: '4' }), '#pos/tables'],
    ];
    for (const [name, step, address] of steps) {
      // The step takes the place of the printer, so somebody moves on after the payment is saved
      // but before the screen is left.
      connectAllBut({ print: { openReceipt: step as never }, devices: { pulseCashDrawer: async () => ({}) } });
      // Put back for each case, as the steps change the address, the opening mark and the chosen
      // table.
      Object.assign(state, { posView: 'tables', cartMeta: emptyCartMeta(), checkoutOpening: false });
      location.hash = '#pos/tables';
      answerRequests(t, { ...reads, [PAY]: { data: savedOrder({ paid_total: 36_000, status: 'paid' }) } });
      await openPayment(savedOrder(), { feesCurrent: true, savedBill: true });
      press('pay');
      await settled();
      // The name tells which case failed.
      assert.equal(location.hash, address, name);
    }
    // Set by the last step; finishing the payment must not wipe the table somebody has just
    // pressed.
    assert.equal(state.cartMeta.table_id, '4');
  });

  test('that is answered late leaves what is still to pay to whoever has opened the bill again', async t => {
    const part = savedOrder({ paid_total: 12_000, status: 'partially_paid' });
    let answer: (() => void) | undefined;
    // Holds the payment back. The variable is filled only when the request arrives, so waiting for
    // it proves that the payment was sent.
    const late = () => new Promise(tell => (answer = () => tell({ data: part })));
    answerRequests(t, { ...reads, [PAY]: late, 'GET /api/orders/101': { data: savedOrder() } });
    await open(savedOrder());
    press('1', '2', '00', '0', 'pay');
    await until(() => answer);
    $('#leave-unpaid')!.click();
    // Opened from a copy that knows nothing of the payment, so it begins with all 36000 due.
    await open(savedOrder());
    answer!();
    // The late answer has to bring the open form down to the 24000 that are left.
    await until(() => field('amount')?.value === '24000');
  });

  test('comes back for the rest only as long as nobody has gone on to the next guest', async t => {
    const part = savedOrder({ paid_total: 12_000, status: 'partially_paid' });
    location.hash = '#pos/orders';
    answerRequests(t, reads);
    await open(savedOrder());
    let answer: (() => void) | undefined;
    const late = () => new Promise(tell => (answer = () => tell(reads[OPTIONS]())));
    // The payment is answered at once, but the form that comes back for the rest hangs on the
    // options.
    answerRequests(t, { [PAY]: { data: part }, ...reads, [OPTIONS]: late });
    press('1', '2', '00', '0', 'pay');
    await until(() => answer);
    $('#leave-unpaid')!.click();
    // The next guest's payment must open without waiting for the answer held back above.
    answerRequests(t, reads);
    await open(savedOrder({ id: 102 }));
    answer!();
    await settled();
    // The held answer belongs to bill 101 and must not put its form over that of 102.
    assert.equal($('#payment-form')?.dataset['order'], '102');
  });

  test('says last, where it is read, that no shift counts the cash', async t => {
    state.boot!.permissions.pos = { read: true };
    // The register knows that no shift is open, which is what the second message depends on.
    noteOpenShift(false);
    answerRequests(t, { ...reads, [PAY]: { data: savedOrder({ paid_total: 36_000, status: 'paid' }) } });
    await open(savedOrder());
    press('pay');
    await settled();
    // Without the s flag the dot stops at the line break, so the warning must be the very next
    // toast after the payment's own.
    assert.match(toasts().join('\n'), /^Payment marked done.*\nCash taken, but no shift is open/);
  });
});
