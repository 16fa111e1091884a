import { onNews } from '../device-record';
import { offlineStatus } from './actions/offline-mode';
import { sendEvent } from './messages';

/** The server cuts the requests; this lets the page see what a web view without a network sees. */
export function networkOn(): boolean {
  return !document.cookie.includes('sandbox-network=off');
}

export function followNetwork(): void {
  Object.defineProperty(navigator, 'onLine', { get: networkOn, configurable: true });
  onNews('network', async () => {
    dispatchEvent(new Event(networkOn() ? 'online' : 'offline'));
    sendEvent('offline-mode-status', await offlineStatus());
  });
}
