import { isOff } from '../../../shared/flags';
import type { Flag, OfflineModeStatus, OrderPayloadLine } from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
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

/** Something that sold out while it stood on the ticket: the service would refuse the order when the kitchen has begun. */
export function soldOutRefusal(lines: OrderPayloadLine[]): Error | undefined {
  const { items, combos, options, toppings } = state.posData!;
  const chosenIn = ({ item_id, option_id, toppings: more = [] }: Choice): Sellable[] => [
    rowById(items, item_id),
    rowById(options, option_id),
    ...more.map(({ topping_id }) => rowById(toppings, topping_id)),
  ];
  const chosen = lines.flatMap(line => {
    const combo = rowById(combos, line.combo_id);
    const parts = (line.combo_selections ?? []).map(part => ({
      ...part,
      item_id: rowById(combo?.items, part.combo_item_id)?.item_id,
    }));
    return [combo, ...[line, ...parts].flatMap(chosenIn)];
  });
  const soldOut = chosen.find(row => row && isOff(row.is_for_sale));
  return soldOut && new Error(`${soldOut.name} is sold out.`);
}

interface Choice {
  item_id?: number | null | undefined;
  option_id?: number | null | undefined;
  toppings?: readonly { topping_id: number }[] | undefined;
}
type Sellable = { name: string; is_for_sale?: Flag } | undefined;
