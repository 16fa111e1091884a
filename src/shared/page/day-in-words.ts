import { dayText } from '../time/calendar-days';

const DAYS = '.field > input[type="date"], .field > input[type="datetime-local"]';

/**
 * Browsers write the dates in fields their own way. In one that begins with the month, "08/01" looks like a day in January
 * to people here: whoever chooses a date reads it in words too.
 */
export function tellDaysInWords(): void {
  if (new Intl.DateTimeFormat().formatToParts()[0]?.type !== 'month') return;
  const tell = ({ target }: Event) => {
    const field = target as HTMLInputElement;
    if (!field.matches(DAYS)) return;
    const locale = globalThis.VezERIR18a?.locale ?? 'en-ID';
    const day = dayText(field.value.slice(0, 10), locale, { day: 'numeric', month: 'short' });
    if (day) field.parentElement!.dataset['day'] = day;
    else delete field.parentElement!.dataset['day'];
  };
  for (const turn of ['focusin', 'input']) document.addEventListener(turn, tell, true);
}
