/*
 * Checks the store info panel by mounting it on a bare div and reading its text, and in one case
 * the model directly. No tr is passed, so texts that go through it alone stay as written, while
 * the panel's own words still follow the language. Presses on offers are collected in a list that
 * is emptied before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { idr } from '../../shared/money/rupiah';
import type { PublicMenuReply } from '../../shared/records';
import { mount } from './mount-panel';
import { model } from './store-model';

const menu = (fields: object) =>
  ({ store: { name: 'Menteng' }, items: [], combos: [], ...fields }) as unknown as PublicMenuReply;

describe('what an outlet tells about itself', () => {
  usePage('<div></div>');
  const host = () => document.querySelector('div')!;
  let pressed: string[];
  beforeEach(() => {
    pressed = [];
  });
  const show = (fields: object, lang = 'en') => {
    const onOffer = (type: string, id: string) => pressed.push(`${type} ${id}`);
    mount({ host: host(), data: menu(fields), money: idr, lang, onOffer });
    // Runs of whitespace from the markup are squeezed so that the patterns can span elements.
    return host().textContent!.replace(/\s+/g, ' ');
  };
  const details = () =>
    [...host().querySelectorAll('dl > div')].map(row =>
      [...row.children].map(({ textContent }) => textContent).join(': '),
    );

  test('is its prices, labels and address, as far as it has them', () => {
    // The display price of 25.000 wins over the selling price and is the lowest; the item without
    // a price and the negative one are dropped. The outlet's own maximum of 120.000 replaces the
    // 90.000 found in the items.
    const items = [{ sell_price: 30_000, display_price: 25_000 }, { sell_price: 90_000 }, {}, { sell_price: -1 }];
    const info = { food_types: ['Coffee'], price_max: 120_000 };
    const store = { name: 'Menteng', address: 'Jl. Melati 12' };
    show({ items, store, ordering_rules: { outlet: { info } } });
    assert.deepEqual(details(), ['Price: Rp25.000 – Rp120.000', 'Food type: Coffee', 'Address: Jl. Melati 12']);
    // A single price is shown once, not as a range.
    show({ items: [items[1]], store, customer_menu: { show_address: false } });
    assert.deepEqual(details(), ['Price: Rp90.000']);
  });

  test('is its week, with nights that end on the next day', () => {
    // The end lies before the start, so it belongs to the next day and is marked (+1).
    const saturday = { day: 6, enabled: true, start: '17:00', end: '02:00' };
    const text = show({ ordering_rules: { outlet: { open_now: false, by_week: true, days: [saturday] } } }, 'id');
    // The week starts on Monday, so Saturday is row 5.
    assert.equal(details()[5], 'Saturday: 17:00 – 02:00 (+1)');
    assert.equal(details()[0], 'Monday: Tutup');
    assert.match(text, /Tutup sekarang.*Zona waktu outlet: Asia\/Jakarta/);
    const daily_hours = { enabled: true, start: '08:00', end: '22:00' };
    assert.match(show({ ordering_rules: { outlet: { daily_hours } } }), /Open now Every day: 08:00 – 22:00/);
    assert.match(show({}), /No opening-hour restriction/);
  });

  test('offers what a member has or can have', () => {
    // The inactive card and the coupon that is neither claimed nor claimable must not appear.
    const fields = {
      member_cards: [
        { card_type_id: 1, card_name: 'Gold', discount_type: 'percentage', discount_percent: 10, active: true },
        { card_type_id: 2, card_name: 'Lost', active: false },
      ],
      available_member_cards: [{ id: 3, name: 'Wallet', prepaid_enabled: true }],
      coupons: [
        { public_id: 'a', name: 'Ten', discount_type: 'fixed', value: 10_000, can_claim: true },
        { public_id: 'b', name: 'Gone' },
        { public_id: 'c', name: 'Tea', discount_type: 'complimentary', value: 0, has_active_claim: true },
      ],
    };
    assert.deepEqual(
      model(menu(fields)).cards.map(({ id, owned }) => [id, owned]),
      [
        [1, true],
        [3, false],
        ['a', false],
        ['c', true],
      ],
    );
    assert.match(show(fields), /Gold10% OFF Added .*WalletStored value Get .*TenRp10\.000 Get .*TeaFREE ITEM Added/);
    // All four buttons are clicked, but those of owned offers are disabled and report nothing.
    for (const button of host().querySelectorAll<HTMLElement>('[data-store-offer]')) button.click();
    assert.deepEqual(pressed, ['card 3', 'coupon a']);
  });

  test('goes around its pictures, and counts where somebody has swiped to', () => {
    const photos = ['a', 'b', 'c'].map((url, id) => ({ id, url: `/${url}.png`, alt_text: '' }));
    show({ ordering_rules: { outlet: { photos } } });
    const strip = host().querySelector<HTMLElement>('[data-gallery]')!;
    // The scroll listener ignores a strip of width 0, so the test gives it one.
    Object.defineProperty(strip, 'clientWidth', { value: 300 });
    const wanted: number[] = [];
    // Only records the target; the test moves the strip itself through scroll.
    strip.scrollTo = ((to: ScrollToOptions) => wanted.push(to.left!)) as never;
    const [back, next] = host().querySelectorAll<HTMLElement>('[data-gallery-step]');
    const place = () => host().querySelector('[data-gallery-place]')!.textContent;
    const scroll = (left: number) => {
      strip.scrollLeft = left;
      strip.dispatchEvent(new Event('scroll'));
    };
    back!.click();
    // 290 / 300 rounds to picture 1, which is merely passed on the way to picture 2, so the
    // counter stays at 3.
    scroll(290);
    assert.equal(place(), '3');
    next!.click();
    assert.deepEqual([wanted, place()], [[600, 0], '1']);
    // Arriving at 0 ends the travelling; after that, 310 counts as a swipe to the second picture.
    scroll(0);
    scroll(310);
    assert.equal(place(), '2');
  });
});
