import { acceptAmount } from '../../../shared/amount-field';
import { typeKey } from '../../../shared/checkout/amount-entry';
import { field, region } from '../../../shared/checkout/payment-form';

/** The keypad of the page's own: it writes the amount, and its last key pays. */
export function bindKeypad(form: HTMLFormElement): void {
  const amount = field(form, 'amount')!;
  acceptAmount(amount);
  // With a point at its end the amount would be refused, but the next digit needs it.
  let typed = { text: '', shown: '' };
  amount.addEventListener('input', () => {
    delete amount.dataset['fresh'];
  });
  region(form, 'checkout-keypad').addEventListener('click', event => {
    const key = (event.target as Element).closest('button')?.dataset['checkoutKey'];
    if (key === 'pay') region(form, 'confirm-payment').click();
    if (!key || key === 'pay' || amount.disabled) return;
    const edits = key === 'back' || key === 'clear';
    const text = amount.value === typed.shown ? typed.text : amount.value;
    const next = typeKey('fresh' in amount.dataset && !edits ? '' : text, key);
    typed = { text: next, shown: next.replace(/\.$/, '') };
    amount.value = typed.shown;
    amount.dispatchEvent(new Event('input', { bubbles: true }));
  });
}
