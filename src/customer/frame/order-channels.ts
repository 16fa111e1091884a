import type { Channel } from '../../shared/records';
import { state } from './menu-state';

/** The ways in which this guest can order now. At a table there is only one, and the service says whether it takes it. */
export function availableOrderChannels(): Channel[] {
  const { table, guest_qr_session, ordering_rules } = state.data ?? {};
  if (table || guest_qr_session) return ['dine_in'];
  const channels: Channel[] = [];
  if (ordering_rules?.pickup_enabled) channels.push('pickup');
  if (ordering_rules?.delivery?.active) channels.push('delivery');
  return channels;
}

/** The way in which the guest orders; none when the outlet offers none. */
export function onlineOrderChannel(): Channel | null {
  if (state.addToOrder) return state.addToOrder.channel;
  const offered = availableOrderChannels();
  if (!state.orderChannel || !offered.includes(state.orderChannel)) state.orderChannel = offered[0] ?? null;
  return state.orderChannel;
}
