/*
 * Shows a stored stock movement in a drawer, with its lines, recorded total, notes and events.
 * What it shows comes from the document that is passed in; nothing is requested or saved. The same
 * `row` draws present and removed lines, the removed ones last and marked. Its close button gets
 * its listener after `page.modal`, which has to have drawn it by then.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { statusLabel } from '../../../shared/stock/document-form';
import type { DocumentsPage } from '../../framework/stock-workspaces';
import { type GoodsDocument, type GoodsLine, reasonLabel, TITLES } from './goods-records';

/** A movement from before this outlet was here: only to be read. */
export function openHistory(page: DocumentsPage, document: GoodsDocument): void {
  const { tr, dateTime, idr, stockNumber } = page;
  const { movement_type, original_document_number, document_number, document_time, stock_reason } = document;
  const { lines, removed_lines = [], history = [], total_amount, notes } = document;
  // An unknown reason has an empty label; the filter keeps empty parts from leaving a stray
  // separator.
  const about = [dateTime(document_time), tr(statusLabel(document)), tr(reasonLabel(stock_reason))].filter(Boolean);
  const row = (line: GoodsLine, isRemoved: boolean): Markup => {
    const name = [line.item_name, line.choice_name].filter(Boolean).join(' / ');
    // The unit that came with the import goes before the item's stock unit. The total is shown as
    // recorded, not worked out from quantity and price.
    return html`<tr>
      <td data-no-translate>${name}${isRemoved && ` · ${tr('Removed')}`}</td>
      <td data-no-translate>${line.unit_name || line.stock_unit}</td>
      <td class="figure">${stockNumber(line.quantity)}</td>
      <td class="figure">${idr(line.unit_cost)}</td>
      <td class="figure">${idr(line.total_amount)}</td>
    </tr>`;
  };
  // Same order as the cells in `row`. Heads from index 2 on are set as figures, so a moved column
  // has to be changed in both places.
  const heads = ['Item / option', 'Unit', 'Quantity', 'Unit price', 'Recorded total'];
  page.modal({
    title: `${tr(TITLES[movement_type])} · ${original_document_number || document_number}`,
    subtitle: tr('Imported stock history. Opening balances already include these movements.'),
    drawer: true,
    wide: true,
    trackChanges: false,
    body: html`<div class="form">
      <p class="quiet" data-no-translate>${about.join(' · ')}</p>
      <table class="data-table"><thead><tr>${raw(heads.map((head, index) => html`<th${index > 1 && ' class=figure'}>${tr(head)}</th>`))}</tr></thead>
        <tbody>${raw(lines.map(line => row(line, false)))}${raw(removed_lines.map(line => row(line, true)))}</tbody></table>
      <p>${tr('Recorded document total:')} <strong>${idr(total_amount)}</strong></p>
      ${raw(!!notes && html`<p data-no-translate>${notes}</p>`)}
      ${raw(history.length > 0 && html`<section><h3>${tr('History')}</h3><ul class="document-history quiet" data-no-translate>${raw(history.map(event => html`<li>${dateTime(event.create_time)} · ${event.name}</li>`))}</ul></section>`)}
    </div>`,
    footer: html`<button type="button" class="button" data-close-history>${tr('Close')}</button>`,
  });
  // The parameter `document` hides the page's own, hence `globalThis`.
  globalThis.document.querySelector('[data-close-history]')!.addEventListener('click', () => page.closeModal());
}
