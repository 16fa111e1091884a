import type { Flag } from './records';

/** For switches that are on when missing. */
export function isOff(flag: Flag | null | undefined): boolean {
  return flag === false || flag === 0;
}
