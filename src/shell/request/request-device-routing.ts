import type { CodedError } from '../../shared/requests/coded-error';
import { isRefusal } from '../../shared/requests/refusal';
import { offline } from '../../subsystems';
import { page, state } from '../state';
import type { ApiError } from './api-error';
import { type Answer, type ApiRequest, isWrite, transportOptions } from './api-request';
import { readLocalRegister } from './local-register-reads';
import { needsApproval } from './request-checks';

type Ask = (request: ApiRequest) => Promise<Answer>;

/** How long a screen waits for the service when the device has an answer as well, unless it says so itself. */
const SERVICE_MS = 4000;
/** Refusals that say nothing about what was asked for. */
const NOT_HEARD = [401, 409];

/** The second stage: what the device knows less well is asked of the service, as long as that answers. */
export async function askServiceFirst(request: ApiRequest, ask: Ask): Promise<Answer | undefined> {
  const { method, options, url } = request;
  if (method !== 'GET' || !worksFromDevice(request) || !(await offline.isServiceFirst(url))) return undefined;
  const timeoutMs = options.timeoutMs || SERVICE_MS;
  try {
    const answer = await ask({ ...request, options: { ...options, timeoutMs, backgroundRead: true } });
    await offline.takeServedAnswer(url, answer.body, () => readLocalRegister(request));
    return answer;
  } catch (failure) {
    const isAnswer = isRefusal(failure) && !NOT_HEARD.includes((failure as ApiError).status!);
    if (options.signal?.aborted || isAnswer) throw failure;
    return undefined;
  }
}

/** The third stage: while the register works from the device, the device answers what it can. */
export async function answerFromDevice(request: ApiRequest): Promise<Answer | undefined> {
  if (!worksFromDevice(request) || request.method !== 'GET') return undefined;
  const answer = (offline.localFirstEnabled() && (await readLocalRegister(request))) || readSavedCopy(request.url);
  if (!answer && cutOff())
    throw refusal(
      'This POS page needs a connection. Your local register remains available.',
      'OFFLINE_DATA_NOT_CACHED',
    );
  return answer;
}

/** The fourth stage: the device applies the writes that it may and keeps them for the service. */
export async function queueOnDevice(request: ApiRequest): Promise<Answer | undefined> {
  if (!worksFromDevice(request) || !isWrite(request)) return undefined;
  if (mayWait(request))
    return queue(request).catch(failure => {
      const { code } = failure as CodedError;
      if (!offline.localFirstEnabled() || cutOff() || !ONLY_AT_SERVICE.includes(code)) throw failure;
      return undefined;
    });
  if (cutOff())
    throw refusal(
      'This action needs a live connection and is not safe to queue offline.',
      'OFFLINE_OPERATION_NOT_ALLOWED',
    );
  return undefined;
}

/** The last stage. The service knows nothing of the names that the device gave. */
export async function askByServiceIds(request: ApiRequest, ask: Ask): Promise<Answer> {
  const { options, url, method } = request;
  if (!offline.localFirstEnabled()) return ask(request);
  if (!isWrite(request)) return ask({ ...request, url: offline.serviceAddress(url) });
  if (!worksFromDevice(request) || options.backgroundRead) return ask(request);
  const body = await offline.doAtService({ url, method, body: options.body }, async named => {
    const sent = { ...options, body: named.body ?? null, noLiveWriteQueue: true };
    return (await ask({ ...request, url: named.url, options: sent })).body;
  });
  return { body };
}

/** When the network failed on the way, the register goes over to the device if it can; else the failure stands. */
export async function fallBackToDevice(request: ApiRequest, failure: unknown): Promise<Answer> {
  const { method, options, url } = request;
  const waits = isWrite(request) && !options.noLiveWriteQueue && mayWait(request);
  if (options.offlineReplay || !(waits || method === 'GET') || !offline.offlineBridgeAvailable()) throw failure;
  if (!(await offline.activateOfflineMode(failure))) throw failure;
  if (waits) return queue(request);
  const answer = readSavedCopy(url);
  if (!answer) throw failure;
  return answer;
}

/** What the device doesn't do because it can't be sure of the service's result. */
const ONLY_AT_SERVICE = [
  'OFFLINE_SPLIT_RECALC_REQUIRED',
  'OFFLINE_PRICE_RECALC_REQUIRED',
  'LOCAL_PRICE_REVIEW_REQUIRED',
];

function worksFromDevice({ options, accountChange }: ApiRequest): boolean {
  return !options.offlineReplay && !accountChange && (state.offlineMode.active || offline.localFirstEnabled());
}

/** Neither the service nor a main register answers. */
function cutOff(): boolean {
  return state.offlineMode.active && page.zazavevoPresence.status?.mainReachable !== true;
}

function mayWait(request: ApiRequest): boolean {
  return offline.offlineMutationAllowed(request.method, request.url) && !needsApproval(request);
}

async function queue({ url, options }: ApiRequest): Promise<Answer> {
  const { before, operationId } = options;
  return { body: await offline.queueOfflineApiMutation(url, { ...transportOptions(options), before, operationId }) };
}

/** Callers may change what they get; the saved copy stays as it is. */
function readSavedCopy(url: string): Answer | undefined {
  const saved = offline.offlineReadResponse(url);
  return saved ? { body: offline.offlineClone(saved) } : undefined;
}

function refusal(message: string, code: string): Error {
  return Object.assign(new Error(message), { code });
}
