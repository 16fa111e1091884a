import type { OfflineModeStatus } from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';

/** Why the device can't keep an order for the service; nothing when it can. */
export function deviceRefusal(status: OfflineModeStatus | null): Error | undefined {
  if (offline.zazavevoRequired() && !offline.nativeLanSupported()) {
    const message = tr('ZazaVevo cannot save orders without a live cashier connection.');
    return Object.assign(new CodedError('ZAZAVEVO_CASHIER_REQUIRED', message), { status: 409 });
  }
  if (offline.offlineStatusMatchesSession(status)) return undefined;
  return new Error(
    tr('The saved offline register does not match this employee and outlet. Reconnect and download it again.'),
  );
}
