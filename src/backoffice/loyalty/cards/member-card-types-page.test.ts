/*
 * Checks how benefits and plans are put into words, then drives the page of member cards against a
 * fake api. The page tests open a form or the plans popup, change fields and save, then look at
 * the requests recorded in `sent` or at what the document shows. A hook that runs before each
 * reply can delay it, fail it or change the data, which is how lost replies are played.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import type { MemberCardType, TopupPlan } from '../../../shared/records';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { summary } from '../plans/topup-plans-page';
import { planGift, rule } from './card-faces';
import { create } from './member-card-types-page';

/**
 * Has no outlets, items or colours; tests add the lists they need, and the form fills in default
 * colours.
 */
const card = { id: 3, name: 'Emas', discount_type: 'percentage', discount_percent: 10, discount_scope: 'selected' };
/**
 * The amounts are ones whose difference isn't exact in floating point, which the rounding test at
 * the end relies on.
 */
const plan = { id: 5, name: 'Isi', pay_amount: 0.1, credit_amount: 0.3, bonus_points: 0, active: true, update_time: 8 };

test('a benefit and a plan are told in words', () => {
  assert.equal(rule(card as MemberCardType), '10% OFF (Selected items)');
  assert.equal(rule({ ...card, discount_type: 'none' } as MemberCardType), 'No card discount');
  // The values of a summary in order: first the line on the money, then the one on points.
  const told = (credit_amount: number, bonus_points = 0) =>
    Object.values(summary({ ...plan, pay_amount: 100, credit_amount, bonus_points }));
  assert.deepEqual(told(130, 20), ['Top up 100 Get extra 30', 'Point Rewards 20']);
  // A credit equal to the price has no gift to tell, and one below it is told as what the wallet
  // receives.
  assert.deepEqual([told(100)[0], told(90)[0]], ['Top up 100', 'Top up 100 · Wallet receives 90']);
  assert.equal(planGift({ pay_amount: 100, credit_amount: 130 }), 30);
});

describe('the page of member cards', () => {
  usePage(MAIN_PAGE);
  let sent: { url: string; method?: string; body?: string }[];

  // A fresh document and an empty list of requests, so lastBody can't find a request of an earlier
  // test.
  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    Object.assign(state, { route: 'classic' });
    sent = [];
  });

  // Makes the page with a fake api. Tests may go on changing the arrays they pass in: later
  // replies show the changes, as a server's would. The outlet Menteng, with id 1, is the only one
  // the page gets to know.
  function page(cards: object[], plans: TopupPlan[] = [], answer: (url: string) => unknown = () => undefined) {
    const api = async (url: string, options: { method?: string }) => {
      // Recorded before the hook runs, so the hook can look at the current request as the last one
      // in `sent`, and failed requests are recorded too.
      sent.push({ url, ...options });
      await answer(url);
      // Making a card goes to the same address as listing them, so the method tells them apart.
      // Other requests get the plans or a single card.
      if (url.startsWith('/api/member-cards?') && options.method !== 'POST')
        return { data: [...cards], stores: [{ id: 1, name: 'Menteng' }] };
      return { data: url.startsWith('/api/member-topup-plans') ? plans : { ...card, store_ids: [] } };
    };
    const host = document.querySelector<HTMLElement>('#main-content')!;
    const ofPage = { host, money: services.idr, storeId: 1, companyId: 4, accessibleStores: [], isCurrent: () => true };
    return create({ ...services, ...ofPage, api: api as never, can: () => true });
  }
  // Lets chained promises and replies run out. A save takes several steps one after the other, so
  // a single turn of the event loop wouldn't do.
  const settle = async () => {
    for (let turns = 0; turns < 8; turns++) await new Promise(setImmediate);
  };
  // Throws when no request of that method was sent, so a save that never happened fails the test
  // as well.
  const lastBody = (method: string) => JSON.parse(sent.findLast(request => request.method === method)!.body!);

  test('keeps outlets that it cannot show, and a design of its own choice', async () => {
    // Outlet 77 is not among those the page knows, so it has no box in the form.
    const { edit } = page([
      { ...card, store_ids: [1, 77], discount_item_ids: [5], discount_combo_ids: [], update_time: 8 },
    ]);
    await edit(3);
    const form = document.querySelector<HTMLFormElement>('#member-card-form')!;
    // Counted from 0, so this is the fourth preset, the wave.
    form.querySelector<HTMLElement>('[data-card-preset="3"]')!.click();
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    await settle();
    const { store_ids, discount_item_ids, design, primary_color, text_color, expected_update_time } = lastBody('PATCH');
    // The version sent is the update_time of the card as it was loaded.
    assert.deepEqual([store_ids, discount_item_ids, expected_update_time], [[1, 77], [5], 8]);
    // The card has no text colour and presets don't set one, so the white of a new card remains.
    assert.deepEqual([design, primary_color, text_color], ['wave', '#0969b5', '#ffffff']);
    await assert.rejects(edit(4), /Member card not found/);
  });

  test('a discount on chosen items needs one, or a combo', async () => {
    const ofItems = { ...card, store_ids: [], discount_item_ids: [] };
    const { edit } = page([ofItems, { ...ofItems, id: 4, discount_combo_ids: [2] }]);
    // Card 3 has neither items nor combos and is stopped; card 4 has one combo, which is enough.
    for (const [id, told] of [
      [3, 'Choose at least one item.'],
      [4, undefined],
    ] as const) {
      await edit(id);
      document.querySelector('#member-card-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
      await settle();
      // A missing failure line and an empty one both count as nothing told.
      assert.equal(document.querySelector('.form-failure')?.textContent || undefined, told);
    }
    assert.deepEqual(
      sent.filter(({ method }) => method === 'PATCH').map(({ url }) => url.split('?')[0]),
      ['/api/member-cards/4'],
    );
  });

  test('plans whose reply got lost are saved, and not refused as changed by somebody else', async () => {
    const plans = [{ ...plan, card_type_ids: [3] }];
    // What sending the plans gets, in order: first a lost reply, then a refusal as out of date.
    const replies = [new Error('Cut off.'), Object.assign(new Error('Out of date.'), { status: 409 })];
    let isReachable = false;
    const { detail } = page([{ ...card, store_ids: [], prepaid_enabled: true }], plans, url => {
      if (url.includes('/topup-plans')) throw replies.shift()!;
      // Once the first reply is used up, other requests fail too, so the page can't find out
      // whether the plans were stored, and the popup has to stay.
      if (replies.length < 2 && !isReachable) throw new Error('Cut off.');
    });
    await detail(3);
    document.querySelector<HTMLElement>('[data-card-plans]')!.click();
    await settle();
    document.querySelector<HTMLInputElement>('[name="pay"]')!.value = '2';
    const save = document.querySelector<HTMLElement>('[data-popup-save]')!;
    save.click();
    await settle();
    assert.ok(save.isConnected);
    isReachable = true;
    // Plays the server having stored the first try: a price of 2 and the old gift of 0.2 make a
    // credit of 2.2. The second save finds just that and closes without sending, so it never meets
    // the refusal.
    Object.assign(plans[0]!, { pay_amount: 2, credit_amount: 2.2, update_time: 9 });
    save.click();
    await settle();
    assert.ok(!save.isConnected);
  });

  test('a new plan that nobody has answered for is looked for before it is sent again', async () => {
    const plans: TopupPlan[] = [];
    let isReachable = false;
    const { detail } = page([{ ...card, store_ids: [], prepaid_enabled: true }], plans, url => {
      const isSent = url.includes('/topup-plans');
      // The plan is stored before the connection breaks. It equals what is typed below: 0.1 paid
      // and 0.2 as a gift make a credit of 0.3.
      if (isSent) plans.push({ ...plan, card_type_ids: [3] });
      if (isSent || (plans.length && !isReachable)) throw new Error('Cut off.');
    });
    await detail(3);
    document.querySelector<HTMLElement>('[data-card-plans]')!.click();
    document.querySelector<HTMLElement>('[data-plan-add]')!.click();
    for (const [name, value] of Object.entries({ pay: '0,1', gift: '0,2' }))
      document.querySelector<HTMLInputElement>(`[data-plan=""] [name="${name}"]`)!.value = value;
    const save = document.querySelector<HTMLElement>('[data-popup-save]')!;
    // The first save is sent and loses its reply, the second can't look for the plan and sends
    // nothing, and the third finds it and closes.
    for (const isBack of [false, false, true]) {
      isReachable = isBack;
      save.click();
      await settle();
      assert.equal(save.isConnected, !isBack);
    }
    // A second sending would have added the plan again.
    assert.equal(plans.length, 1);
  });

  test('a new card that nobody has answered for is in the list once its form has been closed', async () => {
    const cards: object[] = [{ ...card, store_ids: [] }];
    let isReachable = true;
    const { render, edit } = page(cards, [], () => {
      // The card is stored, but its reply and whatever is asked after it fail until the connection
      // is back.
      if (sent.at(-1)!.method === 'POST') {
        cards.push({ ...card, id: 4, name: 'Perak', store_ids: [] });
        isReachable = false;
      }
      if (!isReachable) throw new TypeError('Cut off.');
    });
    await render();
    await edit();
    const form = document.querySelector<HTMLFormElement>('#member-card-form')!;
    form.querySelector<HTMLInputElement>('[name="name"]')!.value = 'Perak';
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    await settle();
    isReachable = true;
    // Nothing has told the page that the card exists, so the list must be read again on closing to
    // show it.
    services.closeModal(true);
    await settle();
    assert.match(document.querySelector('#main-content')!.textContent!, /Perak/);
  });

  test('a card that is saved after its form has been closed is in the list', async () => {
    const cards: object[] = [{ ...card, store_ids: [] }];
    // The promise's function runs at once, so letGo is the real release before any request is
    // made. Until it is called, the reply to the new card waits.
    let letGo = () => {};
    const free = new Promise<void>(done => (letGo = done));
    const { render, edit } = page(cards, [], async () => {
      if (sent.at(-1)!.method !== 'POST') return;
      await free;
      cards.push({ ...card, id: 4, name: 'Perak', store_ids: [] });
    });
    await render();
    await edit();
    const form = document.querySelector<HTMLFormElement>('#member-card-form')!;
    form.querySelector<HTMLInputElement>('[name="name"]')!.value = 'Perak';
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    services.closeModal(true);
    await settle();
    // The card joins the list only now, with the form long closed, so a list read at closing could
    // not have shown it.
    letGo();
    await settle();
    assert.match(document.querySelector('#main-content')!.textContent!, /Perak/);
  });

  test('a plan whose name says what members pay is renamed with its amount', async () => {
    const named = (id: number, name: string) => ({ ...plan, id, name, pay_amount: 500_000, card_type_ids: [3] });
    const plans = [named(5, 'Top up Rp500.000'), named(6, 'Lebaran')];
    const { detail } = page([{ ...card, store_ids: [], prepaid_enabled: true }], plans);
    await detail(3);
    document.querySelector<HTMLElement>('[data-card-plans]')!.click();
    await settle();
    // The point groups thousands here, so this is six hundred thousand, written as in the names.
    for (const field of document.querySelectorAll<HTMLInputElement>('[name="pay"]')) field.value = '600.000';
    document.querySelector<HTMLElement>('[data-popup-save]')!.click();
    await settle();
    const names = lastBody('PUT').plans.map(({ name }: TopupPlan) => name);
    assert.deepEqual(names, ['Top up Rp600.000', 'Lebaran']);
  });

  test('rounds what a plan gives to cents', async () => {
    const { detail } = page([{ ...card, store_ids: [], prepaid_enabled: true }], [{ ...plan, card_type_ids: [3] }]);
    await detail(3);
    document.querySelector<HTMLElement>('[data-card-plans]')!.click();
    await settle();
    // The field shows 0.2 with a decimal comma, not the 0.19999999999999998 of the subtraction.
    assert.equal(document.querySelector<HTMLInputElement>('[name="gift"]')!.value, '0,2');
    document.querySelector<HTMLElement>('[data-popup-save]')!.click();
    await settle();
    // On the way back, 0.1 + 0.2 is 0.30000000000000004 and is rounded to 0.3, so saving an
    // untouched plan sends the amounts it had.
    assert.deepEqual(lastBody('PUT'), {
      expected_versions: [{ id: 5, update_time: 8 }],
      plans: [{ id: 5, name: 'Isi', pay_amount: 0.1, credit_amount: 0.3, bonus_points: 0, active: true }],
    });
  });
});
