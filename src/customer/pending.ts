import { notBuilt } from '../shared/not-built';
import type { CustomerOrderRow, ReviewOrderEntry } from '../shared/records';
import { mountServiceCalls } from './additions/table-assistance';
import { state } from './frame/menu-state';

/** An order as the service names it. */
export type RememberedOrder = Pick<CustomerOrderRow, 'public_id' | 'order_number' | 'create_time'>;

/** What the menu page already calls and nobody has built, each with the least that its callers rely on. */

/** Where a guest goes on after signing in. */
export type ReturnTarget = 'menu' | 'checkout' | 'success';

// who orders
export function identityChoice(_returnTo: ReturnTarget = 'menu'): void {}
export function memberLogin(_returnTo: ReturnTarget = 'menu'): void {}
export function memberSignup(_returnTo: ReturnTarget = 'menu'): void {}
export const showMemberAccount = notBuilt('Membership cannot be shown yet.');
export const showMemberAccountActions = notBuilt('Membership cannot be shown yet.');
export function updateMemberUi(): void {}
export function renderCustomerMembership(): void {}

export const openReservation = notBuilt('Tables cannot be reserved from here yet.');

// reviews
export function readReviewOrders(): ReviewOrderEntry[] {
  return [];
}
export async function refreshReviewEligibility(): Promise<void> {}
export function renderReviews(): void {}
/** Also offers help at the table for this order. */
export function rememberReviewOrder({ public_id, order_number, create_time }: RememberedOrder): void {
  state.reviewOrders.push({ order_public_id: public_id, order_number: order_number ?? '', create_time });
  mountServiceCalls(public_id);
}
export function forgetReviewOrders(): void {
  state.reviewOrders = [];
}
