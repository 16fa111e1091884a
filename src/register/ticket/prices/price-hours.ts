import { every } from '../../../shared/page/every';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { news } from '../../data/news';
import { mayHaveArrived } from '../placing/placement-identity';
import { isPlacing } from '../ticket-state';
import { requestCartPreview } from './cart-preview';
import { followMenuPrices } from './reprice-cart';

const MINUTE_MS = 60_000;

let pricedMinute = 0;

/** Happy hours and seasonal prices begin and end with a minute: a ticket in hand shows what it costs by then. */
export function followPriceHours(): void {
  every(1000, null, priceEachMinute);
}

export function priceEachMinute(): void {
  const minute = Math.floor(offline.trustedClockNow() / MINUTE_MS);
  if (minute === pricedMinute) return;
  pricedMinute = minute;
  if (state.route !== 'pos' || !state.cart.length || isPlacing() || document.visibilityState !== 'visible') return;
  // Then it is an order at the prices of that time, and a second press finds it.
  if (state.cartMeta.localPlacement?.sent && mayHaveArrived()) return;
  followMenuPrices();
  if (state.offlineMode.active || offline.localFirstEnabled()) news.ticketPriced();
  else void requestCartPreview({ again: true });
}
