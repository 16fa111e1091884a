/*
 * Turns the lines that a guest asked for into two lists of the same order: lines for the register
 * and items with a readable caption. Each line is looked up in the menu on offer, as a combo if it
 * names one and else as a single item, and then goes through the check for its kind. What is
 * missing, sold out or not for this channel throws a 409, and a quantity out of range a 422, so
 * one bad line fails the whole order.
 */
import { isFixed } from '../../../../../src/shared/catalog/combo-groups';
import { optionCaption } from '../../../../../src/shared/catalog/item-names';
import { isOff } from '../../../../../src/shared/flags';
import type { Channel, ComboItem, OrderPayloadLine, PublicCombo, PublicItem } from '../../../../../src/shared/records';
import type { GuestOrderLine } from '../../../../../src/shared/requests/service/guests';
import type { GuestRequest } from '../../../live/guest-requests';
import { ServiceError } from '../../../service-error';

type Offered = { items: PublicItem[]; combos: PublicCombo[] };
/** What something is called that is no longer on the menu. */
type NameOf = (type: 'items' | 'combos' | 'options' | 'variants' | 'toppings', id: number) => string | undefined;

/** What a guest ordered, for the register and for people to read. Fails for what can't be had now. */
export function chosenDishes(
  asked: GuestOrderLine[],
  menu: Offered,
  channel: Channel,
  nameOf: NameOf,
): Required<Pick<GuestRequest, 'lines' | 'items'>> {
  // Both lists come from the same dishes, so place 0 in one is place 0 in the other. Callers may
  // pair them by index.
  const dishes = asked.map(line => chosenDish(line, menu, channel, nameOf));
  return { lines: dishes.map(({ line }) => line), items: dishes.map(({ item }) => item) };
}

function chosenDish(asked: GuestOrderLine, { items, combos }: Offered, channel: Channel, nameOf: NameOf) {
  const product = asked.combo_id
    ? combos.find(({ id }) => id === asked.combo_id)
    : items.find(({ id }) => id === asked.item_id);
  const quantity = Number(asked.quantity);
  // Without a product the defaults apply, so the error can still name the dish through nameOf. An
  // item that lists no channels is sold on the one asked for.
  const {
    name = nameOf(asked.combo_id ? 'combos' : 'items', Number(asked.combo_id ?? asked.item_id)) ??
      'An item of this order',
    allowed_channels = [channel],
    sold_out,
    min_order,
  } = product ?? {};
  if (!product || sold_out || !allowed_channels.includes(channel)) throw unavailable(name);
  // A quantity of 1.5 or a text such as "two" is no integer and fails. With a min_order of 3, a
  // quantity of 2 fails and 3 passes; without one the least is 1.
  if (!Number.isInteger(quantity) || quantity < Number(min_order ?? 1) || quantity > 999_999)
    throw new ServiceError(422, 'QUANTITY', `${name}: this quantity cannot be ordered.`);
  // A combo is told from an item by having parts. The details are taken out here so that they
  // don't end up in the register's line.
  const { details, ...chosen } = 'items' in product ? comboChoice(product, asked) : itemChoice(product, asked, nameOf);
  const plain = { custom_item: null, is_gift: false, is_takeaway: false, kitchen_hold: false, guest_id: '' };
  const line: OrderPayloadLine = {
    combo_id: asked.combo_id ?? null,
    item_id: asked.combo_id ? null : (asked.item_id ?? null),
    ...plain,
    ...chosen,
    quantity,
    notes: String(asked.notes ?? '').slice(0, 500),
  };
  // A combo has a null item_id in its line, which becomes 0 for the reader's item. Empty details
  // are dropped before the rest is joined.
  return { line, item: { item_id: line.item_id ?? 0, name, quantity, details: details.filter(Boolean).join(' · ') } };
}

type Choice = Pick<OrderPayloadLine, 'option_id' | 'variant_ids' | 'toppings' | 'combo_selections'> & {
  details: (string | undefined)[];
};

function itemChoice(
  item: PublicItem,
  { option_id, variant_ids = [], toppings = [] }: GuestOrderLine,
  nameOf: NameOf,
): Choice {
  // Finds a chosen row on the item itself, not in the whole catalog, so an option of some other
  // dish is refused too.
  const known = <Type extends 'options' | 'variants' | 'toppings'>(type: Type, id: number) => {
    const rows: readonly NonNullable<PublicItem[Type]>[number][] = item[type] ?? [];
    const row = rows.find(row => row.id === id);
    // The guest can have the same without it.
    if (!row) throw unavailable([item.name, nameOf(type, id)].filter(Boolean).join(': '));
    return row;
  };
  const option = option_id ? known('options', option_id) : undefined;
  // An unknown option has already thrown above, so this is for a required option that the guest
  // left out.
  if (!option && item.option_selection_required) throw unavailable(item.name);
  const variants = variant_ids.map(id => known('variants', id));
  if (variants.some(({ is_for_sale }) => isOff(is_for_sale))) throw unavailable(item.name);
  // The name and price come from the menu, whatever the guest sent with the topping. Quantities
  // are cut to whole numbers of at least 1: 2.9 gives 2, while 0, -3 and "x" give 1.
  const extras = toppings.map(({ topping_id, quantity = 1 }) => {
    const { name, price } = known('toppings', topping_id);
    return { topping_id, name, price: Number(price ?? 0), quantity: Math.max(1, Math.trunc(Number(quantity)) || 1) };
  });
  return {
    option_id: option?.id ?? null,
    variant_ids,
    toppings: extras,
    combo_selections: [],
    details: [optionCaption(option), ...[...variants, ...extras].map(({ name }) => name)],
  };
}

function comboChoice(combo: PublicCombo, { combo_selections = [] }: GuestOrderLine): Choice {
  const chosen = combo_selections.map(({ combo_item_id, quantity }) => ({
    combo_item_id,
    quantity: Math.max(1, Math.trunc(Number(quantity)) || 1),
  }));
  // Zero means that the part wasn't chosen. If a part is sent twice, the first entry counts.
  const countOf = (id: number) => chosen.find(({ combo_item_id }) => combo_item_id === id)?.quantity ?? 0;
  // Fixed parts belong to the combo even if the guest sent nothing for them; others need a choice.
  const parts = combo.items.filter(part => isFixed(part) || countOf(part.id));
  // A selection that matches no part of this combo fails the whole combo, instead of being dropped
  // unseen.
  const isWhole = chosen.every(({ combo_item_id }) => parts.some(({ id }) => id === combo_item_id));
  if (!isWhole || parts.some(({ available }) => available === false)) throw unavailable(combo.name);
  // A part that comes 2 at a time and was chosen 3 times reads "6×". A fixed part without a choice
  // counts once.
  const details = parts.map(part => `${part.quantity * (countOf(part.id) || 1)}× ${part.name}`);
  // What the phone didn't ask stays open: without it, the kitchen would read the first value of each choice.
  const selections = (parts as Pick<ComboItem, 'id' | 'variant_id'>[]).map(({ id, variant_id }) => ({
    combo_item_id: id,
    quantity: countOf(id) || 1,
    variant_ids: variant_id ? [variant_id] : [],
    option_id: null,
    toppings: [],
    notes: '',
  }));
  // The parts are joined with commas into one entry, so chosenDish has nothing left to put its own
  // separator between.
  return { variant_ids: [], toppings: [], combo_selections: selections, details: [details.join(', ')] };
}

function unavailable(name: string): ServiceError {
  return new ServiceError(409, 'ITEM_UNAVAILABLE', `${name} is not available now.`);
}
