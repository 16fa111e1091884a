/*
 * Builds the review form for the eligible orders and sends what the guest enters. After a success,
 * the order is marked as reviewed in the shared state and the panel is drawn again, which brings
 * up the form for the next order or a closing message. A failed request is first checked against
 * the service, since the review may have arrived although its reply did not.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { ReviewEligibility } from '../../shared/records';
import type { GuestSent } from '../../shared/requests/service/guests';
import { textArea, textField } from '../../shared/screen/fields';
import { guestWord } from '../../shared/texts/guest-texts';
import { tr } from '../frame/language';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { storePath } from '../frame/visit';
import { withButtonOff } from '../member/busy-button';
import { eligibilityOf } from './review-orders';
import { renderReviews } from './reviews-panel';

export function reviewForm(orders: readonly ReviewEligibility[]): Markup {
  const ratings = [1, 2, 3, 4, 5].map(
    rating =>
      html`<label class="choice"><input type="radio" name="rating" value="${rating}" required aria-label="${rating} out of 5 stars"><span aria-hidden="true">${rating} ★</span></label>`,
  );
  // Only the first word is offered: Ani Lestari becomes Ani. Without a member the field starts
  // empty.
  const [first = ''] = state.member?.name.trim().split(/\s+/) ?? [];
  const name = { name: 'display_name', label: 'Name shown publicly', hint: 'Use a first name or nickname.' };
  const review = {
    name: 'content',
    label: guestWord('Review', tr),
    placeholder: 'Tell other customers what you enjoyed.',
  };
  return html`<form class="card review-form">
    <div><p class="eyebrow">Verified customer review</p><h2>How was your visit?</h2>
      <p>Your review is linked to your order accepted by the cashier. It appears publicly after store approval.</p></div>
    ${raw(orders.length > 1 ? orderChoice(orders) : onlyOrder(orders[0]!))}
    <fieldset class="labelled-field ratings"><legend>Rating</legend><div>${raw(ratings)}</div></fieldset>
    ${raw(textField({ ...name, value: first, placeholder: 'Guest', required: true, more: html`maxlength="40"` }))}
    ${raw(textArea({ ...review, required: true, more: html`minlength="3" maxlength="1000"` }))}
    <small>Your contact details and order reference are never shown publicly.</small>
    <button class="button primary">Send review</button>
  </form>`;
}

/**
 * Order numbers are kept from translation, while the fallback text is left open to it.
 */
function orderChoice(orders: readonly ReviewEligibility[]): Markup {
  const choices = orders.map(
    ({ order_public_id, order_number }) =>
      html`<option value="${order_public_id}"${!!order_number && ' data-no-translate'}>${order_number || 'Accepted order'}</option>`,
  );
  return html`<label class="labelled-field"><span>Accepted order</span><span class="field"><select name="order_public_id" required>${raw(choices)}</select></span></label>`;
}

/**
 * With one order there is nothing to choose, but the hidden field keeps the same name, so
 * submitting works alike for both forms.
 */
function onlyOrder({ order_public_id, order_number }: ReviewEligibility): Markup {
  return html`<input type="hidden" name="order_public_id" value="${order_public_id}">
    <p><span>For</span> <b${!!order_number && ' data-no-translate'}>${order_number || 'your accepted order'}</b></p>`;
}

type Review = GuestSent<'POST /evaluations'>;
/**
 * FormData delivers the rating as text, and the service gets it as a number.
 */
type TypedReview = Omit<Review, 'rating'> & { rating: string };

export function bindReviewForm(form: HTMLFormElement): void {
  form.addEventListener('submit', event => {
    event.preventDefault();
    // Read at the press and outside send, so the review holds what was entered at that moment.
    const { rating, ...typed } = Object.fromEntries(new FormData(form)) as unknown as TypedReview;
    const send = async () => {
      const body = JSON.stringify({ ...typed, rating: Number(rating) } satisfies Review);
      // Taken from the state before the request, because the check after a failure needs the whole
      // entry.
      const reviewed = state.reviewEligibility.find(order => order.order_public_id === typed.order_public_id)!;
      await request(storePath('/evaluations'), { method: 'POST', body }).catch(async failure => {
        // Only the reply was lost, to this press or to the one before.
        const { reason } = await eligibilityOf(reviewed);
        // The order counts as reviewed, so the press is treated as a success. With any other
        // reason the first failure goes on to the caller.
        if (reason !== 'already_submitted') throw failure;
      });
      // Must happen before drawing: while the order is still eligible, the panel takes the filled
      // form for one being written and leaves it in place.
      state.reviewEligibility = state.reviewEligibility.map(order =>
        order.order_public_id === typed.order_public_id
          ? { ...order, eligible: false, reason: 'already_submitted' }
          : order,
      );
      renderReviews();
      toast(tr('Thank you. Your review is waiting for store approval.'));
    };
    void withButtonOff(form.querySelector<HTMLButtonElement>('.button.primary')!, send, tr('Sending…'));
  });
}
