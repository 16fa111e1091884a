import type { PaymentType } from '../records';

/** Parts of the payment form that its panels arrange, by their class names. */
export type FormRegion =
  | 'checkout-ticket'
  | 'checkout-controls'
  | 'checkout-member-card'
  | 'checkout-summary'
  | 'checkout-action-grid'
  | 'checkout-detail-panel'
  | 'checkout-method-tiles'
  | 'checkout-payment-side'
  | 'checkout-due'
  | 'checkout-keypad'
  | 'confirm-payment'
  | 'complimentary-reason-field';

export function region<Found extends HTMLElement = HTMLElement>(form: Element, name: FormRegion): Found {
  return form.querySelector<Found>(`.${name}`)!;
}

/** A field of the form; some are there for some bills only. */
export function field(form: HTMLFormElement, name: string): HTMLInputElement | null {
  return form.querySelector<HTMLInputElement>(`[name="${name}"]`);
}

/** Sets the amount for the cashier: the next key of the form's keypad begins a new one. */
export function setAmount(form: HTMLFormElement, amount: number | string): void {
  const target = field(form, 'amount')!;
  target.value = String(amount);
  target.dataset['fresh'] = '';
}

/** The key of the form's keypad that confirms the payment. */
export function payKey(form: Element): HTMLButtonElement {
  return form.querySelector<HTMLButtonElement>('[data-checkout-key="pay"]')!;
}

/** The icon of a payment method, in the register's set. */
export function methodIcon(type: PaymentType | undefined): string {
  if (type === 'member_card') return 'member-card';
  return !type || type === 'other' ? 'more' : type;
}
