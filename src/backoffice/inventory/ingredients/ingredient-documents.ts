/*
 * Lists the ingredient documents of one mode, with filters, a download and a way to open or add
 * one. The store's documents are read once and narrowed to the mode; after that the filters work
 * on those in memory, and the table and the download share the result. The reasons and their
 * labels kept here also serve the editor. This module and the editor import each other, which
 * works because both use the other's exports only inside functions, not while loading.
 */
import { Search } from 'lucide';
import { draw, html, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { ReplyTo } from '../../../shared/requests/service';
import { type Column, dataTable } from '../../../shared/screen/data-table';
import { documentColumns, downloadDocuments, type ListedDocument } from '../../../shared/stock/document-table';
import { keepFilters } from '../../../shared/stock/kept-filters';
import { openDocument } from './ingredient-document-editor';
import { guarded, holds, PATH, type Workspace } from './workspace';

export type Mode = 'in' | 'out' | 'adjustment';

export interface ListedIngredientDocument extends ListedDocument {
  movement_type: Mode;
  ingredient_reason?: string;
}

/**
 * Labels in English; whoever shows them on the page translates them.
 */
const REASONS: Record<string, string> = { purchase: 'Purchase', return: 'Return', loss: 'Loss', profit: 'Profit' };
/**
 * The reasons a mode offers, in the filter and in the form. The order matters: the first is what a
 * new document begins with, so no list may be empty.
 */
export const reasonsOf: Record<Mode, readonly string[]> = {
  in: ['purchase'],
  out: ['return'],
  adjustment: ['loss', 'profit'],
};

/**
 * A reason without a label is shown as it stands, and a missing one as an empty text: "loss" gives
 * "Loss", undefined gives "".
 */
export function reasonLabel(reason: string | undefined): string {
  return REASONS[reason ?? ''] ?? reason ?? '';
}

/**
 * Gives the documents of all three modes; `drawDocuments` picks out its own, while the editor
 * takes the ids of them all.
 */
export async function readDocuments({ page }: Workspace): Promise<ListedIngredientDocument[]> {
  return (await page.api<ReplyTo<'GET /api/ingredient-workspace/documents'>>(documentList(page.state.storeId))).data;
}

/**
 * Shared with the editor, which hands it to the form as the list's path, so both name the list by
 * the same address.
 */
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
  // Noted before the reading, so that a late answer does not draw over a page that somebody has
  // gone on to.
  const isHere = page.notePage();
  const documents = (await readDocuments(workspace)).filter(({ movement_type }) => movement_type === mode);
  if (!isHere()) return;
  // Must come before the drawing, which replaces the old filter fields; `putBack` below needs the
  // new ones.
  const kept = keepFilters(host, tr(TITLES[mode]));
  // What the filters leave. The download reads it at the click, so the file holds the rows on
  // screen.
  let visible = documents;
  draw(
    host,
    html`<h1 class="unseen">${tr(TITLES[mode])}</h1>
      <div class="list-filters stock-toolbar" role="search">
        <label class="field search">${raw(icon(Search))}<input type="search" name="number" placeholder="${tr('Order Code')}" aria-label="${tr('Order Code')}" autocomplete="off"></label>
        <label class="field"><input type="date" name="from" aria-label="${tr('From date')}" title="${tr('From date')}"></label>
        <span aria-hidden="true">—</span>
        <label class="field"><input type="date" name="to" aria-label="${tr('To date')}" title="${tr('To date')}"></label>
        <label class="field"><select name="reason" aria-label="${tr('Type')}"><option value="">${tr('Document type (View All)')}</option>${raw(reasonsOf[mode].map(reason => html`<option value="${reason}">${tr(reasonLabel(reason))}</option>`))}</select></label>
        <div class="page-actions">
          <button type="button" class="button" data-download>${tr('Download')}</button>
          ${raw(can('inventory', 'create') && html`<button type="button" class="button primary" data-add>+ ${tr('Add')}</button>`)}
        </div>
      </div>
      <section class="card list-card"><div class="list-table"></div></section>`,
  );
  const open = (id?: number) => guarded(workspace, openDocument(workspace, mode, id));
  const table = dataTable<ListedIngredientDocument>(host.querySelector<HTMLElement>('.list-table')!, {
    tr,
    className: 'stock-documents',
    columns: columnsOf(workspace, mode),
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
    // Days are compared as texts of year, month and day, which sort like dates. Both ends count: a
    // document from 23:30 on the last day is still within, as the time is cut off first. The day
    // is the store's, not the browser's. An empty filter lets everything through.
    visible = documents.filter(document => {
      const day = storeDateTimeInput(document.document_time).slice(0, 10);
      const isWithin = (!from || day >= from) && (!to || day <= to);
      return isWithin && holds(document.document_number, number) && (!reason || document.ingredient_reason === reason);
    });
    table.show(visible);
  };
  // Input events rise from the four fields to the toolbar, so one listener is enough.
  host.querySelector('.stock-toolbar')!.addEventListener('input', showRows);
  host.querySelector('[data-add]')?.addEventListener('click', () => open());
  host.querySelector('[data-download]')!.addEventListener('click', () => {
    downloadDocuments(page, 'ingredient-documents.csv', visible, row => reasonLabel(row.ingredient_reason));
  });
  // The first rows are drawn after the filters are back, so that they already follow them.
  kept.putBack();
  showRows();
}

/**
 * A document without a reason shows its movement type instead, which has no label and so appears
 * as "in", "out" or "adjustment". Only a loss is marked as a warning, and an adjustment has no
 * single direction, hence null.
 */
function columnsOf({ page }: Workspace, mode: Mode): Column<ListedIngredientDocument>[] {
  return documentColumns<ListedIngredientDocument>(page, {
    number: ({ document_number }) => document_number,
    type: ({ ingredient_reason, movement_type }) => reasonLabel(ingredient_reason ?? movement_type),
    isWarned: ({ ingredient_reason }) => ingredient_reason === 'loss',
    way: ({ in: 'In', out: 'Out', adjustment: null } as const)[mode],
    supplier: ({ supplier_name }) => supplier_name || page.tr('Other / internal'),
  });
}
