import type { ChargeFee } from '../../records';

/** The bill that more dishes go to carries it already. Dishes that it is bound to bring it again all the same. */
export function isOncePerBill({
  calculation,
  fee_type,
  is_global,
}: Pick<ChargeFee, 'calculation' | 'fee_type' | 'is_global'>): boolean {
  return calculation !== 'percentage' && (fee_type !== 'tax' || !!is_global);
}
