/*
 * Runs as one shared worker behind all pages. A message from a page records its port and network
 * state; if it carries a request, the action's answer goes back through the same port. The
 * followers are started once, when the worker starts, and not per page.
 */
import { messageText } from '../../../src/shared/ready-json';
import { followOffers } from './actions/app-updates';
import { followCustomerDisplay } from './actions/customer-display';
import { followPrinters } from './actions/hardware';
import { serveLiteRegisters } from './actions/local-register/lan-main';
import { watchNeighbours } from './actions/nearby-registers';
import { offlineStatus } from './actions/offline-mode';
import { followScans } from './actions/scanners';
import { answer } from './answer';
import { isRegister, type MessageToApp, remember, send, sendEvent } from './connected-pages';
import { networkAvailable, setNetwork } from './network';

interface BridgeRequest {
  id: string;
  action: string;
  payload: Record<string, unknown>;
}

// The app's own process, which all its pages share.
addEventListener('connect', event => {
  const port = (event as MessageEvent).ports[0]!;
  port.onmessage = ({ data }: MessageEvent<MessageToApp>) => {
    remember(port, data.page);
    // This runs without a pause up to setNetwork, so the request below already meets the network
    // state that came with it.
    void followNetwork(data.networkAvailable);
    if (data.text) void reply(port, data.page, JSON.parse(data.text));
  };
});
followCustomerDisplay();
followScans();
followOffers();
followPrinters();
watchNeighbours();
void serveLiteRegisters();

async function reply(port: MessagePort, page: string, { id, action, payload }: BridgeRequest): Promise<void> {
  // Each receipt that prints is a page, too: only with the register's own does anything start anew.
  const asked = isRegister(page) ? payload : { ...payload, startup: false };
  // Actions may finish in another order than they were asked; the id lets the page match the
  // answer.
  const message = { v: 1, id, ...(await answer(action, asked)) };
  send(port, { text: messageText(message, message.ok ? 'result' : 'error') });
}

async function followNetwork(available: boolean): Promise<void> {
  // Pages send their network state with every message, so without this check each request would
  // raise a status event.
  if (available === networkAvailable()) return;
  setNetwork(available);
  sendEvent('offline-mode-status', await offlineStatus());
}
