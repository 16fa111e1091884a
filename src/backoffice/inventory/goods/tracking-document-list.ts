import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { ReplyTo } from '../../../shared/requests/service';
import { downloadCsv } from '../../../shared/screen/csv';
import { type Column, dataTable } from '../../../shared/screen/data-table';
import { pageOf, rowsOf } from '../../../shared/screen/pager';
import { numberTitle, statusLabel } from '../../../shared/stock/document-form';
import { keepFilters } from '../../../shared/stock/kept-filters';
import type { DocumentsPage } from '../../framework/stock-workspaces';
import {
  type GoodsLine,
  type ListedGoodsDocument,
  type MovementType,
  offeredReasons,
  PATH,
  reasonLabel,
  TITLES,
} from './goods-records';
import { pageFooter } from './page-footer';

export const goodsList = (store: unknown, type: MovementType): string =>
  `${PATH}?store_id=${store}&movement_type=${type}`;

export async function readGoodsDocuments(
  { api, state }: DocumentsPage,
  type: MovementType,
): Promise<ListedGoodsDocument[]> {
  return (await api<ReplyTo<'GET /api/item-stock/documents'>>(goodsList(state.storeId, type))).data;
}

/** One list for what came in, one for what went out, one for what was lost and found. */
export function drawGoodsDocuments(
  page: DocumentsPage,
  type: MovementType,
  documents: readonly ListedGoodsDocument[],
  open: (id?: number) => Promise<void>,
): void {
  const { tr, toast } = page;
  const host = document.getElementById('main-content')!;
  const filter = { number: '', from: '', to: '', reason: '' };
  const kept = keepFilters(host, tr(PAGES[type]));
  let [shownPage, size] = [1, 20];
  let visible: readonly ListedGoodsDocument[] = [];
  const guarded = (work: Promise<unknown>) =>
    work.catch((failure: Error) => toast(tr(failure.message), 'error')) as Promise<void>;

  draw(
    host,
    html`<h1 class="unseen">${tr(PAGES[type])}</h1>${raw(toolbar(page, type))}
      <section class="card list-card"><div class="list-table"></div><div data-pages></div></section>`,
  );
  const table = dataTable<ListedGoodsDocument>(host.querySelector<HTMLElement>('.list-table')!, {
    tr,
    className: 'stock-documents',
    columns: columnsOf(page, type),
    id: ({ id }) => id,
    empty: html`<p class="empty">${tr('No matching documents.')}</p>`,
    open: ({ id }) => void guarded(open(id)),
  });
  const showPage = () => {
    const place = pageOf(visible.length, shownPage, size);
    shownPage = place.page;
    table.show(rowsOf(visible, place));
    draw(host.querySelector('[data-pages]')!, pageFooter(tr, place, size));
  };
  const showRows = () => {
    const isTooLong = !!globalThis.NalvoFilterDateLimit?.exceeds(filter.from, filter.to);
    visible = isTooLong ? [] : documents.filter(row => isShown(page, row, filter));
    shownPage = 1;
    showPage();
    return isTooLong;
  };

  const bar = host.querySelector<HTMLElement>('.stock-toolbar')!;
  const dates = bar.querySelector<HTMLElement>('[data-dates]')!;
  const nameDates = () => {
    const { from, to } = filter;
    dates.querySelector('summary')!.textContent = from || to ? `${from || '…'} — ${to || '…'}` : tr('Date');
  };
  bar.addEventListener('input', ({ target }) => {
    const { name, value, type: kind } = target as HTMLInputElement;
    filter[name as keyof typeof filter] = value;
    nameDates();
    if (showRows() && kind === 'date')
      toast(globalThis.NalvoFilterDateLimit!.message(globalThis.VezERIR18a?.lang ?? 'en'), 'error');
  });
  bar.querySelector('[data-clear-dates]')!.addEventListener('click', () => {
    Object.assign(filter, { from: '', to: '' });
    for (const field of dates.querySelectorAll('input')) field.value = '';
    nameDates();
    showRows();
  });
  bar.querySelector('[data-add]')?.addEventListener('click', () => void guarded(open()));
  bar.querySelector('[data-downloads]')!.addEventListener('click', async ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-download]');
    if (!button) return;
    button.disabled = true;
    const work =
      button.dataset['download'] === 'list' ? downloadList(page, visible) : downloadLines(page, type, visible);
    const isDone = await work.then(
      () => true,
      (failure: Error) => toast(tr(failure.message), 'error'),
    );
    button.disabled = false;
    if (isDone === true) button.closest('details')!.open = false;
  });

  const pages = host.querySelector<HTMLElement>('[data-pages]')!;
  pages.addEventListener('click', ({ target }) => {
    const to = (target as Element).closest<HTMLElement>('[data-page]')?.dataset['page'];
    if (to) goTo(Number(to));
  });
  pages.addEventListener('change', ({ target }) => {
    const field = target as HTMLInputElement;
    if (field.matches('select')) [size, shownPage] = [Number(field.value), 1];
    else shownPage = Number(field.value) || 1;
    showPage();
  });
  kept.putBack();
  showRows();

  function goTo(to: number): void {
    shownPage = to;
    showPage();
  }
}

const PAGES: Record<MovementType, string> = {
  in: 'Item in',
  out: 'Item out',
  opname: 'Stock opname',
  adjustment: 'Stock opname',
};

function isShown(
  { storeDateTimeInput }: DocumentsPage,
  row: ListedGoodsDocument,
  { number, from, to, reason }: Record<'number' | 'from' | 'to' | 'reason', string>,
): boolean {
  const day = storeDateTimeInput(row.document_time).slice(0, 10);
  const isFound = row.document_number.toLocaleLowerCase().includes(number.trim().toLocaleLowerCase());
  return isFound && (!reason || row.stock_reason === reason) && (!from || day >= from) && (!to || day <= to);
}

function toolbar({ tr, can }: DocumentsPage, type: MovementType): Markup {
  const day = (name: string, label: string) =>
    html`<label class="labelled-field"><span>${tr(label)}</span><span class="field"><input type="date" name="${name}"></span></label>`;
  const reasons = html`<label class="field"><select name="reason" aria-label="${tr('Type')}"><option value="">${tr('Document type (View All)')}</option>${raw(offeredReasons[type].map(reason => html`<option value="${reason}">${tr(reasonLabel(reason))}</option>`))}</select></label>`;
  return html`<div class="list-filters stock-toolbar" role="search" aria-label="${tr(TITLES[type])}">
    <label class="field search">${raw(icon(Search))}<input type="search" name="number" placeholder="${tr('Order Code')}" aria-label="${tr('Order Code')}" autocomplete="off"></label>
    <details class="menu-host" data-dates><summary class="button">${tr('Date')}</summary><div class="menu date-menu">${raw(day('from', 'From'))}${raw(day('to', 'To'))}<button type="button" class="button" data-clear-dates>${tr('Clear')}</button></div></details>
    ${raw((type === 'in' || type === 'out') && reasons)}
    <div class="page-actions">
      <details class="menu-host" data-downloads><summary class="button">${tr('Download')} ⌄</summary><div class="menu"><button type="button" role="menuitem" data-download="list">${tr('Document list (CSV)')}</button><button type="button" role="menuitem" data-download="lines">${tr('Document details (CSV)')}</button></div></details>
      ${raw(can('inventory', 'create') && html`<button type="button" class="button primary" data-add>+ ${tr('Add')}</button>`)}
    </div>
  </div>`;
}

function columnsOf(page: DocumentsPage, type: MovementType): Column<ListedGoodsDocument>[] {
  const { tr, stockNumber, idr, dateTime } = page;
  const warned = ({ stock_reason }: ListedGoodsDocument, text: string) =>
    html`<span${raw((stock_reason === 'loss' || stock_reason === 'profit') && html` class="warning"`)}>${text}</span>`;
  const numberOf = ({ imported_history, reference, document_number }: ListedGoodsDocument) =>
    (imported_history && reference) || document_number;
  const typeOf = ({ stock_reason, movement_type }: ListedGoodsDocument) =>
    reasonLabel(stock_reason) || TITLES[movement_type] || movement_type;
  const supplier: Column<ListedGoodsDocument>[] =
    type === 'in' || type === 'out'
      ? [{ title: tr(type === 'in' ? 'In' : 'Out'), cell: ({ supplier_name }) => html`${supplier_name}`, isName: true }]
      : [];
  return [
    { title: numberTitle(page), cell: row => html`<strong>${numberOf(row)}</strong>`, isName: true },
    { title: tr('Type'), cell: row => warned(row, tr(typeOf(row))) },
    { title: tr('Time'), cell: ({ document_time }) => html`${dateTime(document_time)}` },
    ...supplier,
    { title: tr('Item'), figure: true, cell: ({ item_count }) => html`${item_count}` },
    { title: tr('Qty'), figure: true, cell: row => warned(row, stockNumber(row.total_quantity)) },
    { title: tr('Total Amount'), figure: true, cell: ({ total_amount }) => html`${idr(total_amount)}` },
    { title: tr('Operator'), cell: ({ operator_name }) => html`${operator_name}`, isName: true },
    { title: tr('Operation Time'), cell: ({ update_time }) => html`${dateTime(update_time)}` },
    { title: tr('Memo'), cell: ({ notes }) => html`${notes}`, isName: true },
    {
      title: tr('Status'),
      cell: row =>
        html`<span class="badge ${row.status === 'posted' && !row.withdrawn_time && 'posted'}">${tr(statusLabel(row))}</span>`,
    },
  ];
}

async function downloadList(
  { storeDateTimeInput }: DocumentsPage,
  rows: readonly ListedGoodsDocument[],
): Promise<void> {
  downloadCsv('item-stock-documents.csv', [
    ['No', 'Type', 'Time', 'Supplier', 'Item', 'Qty', 'Total Amount', 'Operator', 'Operation Time', 'Memo', 'Status'],
    ...rows.map(row => [
      ...[row.document_number, reasonLabel(row.stock_reason), storeDateTimeInput(row.document_time), row.supplier_name],
      ...[row.item_count, row.total_quantity, row.total_amount, row.operator_name, storeDateTimeInput(row.update_time)],
      ...[row.notes, statusLabel(row)],
    ]),
  ]);
}

export type DocumentLine = GoodsLine &
  Pick<
    ListedGoodsDocument,
    'document_number' | 'stock_reason' | 'document_time' | 'supplier_name' | 'notes' | 'status'
  > & {
    document_id: number;
    stock_count_mode?: string | null;
  };

async function downloadLines(
  { api, state, storeDateTimeInput }: DocumentsPage,
  type: MovementType,
  documents: readonly ListedGoodsDocument[],
): Promise<void> {
  const shown = new Set(documents.map(({ id }) => id));
  const query = `store_id=${state.storeId}&movement_type=${type}`;
  const { data } = await api<ReplyTo<'GET /api/item-stock/document-lines'>>(`/api/item-stock/document-lines?${query}`);
  downloadCsv('item-stock-details.csv', [
    [
      ...['No', 'Type', 'Time', 'Supplier', 'Item', 'Variant / option', 'Unit', 'Qty', 'Unit price', 'Total price'],
      'Memo',
    ],
    ...data
      .filter(({ document_id }) => shown.has(document_id))
      .map(line => [
        ...[line.document_number, reasonLabel(line.stock_reason), storeDateTimeInput(line.document_time)],
        ...[line.supplier_name, line.item_name, line.choice_name, line.stock_unit, exportedQuantity(line)],
        ...[line.unit_cost, line.total_amount, line.notes],
      ]),
  ]);
}

/** Corrections keep their sign, and so does what a count has changed. */
function exportedQuantity({
  status,
  stock_count_mode,
  counted_quantity,
  quantity,
  stock_reason,
}: DocumentLine): number {
  const isCount = stock_count_mode === 'counted';
  if (isCount && status === 'draft') return Math.abs(Number(counted_quantity));
  return isCount || stock_reason === 'adjustment' ? quantity : Math.abs(quantity);
}
