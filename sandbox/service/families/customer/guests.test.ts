/*
 * Plays guests of one outlet against the real routes of an in-memory service whose clock stands
 * still at NOW. Each phone() is a separate guest with its own cookies, sign-in codes are read from
 * the collected mails, and the records are changed directly where the office or a cashier would
 * act. The tests share one service and depend on their order: Ani signs up in the first and only
 * logs in afterwards, and the auto-approval setting made for the shared bill is what the next test
 * switches. What a test changes for good is therefore seen by those after it.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type {
  Combo,
  Coupon,
  CustomerOrderRow,
  GuestAvailability,
  Item,
  Member,
  PublicMenuReply,
} from '../../../../src/shared/records';
import type { OrderRow } from '../../bills';
import { errorReply, serviceRoutes } from '../../create-service';
import { demoBusiness, type Row } from '../../demo/demo-business';
import { type GuestRequest, reviewGuestRequest } from '../../live/guest-requests';
import { openService } from '../../open-service';
import { useCodes } from '../../redeemed-codes';
import { newRoutes, type Routes, type Service } from '../../service';
import { logosOf } from '../settings/branding';
import { isOfToday } from './guest-queue';

/** A quarter past nine on a Monday morning in Jakarta. */
const NOW = Date.UTC(2026, 11, 28, 2, 15);
const STORE = '/api/public/store/kopi-nusantara-menteng';

describe("the outlet's guests", () => {
  let service: Service;
  let routes: Routes;
  let close: () => void;
  const mails: { to: string; text: string }[] = [];

  before(async () => {
    // The last argument receives outgoing mail, so codes can be read from the array and nothing is
    // sent.
    const opened = await openService(':memory:', demoBusiness({ now: NOW }), false, mail => mails.push(mail));
    ({ service, close } = opened);
    // The demo data is built around NOW, and the service must agree with it. With the real clock,
    // opening hours, coupon hours and today's queue would give other answers on other days.
    Object.assign(service, { now: () => NOW });
    routes = newRoutes().route('/', serviceRoutes(service));
    // Turns thrown errors into JSON replies, on whose status and error code the tests below rely.
    routes.onError(errorReply);
  });
  after(() => close());

  /** A phone of its own, which keeps what it is told to. */
  function phone(language?: string) {
    // The cookies are the guest's whole identity here: two calls of phone() share nothing, and a
    // member stays signed in only on the phone that verified the code.
    const cookies = new Map<string, string>();
    return async <T = Record<string, unknown>>(method: string, path: string, body?: object) => {
      const Cookie = [...cookies].map(pair => pair.join('=')).join('; ');
      const reply = await routes.request(STORE + path, {
        method,
        headers: { Cookie, ...(language && { 'Accept-Language': language }) },
        ...(body && { body: JSON.stringify(body) }),
      });
      // Only the part before the first semicolon counts: "a=b; Path=/" stores b under a. An empty
      // value removes the cookie, which lets a reply sign the phone out.
      for (const cookie of reply.headers.getSetCookie()) {
        const [name, value] = cookie.split(';')[0]!.split('=') as [string, string];
        if (value) cookies.set(name, value);
        else cookies.delete(name);
      }
      return { status: reply.status, ...((await reply.json()) as T & { error?: { code: string } }) };
    };
  }
  // Takes the six digits that open the latest mail to exactly this address. An earlier code has to
  // be read before anything else is mailed there, and it throws if no such mail exists.
  const codeFor = (email: string) => /^\d{6}/.exec(mails.findLast(({ to }) => to === email)!.text)![0];
  const ani = { mode: 'signup', name: 'Ani', email: 'ani@contoh.example', phone: '+6281234000111' };

  test('become members with a code, and pay members’ prices', async () => {
    const guest = phone();
    // Asks the menu again on each call, because the same phone should see another price once its
    // member has a card.
    const priceOf = async (name: string) => {
      const { items } = await guest<PublicMenuReply>('GET', '/menu?table=');
      return items.find(item => item.name === name)!.display_price;
    };
    assert.equal(await priceOf('Cappuccino'), 28_000);
    // One blocked number in its local and its international spelling: 0812… and +62812… must be
    // refused alike.
    for (const blocked of ['081234567890', '+6281234567890']) {
      const { error } = await guest('POST', '/members/request-code', { ...ani, phone: blocked });
      assert.equal(error?.code, 'CONTACT_BLOCKED');
    }
    await guest('POST', '/members/request-code', ani);
    // Read before the second request for this address, as codeFor would otherwise pick up a newer
    // mail. The first code must still work after that request, and must create Ani and not Oscar.
    const otp = codeFor(ani.email);
    // Somebody else signs up with the same address.
    await phone()('POST', '/members/request-code', { ...ani, name: 'Oscar', phone: '+6281234000999' });
    // The right code with another address proves nothing.
    assert.equal((await phone()('POST', '/members/verify-code', { email: 'x@y', otp })).error?.code, 'INVALID_OTP');
    const { member } = await guest<{ member: Member }>('POST', '/members/verify-code', { email: ani.email, otp });
    assert.equal(member.name, 'Ani');
    // Its reply may have got lost; to others the code is used up.
    const again = await guest<{ member: Member }>('POST', '/members/verify-code', { email: ani.email, otp });
    assert.equal(again.member.id, member.id);
    const elsewhere = await phone()('POST', '/members/verify-code', { email: ani.email, otp });
    assert.equal(elsewhere.error?.code, 'INVALID_OTP');
    // Taking the same card twice must leave one card, which the count below checks. That card
    // lowers the coffee from 28,000 to 25,000.
    for (const _again of [1, 2]) await guest('POST', '/members/card', { card_type_id: 1 });
    assert.equal(await priceOf('Cappuccino'), 25_000);

    const { data } = await guest<{ data: { cards: object[] } }>('GET', '/members/me');
    assert.equal(data.cards.length, 1);
    // Ani's own number, written locally. The request is still answered with 200, and only a guest
    // who has proved the new address learns that the phone is taken.
    const other = { ...ani, email: 'other@contoh.example', phone: '081234000111' };
    const stranger = phone();
    assert.equal((await stranger('POST', '/members/request-code', other)).status, 200);
    const proof = { email: other.email, otp: codeFor(other.email) };
    assert.equal((await stranger('POST', '/members/verify-code', proof)).error?.code, 'PHONE_TAKEN');

    // Signing out must take the member's price away too, not just the access to the member's page.
    await guest('POST', '/members/logout', {});
    assert.equal((await guest('GET', '/members/me')).error?.code, 'MEMBER_AUTH_REQUIRED');
    assert.equal(await priceOf('Cappuccino'), 28_000);
  });

  test('learn from an e-mail alone whether an address is a member’s', async () => {
    const guest = phone();
    // An unknown address gets the same 200 as a known one, so the reply gives nothing away. The
    // difference is only in the mail, which its owner alone reads.
    const asked = await guest('POST', '/members/request-code', { mode: 'login', email: 'Nobody@contoh.example' });
    assert.equal(asked.status, 200);
    assert.match(mails.at(-1)!.text, /no membership/);
    await guest('POST', '/members/request-code', { mode: 'login', email: ani.email });
    const { member } = await guest('POST', '/members/verify-code', { email: ani.email, otp: codeFor(ani.email) });
    assert.ok(member);
  });

  test('take a coupon once', async () => {
    const guest = phone();
    // The two flags go through three states: claimable, claimed, and neither of them once the
    // claim is used.
    const couponOf = async () => {
      const { coupons } = await guest<PublicMenuReply>('GET', '/menu?table=');
      const { has_active_claim, can_claim } = coupons!.find(({ code }) => code === 'HALO15')!;
      return { has_active_claim, can_claim };
    };
    assert.deepEqual(await couponOf(), { has_active_claim: false, can_claim: true });
    assert.equal((await guest('POST', '/coupons/HALO15/claim', {})).status, 401);
    await guest('POST', '/members/request-code', { mode: 'login', email: ani.email });
    await guest('POST', '/members/verify-code', { email: ani.email, otp: codeFor(ani.email) });
    // A repeated claim succeeds, so a phone may safely try again, but it must not create a second
    // row.
    for (const _again of [1, 2]) assert.equal((await guest('POST', '/coupons/HALO15/claim', {})).status, 200);
    assert.deepEqual(await couponOf(), { has_active_claim: true, can_claim: false });
    // This looks at active claims of the whole service, so it holds only while no earlier test
    // leaves one of its own behind.
    const [claim, ...more] = service.records.list('coupon-claims', { where: { status: 'active' } });
    assert.deepEqual(more, []);
    service.records.change('coupon-claims', claim!, { status: 'used' });
    assert.deepEqual(await couponOf(), { has_active_claim: false, can_claim: false });
  });

  test('share a bill, and redeem what is theirs', async () => {
    const { records } = service;
    const own = { company_id: 1, store_id: 1 };
    // With this on, an order from a table goes straight onto its bill, without a cashier's
    // approval.
    records.create('settings', { ...own, scope: 'online', key: 'auto_approval', value: { dine_in: true } });
    const usual = { ...own, active: true, scope: 'order', discount_type: 'fixed', value: 5000, max_per_user: 1 };
    const rules = { applies_outlet: true, combine_coupons: true, combine_promotions: true, online_enabled: true };
    // Each coupon takes a fixed 5,000 off and combines with others unless its own fields say
    // otherwise, so every refusal below comes from the one field that differs or from a missing
    // claim.
    const offer = (code: string, more: Partial<Coupon> = {}) =>
      records.create('coupons', { ...usual, ...rules, combine_discounts: true, name: code, code, ...more });
    for (const code of ['TABLE1', 'TABLE2']) offer(code);
    offer('ALONE', { combine_coupons: false });
    offer('CASHIER', { cashier_only: true, online_enabled: false });
    offer('LAST', { publish_limit: 1 });
    // A table without an open order, so that the bill found there later holds nothing but this
    // test's orders.
    const table = records.list('tables', { store: 1 }).find(({ id }) => {
      return !records.first('orders', { where: { closed_time: null, 'table_ids[]': id } });
    })!;
    const { id: item_id } = records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
    const guest = async (name: string, coupon = '') => {
      const ask = phone();
      const email = `${name}@contoh.example`;
      // The length of the name goes into the number: "a" gets …155, "bo" …255 and "cia" …355. Two
      // names of equal length would clash on the phone number.
      const person = { mode: 'signup', name, email, phone: `+6281234000${name.length}55` };
      await ask('POST', '/members/request-code', person);
      await ask('POST', '/members/verify-code', { email, otp: codeFor(email) });
      if (coupon) await ask('POST', `/coupons/${coupon}/claim`, {});
      return ask;
    };
    let sent = 0;
    // Each order gets a fresh submission id, the counter padded to 48 characters. Later tests
    // start counting at 500 and 900, so their ids do not meet these in the shared service.
    const order = (ask: ReturnType<typeof phone>, codes: object = {}) =>
      ask<{ data: { grand_total: number }; error?: { message: string } }>('POST', '/orders', {
        submission_id: String(++sent).padStart(48, '0'),
        channel: 'dine_in',
        table_code: table.code,
        guest_name: 'Rani',
        lines: [{ item_id, quantity: 2 }],
        ...codes,
      });
    // Looked up on each call, since the orders change the row and a closed bill gives way to a new
    // one.
    const bill = () => records.first<OrderRow>('orders', { where: { closed_time: null, 'table_ids[]': table.id } })!;

    assert.equal((await order(phone(), { coupon_code: 'CASHIER' })).status, 422);
    assert.equal((await order(phone())).status, 201);
    const [one, other, alone] = [await guest('a', 'TABLE1'), await guest('bo', 'TABLE2'), await guest('cia', 'ALONE')];
    // This guest claimed TABLE2. Being on the same bill as someone who claimed TABLE1 gives no
    // right to it.
    assert.equal((await order(other, { coupon_code: 'TABLE1' })).status, 422, 'not claimed');
    assert.equal((await order(one, { coupon_code: 'TABLE1' })).status, 201);
    // LAST can be claimed once in all, so this claim uses it up and the next guest has nothing
    // left to take.
    await one('POST', '/coupons/LAST/claim', {});
    assert.equal((await order(phone(), { coupon_code: 'LAST' })).status, 422, 'taken by another guest of the bill');
    // TABLE1 is already on the bill, and ALONE does not combine: the refusal has to consider the
    // coupons of the whole bill, not just those in this order.
    assert.match((await order(alone, { coupon_code: 'ALONE' })).error!.message, /cannot be combined/);
    assert.equal((await order(other, { coupon_code: 'TABLE2', guest_count: '3' })).status, 201);
    assert.equal((await order(other, { target_order_public_id: bill().public_id })).status, 201);
    // Two coupons of 5,000 make 10,000, and the plain order after them changes neither. The guest
    // count was sent as the text "3" and must be stored as a number.
    assert.deepEqual([bill().discount_total, bill().guest_count], [10_000, 3]);

    // Uses up the coupons of the bill. With one use per member, TABLE1 is then neither held nor
    // claimable on that member's phone.
    useCodes(service, bill());
    const { coupons } = await one<PublicMenuReply>('GET', '/menu?table=');
    const known = coupons!.find(({ code }) => code === 'TABLE1')!;
    assert.deepEqual([known.has_active_claim, known.can_claim], [false, false]);

    // This promotion would halve a bill by itself, but it is for the cashier only. The guest's
    // order at the end must therefore start a bill with no discount at all.
    const half = { name: 'Half', enabled: true, auto_apply: true, applies_outlet: true, cashier_only: true };
    records.create('promotions', { ...own, ...half, scope: 'order', discount_type: 'percentage', value: 50 });
    // Closing the bill makes the next accepted order open another one, so the refusal that follows
    // comes from the member's earlier use and not from what is on the bill.
    records.change('orders', bill(), { closed_time: NOW, status: 'completed' });
    assert.match((await order(one, { coupon_code: 'TABLE1' })).error!.message, /used this coupon already/);
    await order(phone());
    assert.equal(bill().discount_total, 0);
  });

  test('pay what their phone showed, on a bill with prices of its own too', async () => {
    const { records } = service;
    // Switches the setting that the previous test created. It must exist already, or the lookup
    // finds nothing to change.
    const accept = (dine_in: boolean) => {
      const saved = records.first('settings', { where: { store_id: 1, scope: 'online', key: 'auto_approval' } })!;
      records.change('settings', saved, { value: { dine_in } });
    };
    // Tables with an open bill are left out, because each case below needs to begin a bill of its
    // own.
    const taken = records.list<OrderRow>('orders', { where: { closed_time: null } }).flatMap(row => row.table_ids);
    const free = records.list<Row & { code: string }>('tables', { store: 1 }).filter(({ id }) => !taken.includes(id));
    const coffee = records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
    const billOf = ({ id }: Row) =>
      records.first<OrderRow>('orders', { where: { closed_time: null, 'table_ids[]': id } })!;
    let sent = 500;
    const visit = (ask: ReturnType<typeof phone>, { code }: { code: string }) => ({
      price: async () => {
        const { items } = await ask<PublicMenuReply>('GET', `/menu?table=${code}`);
        return items.find(({ id }) => id === coffee.id)!.display_price;
      },
      order: () =>
        ask('POST', '/orders', {
          submission_id: String(++sent).padStart(48, '0'),
          channel: 'dine_in',
          table_code: code,
          guest_name: 'Rani',
          lines: [{ item_id: coffee.id, quantity: 1 }],
        }),
    });
    // Signs a member up and then writes the card's terms onto the row, which gives exact discounts
    // without a card type for each. Raising the shared counter keeps the phone numbers apart.
    const member = async (email: string, card: Record<string, unknown>) => {
      const ask = phone();
      const person = { mode: 'signup', name: email, email: `${email}@contoh.example`, phone: `+62812340001${sent++}` };
      await ask('POST', '/members/request-code', person);
      const proof = { email: person.email, otp: codeFor(person.email) };
      const { member } = await ask<{ member: Row }>('POST', '/members/verify-code', proof);
      records.change('members', records.get('members', member.id)!, card);
      return ask;
    };
    const [shared, lounge, slow] = free as [(typeof free)[0], (typeof free)[0], (typeof free)[0]];
    accept(true);
    // A guest who is no member opens the bill, so the next one to order is the first member on it.
    await visit(phone(), shared).order();
    const budi = visit(await member('budi', { card_discount_type: 'percentage', card_discount_percent: 10 }), shared);
    const citra = visit(await member('citra', { card_discount_type: 'none' }), shared);
    // Ten percent off 28,000 is 25,200.
    assert.equal(await budi.price(), 25_200);
    await budi.order();
    assert.equal(billOf(shared).member_name, 'budi');
    // The bill now carries budi's name, but citra's card gives no discount: she must be shown
    // 28,000 and charged that, not the other member's 25,200.
    assert.equal(await citra.price(), 28_000);
    await citra.order();
    assert.equal(billOf(shared).lines.at(-1)!.unit_price, 28_000);

    // What they were shown holds, whichever menu the cashier began their bill with.
    await visit(phone(), lounge).order();
    const menu = { multi_menu: { parent_sales_type_id: 1, general_adjustment_percent: 50 } };
    const usual = records.get('sales-types', Number(billOf(lounge).sales_type_id))!;
    // Clearing the id lets the copy be stored as a new row beside the usual sales type. The bill
    // is then moved to it, with prices that are adjusted by 50 percent.
    const { id: sales_type_id } = records.create('sales-types', { ...usual, ...menu, id: undefined, name: 'Lounge' });
    records.change('orders', billOf(lounge), { sales_type_id });
    const late = visit(phone(), lounge);
    const shown = await late.price();
    await late.order();
    // Both numbers must stay 28,000. If the order followed the menu of the bill, the line would
    // differ from what the phone had just shown.
    assert.deepEqual([shown, billOf(lounge).lines.at(-1)!.unit_price], [28_000, 28_000]);

    // Now the order waits as a request. The price goes up to 99,000 before the cashier approves
    // it, and the line must still cost the 28,000 of the moment it was sent.
    accept(false);
    await visit(phone(), slow).order();
    records.change('items', coffee, { sell_price: 99_000 });
    const { id } = records.first('qr-requests', { sort: '-id' })!;
    const cashier = { user: { id: 1 }, stores: [{ id: 1 }] } as unknown as Parameters<typeof reviewGuestRequest>[3];
    reviewGuestRequest(service, id, 'approved', cashier);
    assert.equal(billOf(slow).lines[0]!.unit_price, 28_000);
    // Puts the price and the approval back, as later tests order the same coffee from the same
    // service.
    records.change('items', records.get('items', coffee.id)!, { sell_price: 28_000 });
    accept(true);
  });

  test('pay for a delivery with their card, at the coupon that held when they ordered', async () => {
    const { records } = service;
    const own = { company_id: 1, store_id: 1 };
    const flowers = { ...own, name: 'Bouquet', sell_price: 150_000, stock_tracking_enabled: true, stock_quantity: 5 };
    const { id: item_id } = records.create('items', { ...flowers, is_for_sale: true, cost_price: 60_000 });
    // Takes any demo member who has a prepaid card, since the payment must name an account that
    // belongs to the member of the request.
    const member = records.first<Member & Row>('members', { where: { 'member_cards[].prepaid_enabled': true } })!;
    const card = member.member_cards!.find(({ prepaid_enabled }) => prepaid_enabled)!;
    const offer = {
      ...own,
      name: 'Morning',
      code: 'MORNING',
      active: true,
      online_enabled: true,
      applies_delivery: true,
    };
    // The coupon ends at 09:00 and the clock stands at 09:15, so judged by the time of approval it
    // would no longer hold.
    const hours = { start_time: '08:00', end_time: '09:00', scope: 'order', discount_type: 'fixed', value: 50_000 };
    const { id: coupon_id } = records.create('coupons', { ...offer, ...hours, combine_promotions: true });
    records.create('coupon-claims', { ...own, member_id: member.id, coupon_id, status: 'active' });
    const payment = { method: 'member_card', max_total: 1_000_000, member_card_account_id: card.id };
    const asked = {
      ...own,
      status: 'pending',
      channel: 'delivery',
      guest_name: 'Rina',
      guest_count: 1,
      member_id: member.id,
      items: [{ item_id, name: 'Bouquet', quantity: 1 }],
    };
    const request = records.create('qr-requests', { ...asked, coupon_code: 'MORNING', payment });
    // The cashier answers half an hour after its last minute.
    records.change('qr-requests', request, { create_time: NOW - 1_800_000 });
    const cashier = { user: { id: 1 }, stores: [{ id: 1 }] } as unknown as Parameters<typeof reviewGuestRequest>[3];
    const { order_id } = reviewGuestRequest(service, request.id, 'approved', cashier);
    const bill = records.get<OrderRow>('orders', order_id!)!;
    // Approval alone settles the bill: the bouquet of 150,000 less 50,000 is charged to the card,
    // and one of the five in stock is gone.
    assert.deepEqual([bill.status, bill.discount_total, bill['sales_source']], ['paid', 50_000, 'online_store']);
    assert.equal(records.get('items', item_id)!.stock_quantity, 4);

    // A cashier has made a delivery of an order that is paid at the counter: what is added to it is paid by itself.
    const approve = (row: object) => {
      const { id } = records.create('qr-requests', { ...asked, ...row });
      return records.get<OrderRow>('orders', reviewGuestRequest(service, id, 'approved', cashier).order_id!)!;
    };
    // Without a payment the delivery stays unpaid, and what it owes is the figure to compare with.
    const { id: target_order_id, outstanding } = approve({});
    const { id: coffee } = records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
    const items = [{ item_id: coffee, name: 'Cappuccino', quantity: 1 }];
    const added = approve({ target_order_id, items, payment: { ...payment, max_total: 40_000 } });
    // The coffee joins the same bill as a second line and is paid from the card, so the amount
    // owed is exactly what it was before. The card must not settle the rest of the bill.
    assert.deepEqual([added.id, added.lines.length, added.outstanding], [target_order_id, 2, outstanding]);
  });

  test('tip of the prices that their card gives them', () => {
    const { records } = service;
    const own = { company_id: 1, store_id: 1 };
    const member = records.first<Member & Row>('members', { where: { card_discount_type: 'percentage' } })!;
    const sold = { ...own, is_for_sale: true, cost_price: 0 };
    // The tray gets the member's discount and the book is excluded from it, so the tip has to be
    // worked out from each line's own price.
    const { id: covered } = records.create('items', { ...sold, name: 'Tray', sell_price: 70_000 });
    const full = { ...sold, name: 'Book', sell_price: 50_000, is_non_discounted: true };
    const { id: uncovered } = records.create('items', full);
    const { id } = records.create('qr-requests', {
      ...own,
      status: 'pending',
      channel: 'pickup',
      guest_name: 'Rina',
      guest_count: 1,
      member_id: member.id,
      items: [covered, uncovered].map(item_id => ({ item_id, name: '', quantity: 1 })),
      tip_percent: 10,
    });
    const cashier = { user: { id: 1 }, stores: [{ id: 1 }] } as unknown as Parameters<typeof reviewGuestRequest>[3];
    const { order_id } = reviewGuestRequest(service, id, 'approved', cashier);
    // Ten percent of the tray at 63,000 is 6,300 and of the book at its full 50,000 is 5,000,
    // together 11,300. A tip on the undiscounted tray would come to 12,000.
    assert.equal(records.get<OrderRow>('orders', order_id!)!.manual_tip_total, 6_300 + 5_000);
  });

  test('read what is sold by the names that it has in their language', async () => {
    const { name_zh, id } = service.records.first<Item & Row>('items', { store: 1, where: { name: 'Cappuccino' } })!;
    const names = async (language: string) => {
      const { items } = await phone()<PublicMenuReply>('GET', `/menu?table=&lang=${language}`);
      return items.find(item => item.id === id)!.name;
    };
    assert.deepEqual([await names('id'), await names('zh-CN')], ['Cappuccino', name_zh]);
    // Guards the comparison above: if both names were the same, it would pass without any
    // translation.
    assert.notEqual(name_zh, 'Cappuccino');

    // Here the language comes from the phone's header, not from the address of the menu.
    const guest = phone('zh-CN');
    const lines = [{ item_id: id, quantity: 1 }];
    const sent = { submission_id: 'd'.repeat(48), channel: 'pickup', guest_name: 'Wei', lines };
    const { data } = await guest<{ data: { public_id: string } }>('POST', '/orders', sent);
    const { data: own } = await guest<{ data: CustomerOrderRow[] }>('GET', '/my-orders');
    // The guest reads the translated name, while the stored request keeps the original one.
    // Translation happens on reading, so the name in the records does not depend on who ordered.
    assert.equal(own[0]!.items![0]!.name, name_zh);
    const { items } = service.records.first('qr-requests', { where: { public_id: data.public_id } }) as GuestRequest;
    assert.equal(items[0]!.name, 'Cappuccino');
  });

  test('find what the office has switched on', async () => {
    const { records } = service;
    // Changes the setting if the outlet has one and creates it otherwise, so a key never ends up
    // with two rows.
    const set = (scope: string, key: string, value: boolean) => {
      const known = records.first('settings', { where: { store_id: 1, scope, key } });
      if (known) records.change('settings', known, { value });
      else records.create('settings', { store_id: 1, company_id: 1, scope, key, value });
    };
    const table = records.list('tables', { store: 1 })[3]!;
    const menu = () => phone()<PublicMenuReply>('GET', `/menu?table=${table.code}`);
    const { id: item_id } = records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
    let sent = 900;
    // Asks for a tip of 10 percent each time, which matters only where tipping is off: the order
    // is then accepted, with its tip set to 0.
    const order = (lines: object[] = [{ item_id, quantity: 1 }]) =>
      phone()('POST', '/orders', {
        submission_id: String(++sent).padStart(48, '0'),
        channel: 'dine_in',
        table_code: table.code,
        guest_name: 'Rani',
        lines,
        tip_percent: 10,
      });
    set('sales', 'customer_tipping_enabled', false);
    assert.equal((await menu()).checkout!.customer_tipping_enabled, false);
    assert.equal((await order()).status, 201);
    assert.equal(records.first('qr-requests', { sort: '-id' })!.tip_percent, 0);

    set('qr', 'customer_ordering_enabled', false);
    assert.equal((await order()).error?.code, 'OUTLET_CLOSED');
    set('qr', 'customer_ordering_enabled', true);
    const online = records.get<Row & { rules: object }>('online-outlets', 1)!;
    const offer = (table_ids: number[] | null) =>
      records.change('online-outlets', online, { rules: { ...online.rules, table_ids } });
    // Offers one table online, and not the one these guests sit at. Their phone must be told that
    // dine-in is closed, and an order sent anyway must be refused.
    const [only] = records.list('tables', { store: 1, where: { capacity: { from: 4 } }, sort: '-id' });
    offer([only!.id]);
    assert.equal((await menu()).ordering_rules!.dine_in_enabled, false);
    assert.equal((await order()).error?.code, 'OUTLET_CLOSED');
    const time = { reservation_time: Date.UTC(2026, 11, 30, 5), duration_minutes: 60, table_category: 'Meja kecil' };
    const rani = { customer_name: 'Rani', customer_phone: '+6281234000777', party_size: 2, ...time };
    assert.equal((await phone()('POST', '/reservations', rani)).status, 201);
    // A party of two would fit at smaller tables, but the booking must get the only one that is
    // offered. Null lifts the limit again.
    assert.equal(records.first('reservations', { sort: '-id' })!.table_id, only!.id);
    offer(null);
    assert.equal((await order()).status, 201);

    const afternoon = records.first<Row & Combo>('combos', { store: 1, where: { name: 'Paket Ngopi Sore' } })!;
    const [coffeePart, snack] = afternoon.items;
    // Only the snack is chosen. The coffee is a part that comes with the combo, and must still
    // appear on the bill, ahead of the snack.
    const chosen = {
      combo_id: afternoon.id,
      quantity: 1,
      combo_selections: [{ combo_item_id: snack!.id, quantity: 1 }],
    };
    await order([chosen]);
    const atTable = { closed_time: null, 'table_ids[]': table.id };
    const { lines } = records.first<OrderRow>('orders', { store: 1, where: atTable })!;
    const parts = lines
      .at(-1)!
      .combo_items!.map(({ item_name, option_name, variant_name }) => [item_name, option_name, variant_name]);
    assert.deepEqual(parts, [
      [coffeePart!.item_name, '', ''],
      [snack!.item_name, '', ''],
    ]);
    // Gives the channels that the menu lists for the combo, or undefined when the combo is not on
    // the menu at all.
    const comboAccess = async (rules: object) => {
      records.change('combos', afternoon, { menu_access_json: JSON.stringify(rules) });
      return (await menu()).combos.find(({ id }) => id === afternoon.id)?.allowed_channels;
    };
    assert.deepEqual(await comboAccess({ channels: ['dine_in'] }), ['dine_in']);
    // No guest orders under this sales type, so the combo disappears. The order after it checks
    // that a phone with an old menu is refused as well.
    assert.equal(await comboAccess({ sales_type_ids: [9999] }), undefined);
    assert.match(JSON.stringify((await order([chosen])).error), /Paket Ngopi Sore is not available now/);
    records.change('combos', afternoon, { menu_access_json: '{}' });

    const coffee = records.get('items', item_id)!;
    records.change('items', coffee, { is_for_sale: false });
    assert.match(JSON.stringify((await order()).error), /Cappuccino is not available now/);
    const isOffered = async (fields: object) => {
      records.change('items', coffee, { is_for_sale: true, ...fields });
      return (await menu()).items.some(({ id }) => id === item_id);
    };
    // At 09:15 lunch has not begun, so the coffee is hidden. A second schedule from 09:00 without
    // an end brings it back: one that fits is enough.
    const lunch = { daily_start_time: '11:00', daily_end_time: '15:00' };
    assert.equal(await isOffered({ sale_schedules: [lunch] }), false);
    assert.equal(await isOffered({ sale_schedules: [lunch, { daily_start_time: '09:00' }] }), true);
    records.change('items', coffee, { sale_schedules: [] });

    const free = () => phone()('GET', '/reservation-availability?date=2026-12-30&party_size=2&duration_minutes=60');
    assert.equal((await free()).status, 200);
    set('sales', 'reservations_enabled', false);
    assert.equal((await free()).error?.code, 'RESERVATIONS_OFF');
    set('sales', 'reservations_enabled', true);

    const company = records.get('companies', 1)!;
    const store = records.change('stores', records.get('stores', 1)!, { logo: null });
    records.change('companies', company, { logo: { id: 1, url: '/brand-media/9', alt_text: '' } });
    // An outlet without a logo shows the company's to its guests, while its own stays null in the
    // settings, so that the borrowed one is not taken for its own.
    assert.equal((await menu()).branding!.logo!.url, '/brand-media/9');
    assert.deepEqual(logosOf(service, store).store, null);
  });

  test('wait for their table by the numbers of today', async () => {
    const { records } = service;
    const entry = { store_id: 1, company_id: 1, status: 'waiting', name: 'Rani', category_id: null };
    const [old, fresh] = ['A-01', 'A-02'].map(code => records.create('queue-entries', { ...entry, code }));
    // A full day back against one minute back: both entries are still waiting, so only their dates
    // can tell them apart.
    records.change('queue-entries', old!, { create_time: NOW - 86_400_000 });
    records.change('queue-entries', fresh!, { create_time: NOW - 60_000 });
    const { data } = await phone()<{ data: { queue: { waiting: { code: string }[] } } }>('GET', '/public-library');
    const waiting = data.queue.waiting.map(({ code }) => code);
    assert.deepEqual([waiting.includes('A-01'), waiting.includes('A-02')], [false, true]);

    // NOW is 09:15 in Jakarta: who came the evening before waits on in an outlet that is still open.
    records.change('queue-entries', old!, { create_time: NOW - 12 * 3_600_000 });
    const isWaiting = () => isOfToday(service, records.get('queue-entries', old!.id)!);
    assert.equal(isWaiting(), false);
    const outlet = records.get('stores', 1)!;
    // Twelve hours back is 21:15 on Sunday. With a closing time of 10:00 the business day that
    // began on Sunday is still running at 09:15, so the entry counts as today's.
    records.change('stores', outlet, { daily_closing_time: '10:00' });
    assert.equal(isWaiting(), true);
    records.change('stores', outlet, { daily_closing_time: outlet.daily_closing_time });
  });

  test('book what is free for as long as they stay, each place once', async () => {
    // Finds a slot by its starting time. Undefined means that the time is not offered at all,
    // unlike a slot that is listed but taken.
    const at = async (clock: string, date = '2026-12-29', minutes = 90) => {
      const query = `date=${date}&party_size=8&duration_minutes=${minutes}`;
      const { data } = await phone()<{ data: GuestAvailability }>('GET', `/reservation-availability?${query}`);
      return data.slots.find(({ start }) => start === clock);
    };
    const slot = (await at('19:00'))!;
    // 19:00 in Jakarta is 12:00 UTC, and ninety minutes later is 20:30.
    assert.deepEqual([slot.end, slot.time], ['20:30', Date.UTC(2026, 11, 29, 12)]);
    const booking = (customer_phone: string) => ({
      customer_name: 'Rani',
      customer_phone,
      customer_email: '',
      notes: '',
      party_size: 8,
      duration_minutes: 90,
      reservation_time: slot.time,
      table_category: 'Rombongan',
    });
    assert.equal((await phone()('POST', '/reservations', booking('081234567890'))).error?.code, 'CONTACT_BLOCKED');
    assert.equal((await phone()('POST', '/reservations', booking('+6281234000222'))).status, 201);
    // The first booking took the only place for eight in this category, so another guest gets a
    // conflict.
    assert.equal((await phone()('POST', '/reservations', booking('+6281234000333'))).status, 409);
    // The booking runs from 19:00 to 20:30. A stay from 18:00 would last until 19:30 and one from
    // 20:00 would begin too early, but 21:00 is clear of it.
    const open = await Promise.all(['18:00', '19:00', '20:00', '21:00'].map(clock => at(clock)));
    assert.deepEqual(
      open.map(one => one!.available),
      [false, false, false, true],
    );
    // An hour from 18:00 ends just as the booking begins. Stays that only touch do not overlap.
    assert.equal((await at('18:00', '2026-12-29', 60))!.available, true);

    // 09:00 passed a quarter of an hour ago, and 12 January is fifteen days away. Neither is
    // listed, not even as taken.
    assert.equal(await at('09:00', '2026-12-28'), undefined, 'is over');
    assert.equal(await at('19:00', '2027-01-12'), undefined, 'too far ahead');
  });

  test('review an accepted order once, for the office to read first', async () => {
    const guest = phone();
    const of = (order: Row) => ({ order_public_id: order.public_id });
    const check = async (order: Row) => {
      const { data } = await guest<{ data: object }>('POST', '/evaluations/eligibility', of(order));
      return data;
    };
    const order = service.records.first('orders', { store: 1, where: { status: 'completed' } })!;
    // Cancels the order with the next id, so the completed one stays untouched for the review.
    const cancelled = service.records.change('orders', service.records.get('orders', order.id + 1)!, {
      status: 'cancelled',
    });
    assert.deepEqual(await check(cancelled), { eligible: false, reason: 'order_cancelled' });
    assert.deepEqual(await check(order), { eligible: true });
    const review = { ...of(order), rating: 4, display_name: 'Ani', content: 'Enak sekali' };
    assert.equal((await guest('POST', '/evaluations', review)).status, 201);
    assert.deepEqual(await check(order), { eligible: false, reason: 'already_submitted' });
    assert.equal((await guest('POST', '/evaluations', review)).status, 409);
    // Reads the newest review that guests see on the menu. It must remain another one until the
    // office makes the new review active.
    const shown = async () => (await guest<PublicMenuReply>('GET', '/menu?table=')).reviews!.recent[0]!.content;
    assert.notEqual(await shown(), 'Enak sekali');
    service.records.change('evaluations', service.records.first('evaluations', { sort: '-id' })!, { active: true });
    assert.equal(await shown(), 'Enak sekali');
  });
});
