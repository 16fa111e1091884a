/*
 * Exercises `chooseCard` for a card whose owner isn't on the bill, with doubled service replies.
 * The tests follow the change of member as it goes to the service, the question asked when the
 * bill gets dearer, the way back to the former member, and the refusals that come before any
 * change. `sent` collects the requests, so the tests can compare what was asked of the service
 * with what the register shows afterwards.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { useCheckout } from '../checkout.fixture';
import type { CardRow } from '../tender/member-cards';
import { clearDraft, rememberChoice, rememberedChoice } from '../tender/remembered-choice';
import { chooseCard } from './member-card-charge';
import type { PaymentDialog } from './payment-dialog';

const CHANGE = 'PATCH /api/orders/101/checkout-adjustments';

describe('charging the card of somebody who is not on the bill', () => {
  useCheckout();
  // The balance of 50,000 covers the 36,000 charged below and falls one short of 50,001.
  const cards = [{ id: 60, balance: 50_000, active: 1, eligible: 1, prepaid_enabled: 1 }];
  const card = { id: 60, member_id: 6 } as CardRow;
  const reads = {
    'GET /api/members/5/wallet': { data: { member: { id: 5 }, cards: [] } },
    'GET /api/members/6/wallet': { data: { member: { id: 6 }, cards } },
    'GET /api/cashier-options': () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
    'GET /api/cashier-profile': () => ({ data: state.cashierProfile! }),
  };
  // Member 5 is on the bill and the card belongs to member 6, so `chooseCard` has to add the
  // owner. `adjustable` says whether it may.
  const payment = (adjustable: boolean) =>
    ({
      order: savedOrder(),
      form: document.body,
      wallets: new Map(),
      members: [{ id: 5 }],
      methods: [],
      adjustable,
      isCurrent: () => true,
    }) as unknown as PaymentDialog;

  test('asks the service itself to add the owner, also where the register works from its own database', async t => {
    const written: object[] = [];
    connectAllBut({
      offline: {
        // The register works from its own database here, yet the change of member is still
        // expected among the requests to the service.
        localFirstEnabled: () => true,
        offlineReadResponse: () => undefined,
        readInteractiveLocalPosData: (async () => ({ revision: 4 })) as never,
      },
      orders: {
        refreshLocalPushedOrder: async (_event, committed) => {
          const { order, watermark } = committed!;
          // Notes the member and the watermark with which the service's bill is stored. The 4
          // expected below is the revision that the local data reports.
          written.push([order.member_id, watermark]);
          return order;
        },
      },
    });
    const sent = answerRequests(t, {
      ...reads,
      [CHANGE]: { data: savedOrder({ member_id: 6 }) },
    });
    globalThis.NalvoCheckoutTender = { clearDraft } as typeof globalThis.NalvoCheckoutTender;
    // The payment that opens anew starts from the card.
    rememberChoice(savedOrder(), { cardId: '60' });
    // The price doesn't rise, so no question comes up and the payment opens again at once.
    await chooseCard(payment(true), card, 36_000);
    delete globalThis.NalvoCheckoutTender;
    // The draft is dropped only on the way back to the former price, so the chosen card outlives
    // this reopening.
    assert.equal(rememberedChoice(savedOrder())?.cardId, '60');
    const change = sent.find(({ request }) => request === CHANGE)?.body;
    assert.deepEqual(change, { action: 'member', member_id: 6, expected_update_time: 1000 });
    assert.deepEqual([written, state.order?.member_id], [[[6, 4]], 6]);
  });

  test('asks first where the bill costs more then, and leaves it as it was for whoever wants to keep its discount', async t => {
    // Member 6 costs the bill its discount: 36,000 becomes 40,000, which is what brings up the
    // question.
    const priceOf = (member: number | null) => (member === 6 ? 40_000 : 36_000);
    let isCurrent = true;
    let isImpatient = false;
    const sent = answerRequests(t, {
      ...reads,
      [CHANGE]() {
        // For "Back at once" the payment is left while the first change is still under way, before
        // there is anything to ask.
        isCurrent &&= !isImpatient;
        const { member_id } = sent.at(-1)!.body as { member_id: number | null };
        // `sent` grows with each request, so each reply carries a later update time than the one
        // before.
        return { data: savedOrder({ member_id, grand_total: priceOf(member_id), update_time: 1000 + sent.length }) };
      },
    });
    // Each row holds the answer, the members sent to the service in order, and the amount in the
    // form at the end. [6, 5] means that the owner was added and then replaced by the former
    // member; undefined means that no payment form is open.
    for (const [answer, members, due] of [
      ['no', [6, 5], '36000'],
      ['yes', [6], '40000'],
      ['Back', [6, 5], undefined],
      ['Back at once', [6, 5], undefined],
    ] as const) {
      // Emptied in place, because the replies above read the same array.
      sent.length = 0;
      state.order = null;
      isCurrent = true;
      isImpatient = answer === 'Back at once';
      const opened = { ...payment(true), order: savedOrder({ member_id: 5 }), isCurrent: () => isCurrent };
      const chosen = chooseCard(opened, card, 36_000);
      if (!isImpatient) {
        await until(() => $('.question'));
        assert.match($('.question p')!.textContent, /36\.000 → Rp40\.000/);
      }
      // Leaving while the question is up counts as no: member 5 comes back, but the payment
      // doesn't.
      if (answer === 'Back') {
        isCurrent = false;
        state.route = 'dashboard';
        closeModal();
      } else $(`[data-answer="${answer}"]`)?.click();
      await chosen;
      const changes = sent.filter(({ request }) => request === CHANGE);
      const changed = changes.map(({ body }) => (body as { member_id: number }).member_id);
      assert.deepEqual([changed, $<HTMLInputElement>('[name="amount"]')?.value], [members, due]);
    }
  });

  test('is refused once somebody has paid, and for a card that holds too little', async t => {
    const sent = answerRequests(t, { 'GET /api/members/6/wallet': { data: { member: { id: 6 }, cards } } });
    // The wallet is read before either refusal, hence two requests in all and no change of the
    // bill.
    await assert.rejects(chooseCard(payment(false), card, 36_000), /Choose a member attached/);
    await assert.rejects(chooseCard(payment(true), card, 50_001), /Card unavailable/);
    assert.equal(sent.length, 2);
  });
});
