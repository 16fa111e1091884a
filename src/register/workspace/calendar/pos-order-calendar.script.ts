/*
 * Puts the calendar's date helpers, its rendering and its two ways to open it on `globalThis`, for
 * scripts that don't import them.
 */
import {
  addDays,
  dateKey,
  dateLabel,
  monthGrid,
  parseDate,
  selectRange,
  shiftMonth,
} from '../../../shared/time/calendar-days';
import { render } from './calendar-body';
import { open, openRange } from './order-calendar';

const orderCalendar = {
  parseDate,
  dateKey,
  addDays,
  shiftMonth,
  monthGrid,
  dateLabel,
  selectRange,
  render,
  open,
  openRange,
};
globalThis.NalvoOrderCalendar = orderCalendar;

declare global {
  var NalvoOrderCalendar: typeof orderCalendar | undefined;
}
