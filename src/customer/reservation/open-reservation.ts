/*
 * Opens the reservation flow with the page's loaded data, member and dialog tools, and does
 * nothing while there is no data.
 */
import { closeModal, dialogClosed, modal } from '../frame/menu-dialog';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { storePath } from '../frame/visit';

/** Asks for a table at a time to come. */
export function openReservation(): void {
  const { data, member } = state;
  if (!data) return;
  const i18n = globalThis.VezERIR18a;
  // Optional, so nothing happens while the reservation script hasn't run.
  globalThis.NalvoCustomerReservation?.open({
    data,
    member,
    url: storePath(''),
    request,
    modal,
    close: closeModal,
    closed: dialogClosed,
    toast,
    i18n: i18n && { lang: i18n.lang, locale: i18n.locale, t: text => i18n.t(text) },
  });
}
