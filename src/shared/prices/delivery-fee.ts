import type { Epoch, PublicDeliveryRules } from '../records';
import { holds } from '../time/opening-hours';
import { DEFAULT_TIME_ZONE, wallClock } from '../time/wall-clock';

/** What an outlet takes for a delivery over so many kilometres. Beyond its area it has no fee. */
export function deliveryFee(
  { area_km, fee_mode, time_fees = [], distance_fees = [] }: PublicDeliveryRules,
  distance: number,
  at: Epoch,
  timeZone: string = DEFAULT_TIME_ZONE,
): number {
  if (!Number.isFinite(distance) || distance <= 0 || distance > Number(area_km ?? 0)) return 0;
  if (fee_mode !== 'time') return Number(distance_fees.find(({ max_km }) => Number(max_km) >= distance)?.fee ?? 0);
  const clock = clockOf(at, timeZone);
  const row = time_fees.find(({ start = '00:00', end = '00:00' }) => holds([{ start, end }], clock));
  return Number(row?.fee ?? 0);
}

/** In a zone that nobody knows, the device's own time. */
function clockOf(at: Epoch, timeZone: string): string {
  try {
    return wallClock(at, timeZone);
  } catch {
    return wallClock(at);
  }
}
