import { expectedEarnedPoints } from '../../src/register/checkout/tender/expected-points';
import type { Order, Payment, PaymentMethod } from '../../src/shared/records';
import type { OrderRow } from './bills';
import { availablePoints, bookPoints, type MemberRow, pointRulesOf, withTier } from './member-book';
import type { Service } from './service';

type Earned = Pick<Order, 'points_earned'>;

/** A payment that settles its bill brings the bill's member points, as the register foretold. */
export function earnPoints(service: Service, order: OrderRow, payment: Payment): Earned {
  const member = service.records.get<MemberRow>('members', Number(order.member_id ?? 0));
  const rules = pointRulesOf(service, order);
  if (!member || !rules) return {};
  const { amount, points_amount, cash_tip_amount, method: type, method_key: key, created_by = null } = payment;
  const points = expectedEarnedPoints({
    // What is left of earlier points is taken off below.
    order: { ...order, points_earned: 0 },
    method: { type, key } as PaymentMethod,
    amount: amount - Number(cash_tip_amount ?? 0),
    pointsAmount: Number(points_amount ?? 0),
    primaryMember: withTier(service, member),
    primaryWallet: { cards: member.member_cards ?? [], point_rules: rules } as never,
    cardId: payment.member_card_account_id,
  });
  const { store_id, order_number, points_earned: kept = 0 } = order;
  if (!points || points <= kept) return {};
  bookPoints(service, member.id, points - kept, { transaction_type: 'earn', store_id, order_number, created_by });
  return { points_earned: points };
}

/** A bill that is open again, or cancelled, earns nothing. What was spent since can't be taken back, and isn't earned again. */
export function takeBackPoints(service: Service, order: OrderRow, created_by: number): Earned {
  const { store_id, order_number, points_earned = 0 } = order;
  const member = service.records.get<MemberRow>('members', Number(order.member_id ?? 0));
  if (!points_earned || !member) return {};
  const points = Math.min(points_earned, availablePoints(service, member, store_id));
  const cause = { transaction_type: 'refund', store_id, order_number, created_by };
  if (points > 0) bookPoints(service, member.id, -points, cause);
  return { points_earned: points_earned - points };
}
