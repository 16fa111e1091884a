/*
 * Moves an open payment form from one way of paying to another. The chosen method is looked up by
 * key among the dialog's methods and stored there; the fields, the detail panel and the amount
 * then follow its type. What is due, who pays and which reasons exist are read from the dialog, so
 * the payer must be up to date before a method is selected. Clearing takes the choice back and
 * disables what only a method could ask for.
 */
import { field, region, setAmount } from '../../../shared/checkout/payment-form';
import type { PaymentMethod } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';
import type { PaymentDialog } from './payment-dialog';
import type { DetailPart } from './payment-form';

const WITH_DETAILS = ['points', 'free', 'member_card'];

/** Pays with a method from now on, and asks for what it needs. */
export function selectMethod(dialog: PaymentDialog, key: string): void {
  const { form, due, payer, reasons, method: before } = dialog;
  const amount = field(form, 'amount')!;
  const points = field(form, 'points_used')!;
  // Points set the amount to 0, so the money amount is kept on the way there: 20000 in cash, then
  // points, then a card gives 20000 again. An empty field counts as the whole due.
  if (before?.type !== 'points') dialog.moneyAmount = amount.value || String(due);
  const method = dialog.methods.find(method => method.key === key);
  if (!method) return;
  dialog.method = method;
  markTile(form, key);

  const { type } = method;
  const needsReference = syncPaymentReferenceField(form, method);
  const ownDetails = !globalThis.NalvoCheckoutTender && WITH_DETAILS.includes(type);
  // An optional reference alone doesn't open the panel.
  region(form, 'checkout-detail-panel').hidden = !needsReference && type !== 'credit' && !ownDetails;
  if (globalThis.NalvoCheckoutTender) {
    showPart(form, 'reference', needsReference);
    // One that was typed for another method would go along unseen.
    if (!needsReference) field(form, 'reference')!.value = '';
  }
  askFor(form, 'reason', 'operation_reason_id', type === 'free' && reasons.length > 0);
  askFor(form, 'account', 'receivable_account_id', type === 'credit');

  amount.disabled = type === 'points';
  // The first digit after this begins a new amount.
  amount.dataset['fresh'] = '';
  points.required = type === 'points';
  points.min = type === 'points' ? '0.01' : '0';
  // Points belong to a member, so without one the field stays shut.
  points.disabled = !payer.id || type === 'free';
  if (type === 'free') points.value = '0';
  // Due 36000 with 20000 on the card gives 20000. Other methods keep the amount as it stands,
  // unless points were chosen before.
  if (type === 'free') setAmount(form, due);
  else if (type === 'points') setAmount(form, 0);
  else if (type === 'member_card') setAmount(form, Math.min(due, Number(payer.card?.balance ?? 0)));
  else if (before?.type === 'points') setAmount(form, dialog.moneyAmount);
}

/** No method is chosen any more. */
export function clearMethod(dialog: PaymentDialog): void {
  const { form } = dialog;
  dialog.method = null;
  field(form, 'method_key')!.value = '';
  Object.assign(field(form, 'reference')!, { disabled: true, required: false });
  askFor(form, 'reason', 'operation_reason_id', false);
  askFor(form, 'account', 'receivable_account_id', false);
  Object.assign(field(form, 'points_used')!, { required: false, min: '0' });
  region(form, 'checkout-detail-panel').hidden = true;
}

/** Whether the payment needs a reference. Transfers and gifts have none. */
function syncPaymentReferenceField(form: HTMLFormElement, { type, name, requires_reference }: PaymentMethod) {
  const reference = field(form, 'reference')!;
  const hasOne = type !== 'transfer' && type !== 'free';
  // A method that has no reference can't require one, whatever its settings say.
  const isNeeded = hasOne && !!requires_reference;
  showPart(form, 'reference', hasOne);
  Object.assign(reference, { disabled: !hasOne, required: isNeeded });
  if (!hasOne) reference.value = '';
  reference.placeholder = isNeeded ? tr(`Required for ${name}`) : tr('Optional terminal, QRIS, or cash note');
  reference.closest('label')!.querySelector('small')!.textContent = tr(
    isNeeded ? 'Required before this payment can be completed.' : 'Optional for this method.',
  );
  return isNeeded;
}

export function showPart(form: HTMLFormElement, name: DetailPart, shown: boolean): void {
  const part = $(`[data-payment-part="${name}"]`, form);
  if (part) part.hidden = !shown;
}

/** Shows a choice that has to be made, or forgets it. */
function askFor(form: HTMLFormElement, part: DetailPart, name: string, needed: boolean): void {
  // The form may lack this choice; then there is nothing to ask.
  const choice = field(form, name);
  if (!choice) return;
  showPart(form, part, needed);
  // A disabled field is neither validated nor sent, so a hidden choice can't block the payment.
  Object.assign(choice, { disabled: !needed, required: needed });
  if (!needed) choice.value = '';
}

function markTile(form: HTMLFormElement, key: string): void {
  field(form, 'method_key')!.value = key;
  for (const tile of $$('[data-method-key]', form)) {
    const chosen = tile.dataset['methodKey'] === key;
    tile.classList.toggle('active', chosen);
    tile.setAttribute('aria-pressed', String(chosen));
  }
}
