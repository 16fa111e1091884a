import { offline } from '../../subsystems';
import { page, state } from '../state';
import { type Answer, type ApiRequest, isWrite, transportOptions } from './api-request';
import { readLocalRegister } from './local-register-reads';
import { needsApproval } from './request-checks';

/** The second stage: while the register works from the device, the device answers what it can. */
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

/** The third stage: the device applies the writes that it may and keeps them for the service. */
export async function queueOnDevice(request: ApiRequest): Promise<Answer | undefined> {
  if (!worksFromDevice(request) || !isWrite(request)) return undefined;
  if (mayWait(request)) return queue(request);
  if (cutOff())
    throw refusal(
      'This action needs a live connection and is not safe to queue offline.',
      'OFFLINE_OPERATION_NOT_ALLOWED',
    );
  return undefined;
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
  const { operationId, before } = options;
  return { body: await offline.queueOfflineApiMutation(url, { ...transportOptions(options), operationId, before }) };
}

/** Callers may change what they get; the saved copy stays as it is. */
function readSavedCopy(url: string): Answer | undefined {
  const saved = offline.offlineReadResponse(url);
  return saved ? { body: offline.offlineClone(saved) } : undefined;
}

function refusal(message: string, code: string): Error {
  return Object.assign(new Error(message), { code });
}
