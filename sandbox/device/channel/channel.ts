import { onNews } from '../device-record';
import { networkOn } from '../network-state';
import type { MessageFromApp, MessageToApp } from './connected-pages';

// Runs before every script of the page, as the app's own channel does. The app lives in a process of its own, which
// goes on when a page reloads.
const { port } = new SharedWorker('/device/app.js');
const tellApp = (text?: string) => {
  const message: MessageToApp = { page: location.pathname, networkAvailable: networkOn(), text };
  port.postMessage(message);
};

const channel = {
  onmessage: null as ((message: { data: string }) => void) | null,
  postMessage: tellApp,
};
Object.defineProperty(globalThis, '__POSNativeBridge', { value: channel });

port.onmessage = ({ data }: MessageEvent<MessageFromApp>) => {
  if ('text' in data) channel.onmessage?.({ data: data.text });
  else location.reload();
};
tellApp();

// The page sees what a web view without a network sees.
Object.defineProperty(navigator, 'onLine', { get: networkOn, configurable: true });
onNews('network', () => {
  tellApp();
  dispatchEvent(new Event(networkOn() ? 'online' : 'offline'));
});
