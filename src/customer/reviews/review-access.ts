/*
 * Decides from the shared state which single box a guest sees: the review form, or the reason why
 * there is none. The conditions are tried in a fixed order, so a guest with several orders gets
 * the answer of the first that fits.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { customerIcon } from '../frame/customer-icons';
import { state } from '../frame/menu-state';
import { reviewForm } from './review-form';

/** The form for orders that may be reviewed, or why there is none. The first that fits counts. */
export function reviewAccessMarkup(): Markup {
  const { reviewEligibility, reviewOrders, pendingRequest, reviewRefreshing } = state;
  // One eligible order is enough for the form, whatever the others say.
  const eligible = reviewEligibility.filter(order => order.eligible);
  if (eligible.length) return reviewForm(eligible);
  const has = (reason: string) => reviewEligibility.some(order => order.reason === reason);
  const again = (label: string) =>
    html`<button type="button" class="button" data-review-check${reviewRefreshing && ' disabled'}>${label}</button>`;
  // Waiting outranks a cancelled or reviewed order, because it can still lead to a form. A pending
  // request counts even before any order is known.
  if (has('order_not_accepted') || pendingRequest)
    return box(
      'Review opens after cashier acceptance',
      'The cashier must accept your submitted order before you can review it. Payment and completion are not required.',
      again('Check again'),
    );
  if (has('order_cancelled'))
    return box(
      'Cancelled orders cannot be reviewed',
      'Place a new order and wait for cashier acceptance before reviewing.',
    );
  if (has('already_submitted'))
    return html`<div class="card review-box"><span class="review-done" aria-hidden="true">✓</span><strong>Thank you for reviewing</strong>
      <p>Your review was received and is waiting for store approval.</p></div>`;
  // Orders are remembered, but none has a reason handled above, for example when each came back as
  // unavailable.
  if (reviewOrders.length)
    return box(
      'Review status unavailable',
      'We could not verify the recent order saved in this browser.',
      again('Try again'),
    );
  return box(
    'Order first to leave a review',
    'Place an order, then wait for the cashier to accept it. You can review your own accepted order once.',
  );
}

function box(title: string, text: string, button?: Markup): Markup {
  return html`<div class="card review-box">${raw(customerIcon('star'))}<strong>${title}</strong><p>${text}</p>${raw(button)}</div>`;
}
