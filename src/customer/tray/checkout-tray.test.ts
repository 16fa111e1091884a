/*
 * Tests the checkout tray, from its bare rules to a whole page. The first two tests call
 * `canSend`, `matchingCoupons` and `mayJoin` directly. The others open the tray with `reviewCart`,
 * press its buttons and send with `sendOrder`, while a mocked `fetch` hands each request to
 * `answer`, which a test replaces to play the service. Bodies that were sent gather in `posts`.
 * The page, `state`, `visit` and the session storage are shared, so `beforeEach` sets them anew.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { translateAsBrowsersDo } from '../../../tools/testing/translated-page';
import { until } from '../../../tools/testing/until';
import { html } from '../../shared/page/html';
import type { CustomerOrderRow, GuestCartLine, PublicCoupon, PublicMenuReply } from '../../shared/records';
import { mountCustomerOrders } from '../additions/follow-orders';
import { onPress } from '../frame/menu-clicks';
import { closeModal, modal } from '../frame/menu-dialog';
import { refreshMenu } from '../frame/menu-reading';
import { state } from '../frame/menu-state';
import { item, menuPage, smallMenu } from '../frame/small-menu.fixture';
import { visit } from '../frame/visit';
import '../online-order/customer-online-order.script';
import { sendOrder } from '../sending/send-order';
import { canSend, matchingCoupons, mayJoin } from './checkout-rules';
import { reviewCart } from './checkout-tray';

const line = (more: Partial<GuestCartLine> = {}): GuestCartLine => ({
  item_id: 1,
  name: 'Water',
  option_id: null,
  optionName: '',
  variant_ids: [],
  variant_id: null,
  variantName: '',
  quantity: 1,
  minimum: 1,
  unitPrice: 10_000,
  toppings: [],
  ...more,
});
/**
 * Holds for orders at the outlet but not for deliveries, since `applies_delivery` stays unset
 * until a test gives it.
 */
const coupon = (code: string, more: Partial<PublicCoupon> = {}): PublicCoupon => ({
  public_id: code,
  code,
  name: code,
  discount_type: 'percentage',
  value: 10,
  has_active_claim: true,
  available_now: true,
  applies_outlet: true,
  combine_coupons: true,
  ...more,
});

test('an order can be sent when nothing stands in its way', () => {
  const order = {} as CustomerOrderRow;
  const dineIn = { channel: 'dine_in', isClosed: false, isMember: false, missing: 0 } as const;
  const free = { addToOrder: null, unpaidOrder: null, pendingRequest: null };
  // Neither payment nor place is given, and yet this order can be sent: only a delivery is asked
  // for them.
  const open = { ...dineIn, ...free, isPaymentChosen: false, isPlaceConfirmed: false };
  const delivery = {
    ...open,
    channel: 'delivery',
    isMember: true,
    isPaymentChosen: true,
    isPlaceConfirmed: true,
  } as const;
  // The third case has an unpaid bill but adds to an order, which lifts the hold that the bill
  // alone would be.
  for (const checkout of [open, delivery, { ...open, unpaidOrder: order, addToOrder: order }])
    assert.equal(canSend(checkout), true);
  // Each entry spoils one thing in an order that could otherwise be sent, so a failure points at a
  // single rule.
  const held = [{ channel: null }, { isClosed: true }, { pendingRequest: order }, { unpaidOrder: order }];
  for (const more of held) assert.equal(canSend({ ...open, ...more }), false, JSON.stringify(more));
  for (const more of [{ isMember: false }, { missing: 1 }, { isPaymentChosen: false }, { isPlaceConfirmed: false }])
    assert.equal(canSend({ ...delivery, ...more }), false, JSON.stringify(more));
});

test('coupons hold for their kind of order and their dishes, and some for themselves alone', () => {
  const coupons = [
    coupon('ALL'),
    coupon('HOME', { applies_outlet: false, applies_delivery: true }),
    coupon('SOTO', { scope: 'item', item_ids: [7] }),
    coupon('LATER', { available_now: false }),
  ];
  const codes = (channel: 'pickup' | 'delivery', ...ids: number[]) =>
    matchingCoupons(
      coupons,
      channel,
      ids.map(item_id => line({ item_id })),
    ).map(({ code }) => code);
  // `LATER` is not available now, `HOME` is for deliveries alone, and `SOTO` needs dish 7 in the
  // cart. For a delivery, `ALL` and `SOTO` fall away, because neither applies there.
  assert.deepEqual(codes('pickup', 1), ['ALL']);
  assert.deepEqual(codes('pickup', 1, 7), ['ALL', 'SOTO']);
  assert.deepEqual(codes('delivery', 7), ['HOME']);
  const alone = coupon('ALONE', { combine_coupons: false });
  // A coupon that doesn't combine may be the first but not the second, and nothing may join it
  // either: the rule looks at the new coupon and at the ticked ones alike.
  assert.deepEqual(
    [mayJoin(alone, []), mayJoin(alone, [coupons[0]!]), mayJoin(coupons[0]!, [alone])],
    [true, false, false],
  );
  // `HOME` may join `ALL` although they are for different channels. `mayJoin` looks at combining
  // alone; the channel is the business of `matchingCoupons`.
  assert.equal(mayJoin(coupons[0]!, [coupons[1]!]), true);
});

describe('the tray', () => {
  usePage(menuPage);
  // Gets the parsed body, or null for a request without one. It may return a plain object, which
  // is sent as JSON, a `Response` for failures, or a promise of either.
  type Answer = (url: string, body: { submission_id: string; lines: { quantity: number }[] }) => unknown;
  let answer: Answer;
  let posts: { submission_id: string; lines: { quantity: number }[] }[];
  let letGo: () => void;
  const tray = () => document.querySelector('.tray');
  const text = (selector: string) => document.querySelector(`#guest-modal ${selector}`)?.textContent;
  // The click is for listeners on the elements themselves. `onPress` is called by hand as well,
  // because its promise tells a test when the press has been dealt with.
  const press = (selector: string) => {
    const button = document.querySelector<HTMLElement>(`#guest-modal ${selector}`)!;
    button.click();
    return onPress({ target: button } as unknown as Event);
  };
  const sendButton = () => document.querySelector<HTMLButtonElement>('[data-tray="send"]')!;
  const field = (name: string) => document.querySelector<HTMLInputElement>(`#guest-checkout [name="${name}"]`)!;
  // Holds back the reading of orders until `letGo` is called, so a test can look at the page, or
  // change it, while the tray is still waiting.
  const slowOrders = () => {
    const read = new Promise<void>(done => {
      letGo = done;
    });
    const orders = { refresh: () => read.then(() => 0), reconnect() {}, progress: () => '' };
    Object.assign(globalThis, { NalvoCustomerOrders: orders });
  };
  // A menu at table A3 with tax, extra fee and tips switched on. `more` comes last, so a
  // `checkout` given there replaces this one whole.
  const atTable = (more: Partial<PublicMenuReply> = {}) => {
    const checkout = { tax_enabled: true, extra_fee_enabled: true, customer_tipping_enabled: true };
    return smallMenu({ table: { name: 'A3', code: 'a3' }, checkout, ...more });
  };

  beforeEach((t: unknown) => {
    // A tray keeps what was typed when it closes. It is therefore closed before the draft and the
    // session storage are emptied below; the other way round, a name from the last test could turn
    // up in the next.
    closeModal();
    posts = [];
    answer = () => ({ data: { public_id: 'r1', status: 'pending_approval' } });
    const fetch = async (url: string, { body, signal }: RequestInit = {}) => {
      const sent = body ? JSON.parse(String(body)) : null;
      // Counted before the answer is made, so that orders which are refused or whose reply breaks
      // off are in `posts` too.
      if (sent) posts.push(sent);
      signal?.throwIfAborted();
      const reply = await answer(url, sent);
      return reply instanceof Response ? reply : Response.json(reply);
    };
    (t as TestContext).mock.method(globalThis, 'fetch', fetch as typeof globalThis.fetch);
    Object.assign(globalThis, { NalvoCustomerOrders: undefined });
    Object.assign(state, { data: atTable(), cart: [line(), line({ item_id: 2, name: 'Tea' })], catalogStale: false });
    Object.assign(state, { addToOrder: null, unpaidOrder: null, pendingRequest: null, member: null, tipPercent: 0 });
    Object.assign(state, { checkoutDraft: null, orderChannel: null, reviewOrders: [] });
    Object.assign(visit, { storePublicId: 'shop', tableCode: 'a3', guestQrToken: null });
    sessionStorage.clear();
    // Several tests match the whole text of the notices, so those of an earlier test must not
    // remain.
    document.getElementById('toast-stack')!.replaceChildren();
  });

  after(() => Object.assign(globalThis, { NalvoCustomerOrders: undefined }));

  test('opens before the service has told what holds now, and not from a saved menu', async () => {
    slowOrders();
    const opening = reviewCart();
    // The quantity is already on the page although the reading of orders has not ended.
    assert.equal(text('.tray-lines b'), '1');
    letGo();
    await opening;
    closeModal();
    state.catalogStale = true;
    const notices = () => document.getElementById('toast-stack')!.textContent;
    // With a stale menu the tray needs the service first. A 503 is told as a lost connection,
    // while a 403 brings the service's own words. Neither opens the tray.
    answer = () => new Response(null, { status: 503 });
    await reviewCart();
    assert.match(notices()!, /Reconnect to confirm your order/);
    answer = () => Response.json({ error: { message: 'Ask the staff.' } }, { status: 403 });
    await reviewCart();
    assert.match(notices()!, /Ask the staff/, 'whoever is refused has a connection');
    assert.equal(tray(), null);
  });

  test('shows another quantity at once, and keeps what was typed', async () => {
    await reviewCart();
    field('guest_name').value = 'Rani';
    slowOrders();
    const pressed = press('[data-inc="0"]');
    assert.equal(text('.tray-lines b'), '2');
    // Two Water and one Tea make 30,000, and tax and extra fee bring that to 34,650. The new total
    // is there before `letGo`, so it is worked out on the page.
    assert.equal(text('[data-checkout-total]'), 'Rp34.650');
    assert.equal(tray()!.getAttribute('aria-busy'), 'true');
    letGo();
    await pressed;
    assert.equal(tray()!.getAttribute('aria-busy'), 'false');
    assert.equal(field('guest_name').value, 'Rani');
    await press('[data-tip-percent="10"]');
    // The tip is 10 percent of the subtotal of 30,000, not of the total: 34,650 + 3,000 = 37,650.
    assert.equal(text('[data-checkout-total]'), 'Rp37.650');
  });

  test('leaves its translated button alone when a press on that ends the typing of a name', async () => {
    await reviewCart();
    sendButton().textContent = 'Pesan';
    // The text node itself is compared, not its words. Writing the label anew would replace the
    // node and undo a browser's translation, and a press under way could lose its target.
    const pressed = sendButton().firstChild;
    field('guest_name').dispatchEvent(new Event('change', { bubbles: true }));
    assert.ok(sendButton().firstChild === pressed);
  });

  test('doesn’t come up over what the guest has opened or closed meanwhile', async () => {
    // In both cases a second `reviewCart` is still waiting when the first tray goes. Once it may
    // go on, it has to notice that and stay away.
    for (const meanwhile of [() => modal(html`<h2>Tea</h2>`), () => closeModal()]) {
      await reviewCart();
      slowOrders();
      const late = reviewCart();
      meanwhile();
      letGo();
      await late;
      assert.equal(tray(), null);
      closeModal();
    }
  });

  test('keeps a bill whose waiting request or payment comes first from being sent', async () => {
    // An empty record is enough: what holds the order back is that there is a request, not what it
    // says.
    state.pendingRequest = {} as CustomerOrderRow;
    await reviewCart();
    assert.deepEqual([sendButton().disabled, sendButton().textContent], [true, 'Awaiting cashier approval']);
  });

  test('asks for a name that people can read', async () => {
    await reviewCart();
    const cases = [
      [' \u200B ', 'Please enter your name before placing the order.'],
      ['Ra\tni', 'Enter a valid guest name (maximum 80 characters).'],
    ] as const;
    for (const [name, fault] of cases) {
      field('guest_name').value = name;
      await sendOrder();
      assert.equal(field('guest_name').validationMessage, fault);
    }
    assert.equal(posts.length, 0);
  });

  test('a reply that breaks off is asked for again; dishes chosen meanwhile stay', async () => {
    // The first reply has status 201 but is cut off within its JSON, so the page can't tell
    // whether the order was taken. The second waits for `arrived`, which gives the test time to
    // change the cart.
    let broken = 1;
    let arrived = () => {};
    const second = new Promise<void>(done => {
      arrived = done;
    });
    answer = async () => {
      if (broken-- > 0) return new Response('{"data": {"publ', { status: 201 });
      await second;
      return { data: { public_id: 'r1', status: 'pending_approval' } };
    };
    await reviewCart();
    field('guest_name').value = 'Rani';
    const sent = sendOrder();
    await until(() => posts.length === 2);
    assert.equal(sendButton().textContent, 'Reconnecting…');
    closeModal();
    state.cart.push(line({ item_id: 3, name: 'Fish' }));
    state.cart[0]!.quantity = 3;
    await reviewCart();
    assert.equal(sendButton().disabled, true, 'in every tray');
    // Tries to send once more while the first order is still on its way. This must not start a
    // second order with an id of its own.
    await sendOrder();
    arrived();
    await sent;
    // Both tries carry the same id, which is what lets a service tell a repeat from a new order.
    assert.equal(new Set(posts.map(({ submission_id }) => submission_id)).size, 1);
    assert.match(posts[0]!.submission_id, /^[\da-f]{48}$/);
    // One Water and one Tea were sent. The cart had grown to three Water, one Tea and one Fish, so
    // what was sent is taken off: two Water and the Fish stay, and the Tea is gone.
    assert.deepEqual(
      state.cart.map(({ name, quantity }) => [name, quantity]),
      [
        ['Water', 2],
        ['Fish', 1],
      ],
    );
    assert.equal(text('h2'), 'Awaiting cashier approval');
  });

  test('an answer that came before its dialog is told all the same', async () => {
    const decided = { request_public_id: 'r1', order_number: 'SO-1', status: 'confirmed' } as CustomerOrderRow;
    let tell: (rows: CustomerOrderRow[], unpaid: null) => void = () => {};
    const orders = {
      mount: async (context: { onOrders: typeof tell }) => {
        // Keeps the callback that the page hands over at mounting, so that the test can report
        // orders at a moment of its choosing.
        tell = context.onOrders;
        return 0;
      },
      refresh: async () => 0,
      reconnect() {},
      progress: () => 'Preparing your order',
    };
    Object.assign(globalThis, { NalvoCustomerOrders: orders });
    await mountCustomerOrders();
    await reviewCart();
    field('guest_name').value = 'Rani';
    answer = () => {
      // The decision is told before the reply to the order itself, so no dialog for `r1` exists
      // yet. It has to be remembered and matched by `request_public_id` once the reply arrives.
      tell([decided], null);
      return { data: { public_id: 'r1', status: 'pending_approval' } };
    };
    await sendOrder();
    assert.equal(text('h2'), 'Order approved.');
    // The last chicken has gone to somebody else.
    tell([{ ...decided, status: 'cancelled' }], null);
    // A later change of the same request rewrites the dialog that is already open.
    assert.deepEqual([text('h2'), text('[data-approval]')], ['Order cancelled.', 'Order cancelled. · SO-1']);
  });

  test('that has stood open for long tells a new price before it is sent', async t => {
    answer = () => atTable();
    await refreshMenu();
    await reviewCart();
    field('guest_name').value = 'Rani';
    const now = Date.now();
    // The menu was read by the real clock, and now ten minutes have passed. That makes it old
    // enough to be read again before the order goes out.
    (t as unknown as TestContext).mock.method(Date, 'now', () => now + 600_000);
    const dearer = atTable({ items: [item(1, 'Water', { sell_price: 12_000, display_price: 12_000 })] });
    answer = url => (url.includes('/menu?') ? dearer : { data: { public_id: 'r1', status: 'pending_approval' } });
    await sendOrder();
    // Water now costs 12,000, so with Tea the subtotal is 22,000 and the total 25,410. The first
    // press shows this and sends nothing.
    assert.deepEqual([posts.length, text('[data-checkout-total]')], [0, 'Rp25.410']);
    // Changes how the amounts are written on the page. A comparison with the page's text would see
    // another new price and hold the order back again.
    translateAsBrowsersDo(document.body);
    await sendOrder();
    assert.equal(posts.length, 1, 'what was told counts, not how the browser words it');
  });

  test('closed while the menu is read again, it is sent as it was, or comes back with a new price', async t => {
    answer = () => atTable();
    await refreshMenu();
    let now = Date.now();
    (t as unknown as TestContext).mock.method(Date, 'now', () => now);
    const dearer = atTable({ items: [item(1, 'Water', { sell_price: 12_000, display_price: 12_000 })] });
    // The first round reads the same prices again, the second a dearer Water. Moving the clock on
    // by 90 seconds makes each `sendOrder` read the menu first.
    for (const menu of [atTable(), dearer]) {
      state.cart = [line()];
      now += 90_000;
      await reviewCart();
      field('guest_name').value = 'Rani';
      answer = url => {
        if (!url.includes('/menu?')) return { data: { public_id: 'r3', status: 'pending_approval' } };
        // Closing the tray and changing the cart happen in the middle of that reading, after the
        // guest has pressed send.
        closeModal();
        state.cart[0]!.quantity = 2;
        state.cart.push(line({ item_id: 2, name: 'Tea' }));
        return menu;
      };
      await sendOrder();
      const isSame = menu !== dearer;
      // `posts` is not emptied between the rounds, so the one entry is from the first. It holds
      // one Water, as the guest saw it, not the two that came into the cart meanwhile.
      assert.deepEqual(
        posts.map(({ lines }) => lines.map(({ quantity }) => quantity)),
        [[1]],
        'only at the price that the guest has seen',
      );
      assert.equal(text('h2'), isSame ? 'Awaiting cashier approval' : 'Review your tray');
      // After sending one of two, one Water is left. In the dearer round nothing was sent, so both
      // stay.
      assert.equal(state.cart[0]!.quantity, isSame ? 1 : 2);
      closeModal();
    }
  });

  test('closes when the code has ended, and orders to go only what its guest wants so', async t => {
    let now = Date.now();
    (t as unknown as TestContext).mock.method(Date, 'now', () => now);
    // The menu tells it after a while; until then, the order is refused.
    for (const [minutes, refused] of [[10, 0] as const, [0, 1] as const]) {
      Object.assign(visit, { tableCode: null, guestQrToken: 'g' });
      Object.assign(state, { cart: [line()], orderChannel: null });
      answer = () => smallMenu({ guest_qr_session: { expires_time: null } });
      await refreshMenu();
      await reviewCart();
      field('guest_name').value = 'Rani';
      // After ten minutes the menu is read again, and without its `guest_qr_session` the visit
      // ends before anything is posted. At zero minutes the menu still counts as fresh, so the
      // order goes out once and the 422 tells the same.
      now += minutes * 60_000;
      let placed: unknown = Response.json({ error: {} }, { status: 422 });
      answer = url => {
        if (url.endsWith('/orders')) return placed;
        const pickup = { enabled: true, offline_payment: true };
        return url.includes('/menu?') ? smallMenu() : { data: { pickup } };
      };
      posts = [];
      await sendOrder();
      // The tray closes in both cases, but the cart keeps its line for an order of another kind.
      assert.deepEqual([posts.length, tray(), state.cart.length], [refused, null, 1]);
      assert.match(document.getElementById('toast-stack')!.textContent!, /^This QR code is no longer valid/);

      // `answer` reads this variable at each call, so from here on orders are accepted.
      placed = { data: { public_id: 'r1', status: 'pending_approval' } };
      await reviewCart();
      // The name has outlived the closing. The button stays off until the guest picks a way to
      // order, as the page must not turn a table's order into a pickup by itself.
      assert.deepEqual([sendButton().disabled, field('guest_name').value], [true, 'Rani']);
      await press('[data-method="pickup"]');
      await sendOrder();
      assert.equal((posts.at(-1) as unknown as { channel: string }).channel, 'pickup');
      closeModal();
    }
  });

  test('tells the fee of another hour before a delivery is sent', async t => {
    // For an outlet seven hours ahead of UTC this is 16:59, and the later 10:01 is 17:01. The
    // delivery fee thus rises from 6,000 to 12,000 between showing the total and sending.
    const clock = (t as unknown as TestContext).mock.method(Date, 'now', () => Date.UTC(2027, 0, 4, 9, 59));
    const time_fees = [
      { id: 'day', start: '09:00', end: '17:00', fee: 6000 },
      { id: 'evening', start: '17:00', end: '21:00', fee: 12_000 },
    ];
    const menu = atTable({ ordering_rules: { delivery: { area_km: 5, fee_mode: 'time', time_fees } } });
    answer = url => (url.includes('/menu?') ? menu : { data: { public_id: 'r1', status: 'pending_approval' } });
    await refreshMenu();
    await reviewCart();
    field('guest_name').value = 'Rani';
    // The total takes its distance from any field of this name in the form, so adding one is
    // enough to bring a delivery fee into it. The event makes the tray work the total out again.
    const distance = Object.assign(document.createElement('input'), { name: 'distance_km', value: '2' });
    document.getElementById('guest-checkout')!.append(distance);
    distance.dispatchEvent(new Event('input', { bubbles: true }));
    const before = text('[data-checkout-total]');
    clock.mock.mockImplementation(() => Date.UTC(2027, 0, 4, 10, 1));
    await sendOrder();
    // The first press only shows the new total. The second finds it unchanged since it was told,
    // and sends.
    assert.equal(posts.length, 0);
    assert.notEqual(text('[data-checkout-total]'), before);
    await sendOrder();
    assert.equal(posts.length, 1);
  });

  test('keeps its coupons through a refusal, and asks for them again once it holds something else', async () => {
    const menu = atTable({ coupons: [coupon('HELLO')], member: { id: 1, name: 'Dewi' } as PublicMenuReply['member'] });
    Object.assign(state, { data: menu, member: menu.member });
    // Orders are refused, while other requests get the same menu, so the coupon is still on offer
    // when the tray is drawn again.
    answer = url =>
      url.endsWith('/orders') ? Response.json({ error: { message: 'Not now.' } }, { status: 409 }) : menu;
    await reviewCart();
    field('guest_name').value = 'Dewi';
    document.querySelector<HTMLInputElement>('[data-coupon-code]')!.click();
    await sendOrder();
    assert.equal(field('coupon_code').value, 'HELLO');
    // The refusal left the cart alone, and the coupon with it. Another quantity makes it a
    // different order, for which the coupon has to be chosen anew.
    await press('[data-inc="0"]');
    assert.equal(field('coupon_code').value, '');
    assert.match(document.getElementById('toast-stack')!.textContent!, /Choose its coupons again/);
  });

  test('keeps its codes while it is closed, and tells once when another dish has undone its coupons', async () => {
    const menu = atTable({ coupons: [coupon('HELLO')], member: { id: 1, name: 'Dewi' } as PublicMenuReply['member'] });
    Object.assign(state, { data: menu, member: menu.member });
    // Counts the notices about coupons. It gives undefined, not 0, as long as there is none.
    const notices = () => document.getElementById('toast-stack')!.textContent!.match(/Choose its coupons/g)?.length;
    await reviewCart();
    field('voucher_code').value = 'GIFT25';
    document.querySelector<HTMLInputElement>('[data-coupon-code]')!.click();
    closeModal();
    await reviewCart();
    assert.deepEqual([field('voucher_code').value, field('coupon_code').value], ['GIFT25', 'HELLO']);
    closeModal();
    // The cart changes while the tray is closed. Reopening has to drop the coupon, which was
    // chosen for other dishes, but not the voucher code.
    state.cart.push(line());
    await reviewCart();
    assert.deepEqual([field('voucher_code').value, field('coupon_code').value], ['GIFT25', '']);
    assert.equal(notices(), 1);
    // An emptied field must stay empty as well and not fall back on the earlier code. The count
    // stays at 1, because the lost coupon has already been told.
    field('voucher_code').value = '';
    closeModal();
    await reviewCart();
    assert.deepEqual([field('voucher_code').value, notices()], ['', 1]);
  });

  test('hears that the bill was paid that its dishes were for', async () => {
    let tell: (rows: CustomerOrderRow[], unpaid: null) => void = () => {};
    const mount = async (context: { onOrders: typeof tell }) => {
      tell = context.onOrders;
      return 0;
    };
    Object.assign(globalThis, { NalvoCustomerOrders: { mount, refresh: async () => 0, reconnect() {} } });
    await mountCustomerOrders();
    const bill = { public_id: 'ord_1', order_number: 'SO-1', channel: 'dine_in', table_code: 'a3', items: [] };
    // A confirmed bill at this table that still takes dishes, so the tray offers to add to it.
    tell([{ ...bill, status: 'confirmed', can_add_items: true } as never], null);
    await reviewCart();
    assert.match(text('[data-part="addition"]')!, /SO-1/);
    // Once the bill is completed, the open tray has to turn back into a new order by itself,
    // without being opened again.
    tell([{ ...bill, status: 'completed', can_add_items: false } as never], null);
    assert.deepEqual([text('[data-part="addition"]'), sendButton().textContent!.startsWith('Place order')], ['', true]);
  });

  test('a refusal is told, and the tray stays as it was typed', async () => {
    // The order is refused for a dish that has sold out, and the menu read afterwards says so too.
    // That is how the line gets its mark without the guest doing anything.
    answer = url =>
      url.endsWith('/orders')
        ? Response.json({ error: { code: 'ITEM_UNAVAILABLE', message: 'Water is sold out.' } }, { status: 409 })
        : atTable({ items: [item(1, 'Water', { sold_out: true })] });
    // Whether a table takes orders is the service's to say.
    state.data!.ordering_rules = { dine_in_enabled: false };
    await reviewCart();
    field('guest_name').value = 'Rani';
    await sendOrder();
    // Equality, not a match: the service's message must be the only notice, even though the menu
    // is read again afterwards.
    assert.equal(document.getElementById('toast-stack')!.textContent, 'Water is sold out.');
    assert.equal(posts.length, 1);
    assert.equal(field('guest_name').value, 'Rani');
    assert.equal(sendButton().disabled, false);
    assert.equal(state.cart.length, 2);
    assert.equal(state.data!.items[0]!.sold_out, true, 'the menu is read again');
    assert.match(text('.tray-lines li')!, /Sold out/);
    // What a cashier marks leaves the menu.
    state.data!.items = [item(1, 'Water')];
    await reviewCart();
    assert.doesNotMatch(text('.tray-lines li')!, /Sold out/);
    state.data!.items = [];
    await reviewCart();
    assert.match(text('.tray-lines li')!, /Sold out/);
    // The same can be had without it.
    state.data!.items = [item(1, 'Water')];
    // The menu's Water has no topping 5, so the line is marked with the topping's name: the dish
    // itself is still there.
    state.cart[0]!.toppings = [{ topping_id: 5, name: 'Pearl', quantity: 1 }] as GuestCartLine['toppings'];
    await reviewCart();
    assert.match(text('.tray-lines li')!, /Sold out · Pearl/);
  });

  test('lets the guest choose anew what can still be had in another way', async () => {
    const set = state.data!.combos[0]!;
    const chosen = { item_id: null, combo_id: set.id, name: set.name, quantity: 2 };
    const selections = [
      { combo_item_id: 2, quantity: 1 },
      { combo_item_id: 6, quantity: 1 },
    ];
    state.cart = [
      line(chosen),
      line({ item_id: 2, name: 'Coffee', option_id: 20 }),
      line({ item_id: 7, name: 'Gone' }),
    ];
    state.cart[0]!.combo_selections = selections;
    await reviewCart();
    assert.equal(document.querySelector('[data-again="0"]'), null);
    set.items = set.items.filter(({ id }) => id !== 2);
    await reviewCart();
    const offered = [...document.querySelectorAll<HTMLElement>('[data-again]')].map(({ dataset }) => dataset['again']);
    assert.deepEqual(offered, ['0', '1']);

    // Whoever leaves the choice finds the tray as it was.
    const left = press('[data-again="0"]');
    closeModal();
    await left;
    assert.match(text('.tray-lines li')!, /Sold out/);
    const again = press('[data-again="0"]');
    for (const control of ['[data-combo-card="3"] input', '[type="submit"]'])
      document.querySelector<HTMLElement>(`.combo-picker ${control}`)!.click();
    await again;
    const kept = state.cart[0]!.combo_selections!.map(({ combo_item_id }) => combo_item_id);
    // Part 6 was carried over from the old choice, and part 3 takes the place of part 2, which had
    // gone.
    assert.deepEqual(kept, [6, 3], 'only what was missing had to be chosen');
    assert.deepEqual(
      state.cart.map(({ name, quantity }) => [name, quantity]),
      [
        ['Lunch', 2],
        ['Coffee', 1],
        ['Gone', 1],
      ],
    );
    assert.doesNotMatch(text('.tray-lines li')!, /Sold out/);

    // Its last topping has gone from the menu: nothing is left to choose, and the rest stays.
    const plain = { id: 8, name: 'Tea', display_price: 5000 };
    // This Tea has no toppings to offer, so the press can finish without a dialog. It drops the
    // lost Pearl and keeps the quantity and the notes.
    state.data!.items.push(plain as never);
    const pearl = [{ topping_id: 99, name: 'Pearl', quantity: 1 }];
    state.cart = [line({ item_id: 8, name: 'Tea', quantity: 3, notes: 'Less ice', toppings: pearl })];
    await reviewCart();
    await press('[data-again="0"]');
    const [{ quantity, notes, toppings }] = state.cart as [GuestCartLine];
    assert.deepEqual([quantity, notes, toppings], [3, 'Less ice', []]);
  });

  test('knows what is on the card of a member who chooses a delivery', async () => {
    const member = { id: 1, name: 'Dewi' } as PublicMenuReply['member'];
    const card = { id: 7, card_name: 'Club', active: true, eligible: true, prepaid_enabled: true };
    const menu = (balance: number) =>
      smallMenu({ member, member_cards: [{ ...card, balance }] } as Partial<PublicMenuReply>);
    // The page starts with a balance of 0 while the service answers with 100,000, so seeing the
    // latter proves that the menu was read again.
    Object.assign(state, { data: menu(0), member });
    Object.assign(visit, { tableCode: null });
    const paths: string[] = [];
    answer = url => {
      paths.push(url);
      const pickup = { enabled: true, offline_payment: true };
      return url.includes('/menu?') ? menu(100_000) : { data: { pickup, delivery: { active: true } } };
    };
    await reviewCart();
    // Opening the tray alone is no reason to read the menu; choosing a delivery is.
    assert.equal(paths.filter(url => url.includes('/menu?')).length, 0);
    document.querySelector<HTMLElement>('[data-method="delivery"]')!.click();
    await until(() => /Club · Rp100\.000/.test(text('.delivery-payment') ?? ''));
    await press('[data-inc="0"]');
    // Still one reading: a change of quantity afterwards doesn't ask for the balance again.
    assert.equal(paths.filter(url => url.includes('/menu?')).length, 1);
  });
});
