/*
 * Works out how many points a member can put on a bill and whether points may be used at all. The
 * largest number comes from the wallet, the sum due and the redemption rules; the permission then
 * also weighs the member, the methods and earlier payments. The picker asks again whenever the
 * payer changes.
 */
import { isOff } from '../../../shared/flags';
import { pointValue } from '../../../shared/money/points';
import type { MemberWallet, Order } from '../../../shared/records';
import { enabledMethod, type TenderPanel } from './panel';

export interface PointCapacity {
  /** The most points that a member may put on this bill. */
  max: number;
  allowed: boolean;
}

export function pointCapacity(
  panel: TenderPanel,
  wallet: MemberWallet | null | undefined = panel.context.wallet(),
): PointCapacity {
  const { due, context } = panel;
  const member = wallet?.member;
  const rules = wallet?.point_rules ?? context.pointRules;
  const value = pointValue(rules);
  const owned = Number(member?.available_points ?? member?.points_balance ?? 0);
  const share = Number(rules?.max_redemption_percent ?? 100) / 100;
  // The tightest bound wins: with 85,000 due, a point worth 100 and a share of 50%, 2,000 owned
  // points come down to 425.
  const max = hundredths(Math.min(owned, due / value, (due * share) / value));

  const locked = lockedPayer(context.order);
  const allowed =
    context.canReadMembers !== false &&
    !!member &&
    !isOff(member.active) &&
    !!enabledMethod(panel, ({ type }) => type === 'points') &&
    !isOff(rules?.redemption_enabled) &&
    value > 0 &&
    max > 0 &&
    Number.isFinite(max) &&
    (!locked || locked === Number(member.id));
  return { max, allowed };
}

/** No more than the field can hold. */
function hundredths(points: number): number {
  // The tiny addend makes up for binary fractions: 0.29 * 100 falls just under 29 and would
  // otherwise become 0.28.
  return Math.floor(points * 100 + 1e-6) / 100;
}

/** Points of two members are never combined on one bill. */
export function lockedPayer({ payments }: Order): number {
  const payment = (payments ?? []).find(
    ({ status = 'paid', points_used, member_id }) => status === 'paid' && Number(points_used) > 0 && member_id,
  );
  return Number(payment?.member_id ?? 0);
}

export function firstPointPayer(panel: TenderPanel): number | undefined {
  const { paymentMembers, walletForMember } = panel.context;
  if (!walletForMember) return undefined;
  // An undefined wallet would bring in the default argument, the present payer's wallet; null
  // keeps the member without one.
  return paymentMembers.find(({ id }) => pointCapacity(panel, walletForMember(id) ?? null).allowed)?.id;
}
