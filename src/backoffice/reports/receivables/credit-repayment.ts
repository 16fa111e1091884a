/*
 * Books repayments on a credit account and takes them back. Both dialogs take the place of the
 * account's statement and return to it, whether they are cancelled or saved. A repayment first
 * reads the account and the payment methods, then checks the amount against the balance just read;
 * a reversal needs only the entry and the account in view. Because reading takes time, each path
 * notes which dialog was open before it waits, and opens nothing if that has changed since.
 */
import { asShown } from '../../../shared/money/money';
import { accountPosting, bookOnce, readAccount } from '../../../shared/money/receivable-posting';
import { html, raw } from '../../../shared/page/html';
import type { PaymentMethod, ReceivableAccount } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import {
  amountIn,
  fieldIn,
  momentIn,
  moneyField,
  selectField,
  textArea,
  textField,
} from '../../../shared/screen/fields';
import { type FormDialog, formDialog } from '../../../shared/screen/form-dialog';
import { dialogRoot } from '../../../shared/screen/leaving';
import { tellSaved } from './credit-account-editor';
import { type CreditSalesWorkspace, guarded } from './credit-sales-context';
import { statement } from './credit-statement';
import { statementFilter } from './credit-statement-rows';

/** Opens the dialog in which a customer's money is booked. */
export async function repayment(workspace: CreditSalesWorkspace, accountId: number): Promise<void> {
  const { context, tr } = workspace;
  const { canCreate, api, toast, isCurrent, epoch } = context;
  // Outdates statement replies still on their way, which could otherwise be drawn over this
  // dialog.
  workspace.requestSequence += 1;
  if (!canCreate) return;
  // Has to be noted before the wait; afterwards it would always match.
  const sameDialog = noteDialog();
  const [reply, methods] = await Promise.all([readAccount(api, accountId), context.paymentMethods()]);
  // The outlet, the screen or the dialog has changed during the reading: nobody expects this form
  // any longer.
  if (!isCurrent() || !sameDialog()) return;
  const { account } = reply;
  // Written as a negation so that a balance that isn't a number is refused as well, along with 0
  // and credit.
  if (!(account.balance > 0)) return void toast(tr('No outstanding balance.'), 'error');
  if (!methods.length) return void toast(tr('Could not load payment methods. Try again.'), 'error');

  // Made once for the dialog, not for each press on Save, and based on the account as it was just
  // read.
  const post = accountPosting(api, tr, reply, 'repayments', context.userName);
  openOverStatement(workspace, accountId, {
    title: tr('Repayment'),
    subtitle: [account.name, account.phone].filter(Boolean).join(' · '),
    subtitleIsName: true,
    body: repaymentForm(workspace, account, methods),
    submit: tr('Save repayment'),
    // What is typed at once takes the place of all that is owed.
    bind: form => (fieldIn(form, 'amount') as HTMLInputElement).select(),
    // With a balance of 50000, amounts from above 0 up to 50000 pass. An empty field counts as 0
    // and is refused, and so is an unreadable one, as comparisons with NaN are false.
    check(form) {
      const amount = paidIn(form, account);
      if (amount > 0 && amount <= account.balance) return null;
      return { field: 'amount', message: tr('Amount must be positive and not exceed the outstanding balance.') };
    },
    save(form) {
      const text = (name: string) => fieldIn(form, name).value;
      // The amount goes through the same conversion as in the check, so what is booked is what was
      // checked.
      return post({
        amount: paidIn(form, account),
        payment_method_key: text('payment_method_key'),
        repayer_name: text('repayer_name'),
        memo: text('memo'),
        occurred_at: momentIn(fieldIn(form, 'occurred_at'), epoch)!,
        reference: text('reference'),
      } satisfies SentTo<'POST /api/receivables/{id}/repayments'>);
    },
    saved() {
      // The statement that opens next shows the repayments, where the new entry belongs, instead
      // of the tab last chosen.
      statementFilter(context).tab = 'repayment';
      guarded(workspace, showAgain(workspace, accountId, 'Repayment recorded.'));
    },
  });
}

/** Receipts show whole rupiah: whoever pays that sum owes nothing more. */
function paidIn(form: HTMLFormElement, { balance }: ReceivableAccount): number {
  const typed = Number(amountIn(fieldIn(form, 'amount')));
  // Nothing typed, 0 and NaN are returned as they are and fail the check; only a real amount is
  // matched against the balance.
  return typed && asShown(typed, balance);
}

/** Opens the dialog in which a repayment is taken back. */
export function reverse(workspace: CreditSalesWorkspace, entryId: number): void {
  const { context, tr } = workspace;
  workspace.requestSequence += 1;
  // Needs a statement in view. The id is kept here because the workspace may hold another account
  // by the time the reversal is sent.
  const accountId = workspace.account!.id;
  const address = `/api/receivables/${accountId}/repayments/${entryId}/reverse`;
  const save = bookOnce<SentTo<'POST /api/receivables/{id}/repayments/{entry}/reverse'>>(tr, {
    book: reversal => context.api(address, { method: 'POST', body: JSON.stringify(reversal) }),
    async isBooked() {
      const { transactions = [] } = await readAccount(context.api, accountId);
      // A reversal is an entry of its own that names the one it takes back. Finding such an entry
      // in the account means that the reversal has already been booked.
      return transactions.some(entry => Number(entry.reversed_transaction_id) === entryId);
    },
  });
  openOverStatement(workspace, accountId, {
    title: tr('Reverse'),
    body: html`${raw(textArea({ name: 'reason', label: tr('Reason'), required: true, isName: true, more: html`maxlength="1000" autofocus` }))}
      ${raw(textField({ name: 'reference', label: tr('Reference'), isName: true, more: html`maxlength="160" autocomplete="off"` }))}`,
    submit: tr('Confirm reversal'),
    save: form => save({ reason: fieldIn(form, 'reason').value, reference: fieldIn(form, 'reference').value }),
    saved: () => guarded(workspace, showAgain(workspace, accountId, 'Repayment reversed.')),
  });
}

/** A dialog that takes the statement's place, and gives it back. */
function openOverStatement(workspace: CreditSalesWorkspace, accountId: number, dialog: FormDialog<unknown>): void {
  const { context, tr } = workspace;
  const cancelled = () => guarded(workspace, statement(workspace, accountId));
  // The order matters: a dialog may bring its own busy text, but cancelling leads back to the
  // statement whatever the dialog says.
  formDialog({ ...context, tr }, { busy: tr('Saving…'), ...dialog, cancelled });
}

/** The dialog is closed by now: whatever fails here can't lead to a second booking. */
async function showAgain(workspace: CreditSalesWorkspace, accountId: number, done: string): Promise<void> {
  // Noted before the page is read anew, so that a dialog opened in the meantime isn't replaced by
  // the statement.
  const sameDialog = noteDialog();
  await tellSaved(workspace, done);
  if (workspace.context.isCurrent() && sameDialog()) await statement(workspace, accountId);
}

/** Somebody may go on to another customer while something is read, and type there. */
function noteDialog(): () => boolean {
  const dialog = dialogRoot().firstElementChild;
  // Compares the element itself, not its content. With no dialog open both sides are null, which
  // counts as unchanged.
  return () => dialogRoot().firstElementChild === dialog;
}

/**
 * Expects at least one payment method, since the first is chosen beforehand; repayment turns an
 * empty list away earlier. The amount starts as the whole balance. The operator is only shown: the
 * field is read-only and isn't among those that are sent.
 */
function repaymentForm(
  { context, tr }: CreditSalesWorkspace,
  { balance }: ReceivableAccount,
  methods: PaymentMethod[],
) {
  const choices = methods.map(({ key, name }) => ({ value: key, label: name }));
  // The present moment in the form that the date-time input takes; the save turns the field back
  // into a point in time with the context's epoch.
  const now = context.dateInput(Date.now());
  const hint = tr('Saved by the signed-in operator.');
  return html`<p class="credit-total">${tr('Remaining arrears')} <strong>${context.money(balance)}</strong></p>
    <p class="quiet">${tr('Repayments reduce debt; they do not create a second sale.')}</p>
    ${raw(moneyField({ name: 'amount', label: tr('Amount'), required: true, value: balance, more: html`autofocus` }))}
    ${raw(selectField({ name: 'payment_method_key', label: tr('Payment method'), required: true, value: choices[0]!.value }, choices))}
    ${raw(textField({ name: 'repayer_name', label: tr('Repayer name'), isName: true, more: html`maxlength="120" autocomplete="off"` }))}
    ${raw(textField({ name: 'operator', label: tr('Operator'), value: context.userName, hint, isName: true, more: html`readonly` }))}
    ${raw(textArea({ name: 'memo', label: tr('Description'), isName: true, more: html`maxlength="1000"` }))}
    <details class="form-more">
      <summary>${tr('Date & time')} / ${tr('Reference')}</summary>
      <div class="form">
        ${raw(textField({ name: 'occurred_at', label: tr('Date & time'), required: true, value: now }, 'datetime-local'))}
        ${raw(textField({ name: 'reference', label: tr('Reference'), isName: true, more: html`maxlength="160" autocomplete="off"` }))}
      </div>
    </details>`;
}
