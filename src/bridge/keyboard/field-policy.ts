import { inputModeFor } from './input-modes';
import { isTextControl, type TextField } from './text-fields';

const KEYPAD_ANCESTORS = [
  '.pos-lock-card',
  '.attendance-pin-form',
  '.cashier-shift-start-card',
  '.line-price-editor',
  '.cashier-product-editor-quantity',
  '.gift-coupon-quantity',
].join();

/** Fields that have a keypad only while their form shows one. */
const KEYPAD_FORMS = [
  { field: '[name="points"]', form: '#member-point-gift-form', keys: '*' },
  { field: '[name="amount"]', form: '#payment-form', keys: '[data-checkout-key]' },
  { field: '#cashier-guests', form: '.cashier-order-setup', keys: '[data-pos-guest-key]' },
];

const MANAGED_PLACES = '.auth-form, .register-shell, .pos-dialog-frame, .register-mode';

/** Whether the page has keys of its own for this field, so that no keyboard opens. */
export function hasDedicatedKeypad(element: Element | null | undefined, page: Document = document): boolean {
  if (!element) return false;
  if (element.getAttribute('data-html-keyboard') === 'off' || element.closest(KEYPAD_ANCESTORS)) return true;
  // With the system's keyboard, the printer's address is typed like any other text.
  if (page.documentElement.getAttribute('data-html-keyboard') === 'enabled' && element.closest('.printer-ip-editor'))
    return true;
  const keypads = [...page.querySelectorAll('[data-reference-input]')];
  if (element.id && keypads.some(keypad => keypad.getAttribute('data-reference-input') === element.id)) return true;
  return KEYPAD_FORMS.some(
    ({ field, form, keys }) => element.matches(field) && !!element.closest(form)?.querySelector(keys),
  );
}

/** Only these are ever edited by the built-in keyboard. */
export function isEligibleField(element: Element | null | undefined, page?: Document): element is TextField {
  return isTextControl(element) && !hasDedicatedKeypad(element, page);
}

/** Fields that the built-in keyboard is offered for where the system's keyboard comes first. */
export function managesKeyboard(element: Element | null | undefined, page?: Document): element is TextField {
  return (
    isEligibleField(element, page) &&
    inputModeFor(element) !== 'none' &&
    (element.getAttribute('data-pos-keyboard-on-tap') === 'true' || !!element.closest(MANAGED_PLACES))
  );
}

export function visibleField(element: Element | null | undefined): element is TextField {
  if (!isEligibleField(element) || element.closest('[hidden], .hidden')) return false;
  const { display, visibility } = getComputedStyle(element);
  return display !== 'none' && visibility !== 'hidden';
}
