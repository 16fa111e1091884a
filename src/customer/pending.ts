import { notBuilt } from '../shared/not-built';
import type { PublicMenuReply, ReviewOrderEntry } from '../shared/records';

/** What the menu page already calls and nobody has built, each with the least that its callers rely on. */

/** Where a guest goes on after signing in. */
export type ReturnTarget = 'menu' | 'checkout' | 'success';

// who orders
export function identityChoice(_returnTo: ReturnTarget = 'menu'): void {}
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

// whether the outlet takes orders, and its queue
export const refreshAvailability = notBuilt('The queue cannot be shown yet.');
export const openQueue = notBuilt('The queue cannot be shown yet.');
export function orderClosed(_channel: string | null): boolean {
  return false;
}
export function renderTakeawayStatus(): void {}
export function showClosedOrder(_channel?: string): void {}

// the outlet's own face
export function updatePublicMetadata(_reply: PublicMenuReply): void {}
export function applyCustomerBranding(_reply: PublicMenuReply): void {}
export function followLivePreview(): void {}

export const openReservation = notBuilt('Tables cannot be reserved from here yet.');
export const openCustomerTableScanner = notBuilt('The camera cannot scan table codes yet.');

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
