import type { OfflineModeState } from '../shared/records';
import { reportOfflineSessionState } from './offline-status';

/** The service has the bill: its payment ends the work without the service. */
export function resumeLegacyCheckoutOnline<Bill>(mode: OfflineModeState, order: Bill): Bill {
  if (mode.active) {
    mode.active = false;
    void reportOfflineSessionState(false);
  }
  return order;
}
