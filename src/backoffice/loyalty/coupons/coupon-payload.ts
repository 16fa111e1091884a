/*
 * Turns the coupon form into the fields that a save sends, and tells what in the form forbids
 * saving. payloadOf reads the controls once and mixes them with the working coupon, which supplies
 * values that the form does not show or that an item coupon may not change. A blank name is made
 * up from the offer, a blank code comes from the caller's options. complaintOf reads the same form
 * apart from that and gives a sentence or null; payloadOf does not call it, so the order of
 * checking and sending lies with the caller.
 */
import type { Coupon, Item, Weekday } from '../../../shared/records';
import { amountIn, fieldIn, moneyText } from '../../../shared/screen/fields';
import { lastMinute, pastMidnight } from '../../../shared/time/daily-hours';
import type { WorkingCoupon } from './coupon-fields';
import { isExclusive, valueIn } from './coupon-form-rules';
import { copy, languageOf, type Words } from './coupon-texts';

export type CouponPayload = Partial<Omit<Coupon, 'id'>>;

export interface PayloadOptions {
  /**
   * Needed for the made-up name of an item coupon; an id that is not in this list shows as "#" and
   * its number.
   */
  items: readonly Pick<Item, 'id' | 'name'>[];
  /** The time that a date and a time name at the outlet. */
  epoch: (text: string) => number | null;
  /** Takes the place of a code that nobody typed. */
  newCode: string;
}

/**
 * Milliseconds from the start of a minute to its last one: 23:59:00.000 plus 59,999 gives
 * 23:59:59.999, so the closing day counts to its end.
 */
const LAST_MOMENT = 59_999;

/** What the form says. */
export function payloadOf(form: HTMLFormElement, coupon: WorkingCoupon, options: PayloadOptions): CouponPayload {
  const { epoch, newCode } = options;
  const isItem = coupon.scope === 'item';
  // A switch that the form lacks keeps the coupon's own value. Reading it as off would change a
  // setting that nobody saw.
  const on = (name: keyof Coupon) =>
    form.elements.namedItem(name) ? fieldIn(form, name).checked : Boolean(coupon[name]);
  // Gives null for a field that is missing or empty, so that callers can choose their own default
  // with ??: 1 for max_per_user, 0 for value, null for publish_limit.
  const number = (name: string) => {
    const field = form.querySelector<HTMLInputElement>(`[name="${name}"]`);
    const text = field && (field.dataset['number'] ? amountIn(field) : field.value);
    return text ? Number(text) : null;
  };
  const discount_type = valueIn(form, 'discount_type') as Coupon['discount_type'];
  // Item coupons have one mode, so the form is not asked for it.
  const consume_mode = isItem ? 'discount' : (valueIn(form, 'consume_mode') as Coupon['consume_mode']);
  const isMinimum = consume_mode === 'minimum_order';
  const validity_type = valueIn(form, 'validity_type') as Coupon['validity_type'];
  // Dates count for fixed validity alone. Otherwise this gives '', which is falsy, and both ends
  // of the period become null below even when the date fields still hold something.
  const day = (name: string) => (validity_type === 'fixed' ? valueIn(form, name) : '');
  const start_time = valueIn(form, 'start_time');
  // The adjusted end goes into the payload and also into pastMidnight below, so it has to be
  // worked out first.
  const end_time = lastMinute(start_time, valueIn(form, 'end_time'));
  // The hours of an evening belong to its day, also on the first and the last one.
  const late = pastMidnight({ start_time, end_time });
  // An empty day skips epoch, and a time that epoch cannot give is null; both end as null in the
  // payload. The shift `late` is added to the start and the end alike, so it moves the period and
  // does not lengthen it.
  const begin = day('valid_from') && epoch(`${day('valid_from')}T00:00`);
  const end = day('valid_to') && epoch(`${day('valid_to')}T23:59`);
  // An item coupon stays with the outlet it has, whatever the form holds.
  const outlet = isItem ? coupon.store_id : number('store_id');

  // Fields that do not fit the kind of coupon get a neutral value instead of what was typed: a
  // complimentary coupon has value 0, and an order coupon outside minimum_order has minimum_spend
  // 0 and no items. max_usage_per_order is left out altogether for order coupons, since spreading
  // false adds no key.
  return {
    name: valueIn(form, 'name').trim() || nameOf(form, coupon, options),
    code: valueIn(form, 'code').trim() || newCode,
    store_id: outlet ?? null,
    description: valueIn(form, 'description'),
    consume_mode,
    scope: coupon.scope,
    discount_type,
    value: discount_type === 'complimentary' ? 0 : (number('value') ?? 0),
    minimum_spend: isItem ? (coupon.minimum_spend ?? 0) : isMinimum ? (number('minimum_spend') ?? 0) : 0,
    publish_limit: number('publish_limit'),
    max_per_user: number('max_per_user') ?? 1,
    validity_type,
    valid_from: begin ? begin + late : null,
    valid_to: end ? end + LAST_MOMENT + late : null,
    claim_valid_days: number('claim_valid_days') ?? 1,
    weekdays: chosenDays(form),
    start_time,
    end_time,
    // As in promotions, 0 is no maximum: a coupon that takes nothing off is none.
    max_discount: isItem ? (coupon.max_discount ?? null) : number('max_discount') || null,
    item_ids: isItem ? chosenItems(form) : [],
    active: isActive(form, coupon),
    online_enabled: on('online_enabled'),
    applies_delivery: on('applies_delivery'),
    applies_outlet: on('applies_outlet'),
    discount_non_discounted: on('discount_non_discounted'),
    combine_coupons: on('combine_coupons'),
    combine_discounts: on('combine_discounts'),
    combine_promotions: on('combine_promotions'),
    combine_category_promotions: on('combine_category_promotions'),
    cashier_only: on('cashier_only'),
    exclude_other_promotions: isItem && isExclusive(form),
    ...(isItem && { max_usage_per_order: number('max_usage_per_order') ?? 1 }),
  };
}

/** The switch beside the buttons belongs to the form as well. */
export function isActive(form: HTMLFormElement, { active }: WorkingCoupon): boolean {
  // form.elements also holds controls that stand outside the form's tag and point to it with a
  // form attribute; a query inside the form would miss them.
  return form.elements.namedItem('active') ? fieldIn(form, 'active').checked : Boolean(active);
}

function chosenDays(form: HTMLFormElement): Weekday[] {
  return [...form.querySelectorAll<HTMLInputElement>('[name="weekdays"]:checked')].map(
    ({ value }) => Number(value) as Weekday,
  );
}

export function chosenItems(form: HTMLFormElement): number[] {
  // The ids come in the order of the page, not of ticking, and nameOf takes the first of them for
  // the coupon's name.
  return [...form.querySelectorAll<HTMLInputElement>('[name="item_ids"]:checked')].map(({ value }) => Number(value));
}

/** What rules of the whole form stop a save, in English. */
export function complaintOf(form: HTMLFormElement, { scope }: WorkingCoupon): string | null {
  // These two switches are read without the fallback that payloadOf has, so the form must contain
  // them.
  const { applies_outlet, applies_delivery, weekdays, item_ids } = {
    applies_outlet: fieldIn(form, 'applies_outlet').checked,
    applies_delivery: fieldIn(form, 'applies_delivery').checked,
    weekdays: chosenDays(form),
    item_ids: chosenItems(form),
  };
  // The rules run in this order and the first broken one is told, so the user sees one sentence at
  // a time.
  if (!weekdays.length) return 'Choose at least one coupon day.';
  if (!applies_outlet && !applies_delivery) return 'Choose outlet, delivery, or both.';
  if (scope === 'item' && !item_ids.length) return 'Choose at least one coupon item.';
  const [from, to] = [valueIn(form, 'valid_from'), valueIn(form, 'valid_to')];
  const isFixedTime = valueIn(form, 'validity_type') === 'fixed';
  // Dates written year first sort as text in the order of time, so no parsing is needed. Equal
  // dates pass and give a coupon of one day; an open end is not compared.
  return isFixedTime && from && to && from > to ? 'Start date must be before end date.' : null;
}

/** A name that tells the offer, for coupons that nobody named. */
function nameOf(form: HTMLFormElement, { scope }: WorkingCoupon, { items }: PayloadOptions): string {
  const w = copy(languageOf(form));
  const typed = (name: string) => moneyText(amountIn(fieldIn(form, name)));
  if (scope === 'item') {
    // Relies on at least one ticked item, which complaintOf demands. Further items are not named.
    const [first] = chosenItems(form);
    const item = items.find(({ id }) => id === first)?.name ?? `#${first}`;
    return `${item} · ${benefitText(valueIn(form, 'discount_type'), typed('value'), w)}`;
  }
  const kind = valueIn(form, 'discount_type');
  if (valueIn(form, 'consume_mode') === 'minimum_order') {
    const benefit = kind === 'percentage' ? `${typed('value')}%` : `Rp${typed('value')}`;
    return `${w('Minimum order')} Rp${typed('minimum_spend')} · ${benefit} OFF`;
  }
  return benefitText(kind, typed('value'), w);
}

function benefitText(kind: string, value: string, w: Words): string {
  // Complimentary comes first because its value says nothing. Of the rest, 'fixed' with "500"
  // gives "Discount Rp500 OFF" in English, and other kinds read as a percentage.
  if (kind === 'complimentary') return w('Complimentary');
  return kind === 'fixed' ? `${w('Discount')} Rp${value} OFF` : `${w('Discount')} ${value}% OFF`;
}

/** A code that no other coupon has. */
export function randomCode(): string {
  // One character of 0-9 and a-z for each byte: 46 % 36 is 10, which base 36 writes as "a". Stored
  // codes are not consulted; a clash would need the same millisecond and the same four characters.
  const letters = [...crypto.getRandomValues(new Uint8Array(4))].map(byte => (byte % 36).toString(36));
  return `CP-${Date.now().toString(36)}-${letters.join('')}`.toUpperCase();
}
