/*
 * Works out the parts of a sold combo for its order line. partsCatalog gathers the menu rows that
 * belong to the combo's items, and comboParts has the register's own componentsForLine pick from
 * them what the guest asked for.
 */
import type { ComboCatalog } from '../../src/register/catalog/combo-builder/component-choices';
import { componentsForLine } from '../../src/register/catalog/combo-builder/line-components';
import type { Combo, Item, Option, OrderComboItem, OrderPayloadLine, Variant } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import { offeredToppings } from './offered-toppings';
import type { Service } from './service';

/** All that can be chosen of what a combo is made of. */
export function partsCatalog(service: Service, combo: Combo): ComboCatalog {
  const { records } = service;
  // A part without an item of its own adds no id.
  const ids = combo.items.flatMap(({ item_id }) => item_id ?? []);
  const ofItems = { where: { item_id: ids } };
  return {
    combos: [combo],
    items: records.list<Item & Row>('items', { ids }),
    options: records.list<Option & Row>('options', ofItems),
    variants: records.list<Variant & Row>('variants', ofItems),
    toppings: offeredToppings(service, ofItems),
  };
}

/** What the guest chose in a combo: the kitchen can't cook by the combo's name. */
export function comboParts(
  service: Service,
  combo: Combo | undefined,
  asked: OrderPayloadLine,
  lineId: number,
): OrderComboItem[] {
  if (!combo) return [];
  // Toppings are taken off the part here and live on in its variant name, where the kitchen reads
  // them.
  return componentsForLine(asked, partsCatalog(service, combo)).map(({ toppings = [], ...part }, index) => {
    // Two of a topping read "2× Keju", a single one just "Keju".
    const extras = toppings.map(({ name, quantity }) => (quantity > 1 ? `${quantity}× ${name}` : name));
    const variant_name = [part.variant_name, ...extras].filter(Boolean).join(' · ');
    return { ...part, id: lineId * 10 + index, order_line_id: lineId, variant_name };
  });
}
