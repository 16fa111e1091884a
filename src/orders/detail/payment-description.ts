import type { Payment } from '../../shared/records';
import { tr, trName } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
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

/** How much of a payment was money, where points paid the rest: only that goes back over the counter. */
export function moneyAndPoints({ amount, points_amount }: Payment): string {
  const points = Number(points_amount ?? 0);
  return points ? `${tr('Money')}: ${idr(amount)} · ${tr('Points')}: ${idr(points)}` : '';
}
