import type { Weekday } from '../records';

/** A week as people here begin it. */
export const WEEK: readonly (readonly [label: string, day: Weekday])[] = [
  ['Mon', 1],
  ['Tue', 2],
  ['Wed', 3],
  ['Thu', 4],
  ['Fri', 5],
  ['Sat', 6],
  ['Sun', 0],
];
