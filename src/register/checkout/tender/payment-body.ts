import type { PaymentRequest } from '../../../shared/records';
import { preview, type TenderEntry } from './tender-preview';

/** The enabled fields of the payment form, as texts. */
export type PaymentFields = Record<string, string>;

type PaymentTerms = Pick<TenderEntry, 'due' | 'method' | 'pointValue' | 'keepTip' | 'held'>;

/** The request that records the payment; fails, with a message for the cashier, where it can't be one. */
export function paymentBody(fields: PaymentFields, terms: PaymentTerms): PaymentRequest {
  const { method, keepTip = false } = terms;
  if (!method?.key) throw new Error('Choose a payment method.');
  const entry = preview({ ...terms, received: fields['amount'], points: fields['points_used'] });
  const { due, amount, received, pointsAmount } = entry;
  // Nothing pays only a bill that costs nothing.
  if (due > 0 && !(amount + pointsAmount > 0)) throw new Error('Invalid payment amount.');

  const { tendered_amount: _tendered, keep_change_as_tip: _keep, reference, ...others } = fields;
  const hasReference = reference !== undefined && method.type !== 'free' && method.type !== 'transfer';
  return {
    ...others,
    ...(hasReference && { reference }),
    ...(method.type === 'free' && { points_used: 0 }),
    ...(method.type === 'cash' && { tendered_amount: received, keep_change_as_tip: keepTip }),
    amount,
    method_key: method.key,
  };
}
