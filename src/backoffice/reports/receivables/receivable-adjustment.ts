/*
 * Lets somebody raise or lower what a customer owes by hand, with a reason. The account is read
 * first, then a form is opened whose check, save and saved steps test the amount, post the
 * adjustment and refresh the list. Two notes taken before the wait decide whether the dialog may
 * still open and, later, whether the list may still be redrawn.
 */
import { accountPosting, readAccount } from '../../../shared/money/receivable-posting';
import { html, raw } from '../../../shared/page/html';
import type { SentTo } from '../../../shared/requests/service';
import {
  amountIn,
  choiceField,
  fieldIn,
  momentIn,
  moneyField,
  textArea,
  textField,
} from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { noteScreen } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { dropCachedReads } from '../../../shell/request/request-cache';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { epochFromStoreDateTime, storeDateTimeInput } from '../../../shell/texts/store-time';
import { receivablesCacheKey, renderReceivables } from './receivables-route';

/** Opens the dialog in which what a customer owes is put right. */
export async function openReceivableAdjustment(accountId: number): Promise<void> {
  // Both notes must be taken before the first wait, since they record what was open at the moment
  // of the request.
  const [isAwaited, isHere] = [noteOpening(), noteScreen()];
  const reply = await readAccount(api, accountId);
  if (!isAwaited()) return;
  const post = accountPosting(api, tr, reply, 'adjustments', state.boot?.user.name ?? '');
  const directions = [
    { value: 'debit', label: tr('Increase amount owed') },
    { value: 'credit', label: tr('Reduce amount owed') },
  ];
  formDialog(services, {
    title: tr('Adjust receivable ledger'),
    subtitle: reply.account.name,
    subtitleIsName: true,
    body: html`${raw(choiceField({ name: 'direction', label: tr('Direction'), value: 'debit' }, directions))}
      ${raw(moneyField({ name: 'amount', label: tr('Amount (Rp)'), required: true, min: 1 }))}
      ${raw(textField({ name: 'occurred_at', label: tr('Date & time'), required: true, value: storeDateTimeInput(Date.now()) }, 'datetime-local'))}
      ${raw(textField({ name: 'reference', label: tr('Reference'), isName: true, more: html`maxlength="160" autocomplete="off"` }))}
      ${raw(textArea({ name: 'memo', label: tr('Reason'), required: true, isName: true, more: html`maxlength="1000"` }))}`,
    submit: tr('Save adjustment'),
    busy: tr('Saving…'),
    // The amount must be a whole number from 1 up: 12500 passes, while 0, 12.5 and text that is no
    // number bring the message to the field.
    check(form) {
      const amount = Number(amountIn(fieldIn(form, 'amount')));
      if (Number.isInteger(amount) && amount >= 1) return null;
      return { field: 'amount', message: tr('Enter an amount in whole rupiah.') };
    },
    save(form) {
      const text = (name: string) => fieldIn(form, name).value;
      // The amount is sent without a sign; the direction alone says whether the debt grows or
      // shrinks.
      return post({
        direction: String(new FormData(form).get('direction')) as 'debit' | 'credit',
        amount: Number(amountIn(fieldIn(form, 'amount'))),
        occurred_at: momentIn(fieldIn(form, 'occurred_at'), epochFromStoreDateTime)!,
        reference: text('reference'),
        memo: text('memo'),
      } satisfies SentTo<'POST /api/receivables/{id}/adjustments'>);
    },
    // The cached list is dropped even if the person has gone elsewhere, so that the next visit
    // doesn't show the old balance. By then the adjustment is saved, so a failed redraw only gives
    // a notice.
    saved() {
      dropCachedReads(receivablesCacheKey());
      toast(tr('Receivable adjustment saved.'));
      if (isHere()) renderReceivables(true).catch((failure: Error) => toast(failure.message, 'error'));
    },
  });
}
