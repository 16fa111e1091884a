/*
 * Drives the membership dialogs as a guest would, by pressing buttons and filling in fields,
 * against a fake fetch. The fake answers by the last part of the address and logs each request, so
 * a test can check both what the page shows and what was sent, how often and in which order. The
 * tests share one menu state and one visit, which are set back before each of them. Most steps end
 * in a wait, because replies arrive asynchronously.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { state } from '../frame/menu-state';
import { showCustomerTab } from '../frame/section-tabs';
import { menuPage, smallMenu } from '../frame/small-menu.fixture';
import { visit } from '../frame/visit';
import '../membership/customer-membership.script';
import '../phone-field/member-phone.script';
import { applyCustomerBranding } from '../shop/shop-branding';
import '../store-info/customer-store-info.script';
import { showMemberAccountActions } from './account-actions';
import { publicCardBackground } from './card-face';
import { identityChoice } from './identity-choice';
import { memberCode } from './member-code';
import { updateMemberUi } from './member-header';

/**
 * The same member is given by verify-code and by the menu, as the page reads both.
 */
const ani = { id: 7, name: 'Ani Lestari', points_balance: 12 };

describe('a guest who becomes a member', () => {
  usePage(menuPage);
  // An object is the body of a successful reply; a number is the status of a failing one.
  type Reply = object | number;
  let replies: Record<string, Reply>;
  let sent: string[];
  const dialog = () => document.querySelector('#guest-modal')!;
  // Finds a button by its whole trimmed text. A name that isn't there throws at the click, so a
  // renamed button fails the test at once.
  const press = (name: string) => {
    const named = [...document.querySelectorAll<HTMLElement>('#guest-modal button')].find(
      ({ textContent }) => textContent!.trim() === name,
    );
    named!.click();
  };
  // Sets the value without an input event, so code that listens for typing doesn't hear of it.
  const fill = (name: string, value: string) => {
    dialog().querySelector<HTMLInputElement>(`[name="${name}"]`)!.value = value;
  };
  // The event is sent to the form directly, past the browser's validation and past a disabled
  // button. Submitting twice therefore tests the page's own guard against sending twice.
  const submit = () =>
    dialog()
      .querySelector('form')!
      .dispatchEvent(new Event('submit', { cancelable: true }));
  const toasts = () => [...document.querySelectorAll('.toast')].map(({ textContent }) => textContent);

  beforeEach((t: unknown) => {
    sent = [];
    const card = { id: 3, name: 'Gold', discount_type: 'percentage' as const, discount_percent: 10 };
    const menu = smallMenu({ available_member_cards: [card] });
    // These are the replies when all goes well; a test overwrites single entries, even halfway
    // through.
    replies = { 'request-code': {}, 'verify-code': { member: ani }, menu: { ...menu, member: ani }, card: {} };
    const fetch = async (url: string, { body }: RequestInit = {}) => {
      // Takes the last part of the path, before a query or the end: "/members/request-code" gives
      // "request-code".
      const name = /([\w-]+)(\?|$)/.exec(url)![1]!;
      // A request without a body is logged as its bare name, so "menu" can be compared exactly.
      sent.push(body ? `${name} ${body}` : name);
      // A name without an entry gets an empty object with status 200, not a failure.
      const reply = replies[name] ?? {};
      if (typeof reply !== 'number') return Response.json(reply);
      return Response.json({ error: { message: `No ${name}` } }, { status: reply });
    };
    // Mocked through the test's own context, so the real fetch returns when the test ends.
    (t as TestContext).mock.method(globalThis, 'fetch', fetch as typeof globalThis.fetch);
    document.getElementById('toast-stack')!.replaceChildren();
    // The tab starts at "order", so that a later "membership" proves that signing in has switched
    // it.
    Object.assign(state, { data: menu, member: null, cart: [], customerTab: 'order', pendingCardTypeId: null });
    Object.assign(visit, { storePublicId: 'shop', tableCode: null, guestQrToken: null, coupon: null });
    updateMemberUi();
  });

  // Follows one sign-up through two failures. A one-time code must not be sent again once it has
  // been accepted, even though the dialog is submitted again.
  test('sends each code once, and keeps the membership when only the card or the menu fails', async () => {
    Object.assign(replies, { card: 422, menu: 503 });
    identityChoice();
    press('Create new membership');
    for (const [name, value] of Object.entries({ name: 'Ani', email: 'ani@x.id', card_type_id: '3' }))
      fill(name, value);
    submit();
    // The second submit comes before the first has its reply, and only one request may result.
    submit();
    await until(() => dialog().querySelector('[name="otp"]'));
    assert.equal(sent.length, 1);
    assert.match(sent[0]!, /^request-code .*"mode":"signup"/);
    // The chosen card is held back until the member is verified.
    assert.doesNotMatch(sent[0]!, /card_type_id/);
    fill('otp', '123456');
    submit();
    submit();
    await until(() => toasts().length);
    // The refused card doesn't stop the sequence: the menu is still read after it, and its 503
    // leaves the form open for another try.
    assert.deepEqual(
      sent.slice(1).map(line => line.split(' ')[0]),
      ['verify-code', 'card', 'menu'],
    );
    // Only the menu answers now, so this submit has to pick up at the menu without verifying
    // again.
    replies['menu'] = { ...state.data, member: ani };
    submit();
    await until(() => state.customerTab === 'membership');
    assert.equal(sent.filter(line => line.startsWith('verify-code')).length, 1, 'a code works once');
    // "No card" is the message that the fake fetch puts in its reply for the request named "card".
    assert.match(toasts().at(-1)!, /the optional card was not added: No card$/);
    assert.equal(document.getElementById('guest-account')!.textContent, 'Ani Lestari');
  });

  // The request for the card ends in 504, yet the menu read next lists card type 3 among the
  // member's cards. That counts as added, so the toast reports plain success.
  test('has the card whose answer got lost', async () => {
    const card = { ...state.data!.available_member_cards![0]!, card_type_id: 3, card_name: 'Gold' };
    Object.assign(replies, { card: 504, menu: { ...state.data, member: ani, member_cards: [card] } });
    memberCode('ani@x.id', 'menu', 'signup');
    state.pendingCardTypeId = 3;
    fill('otp', '123456');
    submit();
    await until(() => toasts().length);
    assert.deepEqual(toasts(), ['Membership sign-in complete.']);
  });

  // Card 3 is left over in the state from an abandoned sign-up. An ordinary sign-in must not pass
  // it on to the member who comes next.
  test('gives nobody the card that somebody else chose and left', async () => {
    state.pendingCardTypeId = 3;
    identityChoice();
    press('Member sign in');
    fill('email', 'ani@x.id');
    submit();
    await until(() => dialog().querySelector('[name="otp"]'));
    fill('otp', '123456');
    submit();
    await until(() => toasts().length);
    assert.deepEqual(
      sent.filter(line => line.startsWith('card')),
      [],
    );
  });

  test('takes each card once, wherever the page offers it', async () => {
    const panel = document.getElementById('customer-info-panel')!;
    const offer = () => panel.querySelector<HTMLButtonElement>('[data-store-offer]')!;
    const card = { ...state.data!.available_member_cards![0]!, card_type_id: 3, card_name: 'Gold' };
    state.data = { ...state.data!, member: ani };
    state.member = ani;
    applyCustomerBranding(state.data);
    // After the card is taken, the menu lists it as held and no longer as available, yet its offer
    // must stay visible as "Added".
    replies['menu'] = { ...state.data, member_cards: [card], available_member_cards: [] };
    offer().click();
    await until(() => toasts().includes('Virtual member card added.') && sent.filter(line => line === 'menu').length);
    // The logged request only proves that the menu was asked for; the short pause lets its reply
    // reach the page.
    await new Promise(done => setTimeout(done, 5));
    assert.deepEqual([offer().textContent, offer().disabled], ['Added', true]);
  });

  // The menu in the state knows nothing of the card; only the reply to "me" does. Opening the
  // membership tab must carry it into the state, and the info tab must then show one offer, not
  // the card and its offer side by side.
  test('sees a card once that the cashier has given them since the menu was read', async () => {
    const card = { ...state.data!.available_member_cards![0]!, card_type_id: 3, card_name: 'Gold' };
    state.data = { ...state.data!, member: ani };
    state.member = ani;
    replies['me'] = { data: { member: ani, cards: [card], points: { scope: 'company' } } };
    showCustomerTab('membership');
    await until(() => state.data!.member_cards?.length);
    showCustomerTab('info');
    const offers = [...document.querySelectorAll('#customer-info-panel [data-store-offer]')];
    assert.deepEqual(
      offers.map(({ textContent }) => textContent),
      ['Added'],
    );
  });

  // A known code and no code at all stay silent; only "OLD", which isn't among the menu's coupons,
  // brings the message.
  test('hears it when there is no such coupon now whose link they open', () => {
    const coupon = { public_id: 'TEA', code: 'TEA', name: 'Tea', discount_type: 'fixed' as const, value: 5000 };
    state.member = ani;
    state.data = { ...state.data!, member: ani, coupons: [coupon] };
    for (const [code, isMissing] of [
      ['TEA', false],
      ['OLD', true],
      [null, false],
    ] as const) {
      visit.coupon = code;
      showMemberAccountActions();
      assert.equal(dialog().textContent!.includes('not available at the moment'), isMissing, `${code}`);
    }
  });

  test('gets the form for a code, however long the service takes to hand its mail over', async t => {
    const context = t as TestContext;
    // Kept before fetch is replaced below, since the slow version hands over to this one.
    const quick = fetch;
    const slowly = (url: string, options: RequestInit) =>
      new Promise<Response>((done, fail) => {
        setTimeout(() => done(quick(url, options)), 18_000);
        // If the page gives up before the 18 seconds are over, its abort fails the request and no
        // code form appears.
        options.signal?.addEventListener('abort', () => fail(new Error('aborted')));
      });
    identityChoice();
    press('Member sign in');
    fill('email', 'ani@x.id');
    // Only setTimeout is faked. The loop below still needs the real setImmediate to let promises
    // settle between ticks.
    context.mock.timers.enable({ apis: ['setTimeout'] });
    context.mock.method(globalThis, 'fetch', slowly as typeof fetch);
    submit();
    // Twenty ticks of 1000 ms pass the reply's 18,000 ms. Going second by second lets timers that
    // are set along the way fire in their turn.
    for (let seconds = 0; seconds < 20; seconds++) {
      await new Promise(setImmediate);
      context.mock.timers.tick(1000);
    }
    await new Promise(setImmediate);
    assert.ok(dialog().querySelector('[name="otp"]'));
    assert.deepEqual(toasts(), []);
  });

  // The reply arrives after the dialog is closed, and must not open the form for the code.
  test('stays a guest who closes the dialog while the code is sent', async () => {
    identityChoice();
    press('Member sign in');
    fill('email', 'ani@x.id');
    submit();
    dialog().querySelector<HTMLElement>('[data-dialog-close]')!.click();
    await new Promise(done => setTimeout(done, 5));
    assert.equal(dialog().textContent, '');
  });

  test('shows colours of cards only where they are colours', () => {
    Object.assign(globalThis, { CSS: { supports: (_name: string, value: string) => value !== 'nocolour' } });
    const usual = 'linear-gradient(135deg, #145787, #0969b5)';
    const cases: [colour: string, background: string][] = [
      ['teal', 'linear-gradient(135deg, teal, #0969b5)'],
      ['#abc', 'linear-gradient(135deg, #abc, #0969b5)'],
      ['red; background: url(//x.id)', usual],
      ['url(//x.id)', usual],
      ['var(--ink)', usual],
      ['nocolour', usual],
      ['inherit', usual],
    ];
    for (const [primary_color, background] of cases)
      assert.equal(publicCardBackground({ primary_color }), background, primary_color);
    // Removed again so that no later test finds it.
    Reflect.deleteProperty(globalThis, 'CSS');
  });
});
