import { currentTimeZone } from '../current-outlet';
import { $ } from '../dom';
import { dateTime } from './store-time';

/** Writes the outlet's time into the page's clocks. */
export function updateStoreClock(): void {
  const zone = currentTimeZone();
  const time = dateTime(Date.now(), zone);
  for (const id of ['clock', 'register-clock', 'attendance-live-clock']) {
    const clock = $(`#${id}`);
    if (!clock) continue;
    // A browser that translates pages would put a text of its own in place of the one that is written here.
    clock.setAttribute('translate', 'no');
    // Once a second, perhaps under a press: only the digits change.
    if (clock.firstChild instanceof Text) clock.firstChild.data = time;
    else clock.textContent = time;
    if (id !== 'attendance-live-clock' && clock.title !== zone) clock.title = zone;
  }
  const systemTime = $('#pos-basic-system-time');
  if (systemTime) systemTime.textContent = cashierPosSystemTime();
}

/** The outlet's time with its zone, among the facts about this register. */
export function cashierPosSystemTime(): string {
  return `${dateTime(Date.now())} · ${currentTimeZone()}`;
}
