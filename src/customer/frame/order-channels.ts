import type { Channel } from '../../shared/records';
import { state } from './menu-state';
import { visit } from './visit';

const UNKNOWN_TABLE = 'The outlet does not know this table code. Ask the staff before you order to your table.';
const ENDED_CODE = 'This QR code is no longer valid. Ask the staff for a new one before you order to your table.';
const NO_PHONE_ORDERS = 'This table takes no orders by phone. Please order with our staff.';

/** Why the guest no longer sits where their code says: an old card on the table, or a code that has ended. */
export function lostPlace(): string | null {
  const { table, guest_qr_session } = state.data ?? {};
  if (visit.previewMode || !state.data) return null;
  if (visit.tableCode) return table ? null : UNKNOWN_TABLE;
  return visit.guestQrToken && !guest_qr_session ? ENDED_CODE : null;
}

/** What guests read before they choose: the card on their table may be older than what the outlet takes. */
export function placeNote(): string | null {
  const { table, guest_qr_session, ordering_rules } = state.data ?? {};
  const isSeated = !!(table || guest_qr_session);
  return isSeated && ordering_rules?.dine_in_enabled === false ? NO_PHONE_ORDERS : lostPlace();
}

/** The ways in which this guest can order now. At a table there is only one, and the service says whether it takes it. */
export function availableOrderChannels(): Channel[] {
  const { table, guest_qr_session, ordering_rules } = state.data ?? {};
  if (table || guest_qr_session) return ['dine_in'];
  const channels: Channel[] = [];
  if (ordering_rules?.pickup_enabled) channels.push('pickup');
  if (ordering_rules?.delivery?.active) channels.push('delivery');
  return channels;
}

/**
 * The way in which the guest orders; none when the outlet offers none. Whoever has lost their place chooses one: else
 * their order would be packed, and nobody would bring it.
 */
export function onlineOrderChannel(): Channel | null {
  if (state.addToOrder) return state.addToOrder.channel;
  const offered = availableOrderChannels();
  if (!state.orderChannel || !offered.includes(state.orderChannel))
    state.orderChannel = (!lostPlace() && offered[0]) || null;
  return state.orderChannel;
}

/** Whether a dish is served in the way in which the guest orders; until they have chosen one, in any. */
export function isServed({ allowed_channels }: { allowed_channels?: Channel[] }): boolean {
  const channel = onlineOrderChannel();
  const ways = channel ? [channel] : availableOrderChannels();
  return !allowed_channels || ways.some(way => allowed_channels.includes(way));
}
