import { currentTimeZone } from '../shell/current-outlet';
import { dateTime } from '../shell/texts/store-time';

/** The outlet's time with its zone, among the facts about this register. */
export function cashierPosSystemTime(): string {
  return `${dateTime(Date.now())} · ${currentTimeZone()}`;
}
