import { offline } from '../../subsystems';
import type { AccountChange } from '../account/account-checks';
import { serviceBillId } from '../known-bills';
import { state } from '../state';
import type { RequestOptions } from './request';

/** A request on its way through the stages of `api`. */
export interface ApiRequest {
  readonly url: string;
  /** In upper case. */
  readonly method: string;
  readonly options: RequestOptions;
  /** What a sign-in, sign-out or change of an account does; nothing for every other request. */
  readonly accountChange: AccountChange | undefined;
  /** It changes how the register works, for which some need an admin's approval. */
  readonly settingsWrite: boolean;
  /** From the register that vouches for this one. */
  cashierProof?: string | undefined;
}

/** What a stage has to say to a request. */
export interface Answer {
  body: unknown;
}

const SETTINGS_ADDRESSES = new Set([
  '/api/cashier-profile',
  '/api/cashier-profile/sync-password',
  '/api/cashier-profile/printer-test',
  '/api/receipt-profile',
  '/api/lan-printers/check',
  '/api/lan-printers/discover',
  '/api/hardware/tcp-check',
]);

export function apiRequest(address: string, options: RequestOptions): ApiRequest {
  const method = (options.method ?? 'GET').toUpperCase();
  const url = options.offlineReplay ? address : withServiceId(address);
  return {
    url,
    method,
    options,
    accountChange: accountChangeOf(method, url),
    settingsWrite: method !== 'GET' && SETTINGS_ADDRESSES.has(url),
  };
}

export function isWrite({ method }: ApiRequest): boolean {
  return method !== 'GET' && method !== 'HEAD';
}

/** A screen may still show an order under the id that the device gave it; the device itself goes on using that. */
function withServiceId(url: string): string {
  const [start, localId] = /^\/api\/orders\/(-\d+)\b/.exec(url) ?? [];
  const id = localId && serviceBillId({ id: Number(localId) });
  if (!id || state.offlineMode.active || offline.localFirstEnabled()) return url;
  return `/api/orders/${id}${url.slice(start!.length)}`;
}

/** The options without those that only `api` understands. */
export function transportOptions(options: RequestOptions): RequestInit {
  const {
    timeoutMs,
    offlineReplay,
    backgroundRead,
    noLiveWriteQueue,
    operationId,
    before,
    posCatalogRead,
    forceCatalogRead,
    ...understood
  } = options;
  return understood;
}

function accountChangeOf(method: string, url: string): AccountChange | undefined {
  if (method === 'GET' || !url.startsWith('/auth/') || url === '/auth/unlock-pos') return undefined;
  if (url === '/auth/logout') return 'logout';
  return ['/auth/login', '/auth/verify-otp', '/auth/request-otp'].includes(url) ? 'login' : 'change';
}
