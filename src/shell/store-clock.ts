/*
 * Writes one reading of the outlet's time into up to three clocks, passing over those that the
 * page lacks, and fills the system time with text from the devices subsystem.
 */
import { devices } from '../subsystems';
import { currentTimeZone } from './current-outlet';
import { $ } from './dom';
import { dateTime } from './store-time';

/** Writes the outlet's time into the page's clocks. */
export function updateStoreClock(): void {
  const time = dateTime(Date.now());
  for (const id of ['clock', 'register-clock', 'attendance-live-clock']) {
    const clock = $(`#${id}`);
    if (!clock) continue;
    clock.textContent = time;
    // The attendance clock gets no zone as its tooltip.
    if (id !== 'attendance-live-clock') clock.title = currentTimeZone();
  }
  const systemTime = $('#pos-basic-system-time');
  if (systemTime) systemTime.textContent = devices.cashierPosSystemTime();
}
