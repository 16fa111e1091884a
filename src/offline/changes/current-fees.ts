import { balanceDue } from '../../shared/money/money';
import { defaultFeeUpdate } from '../../shared/prices/charges/default-fee-update';
import type { Order, PosData } from '../../shared/records';
import type { CodedError } from '../../shared/requests/coded-error';
import { offlineCheckoutChargePreview } from '../reads/charge-preview';

/** What the outlet's own fees and taxes change about an unpaid bill; nothing when it has them already. */
export function currentFees(order: Order, data: PosData): Partial<Order> | null {
  const update = defaultFeeUpdate(order, offlineCheckoutChargePreview(order, data));
  if (!update) return null;
  const { lineTaxes, ...fields } = update;
  const lines = order.lines.map((line, index) => ({ ...line, tax_amount: lineTaxes[index] ?? 0 }));
  return { ...fields, lines, outstanding: balanceDue({ ...order, ...fields }) };
}

/** The same after other dishes came onto the bill. Where the saved copy can't tell, its payment asks for the network. */
export function feesOfNewLines(order: Order, data: PosData): Partial<Order> | null {
  try {
    return currentFees(order, data);
  } catch (failure) {
    if ((failure as CodedError).code !== 'OFFLINE_DATA_NOT_CACHED') throw failure;
    return null;
  }
}
