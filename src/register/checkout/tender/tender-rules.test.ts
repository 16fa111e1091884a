/*
 * Checks with worked amounts how an entry becomes money, a payment request and expected points,
 * and how methods, cards and remembered choices are offered. The tables for money and points start
 * from one usual situation, and a row names just the fields that differ from it. Request bodies
 * are compared as whole objects, so a key too many fails as surely as a wrong amount. The last
 * test works on state that outlives a single call, so its steps depend on their order.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Member, MemberWallet, Order, PaymentMethod, PointRules } from '../../../shared/records';
import { expectedEarnedPoints } from './expected-points';
import { cardRows, filterCards } from './member-cards';
import { methodGroups } from './method-groups';
import { paymentBody } from './payment-body';
import { clearDraft, rememberChoice, rememberedChoice } from './remembered-choice';
import { preview, type TenderEntry } from './tender-preview';

/**
 * The key falls back to the type, so a test passes a key just where the two must differ, as with
 * 'wallet' for a member card.
 */
const method = (type: PaymentMethod['type'], key: string = type, enabled = true) =>
  ({ key, type, name: key, enabled }) as PaymentMethod;

describe('what an entry means in money', () => {
  test('fills the bill, gives change, and keeps it as a tip when asked', () => {
    // Expected numbers stand in the order received, pointsAmount, amount, change, tip. In the
    // fourth row 100 points at 100 pay 10,000 of 85,000, which leaves 75,000 open; 80,000 in cash
    // then gives 5,000 change. A free method takes the whole bill before `received` is read, so
    // 'none' does no harm there.
    const cases: [Partial<TenderEntry>, number[]][] = [
      [{ received: '100000' }, [100_000, 0, 85_000, 15_000, 0]],
      [{ received: 100_000, keepTip: true }, [100_000, 0, 85_000, 0, 15_000]],
      [{ received: 50_000, pointValue: 0 }, [50_000, 0, 50_000, 0, 0]],
      [{ received: 80_000, points: '100', pointValue: 100 }, [80_000, 10_000, 75_000, 5_000, 0]],
      [{ method: method('qris'), received: 85_000, keepTip: true }, [85_000, 0, 85_000, 0, 0]],
      [{ method: method('points'), received: 9, points: 100, pointValue: 100 }, [0, 10_000, 0, 0, 0]],
      [{ method: method('free'), received: 'none' }, [85_000, 0, 85_000, 0, 0]],
      [{ method: null, received: 7 }, [7, 0, 0, 0, 0]],
      // Cents that nobody sees.
      [{ due: 16_726.25, received: 16_726 }, [16_726.25, 0, 16_726.25, 0, 0]],
      [{ due: 18_362.5, method: method('qris'), received: 18_363 }, [18_362.5, 0, 18_362.5, 0, 0]],
      [{ due: 0.25, received: 0 }, [0.25, 0, 0.25, 0, 0]],
      [{ due: 16_726.25, received: 16_725 }, [16_725, 0, 16_725, 0, 0]],
    ];
    for (const [entry, expected] of cases) {
      // The entry is spread last, so a row can replace the usual bill and method, even with null.
      const { received, pointsAmount, amount, change, tip } = preview({
        due: 85_000,
        method: method('cash'),
        ...entry,
      });
      assert.deepEqual([received, pointsAmount, amount, change, tip], expected, JSON.stringify(entry));
    }
  });

  test('refuses what cannot be a payment', () => {
    // Each row breaks one rule of a cash payment on 85,000. 900 points at 100 would pay 90,000,
    // more than is due, and 50,000 can't leave a tip because the bill isn't settled yet.
    const cases: [Partial<TenderEntry>, string][] = [
      [{ due: -1 }, 'Invalid payment amount.'],
      [{ received: 'x' }, 'Invalid payment amount.'],
      [{ received: 2 ** 53 }, 'Invalid payment amount.'],
      [{ points: -1 }, 'Invalid payment amount.'],
      [{ points: 1, pointValue: 0 }, 'Invalid payment amount.'],
      [{ points: 900, pointValue: 100 }, 'Points exceed the remaining balance.'],
      [{ method: method('card'), received: 85_000.01 }, 'Payment exceeds the remaining balance.'],
      [{ received: 50_000, keepTip: true }, 'Cannot keep change as tip on a partial payment.'],
    ];
    // With an object as the expectation, `assert.throws` compares the whole message, so a changed
    // wording fails too.
    for (const [entry, message] of cases)
      assert.throws(() => preview({ due: 85_000, method: method('cash'), ...entry }), { message });
  });

  test('becomes the request that records the payment', () => {
    const form = { split_people: '1', member_id: '', reference: '', method_key: 'old', amount: '100000' };
    const due = 85_000;
    const kept = { ...form, keep_change_as_tip: 'on' };
    // Form values are strings, and the amounts leave as numbers. The 100,000 typed is sent as
    // `tendered_amount`, while `amount` is the 85,000 that goes on the bill; the key of the chosen
    // method replaces 'old'.
    assert.deepEqual(paymentBody(kept, { due, method: method('cash'), keepTip: true }), {
      split_people: '1',
      member_id: '',
      reference: '',
      method_key: 'cash',
      amount: 85_000,
      tendered_amount: 100_000,
      keep_change_as_tip: true,
    });
    // The form still carries the tip flag from cash, but for a card neither that flag nor a
    // tendered amount may reach the request. The member, card and points fields go along as they
    // were typed.
    const card = { ...kept, amount: '40000', member_id: '5', member_card_account_id: '51', points_used: '3' };
    assert.deepEqual(paymentBody(card, { due, method: method('member_card', 'wallet') }), {
      split_people: '1',
      member_id: '5',
      member_card_account_id: '51',
      points_used: '3',
      reference: '',
      amount: 40_000,
      method_key: 'wallet',
    });
    // A free payment covers the full 85,000 without any amount in the form. The 9 points are set
    // to 0 so that none are spent, and the reference is dropped.
    assert.deepEqual(paymentBody({ reference: 'x', points_used: '9' }, { due, method: method('free') }), {
      points_used: 0,
      amount: 85_000,
      method_key: 'free',
    });
    // An empty reference is left out for a transfer, though the cash request above keeps it.
    assert.ok(!('reference' in paymentBody({ ...form, amount: '5' }, { due, method: method('transfer') })));
    assert.throws(() => paymentBody(form, { due, method: null }), { message: 'Choose a payment method.' });
    // Zero is refused while 85,000 is due, yet accepted when nothing is due, so that an empty bill
    // can still be closed.
    const nothing = { ...form, amount: '0' };
    assert.throws(() => paymentBody(nothing, { due, method: method('cash') }), { message: 'Invalid payment amount.' });
    assert.equal(paymentBody(nothing, { due: 0, method: method('cash') }).amount, 0);
  });
});

test('points are told for the payment that settles the bill, and only where they can be known', () => {
  // One point for each full 10,000 spent: 95,000 gives 9, and the remaining 5,000 gives nothing.
  const order = { member_id: 5, grand_total: 95_000, paid_total: 0, payments: [] } as unknown as Order;
  const rules = { earning_enabled: true, earn_spend_amount: 10_000, earn_points: 1 } as PointRules;
  const level = (point_multiplier: number) => ({
    id: 1,
    eligible: 1,
    active: 1,
    level: { id: 2, active: 1, point_multiplier },
  });
  const wallet = (cards: object[] | undefined = []) => ({ point_rules: rules, cards }) as MemberWallet;
  const member = { id: 5, active: 1, level_id: null } as Member;
  // An order with 45,000 already paid, so that another 50,000 settles the 95,000.
  const paid = (more: object) => ({
    ...order,
    paid_total: 45_000,
    payments: [{ status: 'paid', amount: 45_000, ...more }],
  });
  const usual = { order, method: method('cash'), amount: 95_000, primaryMember: member, primaryWallet: wallet() };
  // Null means the points can't be known, 0 that there are none. The card level doubles 9 to 18,
  // and a birthday adds 5 for 23. An earlier tip of 6,000 leaves 89,000 that counts, so 8 points;
  // an earlier free payment takes off its whole 45,000, so 5. A `level_id` of null is a known lack
  // of a tier, while a missing one makes the answer null.
  const cases: [string, object, number | null][] = [
    ['plain', {}, 9],
    ['a card level', { primaryWallet: wallet([level(2), level(1.5)]) }, 18],
    ['a birthday', { primaryWallet: wallet([level(2)]), order: { ...order, birthday_reward_points: 5 } }, 23],
    ['another card pays', { primaryWallet: wallet([level(2)]), method: method('member_card'), cardId: '7' }, 9],
    ['partial', { amount: 90_000 }, 0],
    ['earned before', { order: { ...order, points_earned: 3 } }, 0],
    ['an earlier tip', { amount: 50_000, order: paid({ cash_tip_amount: 6_000 }) }, 8],
    ['earlier points', { amount: 50_000, order: paid({ points_amount: 6_000 }) }, 8],
    ['earlier gift', { amount: 50_000, order: paid({ payment_method_key: 'free' }) }, 5],
    ['the older tier', { primaryMember: { ...member, level_multiplier: 3 } }, 27],
    ['no tier at all', { primaryMember: { id: 5, active: 1 } }, null],
    ['an unknown member', { primaryMember: { ...member, id: 6 } }, null],
    ['an inactive member', { primaryMember: { ...member, active: 0 } }, 0],
    ['no wallet', { primaryWallet: null }, null],
    ['the outlet’s rules, no cards', { primaryWallet: null, pointRules: rules }, null],
    ['earning off', { primaryWallet: { point_rules: { ...rules, earning_enabled: 0 } } }, 0],
    ['no spend unit', { primaryWallet: { ...wallet(), point_rules: { ...rules, earn_spend_amount: 0 } } }, 0],
  ];
  for (const [name, more, points] of cases)
    assert.equal(expectedEarnedPoints({ ...usual, ...more } as typeof usual), points, name);
});

test('the usual methods get tiles, the rest a list, and some neither', () => {
  // The tiles come in an order of their own, since the member card precedes `qris` here. Cash
  // under the key 'float' goes to the list; points, the disabled cash, the free method and the
  // second member card appear in neither group.
  const methods = [
    method('qris'),
    method('cash', 'float'),
    method('points'),
    method('cash', 'cash', false),
    method('member_card'),
    method('credit'),
    method('free'),
    method('member_card', 'old-card'),
  ];
  const { primary, other } = methodGroups(methods);
  assert.deepEqual(
    [primary, other].map(group => group.map(({ key }) => key)),
    [
      ['member_card', 'qris'],
      ['float', 'credit'],
    ],
  );
});

test('all cards are listed, and found by number, name or phone', () => {
  // By default a card can pay. Cards 2, 3 and 4 each fail for another reason: no balance, frozen,
  // and an inactive member.
  const card = (id: number, more = {}) => ({ id, card_number: `N-${id}`, balance: 5, prepaid_enabled: 1, ...more });
  const members = [
    {
      id: 1,
      name: 'Laras',
      phone: '0812 555',
      active: 1,
      member_cards: [card(1), card(2, { balance: 0 }), card(3, { frozen: 1 })],
    },
    { id: 2, name: 'Bima', phone: '+62813445', active: 0, member_cards: [card(4)] },
    { id: 3, name: 'Sinta', phone: '' },
  ] as unknown as Member[];
  // Cards that can't pay are still listed, just marked as not available. A member without
  // `member_cards` adds no row.
  const rows = cardRows(members);
  assert.deepEqual(
    rows.map(({ id, member_id, available }) => [id, member_id, available]),
    [
      [1, 1, true],
      [2, 1, false],
      [3, 1, false],
      [4, 2, false],
    ],
  );
  const found = (query: string) => filterCards(rows, query).map(({ id }) => id);
  // A local number finds an international one: '0813 44' matches '+62813445' despite the space and
  // the leading zero.
  assert.deepEqual(found('0813 44'), [4]);
  rows[0]!.card_number = '8801-2345';
  assert.deepEqual(found('8801-23'), [rows[0]!.id], 'as it stands on the card');
  // Spaces around the query and upper or lower case don't matter. A phone number brings all three
  // cards of its member, and an empty query brings every row.
  assert.deepEqual([found(' 555 '), found('n-4'), found('BIMA'), found('')], [[1, 2, 3], [4], [4], [1, 2, 3, 4]]);
});

test('a choice is kept for its own bill, field by field', () => {
  const bill = { store_id: 12, id: 4051 };
  rememberChoice(bill, { methodKey: 'cash', amount: '5' });
  // The second call changes the amount alone and must leave the method in place.
  rememberChoice(bill, { amount: '6' });
  assert.deepEqual(rememberedChoice(bill), { methodKey: 'cash', amount: '6' });
  // Bill ids may repeat between outlets, so the same id under another `store_id` finds nothing.
  assert.equal(rememberedChoice({ store_id: 1, id: 4051 }), undefined);
  clearDraft(bill);
  assert.equal(rememberedChoice(bill), undefined);
});
