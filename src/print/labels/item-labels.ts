import { lineOptionCaption } from '../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../shared/page/html';
import { isMeasured, saleMeasure } from '../../shared/prices/sale-units';
import { quotedNote } from '../../shared/printing/written-notes';
import { quantity } from '../../shared/quantity';
import type { PrintedComponent, PrintedLine, ReceiptData } from '../document/receipt-data';

const MOST_LABELS = 500;
const PAGE_STYLE_ID = 'fixed-label-page';

/** One piece of an order line, with its place among the line's stickers. */
export interface ItemLabel extends PrintedLine {
  label_index: number;
  label_count: number;
}

/** A sticker for each piece ordered. A set is one: its parts go into the same box. */
export function itemLabelJobs({ order }: ReceiptData): ItemLabel[] {
  const labels: ItemLabel[] = [];
  for (const line of order.lines ?? []) {
    const label_count = piecesOf(line);
    if (labels.length + label_count > MOST_LABELS) throw new Error('Print labels in batches of 500 or fewer.');
    const piece = isMeasured(line) ? line : { ...line, quantity: 1 };
    for (let label_index = 1; label_index <= label_count; label_index++)
      labels.push({ ...piece, label_index, label_count });
  }
  return labels;
}

/** A quantity such as 3.0000000000000004 is 3. What is weighed or timed is one piece, however many grams it has. */
function piecesOf(line: PrintedLine): number {
  return isMeasured(line) ? 1 : Math.max(1, Math.ceil(Number(line.quantity) - 1e-6) || 1);
}

/** What stands on a sticker, from the top. */
export function itemLabelText(label: ItemLabel, { store, order }: ReceiptData): string[] {
  const toppings = (label.toppings ?? []).map(({ name, topping_name }) => name || topping_name);
  const parts = label.combo_items ?? [];
  const texts = [
    store?.name,
    order.order_number,
    label.item_name,
    lineOptionCaption(label),
    // A set's own tells the same as its parts.
    !parts.length && label.variant_name,
    toppings.filter(Boolean).join(', '),
    isMeasured(label) && saleMeasure(label),
    ...parts.map(partText),
    quotedNote(label.notes),
    `${label.label_index}/${label.label_count}`,
  ];
  return texts.filter((text): text is string => !!text);
}

function partText(part: PrintedComponent): string {
  const name = `${quantity(Number(part.quantity ?? 1))}× ${part.item_name || part.name || ''}`;
  const notes = quotedNote(part.notes || part.component_notes);
  return [name, lineOptionCaption(part), part.variant_name, notes].filter(Boolean).join(' · ');
}

/** One sticker as a picture, for the printer of the document. */
export function itemLabelPicture(label: ItemLabel, data: ReceiptData) {
  if (!globalThis.NalvoLabelPrinter) throw new Error('The label printer did not load. Reload this page.');
  return globalThis.NalvoLabelPrinter.svg(itemLabelText(label, data), data.profile?.printer_device);
}

/** Every sticker at its own size, each on a page of its own. */
export function renderItemLabels(data: ReceiptData): Markup {
  const pictures = itemLabelJobs(data).map(label => itemLabelPicture(label, data));
  if (pictures[0]) setPageSize(pictures[0]);
  // Unlike other documents these are text in the page, which would translate an item called "Water".
  const stickers = pictures.map(
    ({ svg }) => html`<article class="thermal-receipt item-label" data-no-translate>${raw(svg)}</article>`,
  );
  return html`${raw(stickers)}`;
}

function setPageSize({ width_mm, height_mm }: { width_mm: number; height_mm: number }): void {
  let style = document.getElementById(PAGE_STYLE_ID);
  if (!style) {
    style = document.createElement('style');
    style.id = PAGE_STYLE_ID;
    document.head.append(style);
  }
  const size = `width: ${width_mm}mm; height: ${height_mm}mm;`;
  style.textContent = `
    .item-label { ${size} min-height: 0; padding: 0; overflow: hidden; }
    .item-label svg { display: block; width: 100%; height: 100%; }
    @media print {
      @page { size: ${width_mm}mm ${height_mm}mm; margin: 0; }
      body { margin: 0; }
      .item-label:not(:last-child) { break-after: page; }
    }`;
}
