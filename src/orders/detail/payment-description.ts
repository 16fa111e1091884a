import type { Payment } from '../../shared/records';
import { tr, trName } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';

/** A payment in one line: how, with which card, and its numbers. */
export function paymentDescription(payment: Payment & { legacy_points_awarded?: number }): string {
  const { payment_method_name, method, card_last6, payment_number, reference, legacy_points_awarded: points } = payment;
  return [
    trName(payment_method_name || titleCase(method)),
    method === 'card' && card_last6 && `••••••${card_last6}`,
    payment_number,
    reference,
    Number(points) > 0 && `${points} ${tr('points awarded (historical)')}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
