/*
 * Plays a cashier's way through the top-up dialogs on a simulated page: entry, checkout, the
 * finished top-up and its copies. The helpers press keys and send events as a browser would, while
 * the submit given to the dialog records each input and fails when told to. Each test starts with
 * a fresh page, an empty list of sent inputs and no failure.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { html } from '../../../shared/page/html';
import type { MemberCardAccount, PaymentMethod } from '../../../shared/records';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import type { TopupInput, TopupReply } from './topup';
import { open } from './topup-entry';

const plans = [{ id: 6, name: 'Seratus', pay_amount: 100, credit_amount: 110, bonus_points: 5, active: true }];
const usable = { prepaid_enabled: true, eligible: true, active: true, balance: 20, card_name: 'Emas', plans };
/**
 * One card with prepaid off, one that can be filled and one frozen; the order matters, as the
 * first must be passed over.
 */
const cards = [
  { ...usable, id: 1, card_number: '1', prepaid_enabled: false },
  { ...usable, id: 2, card_number: '2' },
  { ...usable, id: 3, card_number: '3', frozen: true },
] as unknown as MemberCardAccount[];
const methods = [
  { key: 'qris', name: 'QRIS', type: 'card', requires_reference: true },
  { key: 'cash', name: 'Cash', type: 'cash' },
  { key: 'bank', name: 'Bank', type: 'transfer', requires_reference: true },
] as PaymentMethod[];

describe('a top-up', () => {
  usePage(MAIN_PAGE);
  let sent: TopupInput[];
  let failure: Error | null;
  const copies: number[] = [];

  const field = (name: string) => document.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
  const text = (selector: string) => document.querySelector(selector)!.textContent!.replace(/\s+/g, ' ').trim();
  const press = (...keys: string[]) => {
    for (const key of keys) document.querySelector<HTMLElement>(`[data-topup-key="${key}"]`)!.click();
  };
  // Setting a value by script fires no event, so it is sent by hand; it must bubble to reach the
  // listeners on the form.
  const choose = (name: string, value: string) => {
    field(name).value = value;
    field(name).dispatchEvent(new Event('change', { bubbles: true }));
  };
  const type = (name: string, value: string) => {
    field(name).value = value;
    field(name).dispatchEvent(new Event('input', { bubbles: true }));
  };
  async function submit(form: string): Promise<void> {
    document.querySelector(form)!.dispatchEvent(new Event('submit', { cancelable: true }));
    // Sending goes through several promises; a few turns of the event loop let the reply or the
    // failure reach the page.
    for (let turns = 0; turns < 5; turns++) await new Promise(setImmediate);
  }
  function start(cardId: number | null = null): void {
    const wallet = { member: { id: 9, name: 'Ayu', phone: '' }, cards };
    const submit = async (input: TopupInput) => {
      // Noted before the failure, so that failed tries count as well.
      sent.push(input);
      if (failure) throw failure;
      const reply = {
        plan: { pay_amount: 100, credit_amount: 110 },
        account: { balance: 130 },
        transaction: { id: -4 },
      };
      return { ...reply, payment: { change_amount: 25 } };
    };
    const printCopies = ({ transaction }: TopupReply) => copies.push(transaction.id);
    open({ ...services, wallet, cardId, methods, money: String, icon: () => html``, submit, printCopies });
  }

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    Object.assign(state, { boot: sessionOf(), storeId: 7, route: 'pos' });
    [sent, failure] = [[], null];
  });

  test('begins with a card that can be filled, and keeps the typed amount while a plan is chosen', async () => {
    // The frozen card is named, so it is shown, and refused at submit.
    start(3);
    assert.match(text('.topup-summary'), /Emas · 3/);
    await submit('#member-topup-form');
    assert.deepEqual(toasts(), ['This card is frozen, inactive, or unavailable at this outlet.']);

    start();
    assert.match(text('.topup-summary'), /Emas · 2/);
    type('amount', '50.000');
    choose('plan', '6');
    // The plan credits 110 for 100, and 110 on the 20 already there makes 130.
    assert.match(text('.topup-summary'), /Wallet credit110 Bonus points5 Balance after top-up130/);
    choose('plan', '');
    // The plan's price of 100 must not have replaced the typed text.
    assert.equal(field('amount').value, '50.000');
    type('amount', '0');
    await submit('#member-topup-form');
    assert.equal(toasts().at(-1), 'Enter a valid top-up amount.');
  });

  test('types money as a till does, and gives change for cash only', async () => {
    start();
    type('amount', '75.000');
    await submit('#member-topup-form');
    const change = () => text('[data-topup-change]');
    // The first key replaces the amount shown; the five keys make 100000, which is 25000 more than
    // the 75000 due.
    press('1', '0', '0', '00', '0');
    assert.deepEqual([field('tendered').value, change()], ['100.000', '25000']);
    press('clear', '1', '2', '.', '5', '0');
    assert.equal(field('tendered').value, '12,50');
    press('0');
    assert.equal(field('tendered').value, '12.500', 'the point parts thousands');
    // Typed text, then keys, then what must show: 12500 less its last digit is 1250, shown as
    // 1.250.
    for (const [typed, keys, shown] of [
      ['15.0', ['00'], '15.000'],
      ['1.500,0', ['0', '0'], '1.500.000'],
      ['20.', ['00', '0'], '20.000'],
      ['12500', ['back'], '1.250'],
    ] as const) {
      type('tendered', typed);
      press(...keys);
      assert.equal(field('tendered').value, shown, typed);
    }
    // The last row left 1.250 in the field, less than the 75.000 due.
    await submit('#member-topup-checkout');
    assert.equal(toasts().at(-1), 'The amount received must cover the top-up.');

    const method = (key: string) => document.querySelector<HTMLElement>(`[data-topup-method="${key}"]`)!.click();
    method('bank');
    // A transfer pays exactly what is due, so the key must change nothing.
    press('9');
    assert.deepEqual([field('tendered').value, field('reference').disabled], ['75.000', true]);
    method('qris');
    await submit('#member-topup-checkout');
    assert.deepEqual([sent, toasts().at(-1)], [[], 'This payment needs a reference.']);
  });

  test('goes out again as often as it fails', async () => {
    start();
    choose('plan', '6');
    await submit('#member-topup-form');
    failure = new Error('No answer');
    await submit('#member-topup-checkout');
    await submit('#member-topup-checkout');
    // Another received amount makes another request: the two failed tries share one id, and this
    // one needs a new one.
    press('2', '00');
    failure = null;
    await submit('#member-topup-checkout');
    // The plan sets the price, so plan_id goes out and no amount.
    const input = { member_card_account_id: 2, plan_id: 6, payment_method_key: 'cash', reference: '' };
    const names = sent.map(({ request_id }) => request_id);
    assert.deepEqual(
      sent,
      [100, 100, 200].map((tendered_amount, index) => ({ ...input, tendered_amount, request_id: names[index] })),
    );
    // Three sends, two ids: a retry with equal content can be recognised as the same top-up.
    assert.deepEqual([names[1], new Set(names).size], [names[0], 2]);
    // One that waits on the tablet has no number yet.
    assert.match(text('.topup-done'), /Balance after top-up130 Change25$/);
    document.querySelector<HTMLElement>('[data-topup-print]')!.click();
    assert.deepEqual(copies, [-4]);
  });
});
