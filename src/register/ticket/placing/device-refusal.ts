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
  const chosen = lines.flatMap((line): ({ name: string; is_for_sale?: Flag } | undefined)[] => [
    rowById(items, line.item_id),
    rowById(combos, line.combo_id),
    rowById(options, line.option_id),
    ...(line.toppings ?? []).map(({ topping_id }) => rowById(toppings, topping_id)),
  ]);
  const soldOut = chosen.find(row => row && isOff(row.is_for_sale));
  return soldOut && new Error(`${soldOut.name} is sold out.`);
}
