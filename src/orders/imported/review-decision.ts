/*
 * Handles the buttons under an imported request: preview, restore and dismiss. A preview remembers
 * the table it was made for, and restoring compares that with the table chosen now; changing the
 * table forgets it again. Every press runs through attempt, which blocks the button meanwhile and
 * reports failures. After a decision the dialog closes and either the new bill or the list of
 * requests opens.
 */
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { closeModal, noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { inRows, sendChange } from '../../shell/request/send-change';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { viewOrder } from '../detail/order-detail';
import type { ImportedRequest } from './imported-request';
import { openImportedOrderRequests } from './imported-requests';

type Reviewed = ReplyTo<'POST /api/imported-order-requests/{id}/review'>;
type Action = 'restored' | 'dismissed';

/**
 * The total may come under any of these names, so all of them are optional.
 */
type Total = Partial<Record<'grand_total' | 'grandTotal' | 'total', number>>;

const DONE: Record<Action, string> = {
  restored: 'Request restored as a new bill.',
  dismissed: 'Request dismissed.',
};

/** Makes the buttons of a review work. A bill is only restored for the table, and at the price, that somebody has seen. */
export function bindReview(request: ImportedRequest, needsTable: boolean): void {
  const stillShown = noteDialog();
  const form = $<HTMLFormElement>('#imported-review')!;
  const restore = $<HTMLButtonElement>('#restore-request');
  const address = `/api/imported-order-requests/${request.id}`;
  /** Undefined as long as nothing was previewed; null stands for no table. */
  let previewed: number | null | undefined;
  const fieldValue = (name: string) => String(new FormData(form).get(name) ?? '');
  // The empty choice gives 0 and so becomes null, while "11" becomes 11. A request that needs no
  // table is null as well.
  const chosenTable = () => (needsTable && Number(fieldValue('table'))) || null;

  // Disabling the button keeps a second press from sending the same request while the first is
  // under way.
  const attempt = async (button: HTMLButtonElement, action: () => Promise<void>) => {
    button.disabled = true;
    try {
      await action();
    } catch (failure) {
      if (stillShown()) toast((failure as Error).message, 'error');
    } finally {
      if (stillShown()) button.disabled = false;
    }
  };

  async function preview(): Promise<void> {
    const table_id = chosenTable();
    if (needsTable && !table_id) throw new Error(tr('Choose a current table.'));
    const body = JSON.stringify({ table_id });
    const { data } = await api<{ data: Total }>(`${address}/preview`, { method: 'POST', body });
    // The table can change while the preview is loading. If 11 was asked for and 12 is chosen by
    // now, the price belongs to the wrong table and is dropped.
    if (!stillShown() || chosenTable() !== table_id) return;
    // The first name that holds a value wins, and a total of 0 counts as one.
    $('#current-total')!.textContent =
      `${tr('Current total')} ${idr(data.grand_total ?? data.grandTotal ?? data.total)}`;
    previewed = table_id;
    restore!.disabled = false;
  }

  async function decide(action: Action): Promise<void> {
    const table_id = chosenTable();
    const isRestored = action === 'restored';
    // Before a preview the value is undefined, which equals neither a table id nor null, so even a
    // request without a table has to be previewed first.
    if (isRestored && previewed !== table_id) throw new Error(tr('Preview the current bill first.'));
    // The update time is the one from when the request was read, so the service can tell whether
    // it has changed since.
    const fields = { action, expected_update_time: request.update_time, reason: fieldValue('reason'), table_id };
    const body = JSON.stringify({ ...fields, accept_current_prices: isRestored });
    // If the answer is lost, the list shows whether the decision arrived: the same request must
    // carry the same action. Its order id then stands in for the answer, and without one the list
    // opens instead of a bill.
    const { order } = (
      await sendChange<Reviewed>(`${address}/review`, {
        method: 'POST',
        body,
        arrived: inRows<ImportedRequest, Reviewed>(
          `/api/imported-order-requests?store_id=${state.storeId}`,
          row => sameId(row.id, request.id) && row.decision?.action === action,
          ({ decision }) => ({ data: { order: decision?.order_id ? { id: decision.order_id } : null } }) as Reviewed,
        ),
      })
    ).data;
    // The decision stands even if the dialog is gone by now, so the cache and the message come
    // before that check.
    beginCacheGeneration();
    toast(tr(DONE[action]));
    if (!stillShown()) return;
    closeModal();
    await (order ? viewOrder(order.id) : openImportedOrderRequests());
  }

  // Pressing Enter in the note field would otherwise submit the form and load the page anew.
  form.addEventListener('submit', event => event.preventDefault());
  form.addEventListener('change', ({ target }) => {
    // A change to the note leaves the preview valid, since the price does not depend on it.
    if ((target as HTMLSelectElement).name !== 'table') return;
    previewed = undefined;
    if (restore) restore.disabled = true;
    $('#current-total')!.textContent = '';
  });
  // Buttons that the footer left out are skipped.
  const bind = (id: string, action: () => Promise<void>) => {
    const button = $<HTMLButtonElement>(id);
    button?.addEventListener('click', () => void attempt(button, action));
  };
  bind('#preview-request', preview);
  bind('#restore-request', () => decide('restored'));
  bind('#dismiss-request', () => decide('dismissed'));
}
