import { isOff } from '../../../shared/flags';
import type { MemberCardAccount, MemberWallet } from '../../../shared/records';
import type { PaymentTerms } from './payment-terms';

/** The member who pays now, with what can pay here; nobody for a walk-in. */
export interface Payer {
  readonly id: number | null;
  readonly points: number;
  readonly cards: readonly MemberCardAccount[];
  /** Cards with money on them. */
  readonly payable: readonly MemberCardAccount[];
  /** The card to charge. */
  card: MemberCardAccount | undefined;
}

export function payerOf({ wallets }: PaymentTerms, id: number | null): Payer {
  const wallet = id ? wallets.get(id) : null;
  const cards = (wallet?.cards ?? []).filter(({ eligible, active }) => eligible && !isOff(active));
  const payable = cards.filter(({ prepaid_enabled, balance }) => prepaid_enabled && Number(balance) > 0);
  return { id, points: pointsOf(wallet), cards, payable, card: payable[0] };
}

export function pointsOf(wallet: MemberWallet | null | undefined): number {
  const { available_points, points_balance } = wallet?.member ?? {};
  return Math.max(0, Number(available_points ?? points_balance ?? 0));
}
