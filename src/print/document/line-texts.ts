import { lineOptionCaption } from '../../shared/catalog/item-names';
import { money } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { type Measured, saleMeasure } from '../../shared/prices/sale-units';
import { quotedNote } from '../../shared/printing/written-notes';
import { countOf, quantity } from '../../shared/quantity';
import type { PrintCopy } from './print-copy';
import { fieldIn, languageList, textIn } from './print-language';
import { LINE_TEXT } from './print-texts';
import type { PrintedComponent, PrintedLine, PrintedTopping } from './receipt-data';
import type { Maybe } from './section-parts';

type Named = PrintedLine | PrintedComponent;

export function join(parts: Maybe<string>[], separator = ' · '): string {
  return parts.filter(Boolean).join(separator);
}

/** Papers write a count with a point in every language; only measures have a comma. */
export function countText(value: number | null | undefined): string {
  return String(quantity(Number(value ?? 0)));
}

export function quantityLabel(line: Measured): string {
  const measure = saleMeasure(line);
  return `${countText(countOf(line))}×${measure && ` (${measure})`}`;
}

/** An item's name, and below it the same in another language where the template asks for it. */
export function printedItemName({ flags, language }: PrintCopy, line: Named, prefix = '', suffix = ''): string {
  if (!flags.bilingual) return prefix + fieldIn(line, 'item_name', languageList(language)[0]!) + suffix;
  const second =
    line.item_bilingual_name ?? line.bilingual_name ?? line.item_name_zh ?? line.item_name_ko ?? line.item_name_ja;
  const [first = '', other] = new Set([line.item_name, second].map(name => String(name ?? '').trim()).filter(Boolean));
  return join([prefix + first + suffix, other], '\n');
}

export function lineName(copy: PrintCopy, line: PrintedLine): string {
  const box = copy.flags.checker ? '□ ' : '';
  const quantity = quantityLabel(line);
  return copy.isFinancial && !copy.flags.quantity_first
    ? printedItemName(copy, line, box, ` ${quantity}`)
    : printedItemName(copy, line, `${box}${quantity} `);
}

/** What whoever prepares or packs the line must know. */
export function lineInstructions({ language }: PrintCopy, line: PrintedLine): string[] {
  const marks = [
    line.is_takeaway && textIn(LINE_TEXT, 'takeaway', language),
    line.is_gift && textIn(LINE_TEXT, 'gift', language),
    line.kitchen_hold && textIn(LINE_TEXT, 'hold', language),
    quotedNote(line.notes, textIn(LINE_TEXT, 'note', language)),
  ];
  const memos = (line.combo_items ?? []).map(part =>
    quotedNote(part.notes || part.component_notes, part.item_name || part.name),
  );
  return [...marks, ...memos].filter((text): text is string => !!text);
}

/** A combo's parts, a line each; the kitchen also needs to know in which size and variant. */
export function componentLines(copy: PrintCopy, line: PrintedLine, withChoices = false): string[] {
  return (line.combo_items ?? []).map(part => {
    const name = printedItemName(copy, { ...part, item_name: part.item_name || part.name || '' });
    const choices = withChoices ? [lineOptionCaption(part), copy.field(part, 'variant_name')] : [];
    return join([`${quantityLabel(part)} ${name}`, ...choices]);
  });
}

export function toppingNames(copy: PrintCopy, toppings: PrintedTopping[] | undefined): string[] {
  return (toppings ?? []).map(topping => copy.field(topping, 'name') || toppingName(topping)).filter(Boolean);
}

export function toppingName({ name, topping_name }: PrintedTopping): string {
  return name || topping_name || '';
}

export function lineDetails(copy: PrintCopy, line: PrintedLine): string {
  const { flags, layout, type } = copy;
  const instructions = lineInstructions(copy, line);
  if (copy.isFinancial && layout.item_layout !== 'detailed') return join(instructions);
  const showsPrices = copy.showsAmounts && type !== 'qr-request';
  return join([
    ...instructions,
    lineOptionCaption(line),
    copy.field(line, 'variant_name'),
    toppingNames(copy, line.toppings).join(', '),
    showsPrices && flags.unit_price && `${idr(line.unit_price)} × ${countText(line.quantity)}`,
    showsPrices &&
      (flags.discount_details || showsReduced(copy)) &&
      line.discount_amount &&
      `${copy.term('discount')}: ${idr(line.discount_amount)}`,
    flags.category && line.category_name,
  ]);
}

/** A reduced amount says by how much: the subtotal is before discounts, and the lines have to add up to it. */
function showsReduced({ isFinancial, flags }: PrintCopy): boolean {
  return isFinancial && flags.after_discount !== false;
}

/** Promotions come off below the subtotal, to which the lines add up. */
export function amountForLine({ flags }: PrintCopy, { line_total, discount_amount }: PrintedLine): string {
  const before = flags.after_discount === false ? Number(discount_amount ?? 0) : 0;
  return idr(money(Number(line_total ?? 0) + before));
}
