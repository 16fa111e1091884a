import { offline } from '../../subsystems';
import { androidPosHost } from '../android-host';
import { state } from '../state';
import { type ApiRequest, isWrite } from './api-request';

const ACCOUNT_CHANGE_MS = 6000;
const APP_READ_MS = 6500;

/** A request's time on its way to the service: ended by its caller or by the clock, and counted while it writes. */
export interface Wire {
  readonly signal: AbortSignal;
  cancel(): void;
  /** The caller no longer waits. */
  abandoned(): boolean;
  timedOut(): boolean;
  close(): void;
}

export function openWire(request: ApiRequest): Wire {
  const { signal: caller, timeoutMs, offlineReplay } = request.options;
  const controller = new AbortController();
  const cancel = () => controller.abort();
  if (caller?.aborted) cancel();
  caller?.addEventListener('abort', cancel);

  let late = false;
  const expire = () => {
    late = true;
    cancel();
  };
  const time = timeoutMs || defaultTime(request);
  const timer = time > 0 ? setTimeout(expire, time) : undefined;

  // A question that takes a POST changes nothing.
  const write = isWrite(request) && !request.options.backgroundRead;
  if (write) state.posPendingWrites += 1;
  if (write && !offlineReplay) state.posWriteRevision += 1;
  return {
    signal: controller.signal,
    cancel,
    abandoned: () => caller?.aborted === true,
    timedOut: () => late,
    close() {
      clearTimeout(timer);
      caller?.removeEventListener('abort', cancel);
      if (write) state.posPendingWrites -= 1;
    },
  };
}

/** 0: as long as the connection holds. */
function defaultTime(request: ApiRequest): number {
  if (request.accountChange) return ACCOUNT_CHANGE_MS;
  return readsThroughApp(request) ? APP_READ_MS : 0;
}

/** Register reads for which the app helps out when the page's own request is slow. */
export function readsThroughApp({ method, url, cashierProof }: ApiRequest): boolean {
  if (method !== 'GET' || !androidPosHost() || cashierProof || offline.zazavevoRequired()) return false;
  return globalThis.POSBridge?.canReadPosCloud(url) === true;
}
