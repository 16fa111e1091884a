/*
 * Turns an item id, with whatever a scanned barcode settled, into a ticket line or an opened
 * product editor. The item must be sellable and a preset option or variant must still be among its
 * choices; otherwise nothing is added. What is left is weighed in one place: if somebody still has
 * to choose, measure or price something, the editor takes over, else the line goes straight into
 * the shared cart and the ticket is redrawn.
 */
import { optionCaption } from '../../shared/catalog/item-names';
import type { CartLine, Item, Option, Variant } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { namedToast, toast } from '../../shell/dialogs/notices';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr, trAbout } from '../../shell/texts/language';
import { refreshCart } from '../ticket/panel/refresh-cart';
import { syncCartMeta } from '../ticket/panel/ticket-header-fields';
import { posItemPrice, tierPrice } from '../ticket/prices/client-pricing';
import { measuredQuantity } from '../ticket/prices/line-measures';
import { refuseWhileSending } from '../ticket/ticket-state';
import { type ItemChoices, itemOptions, leastOrder, singleChoiceVariants } from './item-choices';
import { openPosProductEditor } from './product-editor/product-editor';
import { isOptionSoldOut } from './selling/sale-availability';
import { sellableItem } from './selling/sellable-item';

/** What a scanned barcode has already chosen. */
export interface ItemPreset {
  optionId?: number | null;
  variantId?: number | null;
  scanned?: boolean;
}

/** Puts an item on the ticket, or asks first for what has to be chosen. */
export async function addItem(itemId: number | string, preset: ItemPreset = {}): Promise<void> {
  // This comes before everything else, so a ticket that is being sent gets neither new header
  // values nor a new line.
  if (refuseWhileSending()) return;
  syncCartMeta();
  const item = sellableItem(itemId);
  if (!item) return;
  const choices = itemOptions(item);
  // Without a preset, a sole option is taken unasked. With two or more it stays undefined, which
  // later opens the editor.
  const option = preset.optionId ? rowById(choices.options, preset.optionId) : onlyOne(choices.options);
  if (preset.optionId && !option) {
    tellMissingOption(item, preset.optionId);
    return;
  }
  if (preset.variantId && !rowById(choices.variants, preset.variantId)) {
    toast(tr('The variant linked to this barcode is no longer available. Update its barcode.'), 'error');
    return;
  }
  if (needsChoice(item, choices, option, preset)) openPosProductEditor(item, choices, preset);
  else addLine(item, singleChoiceVariants(choices.variants), option);
}

/** Its barcode is wrong only when it wasn't the last one of them that was sold. */
function tellMissingOption({ name }: Item, id: number): void {
  // The search goes through all options of the register, since the item's own choices have just
  // failed to give this one.
  const option = rowById(state.posData!.options, id);
  if (option && isOptionSoldOut(option))
    namedToast([name, optionCaption(option), tr('Sold out')].filter(Boolean).join(' · '), 'error');
  else toast(tr('The option linked to this barcode is no longer available. Update the item barcode rule.'), 'error');
}

function onlyOne<Row>(rows: readonly Row[]): Row | undefined {
  return rows.length === 1 ? rows[0] : undefined;
}

function needsChoice(
  item: Item,
  { options, variants, toppings }: ItemChoices,
  option: Option | undefined,
  { scanned }: ItemPreset,
): boolean {
  const singles = singleChoiceVariants(variants);
  // One true condition is enough to open the editor. With three variants of which two are single
  // choices, 3 > 2 holds, so somebody has to pick; with two of two it doesn't.
  return (
    // Who scans one article after the other changes a price on the ticket's line, but has to type one that is missing.
    (can('item_prices', 'update') && !(scanned && tierPrice('none', item, singles, option))) ||
    !!state.cashierProfile?.behavior.print_label ||
    (options.length > 0 && !option) ||
    variants.length > singles.length ||
    toppings.length > 0 ||
    !!item.is_weighing_item ||
    !!item.is_time_item
  );
}

function addLine(item: Item, variants: Variant[], option: Option | undefined): void {
  const minimum = leastOrder(item, option);
  // The line starts at the least quantity that may be ordered, and the price, names and measure
  // are worked out for that same choice. `variant_id` holds just the first of `variant_ids`, or
  // null when there are none.
  const line: CartLine = {
    item_id: item.id,
    name: item.name,
    quantity: minimum,
    minimum,
    unitPrice: posItemPrice(item, variants, option),
    option_id: option?.id ?? null,
    optionName: optionCaption(option),
    variant_ids: variants.map(({ id }) => id),
    variant_id: variants[0]?.id ?? null,
    variantName: variants.map(({ name }) => name).join(' · '),
    toppings: [],
    measureText: measuredQuantity(item, minimum),
  };
  // The line has to be in the cart before the redraw, or the ticket would show without it.
  state.cart.push(line);
  refreshCart();
  namedToast(trAbout([item.name, line.optionName].filter(Boolean).join(' · '), '{x} added.'));
}
