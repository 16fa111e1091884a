/*
 * Filters a list of offers while the user types, and shows a note when no row is left.
 */
import { $, $$ } from '../../shell/dom';

/** Hides the rows that don't hold what is typed. */
export function bindOfferSearch(host: Element): void {
  const field = $<HTMLInputElement>('[data-offer-search]', host);
  field?.addEventListener('input', () => {
    const typed = field.value.trim().toLowerCase();
    const rows = $$<HTMLElement>('[data-search]', host);
    // Only the typed text is put in lower case, so `data-search` must already be. An empty field
    // matches every row and shows them all.
    for (const row of rows) row.hidden = !row.dataset['search']!.includes(typed);
    const none = $('[data-no-match]', host);
    if (none) none.hidden = rows.some(row => !row.hidden);
  });
}
