/*
 * Joins a drawn coupon form to what it does. mount binds the fields, the item library of an item
 * coupon, the day ticks and the rules on what is shown, then leaves a save operation on the form
 * element, which the submit event calls too. A save looks for a wrong field first, then for a
 * complaint about the coupon as a whole, and hands the payload to onSave when it finds neither.
 */
import { complaintAbout, type FormField, isWrong } from '../../../shared/screen/field-complaint';
import { bindFields, fieldIn, showFieldError } from '../../../shared/screen/fields';
import { untouchedFields } from '../../../shared/screen/untouched-fields';
import { isLocked, type WorkingCoupon } from './coupon-fields';
import { given } from './coupon-form';
import { checkAmounts, followRules, valueIn } from './coupon-form-rules';
import { bindItemLibrary, type GivenGoods, type LibraryOptions } from './coupon-item-library';
import {
  type CouponPayload,
  complaintOf,
  isActive,
  type PayloadOptions,
  payloadOf,
  randomCode,
} from './coupon-payload';
import { copy, languageOf, partWords } from './coupon-texts';

export interface CouponMountOptions extends Partial<LibraryOptions>, GivenGoods {
  coupon: WorkingCoupon;
  /** The time that a date and a time name at the outlet: "2026-03-01T09:00". */
  epoch: (text: string) => number | null;
  /** With what the form said at first. */
  onSave: (payload: CouponPayload, untouched: CouponPayload) => Promise<unknown>;
  onError: (message: string) => void;
}

export interface CouponForm extends HTMLFormElement {
  _couponSubmit?: () => Promise<void>;
}

/** Makes the form work, and gives it the operation that saves it. */
export function mount(form: CouponForm, options: CouponMountOptions): void {
  // Defaults from given are those of the form drawn last, so mount has to run before another form
  // is drawn.
  const { coupon, epoch, onSave, onError, items: known = [], money = given.money ?? String } = options;
  const { goods = Promise.resolve({ items: known, categories: given.categories ?? [] }) } = options;
  // Another press after a lost reply is about the same coupon.
  const newCode = randomCode();
  let isSaving = false;
  // Stays empty until a save has waited for goods; read looks here each time it runs, so it sees
  // the filled list then.
  let items: PayloadOptions['items'] = [];
  const read = (): CouponPayload =>
    isLocked(coupon)
      ? { description: valueIn(form, 'description'), active: isActive(form, coupon) }
      : payloadOf(form, coupon, { items, epoch, newCode });

  bindFields(form);
  if (coupon.scope === 'item') bindItemLibrary(form, { coupon, goods, money });
  bindDays(form);
  // A new choice of items sends its change from a span, which has no name: followRules then takes
  // '' as the changed field.
  form.addEventListener('change', ({ target }) => followRules(form, (target as HTMLInputElement).name));
  followRules(form);

  const untouched = untouchedFields(form, read);
  form._couponSubmit = async () => {
    // No await stands between this check and the flag being set, so a second press during a save
    // ends here.
    if (isSaving || complainAboutField(form, coupon)) return;
    const complaint = isLocked(coupon) ? null : complaintOf(form, coupon);
    if (complaint) {
      onError(copy(languageOf(form))(complaint));
      return;
    }
    isSaving = true;
    try {
      if (!isLocked(coupon)) items = (await goods).items;
      await onSave(read(), untouched());
    } finally {
      isSaving = false;
    }
  };
  form.addEventListener('submit', event => {
    event.preventDefault();
    void form._couponSubmit!();
  });
}

/** Says what is wrong with the first such field, in a part that may be folded. */
function complainAboutField(form: HTMLFormElement, coupon: WorkingCoupon): boolean {
  const tr = partWords(languageOf(form));
  // Sets or clears the complaints about amounts, so it has to come before the search for a wrong
  // field.
  if (!isLocked(coupon)) checkAmounts(form);
  const fields = isLocked(coupon)
    ? [fieldIn(form, 'description')]
    : ([...form.elements].filter(element => element.matches('input, select, textarea')) as FormField[]);
  const wrong = fields.find(isWrong);
  if (!wrong) return false;
  showFieldError(wrong, complaintAbout(wrong, tr));
  return true;
}

function bindDays(form: HTMLFormElement): void {
  const all = form.querySelector<HTMLInputElement>('[data-all-days]')!;
  const days = [...form.querySelectorAll<HTMLInputElement>('[name="weekdays"]')];
  const showAll = () => {
    const chosen = days.filter(({ checked }) => checked).length;
    // With seven days, seven ticked gives a full tick, three a half one, none an empty one.
    all.checked = chosen === days.length;
    all.indeterminate = chosen > 0 && chosen < days.length;
  };
  form.addEventListener('change', ({ target }) => {
    // Ticking days from code sends no change event, so showAll has to count them again in this
    // same call.
    if (target === all) for (const day of days) day.checked = all.checked;
    showAll();
  });
  showAll();
}
