import { typeKey } from '../../../shared/checkout/amount-entry';
import { field, region } from '../../../shared/checkout/payment-form';
import { acceptAmount } from '../../../shared/money/amount-field';
import { html } from '../../../shared/page/html';
import type { PaymentMethod } from '../../../shared/records';
import { orSignIn } from '../../../shell/account/session-renewal';
import { afterDialogs, modal } from '../../../shell/dialogs/dialogs';
import { endReadToasts } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { page, state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { offline, orders, print } from '../../../subsystems';
import { publishCustomerOrder, resetCustomerReview } from '../../ticket/display/customer-display-publishing';
import { afterPosPaint } from '../../views/after-paint';
import { checkoutReferenceContext } from '../adjustments/bill-context';
import { openCheckoutMember } from '../adjustments/member-dialog';
import type { CheckoutReferenceContext } from '../full-screen/checkout-context';
import { billPrintKey, checkoutBillsPrinted } from '../printed-bills';
import type { TenderContext } from '../tender/panel';
import type { TenderController } from '../tender/tender-panel';
import { leavePayment } from './leave-payment';
import { selectMethod } from './method-selection';
import { type Payer, payerOf } from './payer';
import { chargeCard, syncPaymentMember } from './paying-member';
import { PAYMENT_ACTIONS } from './payment-actions';
import { paymentForm } from './payment-form';
import { confirmPayment } from './payment-submission';
import type { PaymentTerms } from './payment-terms';
import { tenderContext } from './tender-context';

/** The open payment of one bill. */
export interface PaymentDialog extends PaymentTerms {
  readonly form: HTMLFormElement;
  /** None until the cashier has chosen one. */
  method: PaymentMethod | null;
  payer: Payer;
  /** What was to be paid in money before points took over. */
  moneyAmount: string;
  /** How the bill is paid, where that panel is there. */
  tender?: TenderController | undefined;
}

export function showPayment(terms: PaymentTerms): void {
  const { order, due } = terms;
  const payer = payerOf(terms, Number(order.member_id) || null);
  const chosen = globalThis.NalvoCheckoutTender ? null : defaultMethod(terms);
  endReadToasts();
  modal({
    title: tr('Take payment'),
    subtitle: `${order.order_number} · ${tr(`${idr(due)} remaining`)}`,
    body: paymentForm(terms, payer, chosen),
    footer: html`<button type="button" class="button" id="leave-unpaid">${tr('Not now')}</button>`,
  });
  $('#modal-root .modal')!.classList.add('pos-checkout-screen');
  afterDialogs(afterPayment(terms));
  const form = $<HTMLFormElement>('#payment-form')!;
  const dialog: PaymentDialog = {
    ...terms,
    form,
    payer,
    method: null,
    moneyAmount: String(due),
  };
  bindForm(dialog);
  publishCustomerOrder(order, Number(order.paid_total) > 0 ? 'partial' : 'checkout');
  syncPaymentMember(dialog);
  if (chosen) selectMethod(dialog, chosen.key);
  printBillOnce(terms);
  dialog.tender = attachCheckoutPanels(form, checkoutReferenceContext(order), tenderContext(dialog));
}

/** Nothing is left to pay on a gift; else most people pay cash. */
function defaultMethod({ methods, due }: PaymentTerms): PaymentMethod {
  const first = (matches: (type: string) => boolean) => methods.find(({ type }) => matches(type));
  return (
    (due === 0 ? first(type => type === 'free') : undefined) ??
    first(type => type === 'cash') ??
    first(type => !['free', 'points', 'credit'].includes(type)) ??
    first(type => type !== 'free') ??
    methods[0]!
  );
}

function bindForm(dialog: PaymentDialog): void {
  const { form, order } = dialog;
  $('#leave-unpaid')!.addEventListener('click', () => leavePayment(order));
  region(form, 'checkout-member-card').addEventListener('click', () => void openCheckoutMember(order));
  for (const { name, run } of PAYMENT_ACTIONS)
    $(`[data-payment-action="${name}"]`, form)!.addEventListener('click', () => void run(dialog));

  // With the tender panel the tiles are its own.
  if (!globalThis.NalvoCheckoutTender)
    region(form, 'checkout-method-tiles').addEventListener('click', event => {
      const { methodKey } = (event.target as Element).closest<HTMLElement>('[data-method-key]')?.dataset ?? {};
      if (methodKey) selectMethod(dialog, methodKey);
    });
  field(form, 'member_id')!.addEventListener('change', () => {
    syncPaymentMember(dialog);
    dialog.tender?.render();
  });
  field(form, 'member_card_account_id')!.addEventListener('change', () => chargeCard(dialog));
  bindKeypad(form);

  const confirm = region<HTMLButtonElement>(form, 'confirm-payment');
  confirm.addEventListener('click', () => void orSignIn(() => confirmPayment(dialog)));
  form.addEventListener('submit', event => event.preventDefault());
  form.addEventListener('keydown', event => {
    if (event.key !== 'Enter' || !(event.target as Element).matches('input')) return;
    event.preventDefault();
    confirm.click();
  });
}

/** The same bill prints by itself only once, however often its payment is opened. */
function printBillOnce({ order, profile }: PaymentTerms): void {
  const key = billPrintKey(order);
  if (!profile.print_rules?.auto_order_bill_after_place || checkoutBillsPrinted.has(key)) return;
  checkoutBillsPrinted.add(key);
  print.openReceipt(order.id, 'bill', true, null, [], { orderSnapshot: order });
}

/** The keypad of the page's own: it writes the amount, and its last key pays. */
function bindKeypad(form: HTMLFormElement): void {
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

/** The customer sees the bill until the last dialog closes, also when another one takes the payment's place. */
function afterPayment(terms: PaymentTerms): () => void {
  const saveSettings = terms.savedBill && saveSettingsLater(terms);
  return () => {
    resetCustomerReview();
    // Saved work has waited for it.
    if (state.offlineMode.active) void offline.resumeSavedPosWork({ wake: true });
    if (saveSettings) afterPosPaint(saveSettings);
  };
}

/** Has the register learn the outlet's ways to pay once the payment is off the screen, unless it knows newer ones. */
function saveSettingsLater({ order, options, settingsRevision, isCurrent }: PaymentTerms): () => void {
  const sameOwner = noteOwner();
  return () => {
    if (!sameOwner() || page.paymentSettingsSyncRevision !== settingsRevision || $('#payment-form')) return;
    const store = Number(order.store_id || state.storeId);
    orders
      .rememberPaymentMethodSettings(options.paymentMethods, options.salesSettings, store)
      .catch((failure: Error) => {
        if (isCurrent()) noteSilentFailure(failure);
      });
  };
}

/**
 * Puts the panels on a payment form that is complete, with all of the dialog's own handlers bound.
 * The layout comes first: it moves the form's regions, and the tender panel then fills them where they stand.
 * Either may be missing; the dialog then does that part itself.
 */
export function attachCheckoutPanels(
  form: HTMLFormElement,
  reference: CheckoutReferenceContext,
  tender: TenderContext,
): TenderController | undefined {
  globalThis.NalvoCheckoutReference?.mount(form, reference);
  return globalThis.NalvoCheckoutTender?.mount(form, tender);
}
