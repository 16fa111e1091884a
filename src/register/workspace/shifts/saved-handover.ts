/*
 * Fetches one handover by its id, has the handover view turn it into markup, and puts that into a
 * wide dialog with a Close button.
 */
import { html, raw } from '../../../shared/page/html';
import type { ReplyTo } from '../../../shared/requests/service';
import { closeModal, modal, noteDialog } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { dateTime } from '../../../shell/texts/store-time';

/** Shows a saved handover in a dialog; whoever asked for it tells when that fails. */
export async function openSavedHandover(id: number | string): Promise<void> {
  // Taken before the request, so that a reply which comes too late for the dialog is dropped
  // without showing anything.
  const stillHere = noteDialog();
  const { data } = await api<ReplyTo<'GET /api/register-handovers/{id}'>>(`/api/register-handovers/${id}`);
  if (!stillHere()) return;
  const report = globalThis.NalvoHandoverView?.render(data, data.summary ?? {}, { idr, number, dateTime, tr });
  modal({
    title: tr(data.status === 'reversed' ? 'Reversed handover' : 'Saved handover'),
    body: html`${raw(report)}`,
    footer: html`<button type="button" class="button modal-cancel">${tr('Close')}</button>`,
    wide: true,
  });
  // The button exists only once the dialog has been drawn, so its listener can't be set any
  // earlier.
  $('#modal-root .modal-cancel')?.addEventListener('click', () => closeModal());
}
