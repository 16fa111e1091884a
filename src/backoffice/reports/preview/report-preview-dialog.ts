/*
 * Shows a report document in a wide dialog, from which it can be read again after a failure or
 * saved as a PDF. Opening builds the layer with an empty body first, then loads the document
 * through the given api and draws it there. Loading, Retry and the PDF button share two flags, one
 * for whether the dialog is still open and one for whether a read is under way, so a late reply
 * never draws into a closed dialog.
 */
import { draw, html } from '../../../shared/page/html';
import type { ReportModuleContext } from '../../../shared/reports/report-reply';
import type { ReplyTo } from '../../../shared/requests/service';
import { openDialogLayer } from '../../../shared/screen/layer';
import { t } from './report-document-texts';
import { documentView } from './report-document-view';
import { downloadPdf, failureText, readPatiently } from './report-download';

interface Preview {
  /** A document's path and query. */
  url: string;
  api: ReportModuleContext['api'];
  /** The report that it belongs to: the preview goes with it. */
  root?: HTMLElement;
}

/** Shows a document that the service made. */
export async function open({ url, api, root }: Preview): Promise<void> {
  let isOpen = true;
  // Can name the layer before it exists, because the observer reports nothing until it is told to
  // observe further down. Without a root it would never close anything.
  const watch = new MutationObserver(() => root && !root.isConnected && layer.close());
  const layer = openDialogLayer({
    host: document.body,
    tr: text => t(String(text)),
    wide: true,
    className: 'report-preview',
    title: t('Preview report'),
    closeLabel: t('Close preview'),
    focus: '.modal-close',
    body: html``,
    footer: html`<p class="report-error" role="alert"></p>
      <button type="button" class="button" data-preview-retry hidden>${t('Retry')}</button>
      <button type="button" class="button" data-layer-close>${t('Close')}</button>
      <button type="button" class="button primary" data-preview-pdf disabled>${t('Download PDF')}</button>`,
    onClose() {
      isOpen = false;
      watch.disconnect();
    },
  });
  layer.root.setAttribute('data-no-translate', '');
  // Keys pressed in the dialog don't bubble up to listeners on the page around it.
  layer.root.addEventListener('keydown', event => event.stopPropagation());
  // Only direct children are watched: replacing the screen's content triggers the check, while
  // changes deeper inside don't.
  if (root) watch.observe(document.querySelector('#main-content') ?? document.body, { childList: true });
  const part = <Part extends HTMLElement>(selector: string) => layer.root.querySelector<Part>(selector)!;
  const body = part('.modal-body');
  const retry = part<HTMLButtonElement>('[data-preview-retry]');
  const pdf = part<HTMLButtonElement>('[data-preview-pdf]');

  let isLoading = false;
  const load = async () => {
    // A second press on Retry during a read does nothing.
    if (!isOpen || isLoading) return;
    isLoading = true;
    retry.hidden = true;
    pdf.disabled = true;
    draw(body, html`<p role="status">${t('Loading preview…')}</p>`);
    try {
      const { data } = await readPatiently(
        () => api<ReplyTo<'GET /api/reports/documents/{family}/{kind}'>>(url),
        () => isOpen,
      );
      // The dialog may have been closed during the wait.
      if (!isOpen) return;
      draw(body, documentView(data));
      pdf.disabled = false;
    } catch (failure) {
      if (!isOpen) return;
      draw(body, html`<p role="alert">${t('Unable to load preview.')} ${failureText(failure)}</p>`);
      retry.hidden = false;
    } finally {
      isLoading = false;
    }
  };
  retry.addEventListener('click', () => void load());
  pdf.addEventListener('click', () => void downloadPdf(pdfAddress(url), pdf, part('.report-error')));
  // The returned promise settles after the first load, whether that drew the document or the
  // error.
  await load();
}

/** The same document as a file. */
export function pdfAddress(url: string): string {
  // Only the first question mark is replaced: "/api/reports/documents/sales/daily-sales?lang=en"
  // becomes "/api/reports/documents/sales/daily-sales/pdf?lang=en". An address without a query
  // comes back unchanged.
  return url.replace('?', '/pdf?');
}
