/*
 * Prices a guest's cart anew from another menu and decides whether its lines can still be had
 * there. Each line is matched to its combo or item by id, tested against the dine-in channel and
 * only then priced, so the price functions never get a product that is gone. Neither the cart nor
 * the menu is written to.
 */
import { isFixed } from '../../shared/catalog/combo-groups';
import type { Channel, GuestCartLine, PublicCombo, PublicItem, PublicMenuReply } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { lineItemPrice } from '../cart/guest-cart';
import { guestComboPrice } from '../catalog/menu-prices';
import { optionsLeft, variantsOnSale } from '../catalog/product-card';
import { tr } from '../frame/language';

/** The cart at the prices of a table's menu. Fails with the names of what can't be had there. */
export function cartForScannedTable(cart: readonly GuestCartLine[], reply: PublicMenuReply): GuestCartLine[] {
  // Gathers the names instead of stopping at the first, so that the guest learns of all of them at
  // once.
  const unavailable: string[] = [];
  const lines = cart.map(line => {
    const unitPrice = priceAtTable(line, reply);
    if (unitPrice === null) unavailable.push(line.name);
    // The old price only fills the field: a line that falls back on it has its name in
    // `unavailable`, so the error below comes before it could be returned.
    return { ...line, unitPrice: unitPrice ?? line.unitPrice };
  });
  if (unavailable.length)
    throw new Error(
      `${tr('Some cart items are unavailable at this table. Your cart was not changed.')}: ${unavailable.join(', ')}`,
    );
  return lines;
}

function priceAtTable(line: GuestCartLine, reply: PublicMenuReply): number | null {
  if (!isOffered(line, reply, 'dine_in')) return null;
  const [combo, item] = productOf(line, reply);
  // The `!` holds because `isOffered` has passed: without a combo, it found the item.
  return combo ? guestComboPrice(combo, line.combo_selections) : lineItemPrice(item!, line);
}

/**
 * A line with a `combo_id` is never looked up as an item. If its combo has gone, both places are
 * undefined and the line counts as not offered.
 */
function productOf(
  { combo_id, item_id }: GuestCartLine,
  { items, combos }: PublicMenuReply,
): [combo?: PublicCombo | undefined, item?: PublicItem | undefined] {
  if (combo_id) return [combos.find(({ id }) => sameId(id, combo_id))];
  return [undefined, items.find(({ id }) => sameId(id, item_id))];
}

/** Whether a menu still has all that was chosen; without a way to order, in any of them. */
export function isOffered(line: GuestCartLine, reply: PublicMenuReply, channel: Channel | null): boolean {
  const [combo, item] = productOf(line, reply);
  return combo ? hasCombo(combo, line, channel) : !!item && hasItem(item, line, channel);
}

/**
 * Without a list a product is served in every channel; an empty list serves none, unless no
 * channel is asked for.
 */
function isServed({ allowed_channels }: { allowed_channels?: Channel[] }, channel: Channel | null): boolean {
  return !allowed_channels || !channel || allowed_channels.includes(channel);
}

function hasCombo(combo: PublicCombo, { combo_selections = [] }: GuestCartLine, channel: Channel | null): boolean {
  const chosen = combo_selections.map(({ combo_item_id }) => combo_item_id);
  // Needed beside the filter below, which would silently drop a chosen part that has left the
  // combo.
  const isThere = chosen.every(id => combo.items.some(part => part.id === id));
  // Fixed parts come with the combo without being chosen, so one that is unavailable stops it. An
  // optional part that nobody chose does not.
  const parts = combo.items.filter(part => isFixed(part) || chosen.includes(part.id));
  return (
    !combo.sold_out &&
    isServed(combo, channel) &&
    isThere &&
    parts.every(part => part.available !== false && isServed(part, channel))
  );
}

function hasItem(item: PublicItem, line: GuestCartLine, channel: Channel | null): boolean {
  // A null id means that nothing was chosen and passes. Rows that are undefined count as empty, so
  // a real id, such as variant 3 of an item without variants, fails.
  const has = (rows: readonly { id: number }[] = [], wanted: readonly (number | null)[]) =>
    wanted.every(id => !id || rows.some(row => row.id === id));
  const variants = line.variant_ids.length ? line.variant_ids : [line.variant_id];
  const toppings = line.toppings.map(({ topping_id }) => topping_id);
  const isWhole =
    has(variantsOnSale(item), variants) && has(optionsLeft(item), [line.option_id]) && has(item.toppings, toppings);
  return !item.sold_out && isServed(item, channel) && isWhole;
}
