/*
 * Shows the stock documents of one movement type as a table with filters, pages and two CSV
 * downloads. The documents arrive already read; filtering and paging happen in the browser. A
 * change in the toolbar updates the filter, which sets the visible rows, which are then cut into a
 * page and drawn with their footer. Both downloads take the visible rows of every page, not just
 * the page on show.
 */
import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { ReplyTo } from '../../../shared/requests/service';
import { downloadCsv } from '../../../shared/screen/csv';
import { type Column, type DataTable, dataTable } from '../../../shared/screen/data-table';
import { pageOf, rowsOf } from '../../../shared/screen/pager';
import { documentColumns, downloadDocuments } from '../../../shared/stock/document-table';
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

/**
 * Used for reading the list here and as the list path of the document form, so both ask for the
 * same address.
 */
export const goodsList = (store: unknown, type: MovementType): string =>
  `${PATH}?store_id=${store}&movement_type=${type}`;

export async function readGoodsDocuments(
  { api, state }: DocumentsPage,
  type: MovementType,
): Promise<ListedGoodsDocument[]> {
  return (await api<ReplyTo<'GET /api/item-stock/documents'>>(goodsList(state.storeId, type))).data;
}

/**
 * Without an id it opens the form for a new document.
 */
type Open = (id?: number) => Promise<void>;

/** One list for what came in, one for what went out, one for what was lost and found. */
export function drawGoodsDocuments(
  page: DocumentsPage,
  type: MovementType,
  documents: readonly ListedGoodsDocument[],
  open: Open,
): void {
  const { tr } = page;
  const host = document.getElementById('main-content')!;
  // Comes before draw, which replaces the toolbar and what was typed in it.
  const kept = keepFilters(host, tr(PAGES[type]));
  draw(
    host,
    html`<h1 class="unseen">${tr(PAGES[type])}</h1>${raw(toolbar(page, type))}
      <section class="card list-card"><div class="list-table"></div><div data-pages></div></section>`,
  );
  // Looks up its elements in the page while it is built, so the markup has to be drawn first.
  const list = new GoodsDocuments(page, type, documents, open);
  // The filter is changed by listeners bound in the constructor, so the fields are filled again
  // only after it. The call of showRows then draws the first page, whether or not there was
  // something to put back.
  kept.putBack();
  list.showRows();
}

class GoodsDocuments {
  private readonly host = document.getElementById('main-content')!;
  private readonly pages = this.host.querySelector<HTMLElement>('[data-pages]')!;
  private readonly table: DataTable<ListedGoodsDocument>;
  /**
   * The keys are the names of the toolbar's fields. An empty string means no restriction.
   */
  private readonly filter = { number: '', from: '', to: '', reason: '' };
  /**
   * The rows that pass the filter, across all pages.
   */
  private visible: readonly ListedGoodsDocument[] = [];
  /**
   * Must be among the sizes the footer offers, or its select would mark none as chosen.
   */
  private size = 20;

  constructor(
    private readonly page: DocumentsPage,
    private readonly type: MovementType,
    private readonly documents: readonly ListedGoodsDocument[],
    private readonly open: Open,
  ) {
    const { tr } = page;
    this.table = dataTable<ListedGoodsDocument>(this.host.querySelector<HTMLElement>('.list-table')!, {
      tr,
      className: 'stock-documents',
      columns: columnsOf(page, type),
      id: ({ id }) => id,
      empty: html`<p class="empty">${tr('No matching documents.')}</p>`,
      open: ({ id }) => this.openDocument(id),
    });
    this.bindToolbar();
    this.bindPages();
  }

  /** Answers whether the dates lie too far apart: then it shows none. */
  showRows(): boolean {
    const { filter, page } = this;
    // The limit comes from an optional global. Where it is absent, a span of dates is never too
    // long.
    const isTooLong = !!globalThis.NalvoFilterDateLimit?.exceeds(filter.from, filter.to);
    this.visible = isTooLong ? [] : this.documents.filter(row => isShown(page, row, filter));
    // A changed filter starts again at page 1, since the old page may no longer exist.
    this.showPage(1);
    return isTooLong;
  }

  private showPage(wanted: number): void {
    // The table and the footer are drawn from the same place, so the rows and the marked page
    // agree.
    const place = pageOf(this.visible.length, wanted, this.size);
    this.table.show(rowsOf(this.visible, place));
    draw(this.pages, pageFooter(this.page.tr, place, this.size));
  }

  private bindToolbar(): void {
    const bar = this.host.querySelector<HTMLElement>('.stock-toolbar')!;
    const dates = bar.querySelector<HTMLElement>('[data-dates]')!;
    const nameDates = () => {
      const { from, to } = this.filter;
      // With one end missing, "…" stands in for it; with both missing the plain word returns.
      dates.querySelector('summary')!.textContent = from || to ? `${from || '…'} — ${to || '…'}` : this.page.tr('Date');
    };
    bar.addEventListener('input', ({ target }) => {
      const { name, value, type: kind } = target as HTMLInputElement;
      // One listener serves all fields, with the field's name as the key. A field added to the
      // toolbar needs its key in the filter.
      this.filter[name as keyof typeof this.filter] = value;
      nameDates();
      // The rows are shown anew for every field, but the message appears only when a date was
      // changed, not at each letter of a number typed while the span is too long.
      if (this.showRows() && kind === 'date')
        this.page.toast(globalThis.NalvoFilterDateLimit!.message(globalThis.VezERIR18a?.lang ?? 'en'), 'error');
    });
    bar.querySelector('[data-clear-dates]')!.addEventListener('click', () => {
      Object.assign(this.filter, { from: '', to: '' });
      // Setting a value from code fires no input event, so the filter, the label and the rows are
      // brought up to date by hand.
      for (const field of dates.querySelectorAll('input')) field.value = '';
      nameDates();
      this.showRows();
    });
    // The button is missing for those who may not create documents.
    bar.querySelector('[data-add]')?.addEventListener('click', () => this.openDocument());
    bar.querySelector('[data-downloads]')!.addEventListener('click', ({ target }) => {
      // A click on the summary that opens the menu lands here too and finds no download button.
      const button = (target as Element).closest<HTMLButtonElement>('[data-download]');
      if (button) void this.download(button);
    });
  }

  private bindPages(): void {
    // The listeners sit on the container, because its content is drawn anew with each page and
    // listeners on the buttons would go with it.
    this.pages.addEventListener('click', ({ target }) => {
      const to = (target as Element).closest<HTMLElement>('[data-page]')?.dataset['page'];
      if (to) this.showPage(Number(to));
    });
    this.pages.addEventListener('change', ({ target }) => {
      const field = target as HTMLInputElement;
      const isSize = field.matches('select');
      // The footer has two fields: the select sets the size and goes back to page 1, the other is
      // a page number. An emptied field gives 0 and so page 1.
      if (isSize) this.size = Number(field.value);
      this.showPage(isSize ? 1 : Number(field.value) || 1);
    });
  }

  private openDocument(id?: number): void {
    // The promise is not awaited by the click listeners, so a failure is caught here and shown.
    this.open(id).catch((failure: Error) => this.tellFailure(failure));
  }

  private async download(button: HTMLButtonElement): Promise<void> {
    const { page, type, visible } = this;
    // Keeps a second click from starting the same download while the lines are being read.
    button.disabled = true;
    try {
      if (button.dataset['download'] === 'list') downloadList(page, visible);
      else await downloadLines(page, type, visible);
      // The menu closes after a success only; after a failure it stays open, and the button works
      // again for another try.
      button.closest('details')!.open = false;
    } catch (failure) {
      this.tellFailure(failure as Error);
    } finally {
      button.disabled = false;
    }
  }

  private tellFailure({ message }: Error): void {
    // The message of the error serves as the key for its translation.
    this.page.toast(this.page.tr(message), 'error');
  }
}

/**
 * Counts and corrections share a heading.
 */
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
  // The first ten characters are the day, written year first as in the date fields, so comparing
  // the texts compares the days. Both ends belong to the span: from and to on the same day show
  // that day.
  const day = storeDateTimeInput(row.document_time).slice(0, 10);
  const isFound = row.document_number.toLocaleLowerCase().includes(number.trim().toLocaleLowerCase());
  return isFound && (!reason || row.stock_reason === reason) && (!from || day >= from) && (!to || day <= to);
}

function toolbar({ tr, can }: DocumentsPage, type: MovementType): Markup {
  const day = (name: string, label: string) =>
    html`<label class="labelled-field"><span>${tr(label)}</span><span class="field"><input type="date" name="${name}"></span></label>`;
  // Is put in for incoming and outgoing goods only. Elsewhere the reason in the filter stays empty
  // and hides nothing.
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
  return documentColumns<ListedGoodsDocument>(page, {
    // An imported document goes by its reference if it has one. The search in the toolbar still
    // looks at document_number.
    number: ({ imported_history, reference, document_number }) => (imported_history && reference) || document_number,
    // Falls back from the reason to the title of the type, and then to the bare type.
    type: ({ stock_reason, movement_type }) => reasonLabel(stock_reason) || TITLES[movement_type] || movement_type,
    isWarned: ({ stock_reason }) => stock_reason === 'loss' || stock_reason === 'profit',
    way: ({ in: 'In', out: 'Out', opname: null, adjustment: null } as const)[type],
    supplier: ({ supplier_name }) => supplier_name,
  });
}

function downloadList(page: DocumentsPage, rows: readonly ListedGoodsDocument[]): void {
  downloadDocuments(page, 'item-stock-documents.csv', rows, ({ stock_reason }) => reasonLabel(stock_reason));
}

/**
 * A line together with the values of its document, so that a row can be written without looking
 * the document up.
 */
export type DocumentLine = GoodsLine &
  Pick<
    ListedGoodsDocument,
    'document_number' | 'stock_reason' | 'document_time' | 'supplier_name' | 'notes' | 'status'
  > & {
    /**
     * Ties the line to a document of the list.
     */
    document_id: number;
    stock_count_mode?: string | null;
  };

async function downloadLines(
  { api, state, storeDateTimeInput }: DocumentsPage,
  type: MovementType,
  documents: readonly ListedGoodsDocument[],
): Promise<void> {
  // The request knows only the store and the type, so it brings the lines of documents that the
  // filter hides as well. These ids sort them out.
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
  // A draft count gives the number counted, any later status the change in stock. Counted 7 where
  // 10 were expected is 7 as a draft, and -3 once the quantity holds the difference.
  if (isCount && status === 'draft') return Math.abs(Number(counted_quantity));
  // For the other reasons the direction is told by the type, so a loss stored as -2 is written as
  // 2.
  return isCount || stock_reason === 'adjustment' ? quantity : Math.abs(quantity);
}
