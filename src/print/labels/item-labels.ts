import { lineOptionCaption } from '../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../shared/page/html';
import { isMeasured, saleMeasure } from '../../shared/prices/sale-units';
import type { PrintedComponent, PrintedLine, ReceiptData } from '../document/receipt-data';

const MOST_LABELS = 500;
const PAGE_STYLE_ID = 'fixed-label-page';

/** One piece of an order line, with its place among the line's stickers. */
export interface ItemLabel extends PrintedLine {
  label_index: number;
  label_count: number;
  /** It is a part of this set. */
  set_name?: string | undefined;
}

/** A sticker for each piece ordered; each part of a set is made by itself, and gets its own. */
export function itemLabelJobs({ order }: ReceiptData): ItemLabel[] {
  const labels: ItemLabel[] = [];
  for (const line of order.lines ?? []) {
    const parts = line.combo_items?.length ? line.combo_items.map(part => partOf(line, part)) : [line];
    const sets = parts[0] === line ? 1 : unitsOf(line);
    const label_count = sets * parts.reduce((count, part) => count + unitsOf(part), 0);
    if (labels.length + label_count > MOST_LABELS) throw new Error('Print labels in batches of 500 or fewer.');
    const ofOneSet = parts.flatMap(part => Array.from({ length: unitsOf(part) }, () => part));
    for (let index = 0; index < label_count; index++)
      labels.push({ ...onePiece(ofOneSet[index % ofOneSet.length]!), label_index: index + 1, label_count });
  }
  return labels;
}

/** A quantity such as 3.0000000000000004 is 3. What is weighed or timed is one piece, however many grams it has. */
function unitsOf(line: PrintedLine): number {
  return isMeasured(line) ? 1 : Math.max(1, Math.ceil(Number(line.quantity) - 1e-6) || 1);
}

function onePiece(line: PrintedLine): PrintedLine {
  return isMeasured(line) ? line : { ...line, quantity: 1 };
}

/** What was said of the whole set holds for its parts. */
function partOf(line: PrintedLine, part: PrintedComponent): PrintedLine & Pick<ItemLabel, 'set_name'> {
  const notes = [part.notes || part.component_notes, line.notes].filter(Boolean).join(' · ');
  return { ...part, item_name: part.item_name || part.name || '', notes, set_name: line.item_name };
}

/** What stands on a sticker, from the top. */
export function itemLabelText(label: ItemLabel, { store, order }: ReceiptData): string[] {
  const toppings = (label.toppings ?? []).map(({ name, topping_name }) => name || topping_name);
  const texts = [
    store?.name,
    order.order_number,
    label.item_name,
    lineOptionCaption(label),
    label.variant_name,
    toppings.filter(Boolean).join(', '),
    isMeasured(label) && saleMeasure(label),
    label.notes,
    label.set_name,
    `${label.label_index}/${label.label_count}`,
  ];
  return texts.filter((text): text is string => !!text);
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
