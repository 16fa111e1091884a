import { DEFAULT_TIME_ZONE, wallClock } from './wall-clock';

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** Parts of a time as the consoles write it, always in English: 05 Mar, 2025 and 14:03:09. */
export function jakartaTime(epoch: number): { day: string; year: string; clock: string } {
  const [date = '', clock = ''] = wallClock(epoch, DEFAULT_TIME_ZONE).split('T');
  const [year = '', month, day] = date.split('-');
  return { day: `${day} ${MONTHS[Number(month) - 1]}`, year, clock };
}
