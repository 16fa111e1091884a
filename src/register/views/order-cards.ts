import type { Channel, PosData } from '../../shared/records';
import { state } from '../../shell/state';

/** Without tables to choose from, the register shows its open orders as cards. */
export function cashierUsesOrderCards(
  data: Pick<PosData, 'tables'> | null | undefined,
  channel: Channel = state.cartMeta.channel,
): boolean {
  if (channel === 'pickup' || channel === 'delivery') return true;
  return Array.isArray(data?.tables) && !data.tables.some(table => table.active);
}
