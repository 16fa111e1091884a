import { offline } from '../../subsystems';
import { androidPosHost } from '../android-host';
import { state } from '../state';
import { type ApiRequest, isWrite } from './api-request';

const ACCOUNT_CHANGE_MS = 6000;
const APP_READ_MS = 6500;
/** More than a slow line needs to begin all answers for which a view asks at once. */
const SILENCE_MS = 20_000;

/** A request's time on its way to the service: ended by its caller or by the clock, and counted while it writes. */
export interface Wire {
  readonly signal: AbortSignal;
  cancel(): void;
  /** The caller no longer waits. */
  abandoned(): boolean;
  timedOut(): boolean;
  /** Waits until the service begins to answer, which it does soon or never. The rest may take its time. */
  begins<Reply>(reply: Promise<Reply>): Promise<Reply>;
  /** It never began, though nobody had set it a time. */
  stayedSilent(): boolean;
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
  const hasToBegin = !time && isAwaited(request);

  // A question that takes a POST changes nothing.
  const write = isWrite(request) && !request.options.backgroundRead;
  if (write) state.posPendingWrites += 1;
  if (write && !offlineReplay) state.posWriteRevision += 1;
  return {
    signal: controller.signal,
    cancel,
    abandoned: () => caller?.aborted === true,
    timedOut: () => late,
    begins(reply) {
      const silence = hasToBegin ? setTimeout(expire, SILENCE_MS) : undefined;
      return reply.finally(() => clearTimeout(silence));
    },
    stayedSilent: () => hasToBegin && late,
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

/** A cashier waits for it. The office may ask for what takes the service long. */
function isAwaited({ method }: ApiRequest): boolean {
  return method === 'GET' && state.route === 'pos';
}

/** Register reads for which the app helps out when the page's own request is slow. */
export function readsThroughApp({ method, url, cashierProof }: ApiRequest): boolean {
  if (method !== 'GET' || !androidPosHost() || cashierProof || offline.zazavevoRequired()) return false;
  return globalThis.POSBridge?.canReadPosCloud(url) === true;
}
