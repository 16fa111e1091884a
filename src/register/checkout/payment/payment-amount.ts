/*
 * Writes an amount into the payment form and marks it fresh on the dialog.
 */
import { field } from '../../../shared/checkout/payment-form';
import type { PaymentDialog } from './payment-dialog';

export function setAmount(dialog: PaymentDialog, amount: number | string): void {
  field(dialog.form, 'amount')!.value = String(amount);
  dialog.amountIsFresh = true;
}
