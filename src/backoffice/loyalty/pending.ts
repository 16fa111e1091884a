import { notBuilt } from '../../shared/not-built';

/** A member's cards, points and balance. */
export const openMemberWallet = notBuilt<[memberId: number]>('Member wallets cannot be shown yet.');

/** A promotion's editor; `null` for a new one. */
export const openPromotionEditor = notBuilt<[id: number | null, onSaved: () => unknown]>(
  'Promotions cannot be edited yet.',
);
