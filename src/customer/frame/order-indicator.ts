/*
 * Draws the sign that tells how the guest orders. Pickup and delivery show their own name;
 * otherwise the label comes from the menu reply: the table, the guest's code or the ways on offer.
 * Asking for the channel may also settle `state.orderChannel`. Nothing happens before a menu is
 * there, or when the markup is identical to the last.
 */
import { Armchair, ShoppingBag, Truck } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { PublicMenuReply } from '../../shared/records';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';
import { catalogTerms } from '../catalog/catalog-texts';
import { pageLocale, tr } from './language';
import { state } from './menu-state';
import { availableOrderChannels, lostPlace, onlineOrderChannel } from './order-channels';

const TO_GO = { pickup: ['Pickup', ShoppingBag], delivery: ['Delivery', Truck], dine_in: null } as const;

/** Where the guest sits, or how the outlet's orders reach them. */
function customerOrderContext({ store, table, table_group, guest_qr_session }: PublicMenuReply): string {
  // A table wins over a guest's code when the reply has both.
  if (table)
    return [table.name, table_group?.name && `${tr('Menu group')}: ${table_group.name}`].filter(Boolean).join(' · ');
  if (guest_qr_session) {
    const { expires_time } = guest_qr_session;
    const timeZone = store.timezone || DEFAULT_TIME_ZONE;
    const time: Intl.DateTimeFormatOptions = { hour: '2-digit', minute: '2-digit', timeZone };
    const end = expires_time && new Date(expires_time).toLocaleTimeString(pageLocale(), time);
    return `${tr('Guest QR')} · ${end ? `${tr('Expires')} ${end}` : tr('Never expires')}`;
  }
  // Table and code have returned above, so `dine_in` can't be among these and the entry in `TO_GO`
  // isn't null.
  const offered = availableOrderChannels().map(channel => tr(TO_GO[channel]![0]));
  return offered.join(' · ') || tr(catalogTerms().only);
}

/** The sign in the page's head that tells how the guest orders. */
export function renderCustomerOrderIndicator(): void {
  if (!state.data) return;
  const channel = onlineOrderChannel();
  // Both `dine_in` and no channel end up without a name here, and take their label from the
  // context.
  const [name, shape] = (channel && TO_GO[channel]) || [null, lostPlace() ? ShoppingBag : Armchair];
  const label = name ? tr(name) : customerOrderContext(state.data);
  const markup = html`${raw(icon(shape))}<span>${label}</span>`;
  if (markup === shown) return;
  shown = markup;
  const sign = document.getElementById('guest-table')!;
  draw(sign, markup);
  sign.dataset['channel'] = channel ?? 'menu';
  sign.title = `${tr('Order type')}: ${label}`;
  sign.setAttribute('aria-label', sign.title);
}

/**
 * Undefined until the first drawing, which therefore goes through.
 */
let shown: Markup | undefined;
