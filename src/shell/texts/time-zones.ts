import { formatTime, isTimeZone, type TimeValue } from '../../shared/time/wall-clock';
import { tr } from './language';

const INDONESIAN_ZONES: Readonly<Record<string, string>> = {
  'Asia/Jakarta': 'WIB · UTC+7',
  'Asia/Pontianak': 'WIB · UTC+7',
  'Asia/Makassar': 'WITA · UTC+8',
  'Asia/Jayapura': 'WIT · UTC+9',
};

/** What the clock shows in a zone, led by the zone's name where Indonesia has one. */
export function timeZoneSummary(timeZone: string, time: TimeValue = Date.now()): string {
  if (!isTimeZone(timeZone)) return tr('Choose a valid time zone.');
  const clock = formatTime(time, timeZone);
  const name = INDONESIAN_ZONES[timeZone];
  return name ? `${name} · ${clock}` : clock;
}

let choices: readonly string[] | undefined;

/** Every zone that the platform knows, for the outlet editor's suggestions. */
export function timeZoneChoices(): readonly string[] {
  choices ??= [
    ...new Set(['Asia/Jakarta', 'Asia/Makassar', 'Asia/Jayapura', ...(Intl.supportedValuesOf?.('timeZone') ?? [])]),
  ].sort();
  return choices;
}
