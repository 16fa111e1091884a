import { isOpenBill } from '../../../shared/bills';
import { optionCaption } from '../../../shared/catalog/item-names';
import { isOff } from '../../../shared/flags';
import { quantity } from '../../../shared/quantity';
import type {
  OfflineModeStatus,
  OrderComboItem,
  OrderPayloadLine,
  OrderTopping,
  SaleRules,
} from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { rowById } from '../../../shared/row-by-id';
import { type GoodsRow, type GoodsType, goodsUsed, withParts } from '../../../shared/stock/sold-goods';
import { currentStore } from '../../../shell/current-outlet';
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
  // The service takes whatever a device has kept for it: nobody else would stop a closed outlet.
  if (isOff(currentStore()?.active)) return new Error(tr('This outlet is closed. Its owner can open it again.'));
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
  const sell = ({ item_id, option_id, variant_ids }: Choice, quantity: number, ofOption = quantity) => {
    const [item, option] = [rowById(items, item_id), rowById(options, option_id)];
    const size = optionCaption(option);
    const name = item && size ? `${item.name} (${size})` : (item ?? option)?.name;
    want('item', item, quantity);
    want('option', option, ofOption, name);
    if (!used || !name) return;
    for (const { type, id, quantity: each } of goodsUsed({ item_id, option_id, variant_ids, quantity: 1 }, goodsRow)) {
      const row = goodsRow(type, id)!;
      const left = (Number(row.stock_quantity ?? 0) - (used.get(`${type} ${id}`) ?? 0)) / each;
      need(`stock ${type} ${id}`, type === 'variants' && item ? `${item.name} (${row.name})` : name, left, quantity);
    }
  };
  for (const { combo_id, quantity, toppings: extras = [], combo_selections: parts = [], ...line } of lines) {
    sell(line, quantity);
    want('combo', rowById(combos, combo_id), quantity);
    for (const extra of extras)
      want('topping', rowById(toppings, extra.topping_id), quantity * Number(extra.quantity || 1));
    for (const part of parts) {
      const own = rowById(rowById(combos, combo_id)?.items, part.combo_item_id);
      const count = quantity * part.quantity * Number(own?.quantity ?? 1);
      // Of sizes and toppings, a set uses up none.
      sell({ ...part, item_id: own?.item_id }, count, 0);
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

/**
 * What open bills will take from the stocks, and what was paid here before the service has heard of it. Nothing where the
 * outlet sells below zero.
 */
function usedStock(): Map<string, number> | undefined {
  if (state.cashierProfile?.behavior?.allow_negative_inventory !== false) return undefined;
  const used = new Map<string, number>();
  // Rows of a list may come without their lines.
  for (const { status, closed_time, offline_pending, lines = [] } of state.posData!.orders) {
    if (offline_pending ? status === 'cancelled' : !isOpenBill({ status, closed_time })) continue;
    for (const sold of lines.flatMap(line => withParts<Choice & Pick<OrderPayloadLine, 'quantity'>>(line)))
      for (const { type, id, quantity } of goodsUsed(sold, goodsRow))
        used.set(`${type} ${id}`, quantity + (used.get(`${type} ${id}`) ?? 0));
  }
  return used;
}

function goodsRow(type: GoodsType, id: number): (GoodsRow & { name: string }) | undefined {
  return rowById<GoodsRow & { id: number; name: string }>(state.posData![type], id);
}

type Choice = Partial<Pick<OrderComboItem, 'item_id' | 'option_id' | 'variant_ids'>>;

interface SoldLine
  extends Pick<OrderPayloadLine, 'quantity'>,
    Partial<Pick<OrderPayloadLine, 'item_id' | 'combo_id' | 'option_id' | 'variant_ids' | 'combo_selections'>> {
  toppings?: Pick<OrderTopping, 'topping_id' | 'quantity'>[];
}

type Sellable = SaleRules & { id: number; name: string };
