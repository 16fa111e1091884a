import { notBuilt } from '../shared/not-built';
import type { ReviewOrderEntry } from '../shared/records';

/** What the menu page already calls and nobody has built, each with the least that its callers rely on. */

/** Where a guest goes on after signing in. */
export type ReturnTarget = 'menu' | 'checkout' | 'success';

// who orders
export function identityChoice(_returnTo: ReturnTarget = 'menu'): void {}
export function memberSignup(_returnTo: ReturnTarget = 'menu'): void {}
export const showMemberAccount = notBuilt('Membership cannot be shown yet.');
export const showMemberAccountActions = notBuilt('Membership cannot be shown yet.');
export function updateMemberUi(): void {}
export function renderCustomerMembership(): void {}

// the order
export const reviewCart = notBuilt('Orders cannot be sent from here yet.');
export function selectCustomerTip(_percentage: string): void {}
/** Yields how many orders the guest has. */
export async function mountCustomerOrders(): Promise<number> {
  return 0;
}

export const openReservation = notBuilt('Tables cannot be reserved from here yet.');

// reviews
export function readReviewOrders(): ReviewOrderEntry[] {
  return [];
}
export async function refreshReviewEligibility(): Promise<void> {}
export function renderReviews(): void {}

declare global {
  /** The guest's orders, as they are followed. */
  var NalvoCustomerOrders:
    | { refresh(): Promise<number>; refreshIfStale(): Promise<number>; reconnect(): void }
    | undefined;
}
