import type { ItemTopping, Topping } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import type { Listing } from './store/record-filter';

type Link = Row & Pick<ItemTopping, 'item_id' | 'required' | 'max_quantity'> & { topping_id: number };

/**
 * The toppings of items, each once for every item that offers it. The item only says how it is offered: name, price and
 * all else are the topping's own, as they are now.
 */
export function offeredToppings({ records }: Service, listing: Listing): (ItemTopping & Row)[] {
  const links = records.list<Link>('item-toppings', listing);
  const ids = [...new Set(links.map(({ topping_id }) => topping_id))];
  const toppings = new Map(records.list<Topping & Row>('toppings', { ids }).map(topping => [topping.id, topping]));
  return links.flatMap(({ topping_id, item_id, required, max_quantity }) => {
    const topping = toppings.get(topping_id);
    if (!topping) return [];
    const { sale_quantity_limit = null } = topping;
    const offer = { ...(required !== undefined && { required }), ...(max_quantity !== undefined && { max_quantity }) };
    return [{ ...topping, sale_quantity_limit, item_id, ...offer }];
  });
}
