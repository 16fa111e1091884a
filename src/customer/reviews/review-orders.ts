/*
 * Remembers in this browser which orders a guest has sent, and asks the service which of them may
 * be reviewed. The list lives in the shared state and is copied to local storage under a key for
 * each store. A new order is added, saved and then checked, and the panel is drawn around each
 * check.
 */
import type { CustomerOrderRow, ReviewEligibility, ReviewOrderEntry } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { GuestReply, GuestSent } from '../../shared/requests/service/guests';
import { mountServiceCalls } from '../additions/table-assistance';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { tellFailure } from '../frame/notices';
import { storePath, visit } from '../frame/visit';
import { renderReviews } from './reviews-panel';

const KEPT = 'nalvo.review-orders.';
const MOST = 12;
/**
 * 180 days in milliseconds, 15,552,000,000.
 */
const OLDEST_MS = 180 * 86_400_000;
const ORDER_ID = /^ord_[\da-f]{32}$/i;

/** The orders that this browser has sent, the oldest first. */
export function readReviewOrders(): ReviewOrderEntry[] {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(KEPT + visit.storePublicId) ?? '[]');
    if (!Array.isArray(kept)) return [];
    // An entry without a time counts as made in 1970 and is dropped, as is one whose time is no
    // number.
    const isCurrent = (entry: Partial<ReviewOrderEntry> | null) =>
      ORDER_ID.test(String(entry?.order_public_id)) && Date.now() - Number(entry?.create_time ?? 0) <= OLDEST_MS;
    return kept.filter(isCurrent).slice(-MOST);
  } catch {
    return [];
  }
}

function saveReviewOrders(): void {
  try {
    // Storage may be full or blocked, which must not stop the order itself.
    localStorage.setItem(KEPT + visit.storePublicId, JSON.stringify(state.reviewOrders.slice(-MOST)));
  } catch {
    // They last until the page is left.
  }
}

/** Keeps an order, so that its guest can review it. */
export function rememberReviewOrder(
  order: Pick<CustomerOrderRow, 'public_id' | 'order_number'> & { create_time?: number | null },
): void {
  const { public_id: order_public_id, order_number, create_time } = order;
  // Anything but ord_ and 32 hexadecimal digits is ignored, as readReviewOrders would drop it
  // anyway.
  if (!ORDER_ID.test(order_public_id)) return;
  const entry = { order_public_id, order_number: order_number || 'Your order', create_time: create_time || Date.now() };
  // An order that is already known moves to the end, so it is the last to fall out of the list.
  const others = state.reviewOrders.filter(known => known.order_public_id !== order_public_id);
  state.reviewOrders = [...others, entry].slice(-MOST);
  saveReviewOrders();
  mountServiceCalls(order_public_id);
  refreshReviewEligibility().catch(tellFailure);
}

/** After the guest has asked to be forgotten. */
export function forgetReviewOrders(): void {
  // The state is emptied first, so the orders leave the page even if storage throws.
  Object.assign(state, { reviewOrders: [], reviewEligibility: [] });
  try {
    localStorage.removeItem(KEPT + visit.storePublicId);
  } catch {
    // Then nothing was kept either.
  }
  renderReviews();
}

/** Asks the service which of the orders may be reviewed now. */
export async function refreshReviewEligibility(): Promise<void> {
  // One check runs at a time, and none before the menu's data is there.
  if (state.reviewRefreshing || !state.data) return;
  state.reviewRefreshing = true;
  // Shows the check button as disabled while the answers are awaited.
  renderReviews();
  try {
    // A failed request becomes an entry of its own in eligibilityOf, so one failure doesn't
    // discard the other answers.
    state.reviewEligibility = await Promise.all(state.reviewOrders.map(eligibilityOf));
  } finally {
    state.reviewRefreshing = false;
    renderReviews();
  }
}

/**
 * Doesn't reject when the request fails. A refusal, or a lost reply for an order not asked about
 * before, gives the reason unavailable. A lost reply for a known order repeats its last answer.
 */
export async function eligibilityOf(order: ReviewOrderEntry): Promise<ReviewEligibility> {
  const { order_public_id } = order;
  const body = JSON.stringify({ order_public_id } satisfies GuestSent<'POST /evaluations/eligibility'>);
  const url = storePath('/evaluations/eligibility');
  try {
    const { data } = await request<GuestReply<'POST /evaluations/eligibility'>>(url, { method: 'POST', body });
    return { ...order, ...data };
  } catch (failure) {
    // Somebody may be writing: a lost reply doesn't take their form away.
    const known = state.reviewEligibility.find(one => one.order_public_id === order.order_public_id);
    return known && !isRefusal(failure) ? known : { ...order, eligible: false, reason: 'unavailable' };
  }
}
