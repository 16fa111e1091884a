/*
 * Reads the imported requests of the current outlet and lists them in a dialog, where the button
 * of a row opens the review. The review leads back here through its back button, and also after a
 * decision that has no bill to show. Reading is kept apart from showing, so the list can be read
 * without opening a dialog.
 */
import { html, type Markup } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
import { tableMarkup } from '../../shared/screen/data-table';
import { closeModal, modal, noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import type { ImportedRequest } from './imported-request';
import { openRequestReview } from './request-review';

/** Shows what an earlier system left undecided at this outlet. */
export async function openImportedOrderRequests(): Promise<void> {
  if (state.offlineMode.active) return toast(tr('Reconnect to review imported requests.'), 'error');
  // Noted before the request is sent. If the dialog has changed by the time the answer comes,
  // neither the list nor the error is shown over it.
  const stillHere = noteDialog();
  try {
    const requests = await readImportedRequests();
    if (stillHere()) showRequests(requests);
  } catch (failure) {
    if (stillHere()) toast((failure as Error).message, 'error');
  }
}

export async function readImportedRequests(): Promise<ImportedRequest[]> {
  const address = `/api/imported-order-requests?store_id=${state.storeId}`;
  // Asked with no-store because the list is opened again right after a decision, when an older
  // copy would still show that request as open.
  return (await api<ReplyTo<'GET /api/imported-order-requests'>>(address, { cache: 'no-store' })).data;
}

function showRequests(requests: ImportedRequest[]): void {
  modal({
    title: tr('Imported order requests'),
    subtitle: tr('Uncommitted requests retained from DodaVIV. Review before restoring or dismissing.'),
    wide: true,
    body: requests.length
      ? requestTable(requests)
      : html`<p class="empty">${tr('No imported requests for this outlet.')}</p>`,
    footer: html`<button type="button" class="button" id="close-imported">${tr('Close')}</button>`,
  });
  $('#close-imported')!.addEventListener('click', () => closeModal());
  // One listener on the body serves every row. A click beside the buttons finds no id, matches no
  // request and does nothing.
  $('#modal-root .modal-body')!.addEventListener('click', ({ target }) => {
    const id = (target as Element).closest<HTMLElement>('[data-review-request]')?.dataset['reviewRequest'];
    // The id from the page is text while the request holds a number, so the number is turned into
    // text before comparing.
    const request = requests.find(request => String(request.id) === id);
    if (request) void openRequestReview(request);
  });
}

function requestTable(requests: ImportedRequest[]): Markup {
  return tableMarkup(requests, {
    tr,
    // The table is only drawn when there are rows, so its own empty text stays blank; the dialog
    // shows a sentence instead.
    id: ({ id }) => id,
    empty: html``,
    columns: [
      { title: tr('Request'), cell: ({ name }) => html`<strong>${name}</strong>`, isName: true },
      { title: tr('Source date'), cell: ({ imported }) => html`${dateTime(imported.source_order_time)}` },
      { title: tr('Table'), cell: ({ imported }) => html`${imported.source_table_name || '—'}`, isName: true },
      { title: tr('Saved total'), cell: ({ imported }) => html`${idr(imported.source_total)}`, figure: true },
      {
        title: tr('Review'),
        // The status is the label of the button, and decided requests get one too, so they can
        // still be looked at.
        cell: ({ id, status }) =>
          html`<button type="button" class="button" data-review-request="${id}">${titleCase(status)}</button>`,
      },
    ],
  });
}
