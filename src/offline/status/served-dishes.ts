import { billIdIn } from '../../shared/bills';
import { deepCopy } from '../../shared/deep-copy';
import type { Order, OrderLine, OrderPayloadLine } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { serviceBillId } from '../../shell/known-bills';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { registerCatalog, ticket } from '../../subsystems';
import { newQuantities } from '../changes/line-quantities';
import { withServedPromotions } from '../copy/served-promotions';
import { offlineQueuedMutations } from '../device-queues';
import { offlineData } from '../offline-data';
import { isAddition } from '../replay/change-life';
import { sellInstead } from '../replay/lines-put-right';
import { billsOfOrder, type Entry, toldBill } from '../saved-entries';

/** Something that was ordered here, as the service was asked for it and as it stands on the bill. */
export interface Dish {
  asked: OrderPayloadLine;
  made: OrderLine | undefined;
  name: string;
}

export function hasDishes(entry: Entry): boolean {
  return entry.kind === 'order' || isAddition(entry.change);
}

/** What an entry orders. */
export function dishesOf(entry: Entry): Dish[] {
  const isOrder = entry.kind === 'order';
  const lines = (isOrder ? entry.order.payload.lines : entry.change.request.body['lines']) as OrderPayloadLine[];
  // What is added stands last.
  const made = toldBill(entry)?.lines.slice(-lines.length) ?? [];
  return lines.map((asked, place) => {
    const name = asked.custom_item?.name ?? made[place]?.item_name ?? '';
    return { asked, made: made[place], name };
  });
}

/** What stands on a bill that the service has refused: whatever was added or changed since waits behind its order. */
export async function dishesOnBill(entry: Extract<Entry, { kind: 'order' }>): Promise<Dish[]> {
  const waiting = await offlineQueuedMutations();
  const bills = billsOfOrder(entry.order, waiting);
  const later = waiting.filter(({ request: { path } }) => path.endsWith('/lines') && bills.includes(billIdIn(path)));
  const added = later.filter(isAddition).map((change): Entry => ({ kind: 'mutation', id: change.mutationId, change }));
  const changes = later.filter(change => !isAddition(change));
  const quantities = new Map(changes.flatMap(({ request }) => [...newQuantities(request.body)]));
  return [entry, ...added].flatMap(dishesOf).flatMap(dish => {
    const quantity = quantities.get(Number(dish.made?.id)) ?? dish.asked.quantity;
    return quantity > 0 ? [{ ...dish, asked: { ...dish.asked, quantity } }] : [];
  });
}

/** Entries with a dish that the office has deleted, as last read. */
let offMenu = new Set<string>();

export function isOffMenu(entry: Entry): boolean {
  return offMenu.has(entry.id);
}

export async function readOffMenu(entries: readonly Entry[]): Promise<void> {
  const ordered = entries.filter(hasDishes).map(entry => ({ id: entry.id, dishes: dishesOf(entry) }));
  const gone = new Set(await withoutProduct(ordered.flatMap(({ dishes }) => dishes)));
  offMenu = new Set(ordered.filter(({ dishes }) => dishes.some(dish => gone.has(dish))).map(({ id }) => id));
}

async function withoutProduct(dishes: Dish[]): Promise<Dish[]> {
  const left = async (kind: 'items' | 'combos', ids: number[]) => {
    if (!ids.length) return [];
    const address = `/api/resources/${kind}?store_id=${state.storeId}&ids=${[...new Set(ids)]}`;
    return (await api<{ data: { id: number }[] }>(address, { offlineReplay: true })).data;
  };
  const idsOf = (field: 'item_id' | 'combo_id') => dishes.flatMap(({ asked }) => Number(asked[field]) || []);
  const [items, combos] = await Promise.all([left('items', idsOf('item_id')), left('combos', idsOf('combo_id'))]);
  return dishes.filter(({ asked: { item_id, combo_id, custom_item } }) => {
    const [rows, id] = combo_id ? [combos, combo_id] : [items, item_id];
    return !custom_item && !rows.some(row => sameId(row.id, id));
  });
}

/**
 * Guests have eaten what the office took off the menu meanwhile, and have paid: it is sold under its name and at its price as
 * an item of its own, if their bill stays what it was. False when an admin didn't agree.
 */
export async function sellAsCustomItems(entry: Entry): Promise<boolean> {
  const gone = await withoutProduct(dishesOf(entry));
  await requireSameTotal(entry, gone);
  for (const dish of gone) await sellAsCustomItem(dish);
  return true;
}

/** A custom item has the outlet's taxes and no offer: what was untaxed, or had one, would leave a rest that nobody pays. */
async function requireSameTotal(entry: Entry, gone: Dish[]): Promise<void> {
  const told = toldBill(entry);
  const bill = entry.kind === 'order' ? deepCopy(told!) : await servedBill(entry.change.request.path);
  const known = entry.kind === 'order' ? [] : bill.lines;
  const lines = dishesOf(entry).flatMap(({ made }) => (made ? [made] : []));
  const sold = lines.map(line => (gone.some(({ made }) => made === line) ? asCustom(line) : line));
  const { capturedAt } = entry.kind === 'order' ? entry.order : entry.change;
  // What is on the screen may lack the outlet's fees and offers; a change meanwhile overtakes the reading.
  const data = await withServedPromotions((await registerCatalog.posData(true, true)) ?? offlineData()!);
  const { grand_total } = ticket.repriceLocalOrder(bill, [...known, ...sold], capturedAt, data);
  if (Math.abs(grand_total - Number(told?.grand_total)) < 0.01) return;
  const text = tr(OTHER_TOTAL)
    .replace('{amount}', idr(grand_total))
    .replace('{told}', idr(Number(told?.grand_total)));
  throw new Error(text);
}

const OTHER_TOTAL =
  'As a custom item, the bill would come to {amount} instead of {told}. Give the money back first, then put the items back on a ticket.';

async function servedBill(path: string): Promise<Order> {
  const known = serviceBillId({ id: billIdIn(path) });
  const { data } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${known}`, { offlineReplay: true });
  return data;
}

function asCustom(line: OrderLine): OrderLine {
  const nothing = { item_id: null, combo_id: null, option_id: null, variant_ids: [], toppings: [], combo_items: [] };
  return { ...line, ...nothing, is_custom: true, is_non_discounted: false };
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
