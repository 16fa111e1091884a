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

  test('is not sent changed while the first one may have been booked', async t => {
    connectAllBut({ framework: { renderClassic: async () => {} } });
    drawMainPage();
    const rights = { payments: { create: true } };
    Object.assign(state, { boot: sessionOf({ permissions: rights }), storeId: 7, route: 'classic' });
    let balance = 20_000;
    const lost = () => refused(502, 'BAD_GATEWAY');
    const wallet = () => ({
      data: { member: { id: 5, name: 'Ayu' }, cards: [{ id: 4, balance }], payment_methods: [] },
    });
    const reads = {
      'GET /api/members/5/wallet': wallet,
      'GET /api/cashier-profile': () => ({ data: { print_rules: {} } }),
    };
    const sent = answerRequests(t, { 'POST /api/members/5/topups': lost }, reads);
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
    const pay = (amount: number, request_id: string) =>
      context.submit({ member_card_account_id: 4, amount, request_id } as TopupInput);

    await assert.rejects(pay(50_000, 'one'));
    // Nothing has arrived: another amount may go out.
    await assert.rejects(pay(60_000, 'two'), /BAD_GATEWAY|reach/);
    balance = 80_000;
    await assert.rejects(pay(70_000, 'three'), /Rp80\.000/);
    await assert.rejects(pay(60_000, 'two'), /BAD_GATEWAY|reach/);
    assert.deepEqual(
      sent.map(({ body }) => (body as TopupInput).request_id),
      ['one', 'two', 'two'],
    );
    state.storeId = 8;
    await assert.rejects(pay(60_000, 'two'), /The outlet changed/);

    state.boot = sessionOf();
    await openPosMemberTopup(5);
    assert.deepEqual(toasts(), ['You do not have permission to record payments.']);
  });
});
