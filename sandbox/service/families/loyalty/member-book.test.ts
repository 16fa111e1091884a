/*
 * Members' cards, points and top-ups are tried through the real routes, on an in-memory service
 * filled with the demo business. One service and one signed-in user serve all the tests, and what
 * a test leaves behind stays: the card sold in one is used by the two after it, which therefore
 * can't run alone. `ask` turns error replies into exceptions, and `checkBook` compares balances
 * with the rows behind them at the end of most tests. Some rows are changed directly through
 * `records` to set up a case.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type {
  Member,
  MemberCardType,
  MemberWallet,
  Order,
  PointRules,
  TopupPlan,
} from '../../../../src/shared/records';
import type { TopupRow } from '../../../../src/shared/requests/service/loyalty';
import { errorReply, serviceRoutes } from '../../create-service';
import { demoBusiness, type Row } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { newRoutes, type Routes, type Service } from '../../service';

const DAMAR = 4;
const CASH = { store_id: 1, payment_method_key: 'cash' };

describe('what members hold', () => {
  let service: Service;
  let routes: Routes;
  let close: () => void;
  let Cookie: string;

  before(async () => {
    const business = demoBusiness();
    const opened = await openService(':memory:', business);
    ({ service, close } = opened);
    routes = newRoutes().route('/', serviceRoutes(service));
    // Without this handler a refusal wouldn't come back as the JSON `error` that `ask` reads.
    routes.onError(errorReply);
    Cookie = `kuvo_session=${service.accounts.signIn(service.accounts.find(business.users[0]!.email)!, null)}`;
  });
  after(() => close());

  // A call without a body spreads `undefined`, which adds nothing to the request.
  const send = (method: string, path: string, body?: object) =>
    routes.request(path, { method, headers: { Cookie }, ...(body && { body: JSON.stringify(body) }) });
  // Throws the service's own message, which lets the tests match a refusal by its words.
  async function ask<T>(method: string, path: string, body?: object): Promise<T> {
    const reply = await send(method, path, body);
    const { data, error } = (await reply.json()) as { data: T; error?: { message: string } };
    if (error) throw new Error(error.message);
    return data;
  }
  const wallet = (id = DAMAR) => ask<MemberWallet>('GET', `/api/members/${id}/wallet?store_id=1`);
  // Gives the balance of the last card and the member's points as a pair, such as [210000, 5]. The
  // member must have a card.
  const held = async (id = DAMAR) => {
    const { member, cards } = await wallet(id);
    return [cards.at(-1)!.balance, member.points_balance];
  };
  // An unpaid order for ten of item 1. Fields in `more` override the usual ones, which is how a
  // bill gets its member.
  const bill = (more = {}) =>
    ask<Order>('POST', '/api/orders', {
      store_id: 1,
      channel: 'dine_in',
      sales_type_id: 1,
      lines: [{ item_id: 1, quantity: 10, variant_ids: [], toppings: [] }],
      ...more,
    });

  /** Every balance is the sum of its rows. */
  function checkBook(): void {
    // No rows add up to 0, so a member who never earned anything must have a balance of 0 as well.
    const total = (type: string, where: Record<string, number>, field: string) =>
      service.records.list(type, { where }).reduce((sum, row) => sum + Number(row[field]), 0);
    for (const { id, member_cards = [], points_balance = 0 } of service.records.list<Member & Row>('members')) {
      assert.equal(total('point-transactions', { member_id: id }, 'points'), points_balance, `points of ${id}`);
      for (const card of member_cards)
        assert.equal(total('wallet-transactions', { member_card_account_id: card.id }, 'amount'), card.balance);
    }
  }

  test('every point has a row that says where it came from', async () => {
    checkBook();
    // The balance goes in as text, as a form would send it. Setting it by hand must also write a
    // point row, or the `checkBook` at the end would fail.
    await ask('PATCH', `/api/resources/members/${DAMAR}`, { points_balance: '40' });
    const gift = { store_id: 1, type: 'points', points: 2.5, reason: 'Birthday gift', request_id: 'gift' };
    // The same `request_id` sent twice counts once: 40 + 2.5 = 42.5, not 45.
    for (const body of [gift, gift]) await ask('POST', `/api/members/${DAMAR}/gifts`, body);
    assert.equal((await wallet()).member.points_balance, 42.5);
    await ask('POST', `/api/members/${DAMAR}/points/clear`, { store_id: 1 });
    assert.equal((await wallet()).member.points_balance, 0);
    checkBook();
  });

  test('a bill earns its points once, though most were spent before it was refunded', async () => {
    const { id, grand_total: amount } = await bill({ member_id: DAMAR });
    const points = async () => (await wallet()).member.points_balance!;
    const pay = () => ask<Order>('POST', `/api/orders/${id}/payments`, { method_key: 'cash', amount });
    const { payments } = await pay();
    const earned = await points();
    assert.ok(earned > 0);
    // The earned points are gone before the refund, and the gift leaves 2 for it to take.
    await ask('POST', `/api/members/${DAMAR}/points/clear`, { store_id: 1 });
    const left = { store_id: 1, type: 'points', points: 2, reason: 'Birthday gift', request_id: 'left' };
    await ask('POST', `/api/members/${DAMAR}/gifts`, left);
    await ask('POST', `/api/payments/${payments[0]!.id}/refund`, {});
    // The refund can't take more than is there, so the balance stops at 0 instead of going below
    // it.
    assert.equal(await points(), 0);
    await pay();
    // Paying again brings back the 2 points that the refund took, not the full earnings a second
    // time.
    assert.equal(await points(), 2);
    // Leaves DAMAR at 0 points, which the exact sums in the card test further down start from.
    await ask('POST', `/api/members/${DAMAR}/points/clear`, { store_id: 1 });
    checkBook();
  });

  test('members earn points wherever they joined', async () => {
    const atRegister = await ask<Member>('POST', '/api/resources/members', { name: 'Ayu', phone: '0812999' });
    // This member is put straight into the records, without a `level_id`, and must earn like the
    // one who signed up through the route.
    const before = { company_id: 1, name: 'Bima', phone: '0812998', active: true, member_cards: [], points_balance: 0 };
    const tier = service.records.create('member-levels', { company_id: 1, name: 'Dua kali', point_multiplier: 2 });
    // Each case is a member, the fields to change first and the expected multiplier. The last one
    // gives the first member a level that doubles points.
    const cases: [{ id: number }, object, number][] = [
      [atRegister, {}, 1],
      [service.records.create('members', before), {}, 1],
      [atRegister, { level_id: tier.id }, 2],
    ];
    const { rules } = service.records.get<Row & { rules: PointRules }>('member-points-settings', 1)!;
    for (const [{ id }, fields, times] of cases) {
      await ask('PATCH', `/api/resources/members/${id}`, fields);
      const order = await bill({ member_id: id });
      const pay = { method_key: 'cash', amount: order.grand_total };
      const { points_earned } = await ask<Order>('POST', `/api/orders/${order.id}/payments`, pay);
      // Only full steps of spending count. At 2 points per 50,000, a bill of 120,000 has two full
      // steps and earns 4, or 8 with the doubling level.
      const once = Math.floor(order.grand_total / Number(rules.earn_spend_amount)) * Number(rules.earn_points);
      assert.equal(points_earned, once * times);
    }
  });

  test('a bill has the prices of whoever is its member, however late they are chosen', async () => {
    const { records } = service;
    const guest = records.list<Member & Row>('members').find(row => row.card_discount_type === 'member_price')!;
    // A low member price on the item that `bill` orders makes the two totals differ.
    records.change('items', records.get('items', 1)!, { member_price: 1000 });
    // The order passed in supplies the expected version, so a second change has to start from the
    // order that the first one returned.
    const choose = async (order: Order, member_id: number | null) =>
      ask<Order>('PATCH', `/api/orders/${order.id}/checkout-adjustments`, {
        action: 'member',
        member_id,
        expected_update_time: order.update_time,
      });
    const [usual, special] = [await bill(), await bill({ member_id: guest.id })];
    assert.ok(special.grand_total < usual.grand_total);
    const chosen = await choose(usual, guest.id);
    assert.equal(chosen.grand_total, special.grand_total);
    assert.equal((await choose(chosen, null)).grand_total, usual.grand_total);
    assert.equal((await choose(special, null)).grand_total, usual.grand_total);

    // Kept aside so that the same discount and cards can be given back below.
    const { card_discount_type, member_cards } = guest;
    records.change('members', guest, { card_discount_type: 'none', member_cards: [] });
    const early = await bill({ member_id: guest.id });
    assert.equal(early.grand_total, usual.grand_total);
    // The row is fetched again because `guest` was read before the last change to it.
    records.change('members', records.get('members', guest.id)!, { card_discount_type, member_cards });
    // The bill already had this member, but was priced while they had no card. Choosing them again
    // works the prices out anew.
    assert.equal((await choose(early, guest.id)).grand_total, special.grand_total, 'the card came later');
  });

  test('a card is sold, filled and spent, and a wrong top-up goes back once', async () => {
    const card = await ask<MemberCardType>('POST', '/api/member-cards', {
      name: 'Kartu Pagi',
      discount_type: 'none',
      store_ids: [],
      prepaid_enabled: true,
      active: true,
    });
    const plan = async (credit_amount: number, bonus_points: number) => {
      const amounts = { pay_amount: 200_000, credit_amount, bonus_points };
      await ask('POST', '/api/member-topup-plans', { ...amounts, card_type_ids: [card.id], active: true });
      const plans = await ask<TopupPlan[]>('GET', '/api/member-topup-plans?store_id=1');
      // The new plan is found by its card and credit, which is enough because the two plans made
      // here give different credits.
      return plans.find(made => made.card_type_ids!.includes(card.id) && made.credit_amount === credit_amount)!;
    };
    // Both cost 200,000. The right one puts 230,000 and 20 points on the card, the wrong one
    // 210,000 and 5.
    const [right, wrong] = [await plan(230_000, 20), await plan(210_000, 5)];
    const level = { name: 'Fajar', card_type_id: card.id, qualifying_topup_plan_id: right.id, point_multiplier: 3 };
    await ask('POST', '/api/member-card-levels', { ...level, active: true });
    // The level just made is earned by this plan, so `keepTerm` refuses the deletion.
    await assert.rejects(ask('DELETE', `/api/member-topup-plans/${right.id}`), /earned by this plan/);
    await ask('PUT', `/api/members/${DAMAR}/card`, { store_id: 1, card_type_id: card.id, card_number: '70001' });
    const member_card_account_id = (await wallet()).cards.at(-1)!.id;

    const topUp = { ...CASH, member_card_account_id, plan_id: wrong.id, tendered_amount: 250_000, request_id: 'one' };
    // Both requests are sent at once with one `request_id`. They must get the same answer and fill
    // the card once; the change is 250,000 − 200,000 = 50,000.
    const [first, again] = await Promise.all(
      [topUp, topUp].map(body =>
        ask<{ payment: object; transaction: { id: number } }>('POST', `/api/members/${DAMAR}/topups`, body),
      ),
    );
    assert.deepEqual(again, first);
    assert.deepEqual(first!.payment, { change_amount: 50_000 });
    assert.deepEqual(await held(), [210_000, 5]);

    const reverse = (id: number, body = {}) =>
      ask('POST', `/api/members/${DAMAR}/topups/${id}/reverse`, {
        store_id: 1,
        reason: 'Wrong plan',
        ...body,
      });
    // Takes back 210,000 and 5 points, then books the right plan in the same request, which leaves
    // 230,000 and 20.
    await reverse(first!.transaction.id, { replacement_plan_id: right.id });
    await assert.rejects(reverse(first!.transaction.id), /already taken back/);
    assert.deepEqual(await held(), [230_000, 20]);
    // The replacement is the plan that earns the level, so the card now has it.
    assert.equal((await wallet()).cards.at(-1)!.level?.name, 'Fajar');
    // Taking the card away is refused while it still holds 230,000.
    await assert.rejects(
      ask('PUT', `/api/members/${DAMAR}/card`, { store_id: 1, card_type_id: null, member_card_account_id }),
      /Spend or refund/,
    );

    const pay = (order: Order, amount: number, more: object = {}) =>
      ask<{ order: Order }>('POST', `/api/orders/${order.id}/payments`, {
        method_key: 'member_card',
        amount,
        member_id: DAMAR,
        member_card_account_id,
        ...more,
      });
    const bills = [await bill(), await bill()];
    // Two payments of 150,000 compete for 230,000. Only one fits and leaves 80,000; the statuses
    // are sorted because either may win.
    const both = await Promise.allSettled(bills.map(order => pay(order, 150_000)));
    assert.deepEqual(both.map(({ status }) => status).sort(), ['fulfilled', 'rejected']);
    assert.deepEqual(await held(), [80_000, 20]);
    const topups = await ask<TopupRow[]>('GET', `/api/members/${DAMAR}/topup-history?store_id=1`);
    // The top-up that still stands is the one with a positive payment and no reversal.
    const replacement = topups.find(({ paid_amount, reversal_id }) => paid_amount > 0 && !reversal_id)!;
    // It put 230,000 on the card and 80,000 is left, too little to take it back.
    await assert.rejects(reverse(replacement.id), /has been spent/);
    checkBook();
  });

  test('money comes back to the card that took the place of a lost one', async () => {
    const { id } = await ask<Member>('POST', '/api/resources/members', { name: 'Rina', phone: '0812997' });
    // The kind of card sold in the test before, which DAMAR still has.
    const { card_type_id } = (await wallet()).cards.at(-1)!;
    const issue = async (card_number: string) => {
      await ask('PUT', `/api/members/${id}/card`, { store_id: 1, card_type_id, card_number });
      return (await wallet(id)).cards[0]!.id;
    };
    const lost = await issue('80001');
    const order = await bill({ member_id: id });
    const gift = { store_id: 1, type: 'points', points: 10, reason: 'Birthday gift', request_id: 'rina' };
    await ask('POST', `/api/members/${id}/gifts`, gift);
    // Ten points and no cash pay part of the bill, and the reply says what is still owed.
    const byPoints = { method_key: 'cash', amount: 0, points_used: 10, member_id: id };
    const { outstanding: amount = 0 } = await ask<Order>('POST', `/api/orders/${order.id}/payments`, byPoints);
    // Filling the card with exactly the amount owed means that the payment below empties it, and
    // only an empty card can be taken away.
    const topUp = { ...CASH, member_card_account_id: lost, amount, tendered_amount: amount, request_id: 'all' };
    await ask('POST', `/api/members/${id}/topups`, topUp);
    const byCard = { method_key: 'member_card', amount, member_id: id, member_card_account_id: lost };
    const { payments } = await ask<Order>('POST', `/api/orders/${order.id}/payments`, byCard);
    await ask('PUT', `/api/members/${id}/card`, { store_id: 1, card_type_id: null, member_card_account_id: lost });
    // The points were the first payment, so the card's is at index 1.
    const refund = () => ask('POST', `/api/payments/${payments[1]!.id}/refund`, {});
    await assert.rejects(refund(), /Issue the member a new one/);
    const points = (await wallet(id)).member.points_balance;
    const reasons = { cancellation_type: 'after_payment', status: 'cancelled', store_id: 1 };
    const cancel = () => ask('POST', `/api/orders/${order.id}/cancel-with-approval`, reasons);
    await assert.rejects(cancel(), /Issue the member a new one/);
    // The refused cancellation must not have given back the points on its way to failing.
    assert.equal((await wallet(id)).member.points_balance, points);
    await issue('80002');
    await refund();
    // The refund goes to the new card, although the payment was made with the old one.
    assert.equal((await wallet(id)).cards[0]!.balance, amount);
    checkBook();
  });

  test('who pays a bill earns points by the saved rules and the level, and a changed card counts at once', async () => {
    const rules = { ...(await wallet()).point_rules, earn_spend_amount: 50_000, earn_points: 2 };
    await ask('PUT', '/api/member-points-settings', { store_id: 1, rules });
    const order = await bill({ member_id: DAMAR });
    const { id, grand_total } = order;
    const cash = { method_key: 'cash', amount: grand_total };
    await ask('POST', `/api/orders/${id}/payments`, cash);
    // Two points per full 50,000, times 3 for the level that DAMAR's card reached earlier. A bill
    // of 120,000 would earn 2 × 2 × 3 = 12.
    const earned = Math.floor(grand_total / 50_000) * 2 * 3;
    // The 80,000 and 20 points are what the card test left.
    assert.deepEqual(await held(), [80_000, 20 + earned]);

    const { payments } = await ask<Order>('GET', `/api/orders/${id}`);
    await ask('POST', `/api/payments/${payments[0]!.id}/refund`, {});
    assert.deepEqual(await held(), [80_000, 20]);

    const { card_type_id } = (await wallet()).cards[0]!;
    // Only the kind of card is changed. Its `written` hook renews the holders, so the next bill
    // has the discount without a new card being issued.
    await ask('PATCH', `/api/member-cards/${card_type_id}`, { discount_type: 'percentage', discount_percent: 50 });
    const cheaper = await bill({ member_id: DAMAR });
    assert.equal(cheaper.discount_total, cheaper.subtotal / 2);
    checkBook();
  });
});
