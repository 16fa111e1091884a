import { Search } from 'lucide';
import { draw, html, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { ReplyTo } from '../../../shared/requests/service';
import { downloadCsv } from '../../../shared/screen/csv';
import { type Column, dataTable } from '../../../shared/screen/data-table';
import { numberTitle, type StoredDocument, statusLabel } from '../../../shared/stock/document-form';
import { keepFilters } from '../../../shared/stock/kept-filters';
import { openDocument } from './ingredient-document-editor';
import { guarded, holds, PATH, type Workspace } from './workspace';

export type Mode = 'in' | 'out' | 'adjustment';

export interface ListedDocument extends StoredDocument {
  movement_type: Mode;
  ingredient_reason?: string;
  item_count: number;
  total_quantity: number;
  total_amount: number;
  update_time: number;
}

const REASONS: Record<string, string> = { purchase: 'Purchase', return: 'Return', loss: 'Loss', profit: 'Profit' };
export const reasonsOf: Record<Mode, readonly string[]> = {
  in: ['purchase'],
  out: ['return'],
  adjustment: ['loss', 'profit'],
};

export function reasonLabel(reason: string | undefined): string {
  return REASONS[reason ?? ''] ?? reason ?? '';
}

export async function readDocuments({ page }: Workspace): Promise<ListedDocument[]> {
  return (await page.api<ReplyTo<'GET /api/ingredient-workspace/documents'>>(documentList(page.state.storeId))).data;
}

export const documentList = (store: unknown): string => `${PATH}/documents?store_id=${store}`;

const TITLES: Record<Mode, string> = {
  in: 'Ingredient in',
  out: 'Ingredient out',
  adjustment: 'Ingredient profit / loss',
};

/** What came in, went out, or was lost and found of the ingredients. */
export async function drawDocuments(workspace: Workspace, mode: Mode): Promise<void> {
  const { page, host } = workspace;
  const { tr, can, storeDateTimeInput } = page;
  const isHere = page.notePage();
  const documents = (await readDocuments(workspace)).filter(({ movement_type }) => movement_type === mode);
  if (!isHere()) return;
  const kept = keepFilters(host, tr(TITLES[mode]));
  let visible = documents;
  draw(
    host,
    html`<h1 class="unseen">${tr(TITLES[mode])}</h1>
      <div class="list-filters stock-toolbar" role="search">
        <label class="field search">${raw(icon(Search))}<input type="search" name="number" placeholder="${tr('Order Code')}" aria-label="${tr('Order Code')}" autocomplete="off"></label>
        <label class="field"><span class="quiet">${tr('From date')}</span><input type="date" name="from" aria-label="${tr('From date')}"></label>
        <label class="field"><span class="quiet">${tr('To date')}</span><input type="date" name="to" aria-label="${tr('To date')}"></label>
        <label class="field"><select name="reason" aria-label="${tr('Type')}"><option value="">${tr('Document type (View All)')}</option>${raw(reasonsOf[mode].map(reason => html`<option value="${reason}">${tr(reasonLabel(reason))}</option>`))}</select></label>
        <div class="page-actions">
          <button type="button" class="button" data-download>${tr('Download')}</button>
          ${raw(can('inventory', 'create') && html`<button type="button" class="button primary" data-add>+ ${tr('Add')}</button>`)}
        </div>
      </div>
      <section class="card list-card"><div class="list-table"></div></section>`,
  );
  const open = (id?: number) => guarded(workspace, openDocument(workspace, mode, id));
  const table = dataTable<ListedDocument>(host.querySelector<HTMLElement>('.list-table')!, {
    tr,
    className: 'stock-documents',
    columns: documentColumns(workspace, mode),
    id: ({ id }) => id,
    empty: html`<p class="empty">${tr('No matching records.')}</p>`,
    open: ({ id }) => open(id),
  });
  const showRows = () => {
    const typed = (name: string) => host.querySelector<HTMLInputElement>(`.stock-toolbar [name="${name}"]`)!.value;
    const [number, from, to, reason] = ['number', 'from', 'to', 'reason'].map(typed) as [
      string,
      string,
      string,
      string,
    ];
    visible = documents.filter(document => {
      const day = storeDateTimeInput(document.document_time).slice(0, 10);
      const isWithin = (!from || day >= from) && (!to || day <= to);
      return isWithin && holds(document.document_number, number) && (!reason || document.ingredient_reason === reason);
    });
    table.show(visible);
  };
  host.querySelector('.stock-toolbar')!.addEventListener('input', showRows);
  host.querySelector('[data-add]')?.addEventListener('click', () => open());
  host.querySelector('[data-download]')!.addEventListener('click', () => downloadList(workspace, visible));
  kept.putBack();
  showRows();
}

function documentColumns({ page }: Workspace, mode: Mode): Column<ListedDocument>[] {
  const { tr, number, stockNumber, idr, dateTime } = page;
  const warned = ({ ingredient_reason }: ListedDocument, text: string) =>
    html`<span${raw(ingredient_reason === 'loss' && html` class="warning"`)}>${text}</span>`;
  const supplier: Column<ListedDocument> = {
    title: tr(mode === 'in' ? 'In' : 'Out'),
    cell: ({ supplier_name }) => html`${supplier_name || tr('Other / internal')}`,
    isName: true,
  };
  return [
    {
      title: numberTitle(page),
      cell: ({ document_number }) => html`<strong>${document_number}</strong>`,
      isName: true,
    },
    { title: tr('Type'), cell: row => warned(row, tr(reasonLabel(row.ingredient_reason ?? row.movement_type))) },
    { title: tr('Time'), cell: ({ document_time }) => html`${dateTime(document_time)}` },
    ...(mode === 'adjustment' ? [] : [supplier]),
    { title: tr('Item'), figure: true, cell: ({ item_count }) => html`${number(item_count)}` },
    { title: tr('Qty'), figure: true, cell: row => warned(row, stockNumber(row.total_quantity)) },
    { title: tr('Total Amount'), figure: true, cell: ({ total_amount }) => html`${idr(total_amount)}` },
    { title: tr('Operator'), cell: ({ operator_name }) => html`${operator_name}`, isName: true },
    { title: tr('Operation Time'), cell: ({ update_time }) => html`${dateTime(update_time)}` },
    { title: tr('Memo'), cell: ({ notes }) => html`${notes}`, isName: true },
    {
      title: tr('Status'),
      cell: row => html`<span class="badge ${row.status === 'posted' && 'posted'}">${tr(statusLabel(row))}</span>`,
    },
  ];
}

function downloadList({ page }: Workspace, rows: readonly ListedDocument[]): void {
  const { storeDateTimeInput } = page;
  downloadCsv('ingredient-documents.csv', [
    ['No', 'Type', 'Time', 'Supplier', 'Item', 'Qty', 'Total Amount', 'Operator', 'Operation Time', 'Memo', 'Status'],
    ...rows.map(row => [
      ...[row.document_number, reasonLabel(row.ingredient_reason), storeDateTimeInput(row.document_time)],
      ...[row.supplier_name, row.item_count, row.total_quantity, row.total_amount, row.operator_name],
      ...[storeDateTimeInput(row.update_time), row.notes, statusLabel(row)],
    ]),
  ]);
}
