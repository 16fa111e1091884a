/*
 * Runs the payment dialog with the real tender panel mounted and checks what reaches the form's
 * fields and the payment request. Each test sets up its answers, opens a bill through open, and
 * then works the page by pressing tiles and keys as a cashier would. The panel is installed as a
 * global for the whole suite, because the dialog looks for it there on opening.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { answerRequests, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import type { Order, PaymentRequest } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { useCheckout } from '../checkout.fixture';
import { cardRows } from '../tender/member-cards';
import { clearDraft } from '../tender/remembered-choice';
import { mount } from '../tender/tender-panel';
import { openPayment } from './open-payment';

const PAY = 'POST /api/orders/101/payments';

describe('the payment with the tender panel', () => {
  useCheckout();
  before(() => {
    globalThis.NalvoCheckoutTender = { mount, cardRows } as typeof globalThis.NalvoCheckoutTender;
  });
  // The global would otherwise outlive the suite, and a payment opened later would leave its
  // method tiles to the panel.
  after(() => {
    globalThis.NalvoCheckoutTender = undefined;
  });
  // A card's id is ten times its member's, so card 50 belongs to member 5.
  const wallet = (id: number, points: number) => {
    const card = { id: id * 10, balance: 20_000, active: 1, eligible: 1, prepaid_enabled: 1, card_name: 'Senja' };
    return { data: { member: { id, active: 1, available_points: points }, cards: [card] } };
  };
  const methods = ['cash', 'card', 'member_card', 'points'].map(type => ({
    key: type,
    type,
    name: type,
    enabled: 1,
    requires_reference: type === 'card',
  }));
  // The profile's answer is a function, so it reads the state when called and not while the suite
  // is being defined.
  const reads = {
    'GET /api/cashier-options': { data: { paymentMethods: { methods } } },
    'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
    'GET /api/members/5/wallet': wallet(5, 0),
    'GET /api/members/6/wallet': wallet(6, 40),
  };
  // The draft is cleared first, so that a choice remembered for the same bill can't decide how the
  // next test begins.
  const open = async (order = savedOrder()) => {
    clearDraft(order);
    await openPayment(order, { feesCurrent: true });
    // The page of these tests can't divide by a cent.
    for (const name of ['amount', 'points_used']) field(name).step = 'any';
  };
  const field = (name: string) => $<HTMLInputElement>(`#payment-form [name="${name}"]`)!;
  const press = (selector: string) => $(selector)!.click();
  const keys = (...names: string[]) => {
    for (const name of names) press(`[data-checkout-key="${name}"]`);
    return field('amount').value;
  };
  // A request that must not be sent gives nothing to wait for, so the tests allow 20 ms for
  // replies and then look.
  const settled = () => new Promise(resolve => setTimeout(resolve, 20));

  test('begins a new amount after the panel has set one', async t => {
    answerRequests(t, reads);
    await open();
    press('[data-method-key="cash"]');
    // The keys 1, 00, 00 and 0 make 100000, which also shows that the prefilled amount was
    // replaced and not extended.
    assert.equal(keys('1', '00', '00', '0'), '100000');
    press('[data-method-key="card"]');
    assert.equal(field('amount').value, '36000');
    // The panel wrote 36000 itself, and the next digit must still begin anew: 5, not 360005.
    assert.equal(keys('5'), '5');
    press('[data-tender-clear]');
    press('[data-method-key="cash"]');
    assert.equal(keys('7'), '7');
  });

  test('sends no reference that belongs to another method', async t => {
    const sent = answerRequests(t, { ...reads, [PAY]: { data: savedOrder() } });
    await open();
    press('[data-method-key="card"]');
    field('reference').value = 'EDC 0417';
    press('[data-method-key="cash"]');
    keys('pay');
    await settled();
    const { reference } = sent.find(({ request }) => request === PAY)!.body as PaymentRequest;
    // The text was typed for the card, so the cash payment has to go out with an empty reference.
    assert.equal(reference, '');
  });

  test('books nothing else where a customer has no credit, and hears of a raised limit for the next press', async t => {
    const credit = { key: 'credit', type: 'credit', name: 'credit', enabled: 1 };
    const accounts = (available_credit: number) => {
      const account = { id: 3, name: 'Seruni', status: 'active', available_credit };
      return { data: { accounts: [account] } };
    };
    const known = {
      ...reads,
      'GET /api/cashier-options': { data: { paymentMethods: { methods: [...methods, credit] } } },
      'GET /api/receivables': accounts(20_000),
      [PAY]: { data: savedOrder() },
    };
    answerRequests(t, known);
    await open();
    press('[data-payment-action="credit"]');
    press('[data-account="3"]');
    let answer: (() => void) | undefined;
    // Holds back the reply about the accounts until the test calls answer, so that the cashier can
    // change the method in between. The limit then rises from 20000, too little for this bill, to
    // 40000.
    const late = () => new Promise<object>(tell => (answer = () => tell(accounts(40_000))));
    const sent = answerRequests(t, { ...known, 'GET /api/receivables': late });
    const paid = () =>
      sent.flatMap(({ request, body }) => (request === PAY ? [(body as PaymentRequest).method_key] : []));
    keys('pay');
    assert.equal(toasts().at(-1), 'This customer has no credit for so much.');
    // The code is only shown to the guest.
    press('[data-method-key="card"]');
    field('reference').value = 'EDC 0417';
    await until(() => answer);
    answer!();
    await settled();
    // By now the raised limit has arrived, but the cashier has moved on to the card. The late
    // reply must book neither the credit refused before nor the card.
    assert.deepEqual(paid(), []);

    press('[data-payment-action="credit"]');
    press('[data-account="3"]');
    keys('pay');
    await settled();
    // Exactly one payment is sent, and only after credit was chosen and pay pressed again.
    assert.deepEqual(paid(), ['credit']);
  });

  test('never charges the card of somebody whom the cashier only asks for points', async t => {
    const card = { id: 50, card_name: 'Senja', balance: 20_000, active: 1, eligible: 1, prepaid_enabled: 1 };
    const [stranger, laras] = [
      { id: 4, name: 'Tono', active: 1, member_cards: [{ ...card, id: 40 }] },
      { id: 5, name: 'Laras', active: 1, member_cards: [card] },
    ];
    // The stranger stands first in the answer on purpose; otherwise the check for card 50 would
    // pass without any sorting.
    const found = { data: [stranger, laras] };
    const sent = answerRequests(t, { ...reads, 'GET /api/members/card-search': found, [PAY]: { data: savedOrder() } });
    await open(savedOrder({ guests: [{ member_id: 6, name: 'Bima' }] } as Partial<Order>));
    press('[data-method-key="member_card"]');
    await settled();
    // The bill's own member comes first, whoever joined before.
    assert.equal($('[data-card]')!.dataset['card'], '50');
    press('[data-card="50"]');
    press('[data-card-key="confirm"]');
    await settled();
    assert.deepEqual([field('method_key').value, field('member_card_account_id').value], ['member_card', '50']);
    press('[data-tender="choose-points"]');
    press('.checkout-tender-picker .modal-close');
    keys('pay');
    await settled();
    // Asking for points drops the confirmed card, and closing the picker doesn't bring it back:
    // the method is empty and pay sends nothing.
    assert.deepEqual([sent.some(({ request }) => request === PAY), field('method_key').value], [false, '']);
  });
});
