import { $ } from '../../consoles/shell/markup';
import type { MigrationPlanRequest } from '../../shared/requests/service/migration/runs';
import { wallClock } from '../../shared/time/wall-clock';
import { tell } from './areas';

const FIRST = '2024-01-01T00:00';

const field = (id: string) => $<HTMLInputElement>(`#migration-${id}`)!;

/** A time as the browser's own fields write it, in its zone: 2024-01-01T00:00. */
function localInputValue(epoch: number): string {
  return wallClock(epoch).slice(0, 16);
}

/** What was chosen once stays. */
export function initializeMigrationRange(): void {
  if (field('range-start').value) return;
  field('range-start').value = FIRST;
  offerEnd();
}

/** An end that nobody chose is now, however long the form has stood open. */
export function renewRangeEnd(): void {
  const end = field('range-end');
  if (end.value === offeredEnd) offerEnd();
}

let offeredEnd = '';

function offerEnd(): void {
  offeredEnd = localInputValue(Date.now());
  field('range-end').value = offeredEnd;
}

type HistoryOptions = Omit<MigrationPlanRequest, 'enterprise_ids' | 'shop_ids' | 'target_mappings'>;

/** The service judges the window: it knows the zone in which the bounds are meant. */
export function historyOptions(): HistoryOptions {
  const include_lifetime = field('lifetime').checked;
  const [start, end] = [field('range-start').value, field('range-end').value];
  const window = include_lifetime
    ? { range_start: null, range_end: null, range_start_local: null, range_end_local: null }
    : { range_start: epochOf(start), range_end: epochOf(end), range_start_local: start, range_end_local: end };
  return {
    run_mode: field('live-staging').checked ? 'live_staging' : 'initial_cutover',
    include_lifetime,
    ...window,
    timezone: field('timezone').value.trim() || 'Asia/Jakarta',
  };
}

function epochOf(local: string): number | null {
  const epoch = new Date(local).getTime();
  return Number.isNaN(epoch) ? null : epoch;
}

/** `onChange` hears of every change: a plan is only good for the options that it was built with. */
export function bindHistoryOptions(onChange: () => void): void {
  field('lifetime').addEventListener('change', () => {
    const { checked } = field('lifetime');
    field('range-start').disabled = checked;
    field('range-end').disabled = checked;
    tell('migration-range-hint', checked ? 'All available history will be included' : 'Start included · end excluded');
    onChange();
  });
  field('live-staging').addEventListener('change', onChange);
  for (const id of ['range-start', 'range-end', 'timezone']) field(id).addEventListener('input', onChange);
}
