import { isOff } from '../../../shared/flags';
import type { OfflineModeStatus, OrderPayloadLine, OrderTopping, SaleRules } from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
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
  const wanted = new Map<Sellable, number>();
  const want = (row: Sellable | undefined, quantity: number) =>
    row && wanted.set(row, (wanted.get(row) ?? 0) + quantity);
  for (const { item_id, combo_id, option_id, quantity, toppings: extras = [], combo_selections: parts = [] } of lines) {
    want(rowById(items, item_id), quantity);
    want(rowById(combos, combo_id), quantity);
    want(rowById(options, option_id), quantity);
    for (const extra of extras) want(rowById(toppings, extra.topping_id), quantity * Number(extra.quantity || 1));
    for (const part of parts) {
      const own = rowById(rowById(combos, combo_id)?.items, part.combo_item_id);
      want(rowById(items, own?.item_id), quantity * part.quantity * Number(own?.quantity ?? 1));
      // Of sizes and toppings, a set uses up none.
      want(rowById(options, part.option_id), 0);
      for (const { topping_id } of part.toppings ?? []) want(rowById(toppings, topping_id), 0);
    }
  }
  for (const [{ name, is_for_sale, sale_quantity_limit }, quantity] of wanted) {
    const left = isOff(is_for_sale) ? 0 : (sale_quantity_limit?.remaining ?? Number.POSITIVE_INFINITY);
    if (left <= 0) return new Error(`${name} is sold out.`);
    if (left < quantity) return new Error(`${name}: only ${number(left)} left.`);
  }
  return undefined;
}

interface SoldLine
  extends Pick<OrderPayloadLine, 'quantity'>,
    Partial<Pick<OrderPayloadLine, 'item_id' | 'combo_id' | 'option_id' | 'combo_selections'>> {
  toppings?: Pick<OrderTopping, 'topping_id' | 'quantity'>[];
}

type Sellable = SaleRules & { name: string };
