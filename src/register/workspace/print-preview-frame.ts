import { html, type Markup } from '../../shared/page/html';
import { tr } from '../../shell/texts/language';

/** The receipt page, waiting for documents to show without printing them. */
export function sharedPrintPreviewFrame(id: string, label = 'Exact print preview'): Markup {
  return html`<iframe id="${id}" src="/receipt.html?preview=1" title="${tr(label)}"></iframe>`;
}
