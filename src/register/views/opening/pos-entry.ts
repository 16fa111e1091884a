import { posEntryAllowed } from '../../../shell/account/account-checks';
import { androidPosHost } from '../../../shell/android-host';

/** Where a new sale begins, for links of the back office; without access to the register, its dashboard. */
export function posEntryHref(): string {
  if (androidPosHost()) return '#pos';
  return posEntryAllowed() ? '/app#pos' : '/app#dashboard';
}
