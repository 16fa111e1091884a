/*
 * Merges another unpaid dine-in bill into the one that was chosen. The dialog lists candidates
 * from the floor's data; on submit the source is read anew and sent with the update times of both
 * bills, so that the service can compare them with its own. If the answer is in doubt, a look at
 * both bills tells whether the merge took place. After success the surviving bill is taken, the
 * source is dropped and the result is shown.
 */
import { hasDishes } from '../../../shared/added-dishes';
import { isOpenBill } from '../../../shared/bills';
import { html, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { dropBill } from '../../../shell/known-bills';
import { lookUpBill, type Outcome, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';
import { followDishes } from '../../deeds/moved-dishes';
import { amountDue } from '../floor/open-order-board';
import { currentBill, readBill, showRefusal, showSavedBill, takeSavedBill } from './current-bill';
import { mergeCandidates } from './merge-candidates';

type MergeReply = ReplyTo<'POST /api/orders/{id}/merge'>;

/** Folds the bill of another table into this one. */
export async function openPlacedOrderMerge(orderId: number): Promise<void> {
  // Its own database may have heard more of the bill than the floor shows.
  const target = await (offline.localFirstEnabled() ? readBill(orderId) : currentBill(orderId));
  // While no floor data is there the list is empty, which ends in the same message as having no
  // other bill.
  const candidates = mergeCandidates(state.posData?.orders ?? [], target);
  if (!candidates.length) return toast(tr('No other unpaid table bill is available to merge.'), 'error');
  const options = candidates.map(
    bill => html`<option value="${bill.id}">${placeOf(bill)} · ${bill.order_number} · ${idr(amountDue(bill))}</option>`,
  );
  modal({
    title: tr('Merge table'),
    subtitle: tr('Combine another unpaid table bill into this bill. Existing kitchen tickets will not print again.'),
    body: html`<form id="merge-form" class="bill-form">
      <label class="labelled-field"><span>${tr('Table bill to merge')}</span>
        <span class="field"><select name="source" required data-no-translate>${raw(options)}</select></span>
      </label>
      <p class="note">${tr('Both table QR links will continue on the surviving bill. Prices already placed are preserved; tax and active promotions are recalculated.')}</p>
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-merge">${tr('Cancel')}</button>
      <button type="submit" form="merge-form" class="button primary" id="merge-bills">${tr('Merge bills')}</button>`,
  });
  $('#cancel-merge')!.addEventListener('click', () => closeModal());
  const form = $<HTMLFormElement>('#merge-form')!;
  const button = $<HTMLButtonElement>('#merge-bills')!;
  form.addEventListener('submit', event => {
    event.preventDefault();
    const sourceId = Number($<HTMLSelectElement>('select', form)!.value);
    // The button doubles as the lock: while a merge runs it is off, and a further submit does
    // nothing.
    if (!button.disabled) void withButtonOff(button, () => merge(target, sourceId, form));
  });
}

/**
 * Tables 4 and 5 give "4 + 5". A missing or empty list falls through to the single name, then to
 * the order number.
 */
function placeOf({ table_names, table_name, order_number }: Order): string {
  return table_names?.join(' + ') || table_name || order_number;
}

/** Both bills tell. */
async function mergedSince({ target, source }: Record<'target' | 'source', Order>): Outcome<MergeReply> {
  const [now, other] = await Promise.all([lookUpBill(target.id), lookUpBill(source.id)]);
  // Undefined means that it can't be told, as one of the bills couldn't be looked up.
  if (!now || !other) return undefined;
  // Null means that nothing has happened yet: both bills still have the update times that were
  // sent.
  if (now.update_time === target.update_time && other.update_time === source.update_time) return null;
  // A closed source alone proves little, since it may have been paid or cancelled. The target must
  // also be open and pass the check for the dishes of both bills.
  const isMerged = !isOpenBill(other) && isOpenBill(now) && hasDishes(now.lines, [...target.lines, ...source.lines]);
  // Shaped like the service's reply, so that merge reads data.target the same way in both cases.
  return isMerged ? { data: { target: now } } : undefined;
}

async function merge(target: Order, sourceId: number, form: HTMLFormElement): Promise<void> {
  let source: Order;
  let merged: Order;
  try {
    // The floor's row may be out of date, and the update time sent below must be that of the
    // source as it is now. The target is still the one from when the dialog opened.
    source = await readBill(sourceId);
    const body = JSON.stringify({
      source_order_id: source.id,
      expected_target_update_time: target.update_time,
      expected_source_update_time: source.update_time,
    } satisfies SentTo<'POST /api/orders/{id}/merge'>);
    const lookFirst = tr('Could not confirm the merge. Check both bills in Orders before trying again.');
    const bills = { target, source };
    const request = { method: 'POST', body, arrived: () => mergedSince(bills), lookFirst };
    const reply = await sendBillChange<MergeReply>(target, `/api/orders/${target.id}/merge`, request);
    merged = reply.data.target;
  } catch (failure) {
    // Nothing has been changed on this side yet, so a failed read or a refused merge has nothing
    // to undo.
    await showRefusal(failure, target);
    return;
  }
  followDishes([target, source], [merged]);
  // The dialog may have gone while the answer was awaited, and another may stand in its place.
  if (form.isConnected) closeModal();
  takeSavedBill(merged);
  // Its table belongs to the other bill now, also while the floor is read again.
  dropBill(source);
  // Both numbers come from bills held here, so the source can still be named after it was dropped.
  toast(`${source.order_number} ${tr('merged into')} ${merged.order_number}.`);
  await showSavedBill();
}
