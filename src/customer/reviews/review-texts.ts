import { pageLocale } from '../frame/language';

/** Five stars, as many of them filled as given. */
export function reviewStars(rating: unknown): string {
  const filled = Math.min(5, Math.max(0, Math.round(Number(rating) || 0)));
  return '★'.repeat(filled) + '☆'.repeat(5 - filled);
}

/** A day in the page's language, by this browser's clock; empty for no time. */
export function reviewDate(epoch: unknown): string {
  const date = new Date(Number(epoch));
  if (!epoch || Number.isNaN(date.getTime())) return '';
  return new Intl.DateTimeFormat(pageLocale(), { day: 'numeric', month: 'short', year: 'numeric' }).format(date);
}
