import { html, type Markup, raw } from '../../shared/page/html';
import type { PrintDocument } from '../document/print-model';
import type { PrintSelection, ReceiptData } from '../document/receipt-data';
import { itemLabelJobs, itemLabelPicture, renderItemLabels } from '../labels/item-labels';
import type { Raster } from '../labels/label-commands';
import type { PictureSources } from '../paper/print-layout';
import { rasterizeSvg } from '../paper/raster';
import { assetDataUrl } from './asset-data-url';
import type { TicketJob } from './print-jobs';

/** One piece of paper of a document, before it is drawn. */
export interface Ticket {
  /** `lessFeedMm` of its blank end are left to the printer. */
  raster(lessFeedMm?: number): Promise<Raster>;
}

/** What one copy of a document prints, in order. `now` is the print time. */
export function ticketsOf(copy: ReceiptData, selection: PrintSelection, now: number): Ticket[] {
  if (copy.document.type === 'label') {
    return itemLabelJobs(copy).map(label => ({
      async raster() {
        const { svg, width, height } = itemLabelPicture(label, copy);
        return rasterizeSvg(svg, width, height);
      },
    }));
  }
  const renderer = globalThis.NalvoPrintRenderer!;
  return renderer.kitchenPrintJobs(copy, selection).map(job => ({
    async raster(lessFeedMm = 0) {
      const { model, pictures } = await composed(job, now);
      model.footerMarginMm = Math.max(0, model.footerMarginMm - lessFeedMm);
      const { svg, width, height } = renderer.renderSvg(model, pictures);
      return rasterizeSvg(svg, width, height);
    },
  }));
}

/** The same as pictures on paper-sized sheets, to show or for the system's print dialog. */
export async function sheetsOf(copy: ReceiptData, selection: PrintSelection, now: number): Promise<Markup[]> {
  if (copy.document.type === 'label') return [renderItemLabels(copy)];
  const renderer = globalThis.NalvoPrintRenderer!;
  const jobs = renderer.kitchenPrintJobs(copy, selection);
  return Promise.all(
    jobs.map(async job => {
      const { model, pictures } = await composed(job, now);
      return renderer.renderHtml(model, pictures);
    }),
  );
}

/** Several sheets print on a page each. */
export function onePageEach(sheets: Markup[]): Markup {
  if (sheets.length === 1) return sheets[0]!;
  return html`${raw(sheets.map(sheet => html`<section class="language-print-sheet">${raw(sheet)}</section>`))}`;
}

async function composed(
  { data, selection }: TicketJob,
  now: number,
): Promise<{ model: PrintDocument; pictures: PictureSources }> {
  const model = globalThis.NalvoPrintRenderer!.buildDocument(data, { selection, now });
  const code = model.sections.find(section => section.type === 'qr');
  const [logoHref, qrHref] = await Promise.all([assetDataUrl(model.logo?.url), assetDataUrl(code?.url)]);
  return { model, pictures: { logoHref, qrHref } };
}
