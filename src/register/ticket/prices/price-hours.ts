import { every } from '../../../shared/page/every';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { refreshPosProductCards } from '../../catalog/products/product-grid';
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
  // Whoever comes back to the register sees the prices of now, and not those of the next minute.
  if (minute === pricedMinute || document.visibilityState !== 'visible') return;
  pricedMinute = minute;
  if (state.route !== 'pos') return;
  // So do the sale of a dish and the price on its card, also while nobody orders.
  refreshPosProductCards();
  if (!state.cart.length || isPlacing()) return;
  // Then it is an order at the prices of that time, and a second press finds it.
  if (state.cartMeta.localPlacement?.sent && mayHaveArrived()) return;
  followMenuPrices();
  if (state.offlineMode.active || offline.localFirstEnabled()) news.ticketPriced();
  else void requestCartPreview({ again: true });
}
