import type { Order, OrderLine, OrderPayloadLine } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';
import type { Entry } from '../local-register/sync-entry';
import { sellInstead } from '../replay/price-approvals';

/** Something that was ordered here, as the service was asked for it and as it stands on the bill. */
export interface Dish {
  asked: OrderPayloadLine;
  made: OrderLine | undefined;
  name: string;
}

/** What an entry orders. */
export function dishesOf(entry: Entry): Dish[] {
  const isOrder = entry.kind === 'order';
  const lines = (isOrder ? entry.order.payload.lines : entry.change.request.body['lines']) as OrderPayloadLine[];
  const bill = isOrder ? entry.order.localOrder : (entry.change.optimistic?.data as Order | undefined);
  // What is added stands last.
  const made = bill?.lines.slice(-lines.length) ?? [];
  return lines.map((asked, place) => {
    const name = asked.custom_item?.name ?? made[place]?.item_name ?? '';
    return { asked, made: made[place], name };
  });
}

/**
 * Guests have eaten what the office took off the menu meanwhile, and have paid: it is sold under its name and at its price as
 * an item of its own. False when an admin didn't agree.
 */
export async function sellAsCustomItems(entry: Entry): Promise<boolean> {
  const dishes = dishesOf(entry).filter(({ asked }) => !asked.custom_item);
  const gone = await withoutProduct(dishes);
  const isChosen = ({ asked }: Dish) =>
    !!(asked.option_id || asked.variant_ids?.length || asked.toppings?.length || asked.combo_selections?.length);
  // Else it is something about them that is gone.
  for (const dish of gone.length ? gone : dishes.filter(isChosen)) await sellAsCustomItem(dish);
  return true;
}

async function withoutProduct(dishes: Dish[]): Promise<Dish[]> {
  const left = async (kind: 'items' | 'combos', ids: number[]) => {
    if (!ids.length) return [];
    const address = `/api/resources/${kind}?store_id=${state.storeId}&ids=${ids}`;
    return (await api<{ data: { id: number }[] }>(address, { offlineReplay: true })).data;
  };
  const idsOf = (field: 'item_id' | 'combo_id') => dishes.flatMap(({ asked }) => Number(asked[field]) || []);
  const [items, combos] = await Promise.all([left('items', idsOf('item_id')), left('combos', idsOf('combo_id'))]);
  return dishes.filter(({ asked: { item_id, combo_id } }) => {
    const [rows, id] = combo_id ? [combos, combo_id] : [items, item_id];
    return !rows.some(row => sameId(row.id, id));
  });
}

async function sellAsCustomItem({ asked, made, name }: Dish): Promise<void> {
  const { is_gift, quantity, notes = '', is_takeaway, kitchen_hold, guest_id } = asked;
  const chosen = [name, made?.option_name, made?.variant_name].filter(Boolean).join(' · ');
  const line: OrderPayloadLine = {
    quantity,
    notes,
    is_gift,
    is_takeaway,
    kitchen_hold,
    guest_id,
    item_id: null,
    combo_id: null,
    variant_ids: [],
    toppings: [],
    combo_selections: [],
    custom_item: { name: chosen, category_id: made?.category_id ?? null },
    unit_price_override: Number(made?.unit_price ?? 0),
  };
  const price_approval_token = await ticket.approveLinePrice(line, made);
  sellInstead(asked, { ...line, ...(price_approval_token && { price_approval_token }) });
}
