/*
 * Draws the elapsed time and the running cost of a timed session, and brings both up to date
 * without drawing the page again. The elements carry their inputs in data attributes, so the
 * refresh needs no session record: it reads the attributes back and runs the same calculation that
 * made the first text.
 */
import { html, type Markup } from '../../../shared/page/html';
import type { TimedSession } from '../../../shared/records';
import { moneyText } from './operation-parts';
import { isConnected, main } from './operations-context';

const MINUTE = 60_000;

/** Every started minute counts, the first one at once. */
function elapsedMinutes(started: number): number {
  // While connected the trusted clock counts, so a wrong device clock does not change the charge.
  const now = isConnected() ? main.trustedClockNow() : Date.now();
  return Math.max(1, Math.ceil((now - started) / MINUTE));
}

/** What a session would cost if it ended now. */
export function runningCharge(started: number, unit: number, rounding: string, rate: number): number {
  const units = elapsedMinutes(started) / unit;
  // With a unit of 60 minutes and a rate of 20000, 61 minutes cost 40000 by 'block' and about
  // 20333 by any other rounding.
  return rate * (rounding === 'block' ? Math.ceil(units) : units);
}

const elapsedText = (started: number): string => `${main.number(elapsedMinutes(started))} ${main.tr('min elapsed')}`;

export function runningTime({ started_time }: TimedSession): Markup {
  return html`<span data-timer-elapsed="${started_time}">${elapsedText(started_time)}</span>`;
}

export function runningEstimate({ started_time, unit_minutes, rounding }: TimedSession, rate: number): Markup {
  const amount = moneyText(runningCharge(started_time, unit_minutes, rounding, rate));
  return html`<b class="figure" data-timer-charge="${started_time}" data-unit="${unit_minutes}" data-rounding="${rounding}" data-rate="${rate}">${amount}</b>`;
}

/** Works out again what is on the screen. */
export function refreshRunningFigures(): void {
  for (const time of document.querySelectorAll<HTMLElement>('[data-timer-elapsed]'))
    time.textContent = elapsedText(Number(time.dataset['timerElapsed']));
  for (const charge of document.querySelectorAll<HTMLElement>('[data-timer-charge]')) {
    // Data attributes are text, hence the conversions; a missing rounding becomes '' and is
    // charged by the exact share.
    const { timerCharge, unit, rounding = '', rate } = charge.dataset;
    charge.textContent = moneyText(runningCharge(Number(timerCharge), Number(unit), rounding, Number(rate)));
  }
}
