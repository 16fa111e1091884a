/*
 * Puts a promotion's days, hours, dates and any qualifying purchase into one line of text, with "
 * · " between the parts. The markup for tables is cut from that same line, so both read alike.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Promotion } from '../../../shared/records';
import { lastEvening } from '../../../shared/time/daily-hours';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { framework } from '../../../subsystems';

/** When a promotion holds, and for whom, in one line. */
export function promotionSchedule(promotion: Promotion): string {
  const { start_time, end_time, qualification_type, qualification_min_quantity } = promotion;
  const parts = [daysText(promotion), `${start_time}–${end_time}`, datesText(promotion)];
  if (qualification_type === 'same_day_paid_item')
    parts.push(
      `${tr('member bought')} ${number(qualification_min_quantity || 1)} ${tr('qualifying item(s) earlier today')}`,
    );
  return parts.join(' · ');
}

/** The same for a table: a time or a date isn't torn apart at the end of a line. */
export function promotionScheduleMarkup(promotion: Promotion): Markup {
  // Must be the separator the line was joined with, or the whole schedule becomes one unbreakable
  // span.
  const parts = promotionSchedule(promotion).split(' · ');
  return html`${raw(parts.map((part, place) => html`${place > 0 && ' · '}<span class="unbroken">${part}</span>`))}`;
}

function daysText({ weekdays = [] }: Promotion): string {
  // Blanks go first because Number('') is 0, which would count as a day. The Set merges repeats:
  // "1,2,2," gives two days, so seven really means seven different ones.
  const days = new Set(String(weekdays).split(',').filter(Boolean).map(Number));
  if (days.size === 7) return tr('Every day');
  return framework.promotionDayChoices
    .filter(([, day]) => days.has(day))
    .map(([label]) => tr(label))
    .join(', ');
}

function datesText(promotion: Promotion): string {
  const [valid_from, valid_to] = [promotion.valid_from, lastEvening(promotion)];
  // With one end missing, the line below still shows a range, open at that end.
  if (!valid_from && !valid_to) return tr('No date limit');
  return `${framework.promotionDateInput(valid_from) || tr('Now')} – ${framework.promotionDateInput(valid_to) || tr('No end')}`;
}
