/*
 * Shows one imported request in a dialog: what was saved of it on top, and below that either the
 * decision or the form for making one. The tables are read first, since the form offers them as
 * choices. The dialog has to be drawn before bindReview runs, which finds the form and buttons by
 * their ids. What the footer offers depends on the state of the request and on the permissions of
 * the user.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { Table } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { selectField, textField } from '../../shared/screen/fields';
import { modal, noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import { type ImportedRequest, importedRequestLinePreview } from './imported-request';
import { openImportedOrderRequests } from './imported-requests';
import { bindReview } from './review-decision';

/**
 * A request without a payload counts as not dine-in and is asked for no table.
 */
const isDineIn = ({ imported }: ImportedRequest) => imported.payload?.channel === 'dine_in';

/** Shows what was saved of a request, and lets somebody who may decide on it. */
export async function openRequestReview(request: ImportedRequest): Promise<void> {
  const stillHere = noteDialog();
  // Without the permission for tables no request is sent, and the form has only its empty choice.
  const tables = can('tables') ? await readTables() : [];
  if (!stillHere()) return;
  // A missing decision and null both count as open. An open request that is no longer active shows
  // the form, but its footer has just the way back.
  const isOpen = !request.decision;
  modal({
    title: tr('Review imported request'),
    subtitle: request.name,
    subtitleIsName: true,
    wide: true,
    trackChanges: false,
    body: html`<div class="imported-request">${raw(savedOrder(request))}${raw(isOpen ? questions(request, tables) : decision(request))}</div>`,
    footer: footer(isOpen && request.active),
  });
  $('#back-to-requests')!.addEventListener('click', () => void openImportedOrderRequests());
  // Both conditions are needed: the form is only drawn for an open request, and the buttons that
  // decide only for an active one.
  if (isOpen && request.active) bindReview(request, isDineIn(request));
}

/** The outlet's tables as far as they can be read: a request that needs none is decided without them. */
async function readTables(): Promise<Table[]> {
  const read = api<ReplyTo<'GET /api/tables'>>(`/api/tables?store_id=${state.storeId}`);
  // A failure is told and becomes an empty list, so the dialog still opens. A dine-in request then
  // has no table to preview with, but it can be dismissed.
  return read.then(
    ({ data }) => data,
    failure => {
      toast((failure as Error).message, 'error');
      return [];
    },
  );
}

function savedOrder({ imported }: ImportedRequest): Markup {
  const {
    contact,
    source_order_time,
    source_table_name,
    source_status,
    lines,
    charges = [],
    source_total,
    notes,
  } = imported;
  const person = [contact?.name, contact?.phone, contact?.email].filter(Boolean).join(' ');
  // Only a missing code is left blank; a code of 0 is shown.
  const status = `${tr('Original status code')} ${source_status ?? ''}`;
  const source = [dateTime(source_order_time), source_table_name, status].filter(Boolean).join(' · ');
  // Removed charges stay in the list with a mark. Only an explicit false counts as removed, so a
  // charge that says nothing about it is shown as kept.
  const charged = charges.map(({ name, amount, active }) => {
    const removed = active === false ? ` (${tr('removed')})` : '';
    return html`<li data-no-translate>${name || tr('Charge')}: ${idr(amount)}${removed}</li>`;
  });
  return html`${raw(!!person && html`<p data-no-translate>${person}</p>`)}<p class="quiet" data-no-translate>${source}</p>
    <ul>${raw(lines.map(importedRequestLinePreview))}</ul>
    ${raw(charged.length > 0 && html`<ul>${raw(charged)}</ul>`)}
    <p class="saved-total"><span>${tr('Saved total')}</span> <b>${idr(source_total)}</b></p>
    ${raw(!!notes && html`<p data-no-translate>${notes}</p>`)}`;
}

function decision({ decision }: ImportedRequest): Markup {
  return html`<p class="note">${titleCase(decision!.action)} · ${dateTime(decision!.time)}</p>`;
}

function questions(request: ImportedRequest, tables: readonly Table[]): Markup {
  const free = tables.filter(({ active }) => active);
  // The saved table is preselected only if it is still active at this outlet. With table 99 saved
  // and only table 11 active, the choice starts empty. A request without a table id gives NaN,
  // which equals no id.
  const saved = free.find(({ id }) => id === Number(request.imported.payload?.table_id));
  const choices = [
    { value: '', label: tr('Choose a current table') },
    ...free.map(({ id, name }) => ({ value: id, label: name, isName: true })),
  ];
  const table = selectField({ name: 'table', label: tr('Current table'), value: saved?.id ?? '' }, choices);
  const note = textField({
    name: 'reason',
    label: tr('Review note / dismissal reason'),
    isName: true,
    more: html`maxlength="500"`,
  });
  // The total line starts empty. bindReview fills it after a preview and clears it when the table
  // changes.
  return html`<form id="imported-review" class="form">
    <p class="note">${tr('Restoring creates a new unpaid bill with current prices, promotions and taxes. The saved request stays in history.')}</p>
    ${raw(isDineIn(request) && table)}${raw(note)}
    <p id="current-total" class="saved-total" role="status"></p></form>`;
}

/**
 * The ids given here are what the review looks for, and a button left out for lack of permission
 * is simply not bound. Previewing and restoring come and go together, so the preview can count on
 * the restore button.
 */
function footer(isOpen: boolean): Markup {
  const button = (id: string, label: string, look = '', off = false) =>
    html`<button type="button" class="button ${look}" id="${id}"${off && ' disabled'}>${tr(label)}</button>`;
  const mayRestore = isOpen && can('orders', 'create');
  // Restoring starts disabled and is enabled by a preview.
  return html`${raw([
    button('back-to-requests', 'Back'),
    isOpen && can('orders', 'update') && button('dismiss-request', 'Dismiss', 'danger'),
    mayRestore && button('preview-request', 'Preview current bill'),
    mayRestore && button('restore-request', 'Restore as new bill', 'primary', true),
  ])}`;
}
