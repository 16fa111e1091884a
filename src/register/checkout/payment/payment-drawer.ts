/*
 * Asks for the cash drawer to open without making the payment wait, and turns a rejected pulse
 * into an info entry in the hardware log.
 */
import type { CashierProfile } from '../../../shared/records';
import { devices } from '../../../subsystems';

/** Nobody waits for the drawer: the money is taken. */
export function openDrawer(profile: CashierProfile | null): void {
  devices.pulseCashDrawer(profile, { optional: true }).catch((failure: { code?: string }) => {
    const code = failure.code || 'DRAWER_UNAVAILABLE';
    devices.addCashierHardwareLog('info', 'Cash drawer', 'Payment saved; the optional drawer was unavailable.', {
      code,
    });
  });
}
