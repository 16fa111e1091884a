import { optionCaption } from '../../../shared/catalog/item-names';
import { CLOSED } from '../../../shared/closed-orders';
import { isOff } from '../../../shared/flags';
import { quantity } from '../../../shared/quantity';
import type {
  Item,
  OfflineModeStatus,
  Option,
  OrderComboItem,
  OrderPayloadLine,
  OrderTopping,
  SaleRules,
} from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { rowById } from '../../../shared/row-by-id';
import { stockPerSale } from '../../../shared/stock/goods-cost';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';

/** Why the device can't keep an order for the service; nothing when it can. */
export function deviceRefusal(status: OfflineModeStatus | null): Error | undefined {
  if (offline.zazavevoRequired() && !offline.nativeLanSupported()) {
    const message = tr('ZazaVevo cannot save orders without a live cashier connection.');
    return Object.assign(new CodedError('ZAZAVEVO_CASHIER_REQUIRED', message), { status: 409 });
  }
  if (offline.offlineStatusMatchesSession(status)) return undefined;
  return new Error(
    tr('The saved offline register does not match this employee and outlet. Reconnect and download it again.'),
  );
}

/**
 * Something that sold out while it stood on the ticket, or of which fewer are left: the service would refuse the order
 * when the kitchen has begun.
 */
export function soldOutRefusal(lines: SoldLine[]): Error | undefined {
  const { items, combos, options, toppings } = state.posData!;
  const used = usedStock();
  const needs = new Map<string, Need>();
  const need = (key: string, name: string, left: number, quantity: number) =>
    needs.set(key, { name, left, quantity: quantity + (needs.get(key)?.quantity ?? 0) });
  const want = (type: string, row: Sellable | undefined, quantity: number, name = row?.name) =>
    row && need(`${type} ${row.id}`, name!, leftOnSale(row), quantity);
  const sell = (item: Item | undefined, option: Option | undefined, quantity: number, ofOption = quantity) => {
    const size = optionCaption(option);
    const name = item && size ? `${item.name} (${size})` : (item ?? option)?.name;
    want('item', item, quantity);
    want('option', option, ofOption, name);
    const stock = stockOf(item, option);
    const left = stock && leftInStock(stock) - (used.get(stock) ?? 0);
    if (left !== undefined) need(`stock ${item?.id} ${size}`, name!, left, quantity);
  };
  for (const { item_id, combo_id, option_id, quantity, toppings: extras = [], combo_selections: parts = [] } of lines) {
    sell(rowById(items, item_id), rowById(options, option_id), quantity);
    want('combo', rowById(combos, combo_id), quantity);
    for (const extra of extras)
      want('topping', rowById(toppings, extra.topping_id), quantity * Number(extra.quantity || 1));
    for (const part of parts) {
      const own = rowById(rowById(combos, combo_id)?.items, part.combo_item_id);
      const count = quantity * part.quantity * Number(own?.quantity ?? 1);
      // Of sizes and toppings, a set uses up none.
      sell(rowById(items, own?.item_id), rowById(options, part.option_id), count, 0);
      for (const { topping_id } of part.toppings ?? []) want('topping', rowById(toppings, topping_id), 0);
    }
  }
  for (const { name, ...need } of needs.values()) {
    // Weights leave traces of binary fractions.
    const [left, wanted] = [quantity(need.left), quantity(need.quantity)];
    if (left <= 0) return new Error(`${name} is sold out.`);
    if (left < wanted) return new Error(`${name}: only ${stockNumber(left)} left.`);
  }
  return undefined;
}

interface Need {
  name: string;
  left: number;
  quantity: number;
}

function leftOnSale({ is_for_sale, sale_quantity_limit }: Sellable): number {
  return isOff(is_for_sale) ? 0 : (sale_quantity_limit?.remaining ?? Number.POSITIVE_INFINITY);
}

/** What open bills will take from the stocks, and what was paid here before the service has heard of it. */
function usedStock(): Map<Item | Option, number> {
  const used = new Map<Item | Option, number>();
  if (!sellsOnlyStock()) return used;
  const { items, options, orders } = state.posData!;
  const use = ({ item_id, option_id }: Pick<OrderComboItem, 'item_id' | 'option_id'>, quantity: number) => {
    const stock = stockOf(rowById(items, item_id), rowById(options, option_id));
    if (stock) used.set(stock, quantity + (used.get(stock) ?? 0));
  };
  // Rows of a list may come without their lines.
  for (const { status, offline_pending, lines = [] } of orders) {
    if (offline_pending ? status === 'cancelled' : CLOSED.includes(status)) continue;
    for (const line of lines) {
      use(line, line.quantity);
      for (const part of line.combo_items ?? []) use(part, part.quantity * line.quantity);
    }
  }
  return used;
}

/** The size that was sold has a stock, or the item itself. */
function stockOf(item: Item | undefined, option: Option | undefined): Item | Option | undefined {
  const stock = option?.stock_tracking_enabled ? option : item;
  return stock && countsStock(stock) ? stock : undefined;
}

/** An item that is sold in sizes counts none itself. */
function countsStock(row: Item | Option): boolean {
  return !!row.stock_tracking_enabled && !(row as Item).option_selection_required && sellsOnlyStock();
}

function sellsOnlyStock(): boolean {
  return state.cashierProfile?.behavior?.allow_negative_inventory === false;
}

function leftInStock(row: Item | Option): number {
  return Number(row.stock_quantity ?? 0) / ('sell_price' in row ? stockPerSale(row) : 1);
}

interface SoldLine
  extends Pick<OrderPayloadLine, 'quantity'>,
    Partial<Pick<OrderPayloadLine, 'item_id' | 'combo_id' | 'option_id' | 'combo_selections'>> {
  toppings?: Pick<OrderTopping, 'topping_id' | 'quantity'>[];
}

type Sellable = SaleRules & { id: number; name: string };
