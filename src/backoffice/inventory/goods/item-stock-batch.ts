/*
 * Runs a dialog that changes the stock settings of an outlet's items from an edited workbook.
 * Choosing a file sends it for a preview, which is drawn with its counts, errors and changes;
 * applying sends back the token of that preview, not the file. The listeners in `open` share
 * `preview` and `isBusy`, and both requests go through `run`, which locks the controls meanwhile
 * and then decides anew whether applying is possible.
 */
import { draw, html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { moneyText } from '../../../shared/screen/fields';
import { lockControls } from '../../../shared/screen/layer';
import type { Services } from '../../../shared/screen/services';

interface BatchPage extends Pick<Services, 'api' | 'modal' | 'closeModal' | 'toast' | 'state'> {
  tr?: Services['tr'];
  /** Reads everything anew, and draws the page behind the dialog again. */
  refresh: () => Promise<unknown>;
}

/** How an item, a size or a variant is counted. */
type StockSettings = Partial<
  Record<
    'cost_price' | 'stock_tracking_enabled' | 'stock_quantity' | 'inventory_warning_enabled' | 'low_stock_threshold',
    string | number | boolean | null
  >
>;

/** What the service found in a workbook. */
export interface StockBatchPreview {
  scanned: number;
  changed: number;
  unchanged: number;
  error_count: number;
  errors: { row: number; message: string }[];
  /** The first hundred. */
  changes: { name: string; choice?: string; before: StockSettings; after: StockSettings }[];
  /** Stands for exactly these changes; missing when there is nothing to apply. */
  token?: string | undefined;
}

/**
 * In bytes: 10,485,760. A file of exactly this size still passes.
 */
const LARGEST = 10 * 1024 * 1024;
/**
 * Has to agree with the length at which the service cuts `changes` and with the sentence in
 * `previewMarkup`. The note appears from 101 changes on.
 */
const SHOWN = 100;
/**
 * Gives the columns of the preview their order, for heads and cells alike.
 */
const SETTINGS: readonly [title: string, field: keyof StockSettings][] = [
  ['Cost', 'cost_price'],
  ['Open Inventory', 'stock_tracking_enabled'],
  ['Remaining inventory', 'stock_quantity'],
  ['Open Warning', 'inventory_warning_enabled'],
  ['Inventory warning', 'low_stock_threshold'],
];

/** Two steps: the service checks the edited workbook, and what was checked is applied as a whole. */
export function open(page: BatchPage): void {
  // Without a `tr` from the page, `String` leaves the texts as they are.
  const { api, toast, state, tr = String } = page;
  // Taken once, so both requests name the outlet for which the dialog was opened, even if
  // `state.storeId` changes meanwhile.
  const { storeId } = state;
  const query = `store_id=${encodeURIComponent(String(storeId))}`;
  let preview: StockBatchPreview | null = null;
  let isBusy = false;

  page.modal({
    title: tr('Update inventory in batches'),
    wide: true,
    locked: true,
    trackChanges: false,
    body: bodyMarkup(tr, `/api/item-stock/template.xlsx?${query}`),
    footer: html`<button type="button" class="button" data-batch-close>${tr('Close')}</button>
      <button type="button" class="button primary" data-batch-apply disabled>${tr('Apply inventory changes')}</button>`,
  });
  // Goes from the marker in the body out to `.modal`, because the footer's buttons are looked up
  // in it too. `page.modal` must have drawn the dialog by now.
  const dialog = document.querySelector('[data-stock-batch-body]')!.closest<HTMLElement>('.modal')!;
  const find = <Found extends HTMLElement>(selector: string) => dialog.querySelector<Found>(selector)!;
  const [field, shown] = [find<HTMLInputElement>('[type="file"]'), find('[data-batch-preview]')];
  const [close, apply] = [find<HTMLButtonElement>('[data-batch-close]'), find<HTMLButtonElement>('[data-batch-apply]')];
  // One error is enough to refuse, however many changes are good. So is another outlet in `state`
  // than the one that the preview was made for.
  const mayApply = () =>
    !!preview?.token && !preview.error_count && preview.changed > 0 && state.storeId === storeId && !isBusy;

  // Failures end here, so callers needn't wait for the promise. They are shown as long as the
  // dialog is still on the page, and dropped otherwise.
  const run = async (work: () => Promise<void>, failed: (message: string) => void) => {
    isBusy = true;
    const unlock = lockControls(dialog);
    try {
      await work();
    } catch (failure) {
      if (dialog.isConnected) failed(tr((failure as Error).message));
    }
    // Must come before `mayApply` is asked, which refuses while busy. The button is set after
    // `unlock`, so that `mayApply` has the last word on it.
    isBusy = false;
    unlock();
    apply.disabled = !mayApply();
  };

  // Forgets the last preview, so that its token can't be applied once another file is being
  // chosen.
  const begin = () => {
    preview = null;
    apply.disabled = true;
  };
  // Browsers say nothing when the same file is chosen again, and it has been corrected meanwhile.
  field.addEventListener('click', () => {
    begin();
    field.value = '';
    shown.textContent = '';
  });
  field.addEventListener('change', () => {
    begin();
    const file = field.files?.[0];
    if (!file) return;
    // The ending may be in capitals: `STOCK.XLSX` passes. What is in the file is left to the
    // service to check.
    if (!/\.xlsx$/i.test(file.name) || file.size > LARGEST) {
      shown.textContent = tr('Choose an .xlsx file under 10 MB.');
      return;
    }
    shown.textContent = tr('Checking inventory file…');
    const body = new FormData();
    body.set('file', file);
    void run(
      async () => {
        const url = `/api/item-stock/batch/preview?${query}`;
        const { data } = await api<ReplyTo<'POST /api/item-stock/batch/preview'>>(url, { method: 'POST', body });
        // The dialog may have gone while the service was checking; its reply then changes nothing.
        if (!dialog.isConnected) return;
        preview = data;
        draw(shown, previewMarkup(tr, data));
      },
      message => {
        shown.textContent = message;
      },
    );
  });
  close.addEventListener('click', () => {
    // While a request runs the dialog stays open, so its outcome can still be shown.
    if (!isBusy) page.closeModal();
  });
  apply.addEventListener('click', () => {
    // Asked again at the click, since the outlet can change after the button was enabled.
    if (!mayApply()) return;
    const body = JSON.stringify({ token: preview!.token! } satisfies SentTo<'POST /api/item-stock/batch/commit'>);
    // Failures are put in front of the preview; without this, those of repeated attempts would
    // pile up.
    shown.querySelector('[data-batch-failure]')?.remove();
    void run(
      async () => {
        await api(`/api/item-stock/batch/commit?${query}`, { method: 'POST', body });
        // Dropped as soon as the service has accepted the changes: `mayApply` then stays false,
        // even if a later step fails.
        preview = null;
        if (dialog.isConnected) page.closeModal();
        toast(tr('Inventory changes applied.'));
        await page.refresh();
      },
      message => shown.prepend(nodesOf(html`<p class="form-failure" role="alert" data-batch-failure>${message}</p>`)),
    );
  });
}

function bodyMarkup(tr: Services['tr'], template: string): Markup {
  // `open` finds the dialog by `data-stock-batch-body` and fills `data-batch-preview`, so these
  // names have to change in both places.
  return html`<div class="form stock-batch" data-stock-batch-body>
    <section><h3>${tr('First step')}</h3>
      <p>${tr('Download the stock template for this outlet. Edit only the inventory settings, not item names, codes or variants.')}</p>
      <a class="button" href="${template}" download>${tr('Download stock template')}</a>
      <p class="note">${tr('Initial Inventory replaces the current balance. Blank cost uses the selling price. Blank switches and quantities mean 0.')}</p></section>
    <section><h3>${tr('Second step')}</h3>
      <p>${tr('Upload the edited file and review the changes before applying. This does not create or edit catalogue items.')}</p>
      <label class="labelled-field"><span>${tr('Choose Excel file')}</span><span class="field"><input type="file" accept=".xlsx,application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"></span></label></section>
    <div data-batch-preview aria-live="polite"></div>
  </div>`;
}

function previewMarkup(tr: Services['tr'], preview: StockBatchPreview): Markup {
  const { scanned, changed, unchanged, error_count, errors, changes } = preview;
  const faults = html`<div class="batch-errors" role="alert"><p><b>${error_count}</b> ${tr('errors. Nothing will be applied.')}</p>
    <ul>${raw(errors.map(({ row, message }) => html`<li>${tr('Row')} ${row}: ${tr(message)}</li>`))}</ul></div>`;
  const heads = ['Item', 'Size', ...SETTINGS.map(([title]) => title)];
  const table = html`<p>${tr('Review changes below. Only inventory settings will be updated.')}</p>
    <div class="batch-changes"><table class="data-table"><thead><tr>${raw(heads.map(head => html`<th>${tr(head)}</th>`))}</tr></thead>
      <tbody>${raw(changes.map(changeRow))}</tbody></table></div>`;
  // The counts are the service's own, not the length of `changes`: with 250 changes this says 250
  // above a table of 100 rows.
  return html`<p><b>${scanned}</b> ${tr('records checked')}. <b>${changed}</b> ${tr('changes')}. <b>${unchanged}</b> ${tr('unchanged')}.</p>
    ${raw(error_count > 0 && faults)}
    ${raw(changes.length > 0 && table)}
    ${raw(changed > SHOWN && html`<p class="quiet">${tr('Showing the first 100 changes. All validated changes will be applied.')}</p>`)}`;
}

function changeRow({ name, choice, before, after }: StockBatchPreview['changes'][number]): Markup {
  const cells = SETTINGS.map(([, field]) => {
    // Amounts read as on the page behind: "1.200" is twelve hundred.
    const [was, is] = [before[field], after[field]].map(value =>
      typeof value === 'number' ? moneyText(value) : String(value ?? ''),
    );
    // Compared as the texts that are shown, so null and a missing value, both empty, count as the
    // same. A cost that goes from 1200 to 1500 reads `1.200 → 1.500`.
    return was === is ? html`<td>${is}</td>` : html`<td>${was} → <b>${is}</b></td>`;
  });
  // An empty choice gets the dash as well as a missing one.
  return html`<tr><td data-no-translate>${name}</td><td data-no-translate>${choice || '—'}</td>${raw(cells)}</tr>`;
}
