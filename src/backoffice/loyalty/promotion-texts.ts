/*
 * Words a promotion's days, hours, dates, purchase condition and covered items for display. The
 * schedule is put together from small helpers, one for the weekdays and one for the dates, and
 * joined with middle dots. The day choices and the date helper are exported too, so that form
 * fields can use the same order and format.
 */
import type { Promotion } from '../../shared/records';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { storeDateTimeInput } from '../../shell/texts/store-time';

/** Monday first; a weekday's number is that of dates, where Sunday is 0. */
export const promotionDayChoices = [
  ['Mon', 1],
  ['Tue', 2],
  ['Wed', 3],
  ['Thu', 4],
  ['Fri', 5],
  ['Sat', 6],
  ['Sun', 0],
] as const;

/** When a promotion holds, and for whom, in one line. */
export function promotionSchedule(promotion: Promotion): string {
  const { start_time, end_time, qualification_type, qualification_min_quantity } = promotion;
  const parts = [daysText(promotion), `${start_time}–${end_time}`, datesText(promotion)];
  // Other qualification types add no words. A quantity of 0 or none reads as 1.
  if (qualification_type === 'same_day_paid_item')
    parts.push(
      `${tr('member bought')} ${number(qualification_min_quantity || 1)} ${tr('qualifying item(s) earlier today')}`,
    );
  return parts.join(' · ');
}

function daysText({ weekdays = [] }: Promotion): string {
  // Text such as "1,2" and an array [1, 2] both come out as the same numbers. Empty pieces must go
  // before the conversion, as `Number('')` is 0 and would stand for Sunday.
  const days = new Set(String(weekdays).split(',').filter(Boolean).map(Number));
  if (days.size === 7) return tr('Every day');
  return promotionDayChoices
    .filter(([, day]) => days.has(day))
    .map(([label]) => tr(label))
    .join(', ');
}

function datesText({ valid_from, valid_to }: Promotion): string {
  if (!valid_from && !valid_to) return tr('No date limit');
  // An open side gets a word in place of a date, for example "Now – 2026-03-02".
  return `${promotionDateInput(valid_from) || tr('Now')} – ${promotionDateInput(valid_to) || tr('No end')}`;
}

/** The day of a moment at the outlet, as date fields have it. */
export function promotionDateInput(time: number | null | undefined): string {
  // Keeps the ten characters of the date and drops the time; null, undefined and 0 give an empty
  // field.
  return time ? storeDateTimeInput(time).slice(0, 10) : '';
}

/** What a promotion covers. */
export function promotionSelectionLabel({ item_selection, item_ids = [], option_ids = [] }: Promotion): string {
  if (item_selection !== 'selected') return tr('All eligible items');
  // A count of 0 is falsy and drops out, so two items without SKUs read "2 item(s)", and nothing
  // chosen falls through to the last text.
  const parts = [
    item_ids.length && `${number(item_ids.length)} ${tr('item(s)')}`,
    option_ids.length && `${number(option_ids.length)} ${tr('SKU(s)')}`,
  ];
  return parts.filter(Boolean).join(' · ') || tr('No items selected');
}
