import { notBuilt } from '../../shared/not-built';

/** A member's cards, points and balance. */
export const openMemberWallet = notBuilt<[memberId: number]>('Member wallets cannot be shown yet.');
