/*
 * Opens the order calendar and reloads the orders view for the day that is picked. The day goes
 * into the shared state first, because the reload builds its query from there, and is put back
 * when the reload fails.
 */
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner, noteVisit } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import { locale, tr } from '../../../shell/texts/language';
import { storeDateKey } from '../../../shell/texts/store-time';
import { refreshLocalPosView } from '../../views/register-view-utilities';

/** Asks for the day whose orders to show. */
export function openCashierOrderDate(): void {
  const calendar = globalThis.NalvoOrderCalendar;
  if (!calendar) {
    toast('Date picker unavailable. Refresh POS and try again.', 'error');
    return;
  }
  // Both are noted at opening, so that `onSelect` can refuse a day picked after the owner or the
  // visit changed.
  const sameOwner = noteOwner();
  const sameVisit = noteVisit(null);
  calendar.open({
    selectedDate: state.posData?.orderHistory?.meta?.date || state.cashierOrderDate,
    today: storeDateKey(),
    locale: locale(),
    translate: tr,
    modal,
    closeModal,
    trigger: $('#cashier-order-date'),
    async onSelect(day) {
      if (!sameOwner() || !sameVisit()) throw new Error(tr('Outlet changed. Reopen the calendar.'));
      const { cashierOrderDate, cashierOrderPage } = state;
      Object.assign(state, { cashierOrderDate: day, cashierOrderPage: 1 });
      try {
        await refreshLocalPosView();
      } catch (failure) {
        // After a change of owner the state belongs to somebody else, and the old day must not be
        // written into it.
        if (sameOwner()) Object.assign(state, { cashierOrderDate, cashierOrderPage });
        throw failure;
      }
    },
  });
}
