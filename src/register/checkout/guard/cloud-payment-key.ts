import type { Order } from '../../../shared/records';
import { androidPosHost } from '../../../shell/android-host';
import { state } from '../../../shell/state';

/**
 * Names the mark of a payment whose outcome is unknown. Only the Android register guards its payments, and only those
 * of bills that the service knows.
 */
export function cloudPaymentKey({ id, store_id }: Pick<Order, 'id' | 'store_id'>): string | null {
  const [bill, outlet] = [Number(id), Number(store_id)];
  const isKnown = [bill, outlet].every(number => Number.isSafeInteger(number) && number > 0);
  const atRegister = androidPosHost() && state.route === 'pos' && !!state.boot?.user;
  return isKnown && atRegister && outlet === Number(state.storeId)
    ? `kuvo.pos.payment-pending.v1.${outlet}.${bill}`
    : null;
}
