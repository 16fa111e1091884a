/*
 * Composes kitchen tickets in three forms: lines to prepare, changes to an earlier order, and
 * cancellations. The copy's selection steers this: revisionOf recognises a revision object, while
 * an array holds the ids of chosen lines. buildKitchenItems then builds items from the revision's
 * changes or from the order's lines. Both routes put the quantity before the item name, leave the
 * amount empty and end with the components of a combo.
 */
import { lineOptionCaption } from '../../shared/catalog/item-names';
import { saleMeasure } from '../../shared/prices/sale-units';
import { countOf } from '../../shared/quantity';
import type { KitchenRevision } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import {
  componentLines,
  countText,
  join,
  lineInstructions,
  printedItemName,
  toppingName,
  toppingNames,
} from './line-texts';
import { channelName, customerName, waiterRow } from './order-texts';
import type { PrintCopy } from './print-copy';
import { textIn } from './print-language';
import type { HeaderLine, OutletBlock, PrintDocument, PrintItem, PrintSection } from './print-model';
import { CANCELLATION_TEXT, LANGUAGE_NAMES } from './print-texts';
import type { PrintedChange, PrintedLine } from './receipt-data';
import { betweenRules, memo, present, rows } from './section-parts';

/** What changed in the kitchen's order, when that is what the ticket is about. */
export function revisionOf({ type, selection }: PrintCopy): KitchenRevision | null {
  // An array must be ruled out because it is an object too; it means a choice of lines, not a
  // revision. For other document types the result is null.
  return type === 'kitchen' && selection && !Array.isArray(selection) ? selection : null;
}

/** What to prepare, what has changed, or what not to prepare after all. */
export function composeKitchen(
  copy: PrintCopy,
  outlet: OutletBlock,
  hasLogo: boolean,
): Partial<Pick<PrintDocument, 'title'>> & { header: HeaderLine[]; sections: PrintSection[] } {
  const { order, flags, layout, language, term } = copy;
  const revision = revisionOf(copy);
  // With no revision this is false, so an ordinary ticket takes neither the stop heading nor the
  // reason note.
  const cancelled = revision?.type === 'cancellation';
  const text = (key: keyof (typeof CANCELLATION_TEXT)['en']) => textIn(CANCELLATION_TEXT, key, language);
  // The table part is false when the order has no table name, leaving the channel alone to say
  // where the order goes.
  const place = join([channelName(copy), order.table_name && `${term('table')} ${order.table_name}`]);
  const showsName = layout.show_store_name && outlet.name && hasLogo;

  // Spreading false adds no key, so the title from buildDocument survives unless the order is
  // cancelled. A title key holding undefined would overwrite it.
  return {
    ...(cancelled && { title: text('title') }),
    header: present<HeaderLine>([
      cancelled && { text: text('stop'), bold: true, size: 'large' },
      showsName && { text: outlet.name, bold: true, size: 'large' },
    ]),
    sections: betweenRules([
      [
        cancelled && { type: 'note', label: text('reason'), text: revision.reason ?? '', bold: true },
        rows(
          flags.order_number !== false && {
            left: term('order'),
            right: order.order_number ?? '',
            bold: true,
            emphasis: true,
          },
          { left: term('printed'), right: copy.time(copy.printTime) },
          { left: term('language'), right: (LANGUAGE_NAMES as Record<string, string>)[language] ?? language },
          place && { left: '', right: place, bold: true },
          flags.guests && { left: term('guests'), right: String(order.guest_count ?? 0) },
          waiterRow(copy),
          flags.customer && { left: term('customer'), right: customerName(copy) },
        ),
      ],
      [{ type: 'items', items: buildKitchenItems(copy), kitchen: true, large: flags.large_item_font === true }],
      [layout.show_order_note && memo(copy)],
    ]),
  };
}

function buildKitchenItems(copy: PrintCopy): PrintItem[] {
  const lines = copy.order.lines ?? [];
  const revision = revisionOf(copy);
  // A revision lists its own changes and ignores lines that did not change. Without a changes list
  // the ticket has no items.
  if (revision) return (revision.changes ?? []).map(change => changedItem(copy, revision, change, lines));
  // Ids are compared as numbers, so '12' matches 12. No selection means the whole order, but an
  // empty array is still a selection and prints no items.
  const chosen = Array.isArray(copy.selection) ? copy.selection.map(Number) : null;
  return lines.filter(line => !chosen || chosen.includes(Number(line.id))).map(line => orderedItem(copy, line));
}

function changedItem(
  copy: PrintCopy,
  { type }: KitchenRevision,
  change: PrintedChange,
  lines: PrintedLine[],
): PrintItem {
  const { term, language } = copy;
  // The change's fields override those of the ordered line, so line.quantity is the change's
  // quantity when it has one. If no line matches, the change alone must supply the name and
  // options.
  const line = { ...lines.find(({ id }) => sameId(id, change.line_id)), ...change };
  const delta = Number(change.delta ?? 0);
  const cancelled = type === 'cancellation';
  // Measures a given quantity instead of the line's own, because the name needs the size of the
  // difference and the details need the new total. A quantity of 0 gives no measure.
  const measured = (quantity: number) => {
    const measure = quantity && saleMeasure({ ...line, quantity, timed_session: undefined });
    return measure ? ` (${measure})` : '';
  };
  // A delta of -2 that leaves 1 prints the remove term with 2 in the name and 1 as the new
  // quantity in the details. The verb carries the direction, hence Math.abs below.
  const verb = cancelled ? textIn(CANCELLATION_TEXT, 'item', language) : term(delta > 0 ? 'add' : 'remove');
  // A cancellation omits the new quantity, as nothing of the item remains to be prepared.
  const details = join([
    lineOptionCaption(line),
    line.variant_name,
    ...(line.toppings ?? []).map(topping => toppingName(topping) && `+ ${toppingName(topping)}`),
    ...lineInstructions(copy, line),
    !cancelled && `${term('newQuantity')}: ${countText(change.quantity)}${measured(Number(change.quantity ?? 0))}`,
  ]);
  return {
    name: printedItemName(copy, line, `${verb} ${countText(Math.abs(delta))} × `, measured(Math.abs(delta))),
    amount: '',
    details: withComponents(copy, line, details),
  };
}

/** A combo's name doesn't tell the kitchen what the guest chose. */
function withComponents(copy: PrintCopy, line: PrintedLine, details: string): string {
  // Components go on lines of their own below the details, so both kinds of ticket show a combo's
  // contents alike.
  return join([details, ...componentLines(copy, line, true)], '\n');
}

function orderedItem(copy: PrintCopy, line: PrintedLine): PrintItem {
  // Here the line is measured as ordered, with its session left in place, unlike in changedItem.
  const measure = saleMeasure(line);
  const details = join([
    ...lineInstructions(copy, line),
    lineOptionCaption(line),
    copy.field(line, 'variant_name'),
    ...toppingNames(copy, line.toppings).map(name => `+ ${name}`),
    copy.flags.category && line.category_name,
  ]);
  // A count of 3 puts "3 × " before the name; the measure follows in brackets when there is one.
  return {
    name: printedItemName(copy, line, `${countText(countOf(line))} × `, measure && ` (${measure})`),
    amount: '',
    details: withComponents(copy, line, details),
  };
}
