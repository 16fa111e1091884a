/*
 * Builds the markup of the promotion form from a stored or partly filled promotion, and does
 * nothing but return it. Small helpers draw the repeated pieces, and their data attributes are the
 * contract with the code that runs later: data-part names what showPlanParts shows or hides, and
 * the hooks on the pencils open the item library. Parts that depend on the plan start hidden, so
 * the form is incomplete until that code has run once. Ids from the library travel in hidden
 * inputs as comma-separated lists, which the payload reads back.
 */
import { Pencil } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Epoch, Item, Promotion, Store, Weekday } from '../../../shared/records';
import {
  type Choice,
  choiceField,
  decimalField,
  labelled,
  moneyField,
  moneyText,
  selectField,
  stepperField,
  switchField,
  textArea,
  textField,
} from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import { lastEvening } from '../../../shared/time/daily-hours';

export interface PromotionFormOptions {
  stores: readonly Pick<Store, 'id' | 'name'>[];
  items: readonly Item[];
  /**
   * Given apart from the promotion, as are the gift selection and the plan: an older offer may
   * have no gift selection stored, and the caller decides what the form shows for it.
   */
  selectedGiftItems: readonly number[];
  giftSelection: 'all' | 'selected';
  /**
   * Without it the form starts as a percentage off items.
   */
  initialPlan?: string;
  initialLimit: boolean;
  /**
   * Must give text that a date input accepts, and has to cope with null and undefined, because an
   * offer may lack either date.
   */
  date: (time: Epoch | null | undefined) => string;
  /**
   * The order here is the order of the boxes, and so also of the weekdays that are saved.
   */
  days: readonly (readonly [label: string, day: Weekday])[];
  t?: Translate;
}

/**
 * Upper end of the steppers and of the qualifying quantity. The steppers' plus buttons go dead
 * when a field reaches it.
 */
const MOST = 999_999;

/** The fields of a promotion. What was chosen from the item library stands in hidden ones, as lists of ids. */
export function promotionForm(promotion: Partial<Promotion>, options: PromotionFormOptions): Markup {
  // Without a translator the texts stay as written, and a missing text becomes an empty string.
  const { t = text => String(text ?? ''), stores, date, initialPlan = 'item_percentage', initialLimit } = options;
  const { name, description, store_id, minimum_spend, max_discount, value, marketing_plan } = promotion;
  // A flag missing from a partial promotion draws as off, so a new promotion must bring along
  // those that should start on.
  const on = (name: keyof Promotion, label: string) => switchField({ name, label: t(label), on: !!promotion[name] });
  // The label and the choices are translated here, so callers pass the plain texts; the values
  // stay as they are, since other code compares them.
  const select = (name: string, label: string, chosen: string, choices: readonly (readonly [string, string])[]) =>
    selectField(
      { name, label: t(label), value: chosen },
      choices.map(([value, label]) => ({ value, label: t(label) })),
    );
  // Zero, a missing figure and one that isn't a number all fall back to the usual one. A promotion
  // without nth_quantity shows 2, for instance, while one that stores 3 shows 3.
  const figure = (name: keyof Promotion, label: string, usual = 1) =>
    stepperField({ name, label: t(label), value: Number(promotion[name]) || usual, min: 1, max: MOST });
  // Takes the place of the minimum-mode select for plans whose basis can't be chosen. It has the
  // same caption but holds no input, so nothing of it is saved.
  const fixed = (part: string, text: string) =>
    html`<div class="labelled-field" data-part="${part}" hidden><span>${t('Promo based on')}</span><p class="fixed-choice">${t(text)}</p></div>`;
  // The empty choice put before these in the select means all outlets, and the payload turns it
  // into null.
  const outlets: Choice[] = stores.map(({ id, name: label }) => ({ value: id, label, isName: true }));

  // The names of the parts must stay in step with showPlanParts, which expects to find each part
  // it asks for. The end date is drawn from lastEvening and not straight from valid_to; validityIn
  // compares the field with that same day to tell whether it was changed, so the two must go on
  // using the same function. The additional rules start open when a purchase condition is set, so
  // that it isn't overlooked. A gift plan draws an empty discount, because its saved value is a
  // fixed 100, which would otherwise turn up after a switch to another plan.
  return html`<div class="promotion-fields beside">
    ${raw(selectField({ name: 'store_id', label: t('Outlet'), value: store_id ?? '' }, [{ value: '', label: t('All outlets') }, ...outlets]))}
    ${raw(textField({ name: 'name', label: t('Name'), value: name ?? '', required: true, isName: true, more: html`maxlength="120" autocomplete="off"` }))}
    ${raw(textArea({ name: 'description', label: t('Description'), value: description ?? '', isName: true, more: html`maxlength="1000"` }))}
    <div class="labelled-field"><span>${t('Marketing plan')}</span>
      <input type="hidden" name="plan" value="${initialPlan}">
      <button type="button" class="field plan-button" data-promotion-plan-trigger aria-haspopup="listbox" aria-expanded="false" aria-controls="promotion-plan-options"><strong data-promotion-plan-label></strong><span aria-hidden="true">▾</span></button>
    </div>
    <p class="plan-explanation" data-promotion-plan-explanation hidden></p>
    ${raw(
      part(
        'minimum-mode',
        select('minimum_mode', 'Promo based on', Number(minimum_spend) > 0 ? 'minimum' : 'any', [
          ['any', 'Any amount'],
          ['minimum', 'Minimum amount'],
        ]),
      ),
    )}
    ${raw(fixed('fixed-basis', 'Fixed number of items'))}
    ${raw(fixed('any-basis', 'Any amount'))}
    ${raw(part('nth', figure('nth_quantity', 'Number of copies consumed', 2)))}
    ${raw(part('buy', figure('buy_quantity', 'Number of copies consumed')))}
    ${raw(
      part(
        'discount-type',
        select('plan_discount_type', 'Discount type', promotion.discount_type === 'fixed' ? 'fixed' : 'percentage', [
          ['percentage', 'Percentage (%)'],
          ['fixed', 'Fixed amount (Rp)'],
        ]),
      ),
    )}
    ${raw(part('minimum', moneyField({ name: 'minimum_spend', label: t('Promo based on'), value: minimum_spend || '', required: true, placeholder: t('Transaction Amount') })))}
    ${raw(part('discount', discountField(t, marketing_plan === 'buy_x_get_y' ? '' : value)))}
    ${raw(part('multiply', html`${raw(switchField({ name: 'multiply_limit_enabled', label: t('Limit multiply'), on: initialLimit }))}${raw(part('multiply-limit', figure('multiply_limit', 'Maximum promotion applications')))}`))}

    <section class="promotion-part" data-part="items">
      ${raw(choice(t, 'item_selection', 'Promo items', promotion.item_selection === 'all' ? 'all' : 'selected'))}
      ${raw(chosenLine('associated', 'data-promotion-edit-items', t('Choose promotion items')))}
    </section>
    <section class="promotion-part" data-part="gifts">
      ${raw(choice(t, 'gift_item_selection', 'Gift items', options.giftSelection))}
      ${raw(chosenLine('gift', 'data-promotion-edit-gifts', t('Choose gift items')))}
      ${raw(stepperField({ name: 'free_quantity', label: t('Gift quantity'), value: promotion.free_quantity || 1, min: 1, max: MOST }))}
    </section>

    <section class="promotion-part">
      <h3>${t('Rules')}</h3>
      <div class="promotion-times">
        ${raw(textField({ name: 'valid_from', label: t('Start date'), value: date(promotion.valid_from) }, 'date'))}
        ${raw(textField({ name: 'valid_to', label: t('End date'), value: date(lastEvening(promotion)) }, 'date'))}
        ${raw(textField({ name: 'start_time', label: t('Start time'), value: promotion.start_time || '09:00', required: true }, 'time'))}
        ${raw(textField({ name: 'end_time', label: t('End time'), value: promotion.end_time || '22:00', required: true }, 'time'))}
      </div>
      ${raw(dayBoxes(t, options.days, promotion.weekdays))}
      <fieldset class="promotion-boxes"><legend>${t('Scope of promo')}</legend>
        ${raw(tick('applies_delivery', t('Delivery'), !!promotion.applies_delivery))}
        ${raw(tick('applies_outlet', t('Outlet'), !!promotion.applies_outlet))}
      </fieldset>
    </section>
    <section class="promotion-part">
      ${raw(on('discount_non_discounted', 'Discounts on non-discounted items'))}
      ${raw(on('stackable', 'Combine with other promotions'))}
      ${raw(on('cashier_only', 'Only available at cashier'))}
      ${raw(on('allow_other_discounts', 'Allow other types of discounts to be shared'))}
    </section>
    <details class="promotion-part"${promotion.qualification_type === 'same_day_paid_item' && ' open'}>
      <summary>${t('Additional rules')}</summary>
      ${raw(part('maximum', moneyField({ name: 'max_discount', label: t('Maximum discount'), value: max_discount ?? '', placeholder: t('No maximum') })))}
      ${raw(
        select('qualification_type', 'Purchase condition', promotion.qualification_type ?? 'none', [
          ['none', 'No earlier purchase required'],
          ['same_day_paid_item', 'Paid qualifying item on the same day'],
        ]),
      )}
      <div data-part="qualification" hidden>
        ${raw(decimalField({ name: 'qualification_min_quantity', label: t('Minimum qualifying quantity'), value: promotion.qualification_min_quantity || 1, required: true, min: 1, max: MOST, more: html`step="0.001"` }))}
        <p class="quiet">${t('Member identification is required.')}</p>
        ${raw(chosenLine('qualifying', 'data-promotion-edit-qualifying', t('Choose qualifying items')))}
      </div>
      ${raw(on('auto_apply', 'Auto apply'))}
      ${raw(on('enabled', 'Active'))}
    </details>
    ${raw(ids('item_ids', promotion.item_ids))}
    ${raw(ids('option_ids', promotion.option_ids))}
    ${raw(ids('gift_item_ids', options.selectedGiftItems))}
    ${raw(ids('qualifying_item_ids', promotion.qualifying_item_ids))}
  </div>
  <aside class="promotion-side" aria-label="${t('Promotion Poster')}">
    <header><h3>${t('Promotion Poster')}</h3><button type="button" class="button" data-preview-promotion disabled>${t('Preview')}</button></header>
    <div class="poster-stage" data-promotion-poster-inline aria-busy="true"></div>
    <p class="quiet" role="status" data-promotion-poster-status><span>${t('Loading outlet QR…')}</span> <button type="button" class="button" data-promotion-poster-retry hidden>${t('Retry')}</button></p>
  </aside>`;
}

/** Shown only for some plans. */
function part(name: string, content: Markup): Markup {
  // Drawn hidden but with its inputs enabled; showPart later sets both together. Parts may be
  // nested, as multiply-limit is inside multiply, and then the outer one has to be set first.
  return html`<div data-part="${name}" hidden>${raw(content)}</div>`;
}

/** A percentage or an amount, by the plan. */
function discountField(t: Translate, value: number | string = ''): Markup {
  // The units before and after the input belong to labelDiscount, which writes Rp in front for an
  // amount and %OFF behind for a percentage. The input shows the formatted text, while data-stored
  // keeps the value as it was given.
  const box = html`<span class="field money"><span class="unit" data-promotion-value-prefix></span><input type="text" inputmode="decimal" autocomplete="off" name="value" value="${moneyText(value)}" data-number="money" data-stored="${value}" required><span class="unit" data-promotion-value-unit>%OFF</span></span>`;
  return labelled(t('Discount'), box, undefined, true);
}

/**
 * Used for the promotion's items and for its gifts. The values all and selected are what offerAll
 * searches for and what is saved, so they can't be renamed here alone.
 */
function choice(t: Translate, name: string, label: string, value: string): Markup {
  return choiceField({ name, label: t(label), value }, [
    { value: 'all', label: t('All items') },
    { value: 'selected', label: t('Part of Item') },
  ]);
}

/**
 * One name makes two hooks: with gift, the line becomes part gift-items and the counter
 * data-promotion-gift-count, and showCounts builds the same two. The hook goes in as a bare
 * attribute, by which mountPromotionForm finds the button.
 */
function chosenLine(name: string, hook: string, label: string): Markup {
  return html`<p class="chosen-line" data-part="${name}-items"><span data-promotion-${name}-count></span><button type="button" class="button icon-only" ${hook} aria-label="${label}" title="${label}" aria-haspopup="dialog" aria-expanded="false">${raw(icon(Pencil))}</button></p>`;
}

/**
 * Further attributes come as markup, since the day boxes need a value and a hook of their own;
 * without a value, a ticked box would read as "on".
 */
function tick(name: string, label: string, on: boolean, more?: Markup): Markup {
  return html`<label class="tick-line"><input type="checkbox" class="tick-box" name="${name}"${on && ' checked'} ${raw(more)}><span>${label}</span></label>`;
}

/**
 * All day boxes share the name weekdays and are told apart by value. The payload finds them by
 * data-promotion-day, so a box without that hook would not be saved.
 */
function dayBoxes(t: Translate, days: PromotionFormOptions['days'], weekdays: Promotion['weekdays']): Markup {
  // Takes an array, a comma-separated text or nothing: [1, 3] and "1,3" both become 1 and 3. Empty
  // pieces are dropped before the conversion, as Number('') would give a day 0.
  const listed = [weekdays ?? []].flat().join(',').split(',').filter(Boolean).map(Number);
  // No stored days means every day. Such an offer shows all boxes ticked, and its next save writes
  // the days out.
  const isOn = (day: number) => !listed.length || listed.includes(day);
  const boxes = days.map(([label, day]) =>
    tick('weekdays', t(`${label}.`), isOn(day), html`value="${day}" data-promotion-day`),
  );
  // Has neither a name nor the day hook, so it is never counted as a day. It starts ticked only if
  // each single day is.
  const all = html`<label class="tick-line"><input type="checkbox" class="tick-box" data-promotion-select-all-days${days.every(([, day]) => isOn(day)) && ' checked'}><span>${t('Select all')}</span></label>`;
  return html`<fieldset class="promotion-boxes"><legend>${t('Days')}</legend>${raw(all)}${raw(boxes)}</fieldset>`;
}

/**
 * An absent list gives an empty value, the same as a list without ids. The library later replaces
 * the whole value, so these inputs must exist even when nothing is chosen.
 */
function ids(name: string, list: readonly number[] = []): Markup {
  return html`<input type="hidden" name="${name}" value="${list.join(',')}">`;
}
