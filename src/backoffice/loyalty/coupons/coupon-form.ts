/*
 * Draws the form for a coupon as markup, without binding any behaviour. form picks the layout for
 * an order or an item coupon, each of which gives an offer and terms, and sets them around a
 * description that both share. The attributes and empty places in the markup are the contract with
 * the code that runs the form: rules, item library and save find their parts by these names. The
 * categories and money of the latest form are kept in a module variable, where mount looks for
 * what it wasn't given.
 */
import { Lock, Plus } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Category, Coupon, Store } from '../../../shared/records';
import {
  choiceField,
  labelled,
  moneyField,
  selectField,
  stepperField,
  switchField,
  textArea,
} from '../../../shared/screen/fields';
import {
  claimFields,
  codeField,
  isLocked,
  nameField,
  part,
  publishLimit,
  tick,
  valueField,
  type WorkingCoupon,
} from './coupon-fields';
import { copy, partWords, type Words } from './coupon-texts';

export interface CouponFormOptions {
  language: string;
  /** Of the company. */
  stores: readonly Pick<Store, 'id' | 'name'>[];
  /** A time as the outlet's day, for a date field. */
  date: (time: number | null | undefined) => string;
  /** For the item library, where `mount` isn't given them. */
  categories?: readonly Category[];
  money?: (amount: number) => string;
}

/** What the page gave with the newest form. */
export let given: Pick<CouponFormOptions, 'categories' | 'money'> = {};

/**
 * A layout is drawn in two fieldsets, with the description between them, so that a lock can
 * disable the rules and leave the description open.
 */
interface Layout {
  /** What the offer is. */
  offer: Markup;
  /** When, where and beside what it holds. */
  terms: Markup;
  top?: Markup | false;
}

/** The form of an order coupon, or of an item coupon. */
export function form(coupon: WorkingCoupon, options: CouponFormOptions): Markup {
  const { language, categories = [], money = String } = options;
  // Each call replaces this, even with the defaults, so nothing of an earlier form is left over
  // for mount.
  given = { categories, money };
  const w = copy(language);
  const isItem = coupon.scope === 'item';
  const { top, offer, terms } = isItem ? itemLayout(coupon, options, w) : orderLayout(coupon, options, w);
  // An issued coupon gets the note and two disabled fieldsets; a disabled fieldset switches off
  // the controls inside it, while the description stands outside and can still be edited.
  const locked = isLocked(coupon);
  const note = html`<p class="note coupon-lock">${raw(icon(Lock))}<span>${w('Issued rules are locked. Copy this coupon to make a new offer.')}</span></p>`;
  // novalidate keeps the browser from stopping the submit with its own messages, as mount does the
  // checking. data-scope is what followRules reads to tell an item coupon.
  return html`<form id="coupon-form" class="form coupon-form" novalidate data-tells-faults data-language="${language}" data-scope="${coupon.scope}">
    ${raw(top)}${raw(locked && note)}
    <fieldset class="coupon-rules"${locked && ' disabled'}>${raw(offer)}</fieldset>
    ${raw(
      textArea({
        name: 'description',
        label: w('Description'),
        value: coupon.description ?? null,
        isName: true,
        ...(isItem && { placeholder: w('Description') }),
        more: html`maxlength="1000"`,
      }),
    )}
    <fieldset class="coupon-rules"${locked && ' disabled'}>${raw(terms)}</fieldset>
  </form>`;
}

function orderLayout(coupon: WorkingCoupon, { language, stores, date }: CouponFormOptions, w: Words): Layout {
  const consume = choiceField({ name: 'consume_mode', label: w('Consume'), value: coupon.consume_mode ?? 'discount' }, [
    { value: 'discount', label: w('Discount (%)') },
    { value: 'minimum_order', label: w('Minimum order') },
  ]);
  // || empties a stored minimum of 0: the field is required and checkAmounts takes 0.01 or more,
  // so a 0 would have to be deleted first.
  const minimum = { label: w('Transaction Amount'), value: coupon.minimum_spend || null, required: true };
  const outlets = [
    { value: '', label: w('All outlets') },
    ...stores.map(({ id, name }) => ({ value: id, label: name, isName: true })),
  ];
  // discount_type is hidden, as followRules writes it when consume_mode changes: fixed for a
  // minimum order, percentage otherwise. The same function fills the empty small element with the
  // kind of value and shows or hides the minimum.
  const offer = html`
    ${raw(consume)}
    <input type="hidden" name="discount_type" value="${coupon.discount_type}">
    ${raw(part('minimum_spend', moneyField({ name: 'minimum_spend', ...minimum })))}
    <div class="labelled-field">
      <span class="coupon-kind">${w('Discount')}<small data-coupon-kind></small></span>
      ${raw(valueField(coupon, '%OFF', w('Discount')))}
    </div>
    ${raw(publishLimit(coupon, w))}
    ${raw(
      folded(
        w('Coupon identity'),
        html`${raw(nameField(coupon, w))}${raw(codeField(coupon, w, codeRule(language)))}
          ${raw(selectField({ name: 'store_id', label: w('Outlet'), value: coupon.store_id ?? '' }, outlets))}`,
      ),
    )}`;

  const ticks = [
    tick('discount_non_discounted', w('Discounts on non-discounted items'), coupon.discount_non_discounted),
    tick('combine_coupons', w('Combine with other coupons'), coupon.combine_coupons),
    tick('combine_discounts', w('Combine with other discounts'), coupon.combine_discounts),
    tick('cashier_only', w('Only available at cashier'), coupon.cashier_only),
  ];
  // ?? passes a stored 0 on to the field, unlike the minimum above; checkAmounts accepts 0 here.
  const maximum = { label: w('Maximum discount (Rp)'), value: coupon.max_discount ?? null };
  // followRules reads both combine fields for either kind of coupon, so each layout has to draw
  // them, here in the folded part.
  const terms = html`
    ${raw(claimFields(coupon, { w, date, steps: [partWords(language)('Decrease'), partWords(language)('Increase')] }))}
    <h3>${w('Terms & Conditions')}</h3>
    ${raw(places(coupon, w))}
    <div class="coupon-ticks">${raw(ticks)}</div>
    <p class="quiet">${w('Cashier-only coupons are hidden from online and table-QR customers.')}</p>
    <p class="quiet">${w('One use per coupon per order. Stacking requires every selected coupon to allow it.')}</p>
    ${raw(
      folded(
        w('Promotion rules'),
        html`<div class="coupon-ticks">
            ${raw(tick('combine_promotions', w('Combine with order promotions'), coupon.combine_promotions))}
            ${raw(tick('combine_category_promotions', w('Combine with item/category promotions'), coupon.combine_category_promotions))}
          </div>
          ${raw(moneyField({ name: 'max_discount', ...maximum, placeholder: w('No maximum') }))}`,
      ),
    )}`;
  return { top: !!coupon.id && figures(coupon, w), offer, terms };
}

function itemLayout(coupon: WorkingCoupon, { language, date }: CouponFormOptions, w: Words): Layout {
  // Here the discount type is the user's own choice, where an order coupon has it derived. A
  // coupon without one starts as complimentary, which hides the value part.
  const kinds = choiceField(
    { name: 'discount_type', label: w('Discount Type'), value: coupon.discount_type ?? 'complimentary' },
    [
      { value: 'complimentary', label: w('Complimentary') },
      { value: 'percentage', label: w('Discount (%)') },
      { value: 'fixed', label: w('Discount (Rp)') },
    ],
  );
  // The chips and the hidden span start empty and are filled by bindItemLibrary; the span holds
  // the inputs that carry the chosen ids. There is no minimum part here, and followRules passes
  // over a part it can't find.
  const offer = html`
    <section class="coupon-items">
      <h3>${w('Item')}</h3>
      <button type="button" class="button icon-only" data-choose-items aria-label="${w('Select items')}" title="${w('Select items')}">${raw(icon(Plus))}</button>
      <p class="quiet" data-coupon-exclusive></p>
      <div class="chips" data-coupon-chips></div>
      <span hidden data-coupon-items></span>
    </section>
    ${raw(kinds)}
    ${raw(part('value', labelled(w('Discount'), valueField(coupon, '%', w('Discount'), w('Amount')))))}
    ${raw(publishLimit(coupon, w))}`;

  const stepNames = (label: string) => [`${w(label)} −`, `${w(label)} +`] as const;
  // One name is both the field and the key in the coupon, whose type checks it; a missing value
  // counts as off.
  const combine = (name: keyof Coupon, label: string) => switchField({ name, label: w(label), on: !!coupon[name] });
  const terms = html`
    ${raw(claimFields(coupon, { w, date, steps: stepNames('Max Number Of Coupons Per User') }))}
    <h3>${w('Terms & Conditions')}</h3>
    ${raw(places(coupon, w))}
    ${raw(
      stepperField({
        name: 'max_usage_per_order',
        label: w('Maximum usage per order'),
        value: coupon.max_usage_per_order ?? 1,
        hint: w('One redemption discounts up to this many eligible item units.'),
        steps: stepNames('Maximum usage per order'),
        min: 1,
        max: 100,
        required: true,
      }),
    )}
    <div>
      ${raw(combine('combine_promotions', 'Combine with other promotion'))}
      ${raw(combine('combine_category_promotions', 'Combine with others category promotion'))}
      ${raw(combine('cashier_only', 'Only available at cashier'))}
    </div>
    ${raw(folded(w('Coupon name and code'), html`${raw(nameField(coupon, w))}${raw(codeField(coupon, w, codeRule(language)))}`))}`;
  return { offer, terms };
}

function codeRule(language: string): string {
  return partWords(language)('Use 3 to 40 letters, digits, "_" or "-".');
}

/** How many there are and what became of them. */
function figures({ remaining_count, taken_count, claimed_count, cancelled_count }: WorkingCoupon, w: Words): Markup {
  const figure = (label: string, value: string | number) => html`<div><dt>${w(label)}</dt><dd>${value}</dd></div>`;
  // ?? keeps real zeros: 0 remaining is shown as 0, and Unlimited stands for a missing count.
  // Taken falls back to the claimed count, then to 0.
  return html`<dl class="coupon-figures">
    ${raw(figure('Remaining Number', remaining_count ?? w('Unlimited')))}
    ${raw(figure('Taken', taken_count ?? claimed_count ?? 0))}
    ${raw(figure('Canceled', cancelled_count ?? 0))}
  </dl>`;
}

function places({ applies_delivery, applies_outlet }: WorkingCoupon, w: Words): Markup {
  return html`<fieldset class="coupon-places">
    <legend>${w('Scope of use')}</legend>
    ${raw(tick('applies_delivery', w('Delivery'), applies_delivery))}
    ${raw(tick('applies_outlet', w('Outlet'), applies_outlet))}
  </fieldset>`;
}

/**
 * Fields in a closed part still take part in the checks of a save, and a complaint about one opens
 * the part.
 */
function folded(title: string, content: Markup): Markup {
  return html`<details class="coupon-folded"><summary>${title}</summary><div class="form">${raw(content)}</div></details>`;
}
