/*
 * Builds the markup of the fields in a coupon form, from a coupon that may lack nearly all of
 * them. Smaller functions draw one field with its stored value or a fallback, and `claimFields`
 * joins several of them with dates, times and weekdays. What holds only for some kinds is drawn
 * regardless and wrapped by `part`, whose data attribute lets other code find it. No state is kept
 * and no listener bound here: the functions only turn a coupon and its texts into markup.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Coupon } from '../../../shared/records';
import {
  choiceField,
  decimalField,
  moneyText,
  stepperField,
  switchField,
  textField,
} from '../../../shared/screen/fields';
import { lastEvening } from '../../../shared/time/daily-hours';
import { WEEK } from '../../../shared/time/week';
import type { Words } from './coupon-texts';

/** A coupon in its editor: one without an id is new. */
export type WorkingCoupon = Partial<Coupon> & Pick<Coupon, 'scope'>;

/** The rules of a coupon that somebody has taken stay as they are. */
export function isLocked({ id, issued_locked }: WorkingCoupon): boolean {
  // Both are needed: a new coupon or a copy has no id and is never locked, whatever its other
  // fields say.
  return !!id && !!issued_locked;
}

type FlagName = keyof Coupon;

/**
 * The name has to be a field of `Coupon`, so a misspelt one fails the type check. `on` may be of
 * any type: 1 or true ticks the box; 0, null or undefined leaves it empty.
 */
export function tick(name: FlagName, label: string, on: unknown): Markup {
  return html`<label class="tick-line"><input type="checkbox" class="tick-box" name="${name}"${!!on && ' checked'}><span>${label}</span></label>`;
}

/** A part that only some kinds of coupons have. */
export function part(name: string, content: Markup): Markup {
  return html`<div class="coupon-part" data-coupon-part="${name}">${raw(content)}</div>`;
}

/** An amount or a percentage, as the kind of the coupon says. */
export function valueField({ value }: WorkingCoupon, percentSign: string, label: string, placeholder = ''): Markup {
  // Both units are drawn, each marked with its kind, so a change of kind needs no new field. The
  // plain value is kept in `data-stored` beside the text that `moneyText` makes of it for reading.
  return html`<span class="field money"><span class="unit" data-coupon-unit="amount">Rp</span><input type="text" inputmode="decimal" autocomplete="off" data-number="money" data-stored="${value}" name="value" value="${moneyText(value)}" placeholder="${placeholder}" aria-label="${label}" required><span class="unit" data-coupon-unit="percentage">${percentSign}</span></span>`;
}

/**
 * No limit is null and shows as an empty field with "Unlimited" in it. The least limit is 1, so 0
 * does not stand for unlimited.
 */
export function publishLimit({ publish_limit }: WorkingCoupon, w: Words): Markup {
  return decimalField({
    name: 'publish_limit',
    label: w('Total Coupons Published'),
    value: publish_limit ?? null,
    placeholder: w('Unlimited'),
    min: 1,
    more: html`step="1"`,
  });
}

export function nameField({ name }: WorkingCoupon, w: Words): Markup {
  return textField({
    name: 'name',
    label: w('Coupon name'),
    value: name ?? null,
    isName: true,
    more: html`maxlength="120"`,
  });
}

/**
 * The pattern has to match the whole text. Its middle group is optional, so an empty field passes;
 * "AB" is too short, "AB-1" fits, and spaces around the code are let through. Those spaces count
 * towards the 40 characters of `maxlength`, though not towards the 40 of the pattern.
 */
export function codeField({ code }: WorkingCoupon, w: Words, rule: string): Markup {
  return textField({
    name: 'code',
    label: w('Coupon code'),
    value: code ?? null,
    isName: true,
    more: html`maxlength="40" pattern="\\s*([A-Za-z0-9_\\-]{3,40})?\\s*" title="${rule}" autocomplete="off" autocapitalize="characters"`,
  });
}

interface ClaimOptions {
  w: Words;
  /** A time as the value of a date field. */
  date: (time: number | null | undefined) => string;
  /**
   * Texts for the two buttons of the stepper; when they are missing, the option is left out of the
   * call altogether.
   */
  steps?: readonly [less: string, more: string];
}

/** Who may take it, how often, and when it then holds. */
export function claimFields(coupon: WorkingCoupon, { w, date, steps }: ClaimOptions): Markup {
  const { online_enabled, max_per_user, validity_type, valid_from, claim_valid_days } = coupon;
  const { start_time, end_time } = coupon;
  // The end date is worked out by `lastEvening` from the whole coupon, while the start date is
  // simply `valid_from` as a day.
  const dates = html`<div class="field-pair">
    ${raw(textField({ name: 'valid_from', label: w('Start date'), value: date(valid_from) }, 'date'))}
    ${raw(textField({ name: 'valid_to', label: w('End date'), value: date(lastEvening(coupon)) }, 'date'))}
  </div>`;
  // Drawn even for a coupon with fixed dates. The fallback of 1 keeps this required field filled
  // when the coupon has no such period.
  const days = textField(
    {
      name: 'claim_valid_days',
      label: w('Valid period after taken (days)'),
      value: claim_valid_days ?? 1,
      required: true,
      more: html`min="1" max="3650" step="1" inputmode="numeric"`,
    },
    'number',
  );
  // A missing time gives an empty field, which the form then requires to be filled in.
  const time = (name: string, label: string, value: string | undefined) =>
    textField({ name, label: w(label), value: value ?? null, required: true }, 'time');
  return html`
    ${raw(switchField({ name: 'online_enabled', label: w('Available For Online User'), on: !!online_enabled }))}
    ${raw(
      stepperField({
        name: 'max_per_user',
        label: w('Max Number Of Coupons Per User'),
        value: max_per_user ?? 1,
        min: 1,
        max: 100,
        required: true,
        ...(steps && { steps }),
      }),
    )}
    ${raw(
      choiceField({ name: 'validity_type', label: w('Validity period'), value: validity_type ?? 'fixed' }, [
        { value: 'fixed', label: w('Fixed time') },
        { value: 'after_claim', label: w('Start counting after taken') },
      ]),
    )}
    ${raw(part('dates', dates))}
    ${raw(part('claim_valid_days', days))}
    <div class="field-pair">
      ${raw(time('start_time', 'Start time', start_time))}
      ${raw(time('end_time', 'End time', end_time))}
    </div>
    ${raw(dayChoices(coupon, w))}`;
}

function dayChoices({ weekdays = [] }: WorkingCoupon, w: Words): Markup {
  // The days are turned into numbers because `includes` compares strictly: stored as "1" and "3",
  // they would otherwise tick no box. A coupon without weekdays starts with none ticked.
  const chosen = [...weekdays].map(Number);
  const days = WEEK.map(
    ([label, day]) =>
      html`<label class="choice"><input type="checkbox" name="weekdays" value="${day}"${chosen.includes(day) && ' checked'}><span>${w(label)}</span></label>`,
  );
  // The box for all days has no name, so it is not sent with the form; the seven day boxes share
  // the name `weekdays`.
  return html`<fieldset class="coupon-days">
    <legend>${w('Days')}</legend>
    <label class="tick-line"><input type="checkbox" class="tick-box" data-all-days><span>${w('Select all')}</span></label>
    <div class="choice-tiles" style="--across: 7">${raw(days)}</div>
  </fieldset>`;
}
