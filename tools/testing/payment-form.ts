/*
 * Builds the markup of a payment form for tests that run checkout code against a page. The payment
 * methods appear twice, as JSON in the form's `data-payment-settings` and as one button each, both
 * from the same list. The amount due is likewise both the shown text and the starting value of the
 * amount field.
 */
import { html, type Markup, raw } from '../../src/shared/page/html';
import type { PaymentMethod } from '../../src/shared/records';

/**
 * The keys are drawn in this order. The words are what `data-checkout-key` carries, not what the
 * button shows.
 */
const KEYS = ['1', '2', '3', 'back', '4', '5', '6', 'clear', '7', '8', '9', 'pay', '0', '.', '00'];
/**
 * Only keys whose label differs from their value are listed; others show themselves. The decimal
 * key shows a comma but still carries a point.
 */
const FACES: Record<string, string> = { back: '←', clear: '×', pay: 'Pay', '.': ',' };

interface FormContent {
  methods?: PaymentMethod[];
  due: number;
  /** Fields that only some bills have. */
  fields?: Record<string, string | number | null | undefined>;
  /** The bill can't be changed any more. */
  locked?: boolean;
}

/** The payment dialog's form, bare: the regions, fields and keys that the checkout's panels build on. */
export function paymentForm({ methods = [], due, fields = {}, locked = false }: FormContent): Markup {
  const tiles = Array.from({ length: 15 }, (_, index) => `Action ${index + 1}`);
  // `locked` disables only these action tiles; the method buttons, the keypad and the confirm
  // button stay usable.
  const tile = (label: string) =>
    html`<button type="button" class="button"${raw(locked && html` disabled`)}>${label}</button>`;
  const method = ({ key, name }: PaymentMethod) =>
    html`<button type="button" class="button method" data-method-key="${key}"><span>${name}</span></button>`;
  // Given fields replace these defaults, and extra names are added. `{ points_used: 50 }` changes
  // one hidden input and leaves the other three.
  const known = { member_id: '', member_card_account_id: '', points_used: 0, receivable_account_id: '', ...fields };
  return html`<form id="payment-form" data-payment-settings="${JSON.stringify({ methods })}">
    <section class="checkout-ticket"></section>
    <section class="checkout-controls">
      <button type="button" class="button checkout-member-card"><span>+ Member</span></button>
      <div class="checkout-summary"></div>
      <div class="checkout-action-grid">${raw(tiles.map(tile))}</div>
      ${raw(Object.entries(known).map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`))}
      <label class="complimentary-reason-field"><input name="operation_reason_id"></label>
      <div class="checkout-method-tiles">${raw(methods.map(method))}</div>
    </section>
    <section class="checkout-payment-side">
      <div class="checkout-due"><span>Amount due</span><strong>${due}</strong><p>Enter the amount received.</p>
        <label>Amount received <input type="number" name="amount" min="0" step="0.01" value="${due}"></label>
        <button type="button" class="button strong confirm-payment">Continue to pay</button></div>
      <div class="checkout-keypad">${raw(KEYS.map(key => html`<button type="button" class="button" data-checkout-key="${key}">${FACES[key] ?? key}</button>`))}</div>
    </section>
  </form>`;
}
