import { keepSearch } from '../../shared/screen/kept-search';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';

/** Runs what a press has started; a failure is told. */
export function perform(work: Promise<unknown>): void {
  work.catch((failure: Error) => toast(tr(failure.message), 'error'));
}

/** Hides the rows that don't hold what is typed. */
export function bindOfferSearch(host: Element): void {
  const field = $<HTMLInputElement>('[data-offer-search]', host);
  if (!field) return;
  const search = () => {
    const typed = field.value.trim().toLowerCase();
    const rows = $$<HTMLElement>('[data-search]', host);
    for (const row of rows) row.hidden = !row.dataset['search']!.includes(typed);
    const none = $('[data-no-match]', host);
    if (none) none.hidden = rows.some(row => !row.hidden);
  };
  field.addEventListener('input', search);
  keepSearch(field.placeholder, [field]);
  if (field.value) search();
}
