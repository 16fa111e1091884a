/** Who stands at each outlet's till: until three in the afternoon, and from then on. */
const cashiers: Record<number, [number, number]> = { 1: [4, 3], 2: [5, 11] };

export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;
/** Jakarta has no summer time. */
const zone = 7 * HOUR_MS;

/** One person's time at a till. The next one begins a millisecond after its end. */
export interface TillTime {
  cashier: number;
  start: number;
  end: number;
}

/** When the outlets' day began. */
export const midnightBefore = (time: number): number => Math.floor((time + zone) / DAY_MS) * DAY_MS - zone;

/** The two shifts of the day that holds this moment. */
export function tillTimes(outlet: number, time: number): [TillTime, TillTime] {
  const midnight = midnightBefore(time);
  const change = midnight + 15 * HOUR_MS;
  const [morning, evening] = cashiers[outlet]!;
  return [
    { cashier: morning, start: midnight + 6 * HOUR_MS, end: change },
    { cashier: evening, start: change + 1, end: midnight + 23.5 * HOUR_MS },
  ];
}

export function cashierAt(outlet: number, time: number): number {
  const [morning, evening] = tillTimes(outlet, time);
  return time <= morning.end ? morning.cashier : evening.cashier;
}
