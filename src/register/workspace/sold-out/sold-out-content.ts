/*
 * Builds the markup of the sold-out view. `soldOutContent` gives the frame, with an empty list and
 * an empty grid, while the entry and card functions give one button for each row to put in them.
 * Whether a row is out, and why, is decided by the `AvailabilityFacts` passed in, so list and grid
 * follow the same rules. Nothing here binds events: the data attributes and classes are what other
 * code finds the elements by.
 */
import { Search } from 'lucide';
import { itemInitials } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { referenceTabs } from '../../frame/register-frame';
import { type AvailabilityFacts, type AvailabilityRow, type AvailabilityType, priceOf } from './availability-rows';

/** What is off now at the side, and everything that can be marked beside it. */
export function soldOutContent(
  tabs: readonly (readonly [AvailabilityType, string])[],
  type: AvailabilityType,
  unavailable: number,
): Markup {
  // Offline, the wording speaks of saved data, and the button says it reloads that instead of
  // synchronizing.
  const offline = state.offlineMode.active;
  const search = tr('Search availability');
  const hint = offline
    ? 'Select an item to change the saved availability.'
    : 'Select one item to review and change its availability.';
  // The search text comes from the state, so drawing the frame again keeps what was typed.
  // `unavailable` must match the rows later put in the list: at 0 the frame itself says that
  // nothing is sold out.
  return html`<div class="side-view sold-out-view">
    <section class="card sold-out-side">
      <header>
        <p class="eyebrow">${tr('Availability')}</p>
        <h2>${tr('Sold out')}</h2>
        <p class="quiet">${tr('Choose items or toppings that customers cannot order.')}</p>
        ${raw(referenceTabs(tabs, type, 'data-sold-out-type'))}
      </header>
      <h3>${tr('Currently sold out')} <span class="badge">${number(unavailable)}</span></h3>
      <div class="sold-out-list">${raw(!unavailable && html`<p class="quiet">${tr('No sold-out items.')}</p>`)}</div>
      <footer>
        <button type="button" class="button" data-sold-out-reload>${tr(offline ? 'Reload saved data' : 'Synchronize')}</button>
        <button type="button" class="button" data-sold-out-clear>${tr('Clear')}</button>
      </footer>
    </section>
    <section class="side-board sold-out-board">
      <div class="sold-out-tools">
        <label class="field">${raw(icon(Search))}<input type="search" id="sold-out-search" value="${state.soldOutSearch}" placeholder="${tr('Search by item name or code')}" aria-label="${search}" autocomplete="off"></label>
        <p class="quiet">${tr(hint)}</p>
      </div>
      <div class="product-place"><div class="product-grid"></div></div>
    </section>
  </div>`;
}

/** An entry of the list at the side. */
export function soldOutEntry(row: AvailabilityRow, { isDepleted }: AvailabilityFacts): Markup {
  // Stock is asked first, so a row that is both marked and out of stock reads 'Out of stock'. A
  // row with a used-up limit but no empty stock reads 'Sold out'.
  return html`<button type="button" class="person" data-availability="${row.id}">
    <span class="thumb" data-no-translate>${raw(picture(row, null))}</span>
    <span><strong data-no-translate>${row.name}</strong><small>${tr(isDepleted(row) ? 'Out of stock' : 'Sold out')}</small></span>
    <span aria-hidden="true">›</span>
  </button>`;
}

export function availabilityCard(row: AvailabilityRow, { categoryOf, isUnavailable }: AvailabilityFacts): Markup {
  // Covers every reason, not just the mark: a row still for sale with a limit of 0 gets the badge
  // too. It stays a button, so that it can be opened and made available again.
  const isOut = isUnavailable(row);
  return html`<button type="button" class="product-card${isOut && ' is-out'}" data-availability="${row.id}">
    ${raw(picture(row, html`class="product-image"`))}
    ${raw(isOut && html`<span class="badge bad product-recommended">${tr('Sold out')}</span>`)}
    <small class="product-category" data-no-translate>${categoryOf(row)}</small>
    <strong class="product-name" data-no-translate>${row.name}</strong>
    <b class="product-price">${priceOf(row)}</b>
  </button>`;
}

/** Or up to three initials of the name. */
export function picture({ image_url, name }: AvailabilityRow, settings: Markup | null): Markup {
  // An empty address counts as no picture, which is what options of an item without one have.
  // `settings` are attributes for the image alone; the initials ignore them. The alternative text
  // is empty because the name is written beside it.
  return image_url
    ? html`<img ${raw(settings)} src="${image_url}" alt="" loading="lazy" decoding="async">`
    : html`<span class="product-initials" aria-hidden="true" data-no-translate>${itemInitials(name)}</span>`;
}
