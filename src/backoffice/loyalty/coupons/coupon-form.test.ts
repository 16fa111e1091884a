/*
 * Drives the coupon form as a person would, in a page that the test tools supply. The tests of the
 * form draw it into the host, mount it, set fields through change events and save; what the form
 * sends or complains of is collected in two lists, which are emptied before each test. The goods
 * arrive as a promise, so the test that looks at item names lets it settle first. The last two
 * tests check the coupon table and a voucher's status, which need no mounted form.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw } from '../../../shared/page/html';
import type { Coupon, Item, Option, Voucher } from '../../../shared/records';
import { wallClock } from '../../../shared/time/wall-clock';
import type { WorkingCoupon } from './coupon-fields';
import { form as couponForm } from './coupon-form';
import { type CouponForm, mount } from './coupon-form-mount';
import type { CouponPayload } from './coupon-payload';
import { table } from './coupon-tables';
import { copy } from './coupon-texts';
import { voucherStatus } from './voucher-table';

const ZONE = 'Asia/Jakarta';
/**
 * The offset is fixed at +07:00, which suits Jakarta as it keeps one time all year; date goes the
 * other way and gives '' for no time.
 */
const epoch = (text: string) => Date.parse(`${text}:00+07:00`);
const date = (time: number | null | undefined) => (time ? wallClock(time, ZONE).slice(0, 10) : '');

describe('the form of a coupon', () => {
  usePage('<div id="modal-root"><div id="host"></div></div>');
  let sent: CouponPayload[];
  let complaints: string[];
  beforeEach(() => {
    sent = [];
    complaints = [];
  });

  const items = [3, 5, 9].map(id => ({ id, name: `Item ${id}`, sku: `S${id}`, sell_price: 1 })) as Item[];
  // Both belong to item 9, which thus has a range of prices while items 3 and 5 keep their own
  // price of 1.
  const options = [20, 30].map(general_price => ({ id: general_price, item_id: 9, general_price })) as Option[];
  const usual = {
    scope: 'order',
    discount_type: 'percentage',
    consume_mode: 'discount',
    weekdays: [0, 1, 2, 3, 4, 5, 6],
    start_time: '09:00',
    end_time: '22:00',
    applies_outlet: true,
    applies_delivery: true,
    store_id: 1,
    active: true,
  } satisfies WorkingCoupon;

  // Draws over the form of an earlier call, while sent and complaints go on collecting, so a test
  // that opens two forms finds both results in one list.
  function open(more: Partial<Coupon> = {}) {
    const coupon: WorkingCoupon = { ...usual, ...more };
    draw(document.querySelector('#host')!, couponForm(coupon, { language: 'en', stores: [], date }));
    const form = document.querySelector<CouponForm>('#coupon-form')!;
    const goods = Promise.resolve({ items, categories: [], options });
    const onSave = async (payload: CouponPayload) => void sent.push(payload);
    const onError = (message: string) => void complaints.push(message);
    mount(form, { coupon, goods, money: String, epoch, onSave, onError });
    const set = (name: string, value: string | boolean) => {
      const fields = [...form.querySelectorAll<HTMLInputElement>(`[name="${name}"]`)];
      // A radio is picked by its value, as in consume_mode; any other field is the first of its
      // name.
      const field = fields.find(field => field.type === 'radio' && field.value === value) ?? fields[0]!;
      if (field.type === 'radio') field.checked = true;
      else if (typeof value === 'boolean') field.checked = value;
      else field.value = value;
      field.dispatchEvent(new Event('change', { bubbles: true }));
    };
    return { form, set, save: () => form._couponSubmit!() };
  }

  test('names an offer by what it gives, and keeps its code until it is saved', async () => {
    const { set, save } = open();
    set('value', '10');
    await save();
    // The first save is over by now, so this one goes through and shows that the code is made once
    // for each mount.
    await save();
    const [first, second] = sent;
    assert.match(first!.code!, /^CP-[0-9A-Z]{8}-[0-9A-Z]{4}$/);
    assert.equal(second!.code, first!.code);
    const { name, discount_type, value, item_ids, exclude_other_promotions } = first!;
    assert.deepEqual([name, discount_type, value], ['Discount 10% OFF', 'percentage', 10]);
    assert.deepEqual([item_ids, exclude_other_promotions, 'max_usage_per_order' in first!], [[], false, false]);

    // Touching this field turns the hidden discount type to fixed, so 25.000 below is an amount of
    // 25,000 and isn't held to the largest percentage of 99.
    set('consume_mode', 'minimum_order');
    set('minimum_spend', '200.000');
    set('value', '25.000');
    set('publish_limit', '1.000');
    await save();
    const { name: named, discount_type: kind, minimum_spend, publish_limit } = sent[2]!;
    assert.deepEqual([named, kind, minimum_spend], ['Minimum order Rp200.000 · Rp25.000 OFF', 'fixed', 200_000]);
    assert.equal(publish_limit, 1000, 'and not a single coupon');
  });

  test('keeps the kind and the minimum of what it is a copy of, and has no maximum of zero', async () => {
    const rules = { value: 15, minimum_spend: 100_000, max_discount: 0 };
    // Nobody touches consume_mode here, so the percentage stays, where a change to minimum_order
    // would have made it fixed.
    await open({ ...rules, consume_mode: 'minimum_order' }).save();
    const { name, discount_type, minimum_spend, max_discount } = sent[0]!;
    assert.deepEqual([discount_type, minimum_spend, max_discount], ['percentage', 100_000, null]);
    assert.equal(name, 'Minimum order Rp100.000 · 15% OFF');
    await open({ ...rules, scope: 'item', item_ids: [5] }).save();
    assert.equal(sent[1]!.minimum_spend, 100_000, 'though the form of item coupons has no such field');
  });

  test('lasts for whole days of the outlet, or from the day it is taken', async () => {
    const { set, save } = open({ value: 10 });
    set('valid_from', '2026-03-02');
    set('valid_to', '2026-03-02');
    await save();
    // One day runs from its midnight to a millisecond before the next: 2 March 00:00:00.000 to
    // 23:59:59.999.
    assert.deepEqual(
      [sent[0]!.valid_from, sent[0]!.valid_to],
      [epoch('2026-03-02T00:00'), epoch('2026-03-03T00:00') - 1],
    );
    set('validity_type', 'after_claim');
    set('claim_valid_days', '30');
    await save();
    assert.deepEqual([sent[1]!.valid_from, sent[1]!.valid_to, sent[1]!.claim_valid_days], [null, null, 30]);

    // The hours after midnight belong to the evening before. Opened again, it has the same days.
    const night = { value: 10, start_time: '20:00', end_time: '02:00' };
    // Hours that end at 02:00 move both bounds to 02:01: the day of 2 March starts then and lasts
    // to 02:00:59.999 on 3 March.
    const ends = { valid_from: epoch('2026-03-02T02:01'), valid_to: epoch('2026-03-03T02:01') - 1 };
    const midnights = { valid_from: epoch('2026-03-02T00:00'), valid_to: epoch('2026-03-03T00:00') - 1 };
    // Either pair stands for the single day of 2 March, and is saved with the bounds of the night.
    for (const stored of [ends, midnights]) {
      await open({ ...night, ...stored }).save();
      const { valid_from, valid_to } = sent.at(-1)!;
      assert.deepEqual({ valid_from, valid_to }, ends);
    }
  });

  test('says what is missing, also in a folded part', async () => {
    const { form, set, save } = open({ value: 100 });
    await save();
    assert.match(form.querySelector('.field-error')!.textContent!, /Enter 99 or less/);
    set('value', '99');
    // Two characters are too few for a code, whose field lies in a closed details element that
    // must open to show it.
    set('code', 'AB');
    await save();
    assert.equal(form.querySelector<HTMLInputElement>('[name="code"]')!.closest('details')!.open, true);
    set('code', 'ABC');
    // A complimentary coupon has its value part switched off, so no field is wrong and the
    // complaints are about the coupon as a whole.
    const { set: setItem, save: saveItem } = open({ scope: 'item', discount_type: 'complimentary' });
    await saveItem();
    setItem('applies_outlet', false);
    setItem('applies_delivery', false);
    // The items are still missing here, so the places are checked before them; the days come
    // before both in the next save.
    await saveItem();
    const all = document.querySelector<HTMLInputElement>('[data-all-days]')!;
    all.checked = false;
    all.dispatchEvent(new Event('change', { bubbles: true }));
    await saveItem();
    assert.deepEqual(complaints, [
      'Choose at least one coupon item.',
      'Choose outlet, delivery, or both.',
      'Choose at least one coupon day.',
    ]);
    assert.deepEqual(sent, []);
  });

  test('of a coupon that somebody has taken changes its description only', async () => {
    const { set, save } = open({ id: 4, issued_locked: true, value: 10, code: 'X' });
    set('description', 'Baru');
    await save();
    assert.deepEqual(sent, [{ description: 'Baru', active: true }]);
  });

  test('chooses items in the library, and keeps those of other outlets', async () => {
    const { form, save } = open({ scope: 'item', discount_type: 'complimentary', item_ids: [77, 5] });
    const chips = () => [...form.querySelectorAll('.chip > span')].map(chip => chip.textContent);
    // Lets the waiting promise callbacks run; until then the chips show '…' for names.
    const settle = () => new Promise(setImmediate);
    await settle();
    assert.deepEqual(chips(), ['#77', 'Item 5']);
    form.querySelector<HTMLElement>('[data-choose-items]')!.click();
    await settle();
    const prices = [...document.querySelectorAll('tbody td.figure')].map(cell => cell.textContent);
    assert.deepEqual(prices, ['1', '1', '20– 30']);
    // With 5 ticked from the start this makes three; 77 has no row and isn't counted, yet it stays
    // among the chips.
    for (const id of [9, 3]) document.querySelector<HTMLElement>(`[data-tick="${id}"]`)!.click();
    assert.equal(document.querySelector('.count')!.textContent, 'Selected 3');
    document.querySelector<HTMLElement>('[data-picker-done]')!.click();
    assert.deepEqual(chips(), ['Item 3', 'Item 5', 'Item 9', '#77']);
    form.querySelector<HTMLElement>('[data-remove-item="3"]')!.click();
    await save();
    const { item_ids, name, value, exclude_other_promotions, max_usage_per_order } = sent[0]!;
    assert.deepEqual([item_ids, name, value], [[5, 9, 77], 'Item 5 · Complimentary', 0]);
    assert.deepEqual([exclude_other_promotions, max_usage_per_order], [true, 1]);
  });

  test('lists coupons by their scope, in the words of its own list', () => {
    const host = document.querySelector('#host')!;
    const options = { language: 'id', money: String, dateTime: () => '—' };
    const coupon = { ...usual, id: 1, name: 'Pagi', code: 'PAGI', cashier_only: true, online_enabled: true } as Coupon;
    draw(host, table([coupon], options));
    assert.equal(host.querySelector('[data-copy-coupon]')!.getAttribute('aria-label'), 'Salin kupon');
    // The link is off for a cashier-only coupon, though online_enabled is on.
    assert.equal(host.querySelector<HTMLButtonElement>('[data-coupon-link]')!.disabled, true);
    draw(host, table([], { ...options, isItems: true, language: 'ko' }));
    assert.match(host.textContent!, /Coupon Information.*No Data/s);
    assert.deepEqual([copy('ko')('Taken'), copy('zh-CN')('Taken'), copy('id')('NO.')], ['Taken', '已领取', 'NO.']);
  });
});

test('a voucher is finished, paused, scheduled or active, in this order', () => {
  const cases: [Partial<Voucher>, string][] = [
    [{ enabled: true }, 'Active'],
    [{ enabled: true, valid_from: 200 }, 'Scheduled'],
    [{ enabled: false, valid_from: 200 }, 'Paused'],
    [{ enabled: false, valid_to: 50 }, 'Finished'],
    [{ enabled: true, usage_limit: 0, used_count: 0 }, 'Finished'],
    [{ enabled: true, usage_limit: 2, used_count: 1, valid_to: 150 }, 'Active'],
  ];
  // The time now is 100: a start at 200 lies ahead, an end at 50 is past, and a limit of 0 is
  // reached with 0 used.
  for (const [voucher, status] of cases) assert.equal(voucherStatus(voucher as Voucher, 100), status);
});
