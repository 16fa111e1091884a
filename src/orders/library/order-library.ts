/*
 * Loads one page of checked-out orders, or of the recycle bin, and draws it with filters, batch
 * buttons and a pager. The choices live in the view object from viewOf. A control changes that
 * object and calls mount again, which builds the query from it, waits for the reply and draws the
 * whole screen anew. A counter shared by all loads makes sure that only the latest one may draw.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
import { dataTable } from '../../shared/screen/data-table';
import { askForRange, askToMove } from './library-dialogs';
import { type LibraryPage, type LibraryView, viewOf } from './library-state';
import { libraryTable, SOURCES, TYPES } from './library-table';

type Reply = ReplyTo<'GET /api/order-library'>;

const SIZES = [20, 50, 100];

/**
 * Number of the latest load. It is shared by the module, so a new mount also outdates a load begun
 * by an earlier one.
 */
let loads = 0;

/** Loads and draws the library of checked-out orders, or its recycle bin. */
export async function mount(page: LibraryPage): Promise<void> {
  const { api, dateEpoch, timezone, storeId, isCurrent } = page;
  const view = viewOf(page);
  const load = ++loads;
  const { page: number, size, type, source, recycle, start, end } = view;
  // The view holds times as the date fields write them. The request needs epochs, worked out in
  // the store's time zone.
  const query = new URLSearchParams({
    store_id: String(storeId),
    page: String(number),
    page_size: String(size),
    type,
    source,
    recycle: recycle ? '1' : '0',
    start: String(dateEpoch(start, timezone)),
    end: String(dateEpoch(end, timezone)),
  });
  const reply = await api<Reply>(`/api/order-library?${query}`);
  // A reply is dropped if another load began during the wait or the library is no longer current.
  // Without this a slow old list could cover a newer one.
  if (load !== loads || !isCurrent()) return;
  // The page number in the reply is kept, as the pager buttons count from it.
  view.page = reply.meta.page;
  show(page, view, reply);
}

function show(page: LibraryPage, view: LibraryView, { data, meta }: Reply): void {
  const { host, canDelete, toast } = page;
  // A fresh set for each drawing, so ticks don't carry over to another page, filter or list.
  const chosen = new Set<number | string>();
  draw(host, screen(page, view, meta));
  const library = host.querySelector<HTMLElement>('#order-library')!;
  const batch = library.querySelector<HTMLButtonElement>('[data-library="move"]')!;
  const showChosen = () => {
    batch.disabled = !canDelete || !chosen.size;
  };
  dataTable(library.querySelector<HTMLElement>('.wide-table')!, libraryTable(page, view, chosen, showChosen)).show(
    data,
  );
  const all = library.querySelector<HTMLInputElement>('[data-tick-all]')!;
  // Keeps the box off if the table has already disabled it, and also turns it off when there are
  // no rows to select.
  all.disabled ||= !data.length;

  // viewOf gives mount this same view object again, so the changes reach the next query. With no
  // changes it serves as the callback of both dialogs.
  const reload = (changes: Partial<LibraryView> = {}) => {
    Object.assign(view, changes);
    mount(page).catch(failure => toast((failure as Error).message, 'error'));
  };
  const actions: Record<string, () => void> = {
    range: () => askForRange(page, view, reload),
    // The set is copied at the click, so the dialog holds a fixed list of ids.
    move: () => askToMove(page, view, [...chosen].map(Number), reload),
    bin: () => reload({ recycle: !view.recycle, page: 1 }),
    before: () => reload({ page: view.page - 1 }),
    after: () => reload({ page: view.page + 1 }),
  };
  library.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-library]');
    if (button) actions[button.dataset['library']!]?.();
  });
  // Tick boxes send change events through here too, and only the three named lists cause a load.
  // Each goes back to page 1: page 3 begins at row 41 with 20 rows a page, but at row 201 with
  // 100.
  library.addEventListener('change', ({ target }) => {
    const { name, value } = target as HTMLSelectElement;
    if (name === 'type' || name === 'source') reload({ [name]: value, page: 1 });
    if (name === 'size') reload({ size: Number(value), page: 1 });
  });
}

function screen({ tr }: LibraryPage, view: LibraryView, { page, page_count, total }: Reply['meta']): Markup {
  const { recycle, start, end } = view;
  const button = (action: string, label: string, more?: Markup) =>
    html`<button type="button" class="button" data-library="${action}" ${raw(more)}>${label}</button>`;
  const choice = (name: 'type' | 'source', title: string, labels: Record<string, string>) => {
    // The title is part of the text to translate, so the language tables are asked for "Type (View
    // All)" and "Channel (View All)".
    const all: [string, string][] = [['all', tr(`${title} (View All)`)]];
    const known = Object.entries(labels).map(([value, label]): [string, string] => [value, tr(label)]);
    const options = [...all, ...known].map(
      ([value, label]) => html`<option value="${value}"${value === view[name] && ' selected'}>${label}</option>`,
    );
    return html`<label class="field"><select name="${name}" aria-label="${tr(title)}">${raw(options)}</select></label>`;
  };
  const sizes = SIZES.map(
    size => html`<option value="${size}"${size === view.size && ' selected'}>${size}/${tr('page')}</option>`,
  );
  const off = (isOff: boolean) => html`${isOff && 'disabled'}`;
  return html`<div class="order-list" id="order-library"><h1 class="unseen">${tr('Order')}</h1>
    <div class="list-filters">${raw([
      button(
        'range',
        `${clock(start)}~${clock(end)}`,
        html`data-no-translate aria-label="${tr('Checkout date range')}"`,
      ),
      choice('type', 'Type', TYPES),
      choice('source', 'Channel', SOURCES),
    ])}</div>
    ${raw(recycle && html`<p class="note">${tr('Restore orders to this list. Payments, inventory and financial reports are unchanged.')}</p>`)}
    <section class="card list-card"><div class="list-filters">${raw([
      button('move', tr(recycle ? 'Restore' : 'Delete'), off(true)),
      button('bin', tr(recycle ? 'Back to orders' : 'Recycle Bin')),
    ])}</div>
      <div class="wide-table"></div>
      <footer class="pager"><span>${tr('Total')} ${total}</span>
        <label class="field"><select name="size" aria-label="${tr('Rows per page')}">${raw(sizes)}</select></label>
        ${raw(button('before', '‹', html`aria-label="${tr('Previous page')}" ${raw(off(page <= 1))}`))}<span>${page}</span>
        ${raw(button('after', '›', html`aria-label="${tr('Next page')}" ${raw(off(page >= page_count))}`))}</footer>
    </section></div>`;
}

/** "2026-07-01T00:00" as the button shows it: 01-07 00:00. */
function clock(time: string): string {
  // Takes five characters after the T, so seconds are left out: 2026-12-27T12:01:30 gives 27-12
  // 12:01.
  const [, month, day, hours] = /^\d+-(\d+)-(\d+)T(.{5})/.exec(time) ?? [];
  return `${day}-${month} ${hours}`;
}
