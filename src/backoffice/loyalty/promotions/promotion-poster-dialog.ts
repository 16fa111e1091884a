/*
 * Shows a promotion's poster in a dialog and lets the user print it or save it as an SVG file. The
 * poster is drawn afresh through the global drawing object when that is present; otherwise the SVG
 * text that came with the data is shown as an image. Printing wraps the same poster in a page of
 * its own and hands it to a pop-up window, while the download writes the bare SVG text.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { PromotionPosterData } from '../../../shared/records';
import { downloadFile } from '../../../shared/screen/csv';
import { type Layer, openDialogLayer } from '../../../shared/screen/layer';
import { dialogRoot } from '../../../shared/screen/leaving';
import { toast } from '../../../shell/dialogs/notices';
import { language, tr } from '../../../shell/texts/language';
import { devices } from '../../../subsystems';

/**
 * Kept between calls so that opening a second poster closes the first.
 */
let shown: Layer | undefined;

/** Shows an offer's poster, to be printed or kept as a file. */
export function openPromotionPoster(data: PromotionPosterData): void {
  const { promotion, store } = data;
  const name = promotion.name || '';
  const drawing = globalThis.NalvoPromotionPoster?.svg(data, { idPrefix: 'promotion-preview', language: language() });
  const svg: string = drawing ?? data.svg ?? '';
  // A drawing that came with the data stays a picture: nothing in it can run.
  const poster = drawing ?? html`<img alt="${name}" src="data:image/svg+xml,${encodeURIComponent(svg)}">`;
  shown?.close();
  const layer = openDialogLayer({
    host: dialogRoot(),
    tr,
    title: tr('Promotion poster'),
    subtitle: [name, store.name].filter(Boolean).join(' · '),
    className: 'poster-layer',
    overForm: true,
    focus: '[data-poster-print]',
    body: html`<div class="poster-stage">${raw(poster)}</div>`,
    footer: html`<p class="quiet">${tr('QR opens the live menu for {x}.').replace('{x}', () => store.name ?? '')}</p>
      <button type="button" class="button" data-poster-download>${tr('Download SVG')}</button>
      <button type="button" class="button primary" data-poster-print>${tr('Print')}</button>`,
  });
  shown = layer;
  layer.root.querySelector('[data-poster-print]')!.addEventListener('click', () => print(name, poster));
  layer.root.querySelector('[data-poster-download]')!.addEventListener('click', () => {
    // Saves the drawing itself, not the img element that may stand for it on screen.
    downloadFile(`promotion-${slugOf(name)}.svg`, new Blob([svg], { type: 'image/svg+xml' }));
    toast(tr('Promotion poster downloaded.'));
  });
}

/**
 * Turns "Weekend Deal! 50%" into "weekend-deal-50". A name without Latin letters or digits, such
 * as "★", has no match and becomes "poster".
 */
export function slugOf(name: string): string {
  const words = name.toLowerCase().match(/[a-z\d]+/g);
  return words?.join('-') ?? 'poster';
}

function print(name: string, poster: Markup): void {
  // Gives null when the browser blocks the pop-up, which leads to the notice below. The fixed
  // window name makes a second print reuse the same window.
  const popup = window.open('', 'nalvo-promotion-poster', 'popup,width=820,height=980');
  if (popup) devices.writePrintPopup(popup, posterPage(name, poster));
  else toast(tr('Allow pop-ups to print the poster.'), 'error');
}

/** One sheet, also in browsers that add margins of their own to the page's. */
export function posterPage(name: string, poster: Markup): Markup {
  // The name is escaped by the template, while the poster goes in as markup. An A4 sheet is 210mm
  // wide, so side margins of 10mm leave the 190mm that the drawing may fill.
  return html`<!doctype html>
    <meta charset="utf-8">
    <title>${name} · ${tr('Promotion poster')}</title>
    <style>
      @page { size: A4 portrait; margin: 0; }
      body { display: grid; place-items: center; margin: 10mm 10mm 0; background: #ffffff; }
      svg, img { width: 100%; max-width: 190mm; height: auto; max-height: 270mm; }
      * { -webkit-print-color-adjust: exact; print-color-adjust: exact; }
    </style>
    ${raw(poster)}`;
}
