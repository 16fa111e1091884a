/*
 * Connects a drawn report table with its documents. Each drawing calls attach, which ends the
 * handlers of the drawing before on the same root, freezes the query, adds the preview and PDF
 * buttons, and turns row names into buttons. A press on a row is caught at the root, traced back
 * to the report's row by the index written on the table row, and opened as an order's document, a
 * period's document or a detail of the report itself. While results are loading, presses do
 * nothing.
 */
import { html, nodesOf } from '../../../shared/page/html';
import type { ReportModuleContext, ReportRow, ReportTable } from '../../../shared/reports/report-reply';
import { reportLanguage } from '../../../shared/reports/report-translator';
import { fingerprint } from '../../../shared/reports/row-fingerprint';
import { t } from './report-document-texts';
import { downloadPdf, failureText } from './report-download';
import { open, pdfAddress } from './report-preview-dialog';

export interface DrawnReport {
  root: HTMLElement | null | undefined;
  family: string;
  kind: string;
  params: () => URLSearchParams;
  report: ReportTable | null | undefined;
  api: ReportModuleContext['api'];
}

/** What the last drawing of a screen was given; ending it takes its handlers away. */
const attached = new WeakMap<HTMLElement, AbortController>();

/** Gives a report that has just been drawn its preview, its PDF, and a document for each row. */
export function attach({ root, family, kind, params, report, api }: DrawnReport): void {
  if (!root || !report) return;
  // Without this, one press would be handled once for each earlier drawing, with the rows of old
  // reports.
  attached.get(root)?.abort();
  const drawing = new AbortController();
  attached.set(root, drawing);

  // Taken now: the documents show the table as it stands, whatever is typed meanwhile.
  const query = new URLSearchParams(params());
  // The language in which the report was made comes before the current one, so that table and
  // document agree.
  query.set('lang', report.language ?? reportLanguage());
  const documentAt = (more: Record<string, string> = {}) => {
    // Copied for each address, so that the details of one row don't stay in the query for the
    // next.
    const own = new URLSearchParams(query);
    for (const [key, value] of Object.entries(more)) own.set(key, value);
    return `/api/reports/documents/${family}/${kind}?${own}`;
  };
  const isLoading = () => !!root.querySelector('.report-results[aria-busy="true"]');
  const show = (url: string) => void open({ url, api, root });

  const tools = toolsOf(root);
  const errorLine = tools?.querySelector<HTMLElement>('.report-error');
  const [preview, pdf] = tools?.querySelectorAll('button') ?? [];
  if (preview && pdf && errorLine) {
    // Assigned rather than added as listeners: the buttons outlive a redrawing, and the new
    // handler has to replace the old one with its outdated query.
    preview.onclick = () => isLoading() || show(documentAt());
    pdf.onclick = () => isLoading() || void downloadPdf(pdfAddress(documentAt()), pdf, errorLine);
    followExport(root, [preview, pdf], isLoading, drawing.signal);
  }
  nameRows(root, report);

  const openRow = (button: HTMLButtonElement, row: ReportRow, index: number) => {
    // An order has a document of its own, found by its id, so neither the report's filters nor the
    // row's position are sent.
    if (family === 'order' && row.order_id) {
      const order = new URLSearchParams({ store_id: query.get('store_id') ?? '', lang: query.get('lang')! });
      show(`/api/reports/order-documents/${row.order_id}?${order}`);
    } else if (family === 'sales' && /^(monthly|daily)-sales$/.test(kind)) {
      show(documentAt({ detail_period: row.period ?? '' }));
    } else {
      button.disabled = true;
      try {
        // Counts from zero over all pages: on page 3 with 50 rows a page, the row with index 4 has
        // position 2 * 50 + 4 = 104. The fingerprint goes along to tell which row was meant at
        // that position.
        const position = (report.page - 1) * report.page_size + index;
        show(documentAt({ detail_row: String(position), row_key: fingerprint(row) }));
      } catch (failure) {
        if (errorLine) errorLine.textContent = failureText(failure);
      } finally {
        button.disabled = false;
      }
    }
  };
  const press = (event: Event) => {
    const button = (event.target as Element).closest<HTMLButtonElement>('[data-report-row], tbody [data-view-order]');
    if (!button) return;
    // Neither the table nor the page's own view of orders has to do with it.
    event.preventDefault();
    event.stopImmediatePropagation();
    // A button outside an indexed row gives -1, for which there is no row, and the press ends here
    // without opening anything.
    const index = Number(button.closest('tr')?.dataset['reportIndex'] ?? -1);
    const row = report.rows[index];
    if (row && !isLoading()) openRow(button, row, index);
  };
  // Capturing at the root lets this run before handlers on the elements inside it, which is what
  // makes stopping the event effective against them.
  root.addEventListener('click', press, { capture: true, signal: drawing.signal });
}

/** The buttons beside the export; made once for each screen. */
function toolsOf(root: HTMLElement): Element | null {
  // The buttons from an earlier drawing are used again. A screen without a place for them gets
  // none, and its rows still open.
  const known = root.querySelector('.report-document-tools');
  const place = root.querySelector('[data-report-tools]');
  if (known || !place) return known;
  const button = (text: string) => html`<button type="button" class="button plain">${t(text)}</button>`;
  const made = document.createElement('span');
  made.className = 'report-document-tools';
  made.append(nodesOf(button('Preview report')), nodesOf(button('Download PDF')));
  made.append(nodesOf(html`<span class="report-error" role="alert"></span>`));
  place.append(made);
  return made;
}

/** What can't be exported now can't be shown either. */
function followExport(
  root: HTMLElement,
  buttons: HTMLButtonElement[],
  isLoading: () => boolean,
  signal: AbortSignal,
): void {
  const download = root.querySelector<HTMLButtonElement>('[data-report-export]');
  if (!download) return;
  download.textContent = t('Download Excel');
  // Copies the export button's state to the others, and also disables them while results load.
  const follow = () => {
    for (const button of buttons) button.disabled = download.disabled || isLoading();
  };
  const watch = new MutationObserver(follow);
  watch.observe(download, { attributeFilter: ['disabled'] });
  // Needs the results element to exist wherever there is an export button.
  watch.observe(root.querySelector('.report-results')!, { attributeFilter: ['aria-busy'] });
  // The next drawing brings its own observer, so this one ends with its signal.
  signal.addEventListener('abort', () => watch.disconnect());
  // The observers only tell of later changes; the present state has to be taken over once.
  follow();
}

/** Turns the name of each row into a button that opens its document. */
function nameRows(root: HTMLElement, { rows, columns }: ReportTable): void {
  // Totals, child rows and rows with a spanning cell aren't rows of the report. Left in, they
  // would shift the index, and a press would open the document of a neighbouring row.
  const drawn = [...root.querySelectorAll<HTMLElement>('tbody tr')].filter(
    row => !row.matches('[data-report-totals], [data-report-child]') && !row.querySelector('td[colspan]'),
  );
  drawn.slice(0, rows.length).forEach((element, index) => {
    element.dataset['reportIndex'] = String(index);
    const cell = element.querySelector('td:not(.row-number)');
    // The index is renewed above even when a button is already there; only a second button is
    // avoided.
    if (!cell || element.querySelector('[data-view-order], [data-report-row]')) return;
    // Just the cell's bare text moves into the button. Elements in the cell, such as badges, stay
    // where they are.
    const own = [...cell.childNodes].filter(node => node.nodeType === Node.TEXT_NODE);
    const text = own
      .map(({ textContent }) => textContent)
      .join('')
      .trim();
    for (const node of own) node.remove();
    const row = rows[index]!;
    // For the spoken label: the period, else the value of the first column, else the row's number
    // from 1. The button itself shows the cell's text, or "Details" if there was none.
    const name = row.period ?? row[columns[0]!.key] ?? index + 1;
    const details = t('Details');
    cell.append(
      nodesOf(
        html`<button type="button" class="row-button" data-report-row title="${details}" aria-label="${details}: ${String(name)}">${text || details}</button>`,
      ),
    );
  });
}
