/*
 * Builds the scanner's dialog as markup without any behaviour, its wording passed through the
 * given translator. The scanner attaches its listeners after drawing it.
 */
import { X } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';

export type Words = (text: string) => string;

/**
 * The scanner finds its parts by the data-scan values, the status class, the video, the form and
 * the field named link, so renaming one here breaks the lookup there. The link button has no type
 * and therefore submits the form, while the other buttons are plain ones handled by click. The
 * field is of type text, so the browser doesn't insist on a complete address.
 */
export function scannerMarkup(tr: Words): Markup {
  return html`<section class="sheet" role="dialog" aria-modal="true" aria-labelledby="scanner-title">
    <header class="modal-head">
      <h2 id="scanner-title">${tr('Scan table QR')}</h2>
      <p>${tr('Point your camera at the QR code on your table. Your cart will be kept.')}</p>
      <button type="button" class="close" data-scan="close" aria-label="${tr('Close dialog')}">${raw(icon(X))}</button>
    </header>
    <div class="sheet-body">
      <div class="scan-view"><video muted playsinline autoplay aria-label="${tr('Camera preview')}"></video><i aria-hidden="true"></i></div>
      <p class="scan-status" aria-live="polite"></p>
      <div class="scan-choices">
        <button type="button" class="button" data-scan="camera">${tr('Start camera')}</button>
        <label class="button"><input type="file" class="unseen" accept="image/*" data-scan="picture">${tr('Choose QR image')}</label>
      </div>
      <form class="scan-link">
        <label class="labelled-field"><span>${tr('Table QR link')}</span>
          <span class="field"><input name="link" type="text" inputmode="url" required maxlength="2048" autocomplete="off" autocapitalize="off" spellcheck="false" placeholder="https://…/menu/…?table=…"></span></label>
        <button class="button" data-scan="link">${tr('Use table QR link')}</button>
      </form>
      <p class="scan-note">${tr('Camera images are processed on this device and are not uploaded.')}</p>
    </div>
  </section>`;
}
