/*
 * Fetches the QR code of one table and shows it in a dialog with buttons to close, copy and print.
 * Printing works through a class on the page's body, which is set just for the time of the print.
 */
import { html, raw } from '../../../shared/page/html';
import type { ReplyTo } from '../../../shared/requests/service';
import { modal, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { services } from '../../../shell/services';
import { tr, trAbout } from '../../../shell/texts/language';
import { copyStoreQrUrl } from '../copy-link';
import { qrCompatibilityPanel } from '../qr-readiness';

/** The code with which a table's guests order, to copy or to print. */
export async function showQr(tableId: number): Promise<void> {
  // Noted before the request, so that a reply arriving after the user has turned to something else
  // opens no dialog.
  const isCurrent = noteOpening();
  const { data } = await api<ReplyTo<'GET /api/tables/{id}/qr'>>(`/api/tables/${tableId}/qr`);
  if (!isCurrent()) return;
  const { url, data_url, compatibility } = data;
  const { name } = data.table;
  modal({
    title: `${name} QR`,
    subtitle: tr('Guests scan to open this store and table.'),
    body: html`<div class="table-qr"><h3 class="print-only" data-no-translate>${name}</h3><img src="${data_url}" alt="${trAbout(name, 'QR for {x}')}" width="260" height="260">
      <p class="quiet" data-no-translate>${url}</p></div>${raw(qrCompatibilityPanel(compatibility, true))}`,
    footer: html`<button type="button" class="button" data-close>${tr('Close')}</button><button type="button" class="button" data-copy>${tr('Copy URL')}</button><button type="button" class="button primary" data-print>${tr('Print QR')}</button>`,
  });
  // The buttons are part of the dialog's markup, so they can be found only after modal() has put
  // it into the page.
  const root = $('#modal-root')!;
  $('[data-close]', root)!.addEventListener('click', () => services.closeModal());
  $('[data-print]', root)!.addEventListener('click', printCode);
  $('[data-copy]', root)!.addEventListener('click', ({ currentTarget }) => {
    // Success and failure are handled side by side, so either way the user gets one notice.
    copyStoreQrUrl(url, currentTarget as HTMLElement).then(
      () => toast(tr('Table ordering URL copied.')),
      (failure: Error) => toast(failure.message, 'error'),
    );
  });
}

/** The table's name and its code, and not the page behind the dialog. */
function printCode(): void {
  // The class has to be on before print(), because the browser lays out the paper from the page as
  // it is at that moment.
  document.body.classList.add('prints-table-code');
  // Registered before printing, since print() may block until its dialog is closed, and the event
  // could have passed by then. It also fires when printing is cancelled, and listening once keeps
  // repeated prints from piling up listeners.
  addEventListener('afterprint', () => document.body.classList.remove('prints-table-code'), { once: true });
  print();
}
