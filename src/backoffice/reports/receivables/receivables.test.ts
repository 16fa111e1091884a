/*
 * Drives the receivables screen in a simulated page: draws it, clicks and types, then compares
 * rows, totals, toasts and sent bodies. `account` and `entries` play the server's books, and the
 * reads answer from them at the moment of asking, so a handler that changes them changes what the
 * screen reads next. Some handlers book something and still reject, as when a reply is lost on its
 * way back. Others hold an answer until the user has moved on, to see that a late reply leaves the
 * newer form alone.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { type Answers, answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { ReceivableAccount, ReceivableTransaction } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import './credit-sales-reference.script';
import { renderReceivables } from './receivables-route';

/** A time in Jakarta. */
const at = (text: string) => Date.parse(`${text}+07:00`);
/**
 * Rejects the way a browser's fetch does when the network fails. A handler that changes the books
 * first and then returns this leaves the caller unable to tell whether the work was done.
 */
const lost = () => Promise.reject(new TypeError('Failed to fetch'));

describe('customers who pay later', () => {
  usePage(MAIN_PAGE);
  let account: ReceivableAccount;
  let entries: ReceivableTransaction[];
  // `more` is spread last, so it can replace the amount and the time as well as add fields.
  const entry = (id: number, transaction_type: ReceivableTransaction['transaction_type'], more = {}) => ({
    id,
    transaction_type,
    amount: 100,
    occurred_at: at('2026-05-20T09:00:30.000'),
    ...more,
  });

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    const finance = { read: true, create: true, update: true, delete: true };
    const stores = [{ timezone: 'Asia/Jakarta' }];
    Object.assign(state, { boot: sessionOf({ permissions: { finance }, stores }), storeId: 7, cache: {} });
    // `state` outlives a test, and the reversal test writes a statement filter for store 7 into
    // it; emptied here, the next test starts on the default tab.
    Object.assign(state, { route: 'receivables', creditSalesFilters: {} });
    account = { id: 4, name: 'PT Cakra', account_type: 'business', status: 'active', balance: 150_000 };
    account.transaction_count = 2;
    entries = [];
  });

  // The list and the statement are functions, so they answer with `account` and `entries` as they
  // stand when asked. Of the three payment methods a repayment may offer just the cash drawer: one
  // is credit itself, one is disabled.
  const reads = (): Answers => ({
    'GET /api/receivables': () => ({ data: { accounts: [account], summary: { total_receivable: account.balance } } }),
    'GET /api/receivables/4': () => ({ data: { account, transactions: entries } }),
    'GET /api/cashier-options': {
      data: {
        paymentMethods: {
          methods: [
            { key: 'credit', name: 'On account', type: 'credit', enabled: true },
            { key: 'cash', name: 'Laci depan', type: 'cash', enabled: true },
            { key: 'old', name: 'Old', type: 'cash', enabled: false },
          ],
        },
      },
    },
  });
  // The tests find the POST or PATCH at the head of the returned list, although the screen has
  // read accounts and statements before it.
  const show = async (t: TestContext, answers: Answers = {}) => {
    const sent = answerRequests(t, answers, reads());
    await renderReceivables();
    return sent;
  };
  const press = async (selector: string, shown: string) => {
    $(selector)!.click();
    await until(() => $(shown));
  };
  // Setting `value` from code fires no event, so the input event is sent by hand; it bubbles to
  // reach listeners on the form or the dialog around the field.
  const type = (name: string, value: string) => {
    const field = $<HTMLInputElement>(`.modal [name="${name}"]`)!;
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // Dispatching the event skips the browser's own field checks, so what is refused here is refused
  // by the screen's code. The wait is also over when the dialog has closed.
  const submit = async () => {
    $('#dialog-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => !$('.modal[aria-busy]'));
  };
  const total = () => $('.credit-total strong')!.textContent;
  const rows = () => $$('[data-entries] tr[data-row]').map(({ dataset }) => Number(dataset['row']));

  test('a statement adds up what its tab shows, and finds the number on the screen', async t => {
    entries = [
      entry(1, 'charge', { amount: 500, order_id: 9, order_number: 'A-9', payment_number: 'PAY-77' }),
      entry(2, 'repayment', { reversal_id: 3 }),
      entry(3, 'adjustment_debit', { reversed_transaction_id: 2 }),
      entry(4, 'adjustment_credit', { amount: 20.5, occurred_at: at('2026-05-20T09:01:59.999') }),
    ];
    await show(t);
    await press('[data-statement="4"]', '.credit-statement');
    // 500 charged less 20,5 credited makes 479,5. Entry 2 and its reversal 3 are left to the
    // repayment tab, where they cancel out to 0.
    assert.deepEqual([rows(), total()], [[1, 4], 'Rp479,5']);
    type('q', 'pay-77');
    assert.deepEqual([rows(), $('[data-order="9"]')!.textContent], [[1], 'PAY-77']);
    type('q', '');
    // The last minute counts whole.
    type('from', '2026-05-20T09:01');
    type('to', '2026-05-20T09:01');
    assert.deepEqual(rows(), [4]);
    type('to', '2026-05-20T09:00');
    assert.deepEqual([rows(), $('[data-range-fault]')!.textContent], [[], 'The end must be after the start.']);
    assert.equal($('[data-export]')!.getAttribute('aria-disabled'), 'true');

    $('[data-clear]')!.click();
    await until(() => rows().length === 2);
    $('[data-tab="repayment"]')!.click();
    await until(() => $('[data-tab="repayment"].active'));
    assert.deepEqual([rows(), total()], [[2, 3], 'Rp0']);
    $('[data-tab="all"]')!.click();
    await until(() => $('[data-tab="all"].active'));
    assert.deepEqual([rows().length, total()], [4, 'Rp479,5']);
  });

  test('a repayment whose reply got lost is booked once, and never more than is owed', async t => {
    let booked = 0;
    // Books 100.000 of the 150.000 and loses the reply. The stored time is cut down to the minute,
    // so it can lie before the moment the form was sent.
    const book = () => {
      booked += 1;
      account = { ...account, balance: 50_000 };
      const occurred_at = Math.floor(Date.now() / 60_000) * 60_000;
      entries = [entry(8, 'repayment', { amount: 100_000, payment_method_key: 'cash', occurred_at })];
      return lost();
    };
    const sent = await show(t, { 'POST /api/receivables/4/repayments': book });
    const opened = Date.now();
    await press('[data-statement="4"]', '[data-repay]');
    await press('[data-repay]', '#dialog-form');
    assert.deepEqual(
      [...$<HTMLSelectElement>('[name="payment_method_key"]')!.options].map(({ value }) => value),
      ['cash'],
    );
    const amount = $<HTMLInputElement>('[name="amount"]')!;
    // The proposed amount comes selected, so the first key typed replaces it.
    assert.deepEqual([amount.selectionStart, amount.selectionEnd], [0, amount.value.length]);
    type('amount', '150.000,01');
    await submit();
    assert.equal(booked, 0);
    type('amount', '100.000');
    await submit();
    assert.deepEqual([booked, $('.form-failure')!.hidden], [1, false]);
    // To the moment: a shift that began within the minute has the money in its drawer.
    assert.ok((sent[0]!.body as { occurred_at: number }).occurred_at >= opened);
    // Submitting again ends in the success toast with `booked` still 1: the repayment that went
    // through is taken as done rather than posted a second time.
    await submit();
    await until(() => $('.credit-statement'));
    assert.deepEqual([booked, toasts().at(-1), rows()], [1, 'Repayment recorded.', [8]]);
    assert.match($('.credit-account')!.textContent!, /Rp50\.000/);
    assert.match($('.credit-statement tbody')!.textContent!, /Laci depan/);
  });

  test('a repayment that was asked for earlier never takes the place of another customer', async t => {
    const statements = reads();
    await show(t);
    await press('[data-statement="4"]', '[data-repay]');
    let answer: (() => void) | undefined;
    const late = () =>
      new Promise(tell => (answer = () => tell((statements['GET /api/receivables/4'] as () => object)())));
    answerRequests(t, {}, { ...statements, 'GET /api/receivables/4': late });
    $('[data-repay]')!.click();
    await until(() => answer);
    $('[data-close-statement]')!.click();
    await press('[data-add]', '#dialog-form');
    type('name', 'Toko Baru');
    answer!();
    // Nothing is expected to change, so there is no condition to wait for; a short pause gives the
    // late statement its chance to overwrite the form.
    await new Promise(done => setTimeout(done, 20));
    assert.equal($<HTMLInputElement>('#dialog-form [name="name"]')?.value, 'Toko Baru');
  });

  test('whoever pays the amount on the receipt owes nothing more', async t => {
    // The balance of 91.945,74 reads 91.946 in whole rupiah. Typing that is 0,26 too much, yet it
    // is accepted and sent as the exact balance, which leaves no remainder.
    account.balance = 91_945.74;
    const sent = await show(t, { 'POST /api/receivables/4/repayments': { data: {} } });
    await press('[data-statement="4"]', '[data-repay]');
    await press('[data-repay]', '#dialog-form');
    type('amount', '91.946');
    await submit();
    assert.equal((sent[0]!.body as { amount: number }).amount, 91_945.74);
  });

  test('a booked repayment leaves no form behind, even when nothing can be read afterwards', async t => {
    await show(t, { 'POST /api/receivables/4/repayments': { data: {} } });
    await press('[data-statement="4"]', '[data-repay]');
    await press('[data-repay]', '#dialog-form');
    const broken = { 'GET /api/receivables': lost, 'GET /api/receivables/4': lost };
    // From here on both reads fail while the repayment still succeeds, so the form has to close on
    // the strength of the booking alone.
    answerRequests(t, { 'POST /api/receivables/4/repayments': { data: {} } }, broken);
    await submit();
    await until(() => toasts().length > 1);
    assert.equal($('#dialog-form'), null);
  });

  test('a booked repayment shows its statement again only where nobody has gone on', async t => {
    const done = { 'POST /api/receivables/4/repayments': { data: {} } };
    await show(t, done);
    await press('[data-statement="4"]', '[data-repay]');
    await press('[data-repay]', '#dialog-form');
    let answer: (() => void) | undefined;
    const late = () =>
      new Promise(tell => (answer = () => tell({ data: { accounts: [account], summary: { total_receivable: 0 } } })));
    answerRequests(t, done, { ...reads(), 'GET /api/receivables': late });
    await submit();
    // `submit` returns once the dialog is no longer busy, while the list is still being read; in
    // that gap the user opens another form.
    await until(() => answer);
    await press('[data-add]', '#dialog-form');
    type('name', 'Toko Baru');
    answer!();
    await new Promise(done => setTimeout(done, 50));
    assert.equal($<HTMLInputElement>('#dialog-form [name="name"]')?.value, 'Toko Baru');
  });

  test('a repayment is taken back once, though the reply gets lost', async t => {
    let reversed = 0;
    const reverse = () => {
      reversed += 1;
      entries = [
        entry(9, 'adjustment_debit', { reversed_transaction_id: 8 }),
        entry(8, 'repayment', { reversal_id: 9 }),
      ];
      return lost();
    };
    entries = [entry(8, 'repayment')];
    // The default tab leaves repayments out, and with them the button that reverses one, so the
    // tab that shows everything is preset for store 7.
    state.creditSalesFilters![7] = { statement: { tab: 'all', from: '', to: '', q: '', page: 1, size: 20 } };
    await show(t, { 'POST /api/receivables/4/repayments/8/reverse': reverse });
    await press('[data-statement="4"]', '[data-reverse]');
    await press('[data-reverse]', '#dialog-form');
    // Without a reason nothing is sent. Once it is typed, the first submission reverses and loses
    // its reply, and the next one reports success without reversing again.
    await submit();
    assert.equal(reversed, 0);
    type('reason', 'Salah akun');
    await submit();
    await submit();
    await until(() => $('.credit-statement'));
    assert.deepEqual([reversed, toasts().at(-1), rows()], [1, 'Repayment reversed.', [9, 8]]);
  });

  test('the opening balance of a customer stands in the list as soon as it is saved', async t => {
    const adjust = () => {
      // The 150.000 owed before and the opening 1.500.000 make 1.650.000.
      account = { ...account, balance: 1_650_000 };
      return { data: {} };
    };
    await show(t, { 'POST /api/receivables/4/adjustments': adjust });
    await press('[data-statement="4"]', '[data-adjust]');
    await press('[data-adjust]', '#dialog-form');
    type('memo', 'Saldo awal');
    for (const nothing of ['-5', '0']) {
      type('amount', nothing);
      await submit();
      assert.equal($('.field-error')!.textContent, 'Enter 1 or more.');
    }
    type('amount', '1.500.000');
    await submit();
    await until(() => /Rp1\.650\.000/.test($('#main-content')!.textContent!));
  });

  test('an account of a person is its own contact, and one with history stays', async t => {
    const sent = await show(t, { 'PATCH /api/receivables/4': { data: {} } });
    await press('[data-settings="4"]', '#dialog-form');
    assert.equal($('[data-delete]'), null);
    type('contact_name', 'Ibu Ani');
    // Setting `checked` fires no change event, so the form has to read the account type when it is
    // submitted. For an individual the typed contact 'Ibu Ani' gives way to the name, and the
    // credit limit and member, left empty, are sent as null.
    $<HTMLInputElement>('[name="account_type"][value="individual"]')!.checked = true;
    type('name', 'Ani');
    await submit();
    const { name, contact_name, credit_limit, member_id } = sent[0]!.body as ReceivableAccount;
    assert.deepEqual([name, contact_name, credit_limit, member_id], ['Ani', 'Ani', null, null]);
  });
});
