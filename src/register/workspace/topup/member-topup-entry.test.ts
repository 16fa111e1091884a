/*
 * Tests the top-up of a member through `openPosMemberTopup`, with doubles for the service's
 * replies, the page and the dialog. Each test puts its own `NalvoMemberTopup` in the global place
 * and keeps what it is given, so that it can call `submit` as the dialog would or look at the card
 * chosen. The tests share one `state`, so the session and outlet that they set are cleared in
 * their `after` hooks.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { state } from '../../../shell/state';
import { openPosMemberTopup } from './member-topup-entry';
import type { TopupContext, TopupInput } from './topup';

describe('a top-up of a member', () => {
  usePage(MAIN_PAGE);

  // One story whose steps build on each other: a lost reply, a second opening, the repeat,
  // accepted payments, a change of outlet and a missing right.
  test('may have been booked when its reply is lost: the same has its id until an answer comes', async t => {
    connectAllBut({ framework: { renderClassic: async () => {} } });
    drawMainPage();
    const rights = { payments: { create: true } };
    Object.assign(state, { boot: sessionOf({ permissions: rights }), storeId: 7, route: 'classic' });
    // `balance` and `answer` are read at each request, so assigning them later changes what the
    // service says from then on.
    let balance = 20_000;
    let answer: () => object = () => refused(502, 'BAD_GATEWAY');
    const wallet = () => ({
      data: { member: { id: 5, name: 'Ayu' }, cards: [{ id: 4, balance }], payment_methods: [] },
    });
    const reads = {
      'GET /api/members/5/wallet': wallet,
      'GET /api/cashier-profile': () => ({ data: { print_rules: {} } }),
    };
    const sent = answerRequests(t, { 'POST /api/members/5/topups': () => answer() }, reads);
    let context!: TopupContext;
    const open = (given: TopupContext) => {
      context = given;
    };
    globalThis.NalvoMemberTopup = { open } as never;
    t.after(() => {
      globalThis.NalvoMemberTopup = undefined;
      Object.assign(state, { boot: null, storeId: null });
    });
    await openPosMemberTopup(5, 4);
    assert.equal(context.warning, null);
    // The sender drops the `request_id` given here, so the ids counted below are its own.
    const pay = (amount: number) =>
      context.submit({ member_card_account_id: 4, amount, request_id: `${amount}` } as TopupInput);
    // Distinct ids among the bodies sent, which is the number of separate top-ups the service
    // would see.
    const names = () => [...new Set(sent.map(({ body }) => (body as { request_id: string }).request_id))];

    await assert.rejects(pay(50_000));
    // From 20,000 to 70,000, as if the first 50,000 had been booked although its reply was lost.
    balance = 70_000;
    // Whoever opens it again hears of it, and the same is booked once.
    await openPosMemberTopup(5, 4);
    assert.match(context.warning!, /^The top-up before may have been recorded: the card now holds Rp70\.000\./);
    await assert.rejects(pay(50_000));
    assert.equal(names().length, 1);
    answer = () => ({ data: { transaction: { id: 1 }, plan: { pay_amount: 60_000, credit_amount: 60_000 } } });
    for (let twice = 0; twice < 2; twice++) await pay(60_000);
    // Both attempts at 50,000 share one id. Each 60,000 was answered and so took a new one, which
    // makes 1 + 2 = 3.
    assert.equal(names().length, 3);
    await openPosMemberTopup(5, 4);
    assert.equal(context.warning, null);

    // The dialog was opened for outlet 7, so its `submit` must refuse once another outlet is set.
    state.storeId = 8;
    await assert.rejects(pay(60_000), /The outlet changed/);

    state.boot = sessionOf();
    await openPosMemberTopup(5);
    assert.deepEqual(toasts(), ['You do not have permission to record payments.']);
  });

  test('goes to the card whose button was pressed, though that one has just got its id of the service', async t => {
    Object.assign(state, { boot: sessionOf({ permissions: { payments: { create: true } } }), storeId: 7 });
    const wallet = { member: { id: 5, name: 'Ayu' }, cards: [{ id: 4 }, { id: 8 }, { id: 9 }], payment_methods: [] };
    answerRequests(t, { 'GET /api/members/5/wallet': { data: wallet }, 'GET /api/cashier-profile': { data: {} } });
    // The local id -2157385 leads to card 8. Card 4 has no mapping and `null` names no card, so
    // both arrive unchanged.
    state.offlineMode.mappings = { member_card_accounts: { '-2157385': 8 } };
    const opened: (number | null | undefined)[] = [];
    globalThis.NalvoMemberTopup = { open: ({ cardId }: TopupContext) => opened.push(cardId) } as never;
    t.after(() => {
      globalThis.NalvoMemberTopup = undefined;
      Object.assign(state, { boot: null, storeId: null });
      delete state.offlineMode.mappings;
    });
    for (const card of [4, -2_157_385, null]) await openPosMemberTopup(5, card);
    assert.deepEqual(opened, [4, 8, null]);
  });

  test('opens the drawer for its cash, as a sale does, and is done however long the list of members takes', async t => {
    const pulses: unknown[] = [];
    // The list of members never finishes loading here, so the test would hang if the top-up waited
    // for it.
    connectAllBut({
      framework: { renderClassic: () => new Promise(() => {}) },
      devices: { pulseCashDrawer: async () => pulses.push(submitted) as never },
    });
    const rights = { payments: { create: true } };
    Object.assign(state, { boot: sessionOf({ permissions: rights }), storeId: 7, route: 'classic' });
    const methods = [
      { key: 'cash', type: 'cash' },
      { key: 'qris', type: 'transfer' },
    ];
    const wallet = { member: { id: 6, name: 'Ayu' }, cards: [{ id: 4, balance: 0 }], payment_methods: methods };
    const plan = { pay_amount: 50_000, credit_amount: 50_000 };
    answerRequests(
      t,
      { 'POST /api/members/6/topups': { data: { transaction: { id: 1 }, plan } } },
      { 'GET /api/members/6/wallet': { data: wallet }, 'GET /api/cashier-profile': { data: {} } },
    );
    let context!: TopupContext;
    globalThis.NalvoMemberTopup = { open: (given: TopupContext) => (context = given) } as never;
    t.after(() => {
      globalThis.NalvoMemberTopup = undefined;
      Object.assign(state, { boot: null, storeId: null });
    });
    await openPosMemberTopup(6, 4);
    // The drawer double above reads this variable when it is called, so it records the method
    // being paid with at that moment.
    let submitted = '';
    for (submitted of ['qris', 'cash'])
      await context.submit({ member_card_account_id: 4, amount: 50_000, payment_method_key: submitted } as TopupInput);
    // Both payments go through, but only the one in cash opens the drawer.
    assert.deepEqual(pulses, ['cash']);
  });
});
