import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { state } from '../../../shell/state';
import { useCheckout } from '../checkout.fixture';
import type { CardRow } from '../tender/member-cards';
import { chooseCard } from './member-card-charge';
import type { PaymentDialog } from './payment-dialog';

const CHANGE = 'PATCH /api/orders/101/checkout-adjustments';

describe('charging the card of somebody who is not on the bill', () => {
  useCheckout();
  const cards = [{ id: 60, balance: 50_000, active: 1, eligible: 1, prepaid_enabled: 1 }];
  const card = { id: 60, member_id: 6 } as CardRow;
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
        localFirstEnabled: () => true,
        offlineReadResponse: () => undefined,
        readInteractiveLocalPosData: (async () => ({ revision: 4 })) as never,
      },
      orders: {
        refreshLocalPushedOrder: async (_event, committed) => {
          const { order, watermark } = committed!;
          written.push([order.member_id, watermark]);
          return order;
        },
      },
    });
    const sent = answerRequests(t, {
      'GET /api/members/6/wallet': { data: { member: { id: 6 }, cards } },
      [CHANGE]: { data: savedOrder({ member_id: 6 }) },
      'GET /api/cashier-options': { data: {} },
      'GET /api/cashier-profile': { data: state.cashierProfile! },
    });
    await chooseCard(payment(true), card, 36_000);
    const change = sent.find(({ request }) => request === CHANGE)?.body;
    assert.deepEqual(change, { action: 'member', member_id: 6, expected_update_time: 1000 });
    assert.deepEqual([written, state.order?.member_id], [[[6, 4]], 6]);
  });

  test('is refused once somebody has paid, and for a card that holds too little', async t => {
    const sent = answerRequests(t, { 'GET /api/members/6/wallet': { data: { member: { id: 6 }, cards } } });
    await assert.rejects(chooseCard(payment(false), card, 36_000), /Choose a member attached/);
    await assert.rejects(chooseCard(payment(true), card, 50_001), /Card unavailable/);
    assert.equal(sent.length, 2);
  });
});
