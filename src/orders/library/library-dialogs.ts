/*
 * Two dialogs of the order library: one confirms moving ticked orders into or out of the recycle
 * bin, the other sets the checkout date range. Both give formDialog their wording and handlers,
 * and call back once saved, on which the library loads again. The move is sent to the server,
 * while the range only changes the shared view object that the next load reads.
 */
import { html, raw } from '../../shared/page/html';
import type { SentTo } from '../../shared/requests/service';
import { textField } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import type { LibraryPage, LibraryView } from './library-state';

/** Moves orders to the recycle bin, or back: only this list changes. */
export function askToMove(page: LibraryPage, { recycle }: LibraryView, orderIds: number[], moved: () => void): void {
  const { tr, api, toast, storeId, isCurrent } = page;
  const question = recycle
    ? 'Restore the selected orders to the Library?'
    : 'The selected orders will be hidden from this Library list and can be restored from Recycle Bin.';
  formDialog(page, {
    title: tr(recycle ? 'Restore orders' : 'Move orders to Recycle Bin'),
    subtitle: `${orderIds.length} ${tr('orders')}`,
    submit: tr(recycle ? 'Restore' : 'Delete'),
    body: html`<p>${tr(question)}</p><p class="note">${tr('Payments, inventory and financial reports will not change.')}</p>`,
    save: () => {
      const fields: SentTo<'POST /api/order-library/recycle'> = {
        store_id: storeId,
        order_ids: orderIds,
        action: recycle ? 'restore' : 'archive',
      };
      return api('/api/order-library/recycle', { method: 'POST', body: JSON.stringify(fields) });
    },
    saved: () => {
      // The move is already done on the server. If the library is no longer current, the message
      // and the reload are left out.
      if (!isCurrent()) return;
      toast(tr(recycle ? 'Orders restored.' : 'Orders moved to Recycle Bin.'));
      moved();
    },
  });
}

export function askForRange(page: LibraryPage, view: LibraryView, applied: () => void): void {
  const { tr, dateEpoch, timezone } = page;
  const field = (name: 'start' | 'end', label: string) =>
    textField({ name, label: tr(label), value: view[name], required: true }, 'datetime-local');
  const rangeIn = (form: HTMLFormElement) =>
    Object.fromEntries(new FormData(form)) as unknown as Pick<LibraryView, 'start' | 'end'>;
  formDialog(page, {
    title: tr('Checkout date range'),
    submit: tr('Apply'),
    body: html`${raw(field('start', 'Start'))}${raw(field('end', 'End'))}<p class="quiet">${tr('Times use the store time zone')} <span data-no-translate>${timezone}</span></p>`,
    check: form => {
      const { start, end } = rangeIn(form);
      // Both fields are read as store wall-clock times and compared strictly, so 2026-12-01T00:00
      // in both is refused.
      const isRange = Number(dateEpoch(start, timezone)) < Number(dateEpoch(end, timezone));
      return isRange ? null : { field: 'end', message: tr('End must be later than start.') };
    },
    // Changes the view in place before applied runs. customRange stops viewOf from moving the end
    // along with the clock, and the old page number belonged to another range.
    save: async form => Object.assign(view, rangeIn(form), { customRange: true, page: 1 }),
    saved: applied,
  });
}
