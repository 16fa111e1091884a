import type { Combo, Item, Option, OrderPayloadLine, Variant } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { notFound, ServiceError } from './service-error';

type Ids = (number | null | undefined)[];

export interface ChosenParts {
  item: (Item & Row) | undefined;
  combo: (Combo & Row) | undefined;
  option: (Option & Row) | undefined;
  variants: (Variant & Row)[];
}

/**
 * What a line is made of, on the menu of the time when it was sold. Without its size a dish would be another one, at
 * another price: what the office has deleted since is refused, not passed over.
 */
export function chosenParts({ records }: Service, asked: OrderPayloadLine, at: number): ChosenParts {
  const { item_id, combo_id, custom_item, option_id, variant_ids = [], toppings = [], combo_selections = [] } = asked;
  const rows = <Type extends Row>(type: string, ids: Ids): Type[] => {
    const wanted = ids.filter(id => id) as number[];
    return wanted.length ? records.list<Type>(type, { ids: wanted, at }) : [];
  };
  const [item] = rows<Item & Row>('items', [item_id]);
  const [combo] = item ? [] : rows<Combo & Row>('combos', [combo_id]);
  const name = (item ?? combo)?.name ?? custom_item?.name;
  if (name === undefined) throw notFound('An item of this order');

  const chosen = <Type extends Row>(type: string, ids: Ids): Type[] => {
    const found = rows<Type>(type, ids);
    if (found.length < new Set(ids.filter(Boolean).map(Number)).size) throw gone(name);
    return found;
  };
  const ofParts = (idsOf: (part: (typeof combo_selections)[number]) => Ids) => combo_selections.flatMap(idsOf);
  chosen('options', [option_id, ...ofParts(part => [part.option_id])]);
  chosen('variants', [...variant_ids, ...ofParts(part => part.variant_ids ?? [])]);
  const extras = [...toppings, ...combo_selections.flatMap(part => part.toppings ?? [])];
  chosen(
    'toppings',
    extras.map(({ topping_id }) => topping_id),
  );
  const parts = combo?.items.map(({ id }) => Number(id)) ?? [];
  const hasParts = combo_selections.every(({ combo_item_id }) => parts.includes(Number(combo_item_id)));
  // What was sold before the combo was changed has been served.
  if (combo && !hasParts && at >= Number(combo.update_time)) throw gone(combo.name);
  return {
    item,
    combo,
    option: rows<Option & Row>('options', [option_id])[0],
    variants: rows<Variant & Row>('variants', variant_ids),
  };
}

function gone(name: string): ServiceError {
  // A guest's order can't be opened on a ticket.
  const message = `${name}: something that was chosen is no longer on the menu. Order it again with another choice.`;
  return new ServiceError(409, 'MENU_CHANGED', message);
}
