/*
 * Builds the headers of a request in layers, each able to overwrite the one before. A register
 * header without a value is skipped, so it doesn't erase one that the caller set. Which register
 * headers apply depends on the request, the page's shared state and, for revalidation, the catalog
 * request passed in.
 */
import { offline } from '../../subsystems';
import { androidPosHost } from '../android-host';
import { page, state } from '../state';
import { language } from '../texts/language';
import type { ApiRequest } from './api-request';
import type { CatalogRequest } from './catalog-cache';
import { needsApproval } from './request-checks';

const SIGN_INS = ['/auth/login', '/auth/verify-otp', '/auth/verify-email'];

/** The caller's headers win over the content type and the language; the register's own win over the caller's. */
export function requestHeaders(request: ApiRequest, catalog?: CatalogRequest): Headers {
  const { options } = request;
  const headers = new Headers({ 'Accept-Language': language() });
  // The browser has to set the type of a form upload itself, because it includes the multipart
  // boundary.
  if (!(options.body instanceof FormData)) headers.set('Content-Type', 'application/json');
  for (const [name, value] of Object.entries(options.headers ?? {})) headers.set(name, value);
  for (const [name, value] of registerHeaders(request, catalog)) if (value) headers.set(name, value);
  return headers;
}

function registerHeaders(request: ApiRequest, catalog?: CatalogRequest): [name: string, value?: string | false][] {
  const { url, method, options, accountChange, cashierProof } = request;
  const beside = offline.zazavevoRequired();
  const printsHere = !!globalThis.POSBridge?.isAvailable && !options.offlineReplay && !accountChange;
  // The address must match exactly; one with a query string doesn't count as a sign-in.
  const signsIn = androidPosHost() && method === 'POST' && SIGN_INS.includes(url);
  // Both catalog headers need a catalog request, and the etag also needs an earlier answer.
  return [
    ['X-POS-Catalog-Revalidate', catalog && '1'],
    ['If-None-Match', catalog?.previous?.etag],
    ['X-ZazaVevo-Cashier-Proof', beside && cashierProof],
    ['X-ZazaVevo-Local-Proof', beside && offline.nativeLanSupported() && page.zazavevoPresence.status?.proof],
    ['X-POS-Print-Transport', printsHere && 'device'],
    ['X-POS-Device-Id', signsIn && state.offlineMode.status?.deviceId],
    ['X-POS-Admin-Approval', needsApproval(request) && page.posSettingsApproval?.token],
  ];
}
