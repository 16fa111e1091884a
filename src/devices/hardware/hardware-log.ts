/*
 * Keeps the diagnostic log of the current outlet in local storage and draws it. A new entry is put
 * in front of the stored list, which is then cut, written back and drawn; a failure is first
 * turned into such an entry together with its advice. No entries are held in memory: each read
 * parses the storage again under the key of `state.storeId`, so a change of outlet changes the log
 * at once.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';
import { cashierHardwareError, type HardwareFailure } from './recovery-advice';

export type LogLevel = 'success' | 'error' | 'warning' | 'info';

/** One line of what happened to this register's devices. */
export interface HardwareLogEntry {
  id: string;
  time: number;
  level: LogLevel;
  /** What was tested. */
  area: string;
  /**
   * May be empty; the card then shows the level in capitals instead, such as `WARNING`.
   */
  code: string;
  message: string;
  /** The next step. */
  recovery: string;
  /**
   * Null when nothing was measured, and the card then leaves the time out; 0 is still shown.
   */
  duration_ms: number | null;
  details: unknown;
}

type LogOptions = Partial<Pick<HardwareLogEntry, 'code' | 'recovery' | 'duration_ms' | 'details'>>;

/**
 * Holds for reading and writing: once 150 entries are stored, a new one pushes out the oldest.
 */
const KEPT = 150;
/**
 * Cuts the text that is shown for one entry's details; what is stored keeps its length.
 */
const DETAILS_LENGTH = 6000;

/** The log stays on this device, one for each outlet. */
function cashierHardwareLogKey(): string {
  // `??` steps in only for null and undefined, so an id of 0 would still have its own log.
  return `nalvo.hardware-diagnostics.v1.${state.storeId ?? 'default'}`;
}

/** The newest first. */
export function cashierHardwareLogs(): HardwareLogEntry[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(cashierHardwareLogKey()) ?? '[]');
    // Anything but a list, like text that can't be parsed, ends in the empty list below, so the
    // next entry writes over it.
    if (Array.isArray(stored)) return stored.slice(0, KEPT);
  } catch {}
  return [];
}

/**
 * Answers the entry even when it could not be stored. A duration that is missing or not finite
 * becomes null, and others are rounded: 1.6 becomes 2.
 */
export function addCashierHardwareLog(
  level: LogLevel,
  area: string,
  message: string,
  { code = '', recovery = '', duration_ms, details = null }: LogOptions = {},
): HardwareLogEntry {
  const time = Date.now();
  // The random part of the id tells entries of the same millisecond apart. `padEnd` fills up a
  // short one: 0.5 is "0.i" in base 36 and gives "i00000".
  const entry: HardwareLogEntry = {
    id: `${time}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`,
    time,
    level,
    area,
    code,
    message: String(message ?? ''),
    recovery,
    details,
    duration_ms: Number.isFinite(duration_ms) ? Math.round(duration_ms!) : null,
  };
  // The conversion to JSON is inside the `try` too, so details that contain themselves leave the
  // stored log as it was.
  try {
    localStorage.setItem(cashierHardwareLogKey(), JSON.stringify([entry, ...cashierHardwareLogs()].slice(0, KEPT)));
  } catch {
    // A full storage keeps what it has.
  }
  renderCashierHardwareLogs();
  return entry;
}

/** Answers how many milliseconds have passed since. */
export function stopwatch(): () => number {
  // This clock runs on evenly, so setting the system time during a test doesn't distort the
  // result.
  const started = performance.now();
  return () => performance.now() - started;
}

/** Notes a failure with its advice, and answers both. */
export function logHardwareFailure(
  area: string,
  error: unknown,
  duration_ms: number,
  changes: Partial<HardwareFailure> = {},
): HardwareFailure {
  // `changes` comes last, so a caller that knows more can replace parts of the general advice. The
  // measured time is set last in the entry for the same reason.
  const failure = { ...cashierHardwareError(error), ...changes };
  addCashierHardwareLog('error', area, failure.message, { ...failure, duration_ms });
  return failure;
}

export function clearHardwareLog(): void {
  localStorage.removeItem(cashierHardwareLogKey());
  renderCashierHardwareLogs();
}

/**
 * Answers an empty string for null and undefined, by which the card knows to leave out its
 * technical details.
 */
export function cashierHardwareDetails(value: unknown): string {
  if (value === null || value === undefined) return '';
  let text: string;
  try {
    // `JSON.stringify` answers undefined for a function, hence the `??`, and throws for an object
    // that contains itself, which then becomes "[object Object]".
    text = JSON.stringify(value, null, 2) ?? String(value);
  } catch {
    text = String(value);
  }
  return text.slice(0, DETAILS_LENGTH);
}

/** Draws the log where it is on the screen, and its newest entry where every test can see it. */
export function renderCashierHardwareLogs(): void {
  const host = $('#hardware-log');
  // Entries are also added while another page is shown, and then there is nothing to draw. Where
  // `#hardware-log` exists, `#latest-outcome` must exist too.
  if (!host) return;
  const entries = cashierHardwareLogs();
  const latest = $('#latest-outcome')!;
  latest.hidden = !entries.length;
  latest.dataset['tone'] = entries[0]?.level ?? '';
  draw(latest, html`${raw(entries[0] && outcome(entries[0]))}`);
  draw(host, entries.length ? html`${raw(entries.map(logCard))}` : emptyLog());
}

function emptyLog(): Markup {
  return html`<li class="empty"><strong>${tr('No diagnostic events yet')}</strong><p class="quiet">${tr('Run a check or physical test. Every result and failure reason will appear here.')}</p></li>`;
}

function outcome({ area, message, recovery }: HardwareLogEntry): Markup {
  return html`<div><strong>${tr(area)}</strong><span>${tr(message)}</span>${raw(recovery && html`<span><b>${tr('Next step')}:</b> ${tr(recovery)}</span>`)}</div>`;
}

function logCard({ level, area, time, code, message, recovery, duration_ms, details }: HardwareLogEntry): Markup {
  const text = cashierHardwareDetails(details);
  return html`<li data-level="${level}">
    <header><strong>${tr(area)}</strong><span data-no-translate>${dateTime(time)}</span><code data-no-translate>${code || level.toUpperCase()}</code></header>
    <p>${tr(message)}</p>
    ${raw(recovery && html`<p class="next-step"><b>${tr('Next step')}:</b> ${tr(recovery)}</p>`)}
    ${raw(duration_ms !== null && html`<small>${tr('Completed in')} ${number(duration_ms)} ms</small>`)}
    ${raw(text && html`<details><summary>${tr('Technical details')}</summary><pre data-no-translate>${text}</pre></details>`)}
  </li>`;
}
