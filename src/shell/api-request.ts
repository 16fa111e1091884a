import type { AccountChange } from './account-checks';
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

export function apiRequest(url: string, options: RequestOptions): ApiRequest {
  const method = (options.method ?? 'GET').toUpperCase();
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

/** The options without those that only `api` understands. */
export function transportOptions(options: RequestOptions): RequestInit {
  const {
    timeoutMs,
    offlineReplay,
    backgroundRead,
    noLiveWriteQueue,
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
