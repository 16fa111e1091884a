import { balanceDue } from '../../shared/money/money';
import { defaultFeeUpdate } from '../../shared/prices/charges/default-fee-update';
import type { Order, PosData } from '../../shared/records';
import { offlineCheckoutChargePreview } from '../reads/charge-preview';

/** What the outlet's own fees and taxes change about an unpaid bill; nothing when it has them already. */
export function currentFees(order: Order, data: PosData): Partial<Order> | null {
  const update = defaultFeeUpdate(order, offlineCheckoutChargePreview(order, data));
  if (!update) return null;
  const { lineTaxes, ...fields } = update;
  const lines = order.lines.map((line, index) => ({ ...line, tax_amount: lineTaxes[index] ?? 0 }));
  return { ...fields, lines, outstanding: balanceDue({ ...order, ...fields }) };
}
