import { money } from '../../../shared/money/money';
import { amountIn, fieldIn, moneyText } from '../../../shared/screen/fields';
import { copy, languageOf, partWords } from './coupon-texts';

/** The choice that is made, or what stands in a field. */
export function valueIn(form: HTMLFormElement, name: string): string {
  const all = `[name="${name}"]`;
  return form.querySelector<HTMLInputElement>(`${all}:checked, ${all}:not([type="radio"])`)?.value ?? '';
}

/** Shows what belongs to the kind of coupon that is being made; `changed` names the field that was touched. */
export function followRules(form: HTMLFormElement, changed = ''): void {
  const isItem = form.dataset['scope'] === 'item';
  const isMinimum = valueIn(form, 'consume_mode') === 'minimum_order';
  // A saved coupon, and a copy of it, keeps its kind until somebody changes how it is used.
  if (!isItem && changed === 'consume_mode') fieldIn(form, 'discount_type').value = isMinimum ? 'fixed' : 'percentage';
  const kind = valueIn(form, 'discount_type');
  const isPercentage = kind === 'percentage';
  const isFixedTime = valueIn(form, 'validity_type') !== 'after_claim';

  showPart(form, 'minimum_spend', isMinimum);
  showPart(form, 'value', kind !== 'complimentary');
  showPart(form, 'dates', isFixedTime);
  showPart(form, 'claim_valid_days', !isFixedTime);
  for (const unit of form.querySelectorAll<HTMLElement>('[data-coupon-unit]'))
    unit.hidden = (unit.dataset['couponUnit'] === 'percentage') !== isPercentage;

  const w = copy(languageOf(form));
  say(form, '[data-coupon-kind]', w(isPercentage ? 'Discount' : 'Amount'));
  say(
    form,
    '[data-coupon-exclusive]',
    w(
      isExclusive(form)
        ? 'After using items coupon, the order cannot enjoy other promotion'
        : 'Choose below whether this coupon can combine with order or item/category promotions.',
    ),
  );
}

function say(form: HTMLFormElement, place: string, text: string): void {
  const element = form.querySelector(place);
  if (element) element.textContent = text;
}

/** What isn't shown is off, so that nothing in it stops a save. */
function showPart(form: HTMLFormElement, name: string, isShown: boolean): void {
  const part = form.querySelector<HTMLElement>(`[data-coupon-part="${name}"]`);
  if (!part) return;
  part.hidden = !isShown;
  for (const field of part.querySelectorAll('input')) field.disabled = !isShown;
}

/** An item coupon that combines with no kind of promotion. */
export function isExclusive(form: HTMLFormElement): boolean {
  return !fieldIn(form, 'combine_promotions').checked && !fieldIn(form, 'combine_category_promotions').checked;
}

const LARGEST_PERCENTAGE = 99;

/** People type amounts as texts, whose bounds no browser knows. */
export function checkAmounts(form: HTMLFormElement): void {
  const tr = partWords(languageOf(form));
  const isPercentage = valueIn(form, 'discount_type') === 'percentage';
  const bounds: [name: string, least: number, most?: number][] = [
    ['value', 0.01, isPercentage ? LARGEST_PERCENTAGE : undefined],
    ['minimum_spend', 0.01],
    ['max_discount', 0],
  ];
  for (const [name, least, most] of bounds) {
    const field = form.querySelector<HTMLInputElement>(`[name="${name}"]`);
    if (!field) continue;
    const text = amountIn(field);
    const amount = Number(text);
    const limit = (words: string, bound: number) => tr(words).replace('{x}', moneyText(bound));
    let complaint = '';
    if (text !== '' && !Number.isNaN(amount)) {
      if (amount < least) complaint = limit('Enter {x} or more.', least);
      else if (most !== undefined && amount > most) complaint = limit('Enter {x} or less.', most);
      else if (money(amount) !== amount) complaint = tr('Check what you entered here.');
    }
    field.setCustomValidity(complaint);
  }
}
