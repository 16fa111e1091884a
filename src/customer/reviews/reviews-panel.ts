/*
 * Draws the review panel in three places: the summary, the access box with the form, and the
 * recent reviews. Summary and list are drawn anew each time, but the access box is left alone
 * while it would not change or while a guest is writing in it. That makes renderReviews fit to be
 * called after any change of state, as the order checks and the form do.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReviewSummary } from '../../shared/records';
import { guestWord } from '../../shared/texts/guest-texts';
import { pageLanguage } from '../../shared/texts/own-words';
import { customerIcon } from '../frame/customer-icons';
import { tr } from '../frame/language';
import { state } from '../frame/menu-state';
import { tellFailure } from '../frame/notices';
import { reviewAccessMarkup } from './review-access';
import { bindReviewForm } from './review-form';
import { refreshReviewEligibility } from './review-orders';
import { reviewDate, reviewStars } from './review-texts';

/**
 * One decimal in every case: 4 shows as 4.0 and 4.25 as 4.3.
 */
const ONE_DIGIT = { minimumFractionDigits: 1, maximumFractionDigits: 1 };

/** Draws the outlet's reviews, and the form for whoever may write one. What is being typed stays. */
export function renderReviews(): void {
  const panel = document.getElementById('customer-reviews-panel');
  if (!panel || !state.data) return;
  const { count = 0, average = null, recent = [] }: Partial<ReviewSummary> = state.data.reviews ?? {};
  // The frame is drawn once per panel. Drawing it again would throw away the form and what is
  // typed in it.
  if (!panel.querySelector('[data-review-access]'))
    draw(
      panel,
      html`<div class="card review-summary" data-review-summary></div><div data-review-access></div>
        <section class="recent-reviews" aria-label="Recent approved reviews" data-review-list></section>`,
    );
  draw(panel.querySelector('[data-review-summary]')!, summaryMarkup(count, average));
  drawAccess(panel.querySelector<HTMLElement>('[data-review-access]')!);
  draw(panel.querySelector('[data-review-list]')!, listMarkup(recent));
}

/**
 * The access markup drawn last, kept to tell whether drawing again would change anything.
 */
let shownAccess: Markup | undefined;

/** The same form keeps what its guest has typed. */
function drawAccess(place: HTMLElement): void {
  const access = reviewAccessMarkup();
  // An empty place is filled even when the markup is the same, because shownAccess outlives a
  // panel that has been replaced.
  if (place.hasChildNodes() && (shownAccess === access || isBeingWritten(place.querySelector('form')))) return;
  shownAccess = access;
  draw(place, access);
  // The listeners belong to the elements just drawn, so they are bound after each drawing and not
  // when it is skipped.
  place.querySelector('[data-review-check]')?.addEventListener('click', () => {
    refreshReviewEligibility().catch(tellFailure);
  });
  const form = place.querySelector('form');
  if (form) bindReviewForm(form);
}

/** Another order that can be reviewed now waits until this one is. */
function isBeingWritten(form: HTMLFormElement | null): boolean {
  if (!form) return false;
  const typed = new FormData(form);
  // The form is kept only while its selected order is still eligible. Once that review is sent,
  // the order no longer is, and the form gives way although its fields are filled.
  const isOpen = state.reviewEligibility.some(
    ({ eligible, order_public_id }) => eligible && order_public_id === typed.get('order_public_id'),
  );
  // The name doesn't count, as it may be filled in beforehand. A form with neither text nor rating
  // can be replaced without loss.
  return isOpen && !!(typed.get('content') || typed.get('rating'));
}

function summaryMarkup(count: number, average: number | null): Markup {
  // Without reviews the average may be null, so a word stands in its place.
  const figure = count
    ? html`<strong>${Number(average).toLocaleString(pageLanguage() === 'id' ? 'id-ID' : 'en', ONE_DIGIT)}</strong>`
    : html`<strong>${guestWord('New', tr)}</strong>`;
  const counted = count ? `${count} approved review${count === 1 ? '' : 's'}` : 'No approved reviews yet';
  return html`<p class="review-average"><span aria-hidden="true">★</span> ${raw(figure)}</p>
    <div><b>${counted}</b><p>Only reviews from customers whose orders were accepted by the cashier are counted. The store approves feedback before it appears here.</p></div>`;
}

function listMarkup(recent: ReviewSummary['recent']): Markup {
  const rows = recent.map(({ display_name, rating, content, create_time }) => {
    const date = reviewDate(create_time);
    // The empty date of a missing or invalid time stops here, before toISOString, which throws on
    // an invalid date.
    const time = date && html`<time datetime="${new Date(create_time).toISOString()}" data-no-translate>${date}</time>`;
    // A guest's own name and words are kept from translation, while the fallback Guest is not.
    return html`<li class="card"><p class="review-head"><b${!!display_name && ' data-no-translate'}>${display_name || 'Guest'}</b>
        <span class="stars" role="img" aria-label="${rating} out of 5 stars">${reviewStars(rating)}</span></p>
      <p data-no-translate>${content}</p>${raw(time || null)}</li>`;
  });
  return html`<p class="eyebrow">Recent reviews</p><h2>What customers are saying</h2>
    ${raw(
      rows.length
        ? html`<ul>${raw(rows)}</ul>`
        : html`<div class="empty"><span class="empty-mark">${raw(customerIcon('star'))}</span><strong>No approved reviews yet</strong><p>Be the first verified customer to share an experience.</p></div>`,
    )}`;
}
