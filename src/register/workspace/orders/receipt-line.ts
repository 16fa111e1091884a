/*
 * Turns one order line into a receipt row with its name, choices, count and amount. The choices
 * are first gathered into a single text, which is then turned into markup as a whole. The contents
 * of a combo follow as rows of their own after the line, not inside it.
 */
import { choicesMarkup } from '../../../shared/catalog/choices-markup';
import { lineOptionCaption } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { countOf } from '../../../shared/quantity';
import type { OrderComboItem, OrderLine } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { idr, stockNumber } from '../../../shell/texts/money-text';
import { placedLineName } from '../../ticket/placed-line-name';

/** A line of a placed order, with what a combo holds below it. */
export function cashierOrderReceiptLine(line: OrderLine): Markup {
  // Empty when nothing is known beyond the name; the small text below the name is then left out.
  const meta = cashierOrderMeta(line);
  return html`<div class="receipt-line">
    <span class="receipt-check" aria-hidden="true">✓</span>
    <span class="receipt-item">
      ${raw(placedLineName(line))}
      ${raw(!!meta && html`<small data-no-translate>${raw(choicesMarkup(meta))}</small>`)}
      ${raw(!!line.is_gift && html`<span class="badge good">${tr('Gift')}</span>`)}
    </span>
    <span class="figure">${stockNumber(countOf(line))}</span>
    <strong class="figure">${idr(line.line_total)}</strong>
  </div>${raw(line.combo_items?.map(component))}`;
}

/**
 * Has a count but no amount, because the combo's line above bears the price. The count is the
 * item's own quantity and is not multiplied by that of the line.
 */
function component({ item_name, option_name, variant_name, quantity }: OrderComboItem): Markup {
  return html`<div class="receipt-line component">
    <span class="receipt-item" data-no-translate>└ ${item_name}${!!option_name && ` / ${option_name}`}${raw(!!variant_name && html` <small>${variant_name}</small>`)}</span>
    <span class="figure">${stockNumber(quantity)}</span>
  </div>`;
}

/**
 * The shape that the line's variants are read as. Both names are optional, so the code below has
 * to cope with either missing.
 */
interface LineVariant {
  group_name?: string;
  variant_name?: string;
}

/** How a line was ordered, in one row of text. */
function cashierOrderMeta(line: OrderLine): string {
  // Entries without a variant name are dropped first. The group goes in front where there is one:
  // `Size` and `Large` give "Size: Large", without a group just "Large".
  const variants = ((line.variants ?? []) as LineVariant[])
    .filter(({ variant_name }) => variant_name)
    .map(({ group_name, variant_name }) => (group_name ? `${group_name}: ${variant_name}` : variant_name));
  // `topping_name` goes before `name`, and toppings with neither are dropped so that no stray
  // comma is left.
  const toppings = (line.toppings ?? []).map(({ topping_name, name }) => topping_name || name).filter(Boolean);
  // Empty parts are removed before joining, so no separator stands alone. A line of the category
  // Drinks with "Size: Large", two toppings and no other parts reads "Drinks · Size: Large ·
  // Pearl, Jelly". The line's own variant name is used only if the list gave none, which avoids
  // naming it twice.
  return [
    line.is_custom && tr('Custom item'),
    line.category_name,
    lineOptionCaption(line),
    ...(variants.length ? variants : [line.variant_name]),
    toppings.join(', '),
    line.notes,
  ]
    .filter(Boolean)
    .join(' · ');
}
