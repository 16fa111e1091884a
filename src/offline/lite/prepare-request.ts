import { CodedError } from '../../shared/requests/coded-error';
import { page, state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { nativeLanSupported } from '../device-support';
import { zazavevoCashierProofs, zazavevoOrderBlocked, zazavevoRequired } from './lite-presence';
import { refreshZazaVevoPresence } from './presence-check';

const FRESH_MS = 5000;

/** What a register needs to find its cashier in the first place. */
const ALWAYS_SENT = [
  '/api/bootstrap',
  '/api/pos/presence',
  '/api/pos/local-grant',
  '/api/pos/device-mode',
  '/api/pos-peer-credential',
];

/** What a register that depends on a cashier sends along; fails while nobody vouches for it. */
export async function prepareZazaVevoRequest(method: string, url: string): Promise<string | undefined> {
  const [path = ''] = url.split('?');
  if (!path.startsWith('/api/') || ALWAYS_SENT.includes(path) || !zazavevoRequired()) return undefined;
  if (nativeLanSupported()) {
    await refreshZazaVevoPresence({ reuseVerifiedConnection: method === 'POST' && path === '/api/pos/admin-approval' });
    if (zazavevoOrderBlocked())
      throw locked('Connect to the cashier on this outlet’s Wi-Fi. Internet is not required.');
    return undefined;
  }
  const isOld = Date.now() - page.zazavevoPresence.checkedAt > FRESH_MS;
  if (!state.offlineMode.active) await refreshZazaVevoPresence({ force: isOld });
  if (zazavevoOrderBlocked())
    throw locked('ZazaVevo is locked until a cashier on another device is verified on this outlet’s LAN.', 409);
  return page.zazavevoPresence.status?.verified_cashier_proof || zazavevoCashierProofs()[0];
}

/** The same as headers, for pages that send their own requests: a linked register proves that with its main register. */
export async function cashierProofHeaders(method: string, url: string): Promise<Record<string, string>> {
  const cashierProof = await prepareZazaVevoRequest(method, url);
  const { proof } = page.zazavevoPresence.status ?? {};
  const isLinked = zazavevoRequired() && nativeLanSupported();
  return {
    ...(cashierProof && { 'X-ZazaVevo-Cashier-Proof': cashierProof }),
    ...(isLinked && proof && { 'X-ZazaVevo-Local-Proof': proof }),
  };
}

function locked(message: string, status?: number): Error {
  return Object.assign(new CodedError('ZAZAVEVO_CASHIER_REQUIRED', tr(message)), status && { status });
}
