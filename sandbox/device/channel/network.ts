import { onNews } from '../device-record';
import { networkOn } from '../network-state';
import { offlineStatus } from './actions/offline-mode';
import { sendEvent } from './messages';

/** The page sees what a web view without a network sees, and hears it from the app as well. */
export function followNetwork(): void {
  Object.defineProperty(navigator, 'onLine', { get: networkOn, configurable: true });
  onNews('network', async () => {
    dispatchEvent(new Event(networkOn() ? 'online' : 'offline'));
    sendEvent('offline-mode-status', await offlineStatus());
  });
}
