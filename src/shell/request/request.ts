import { offline } from '../../subsystems';
import { offlineAccountChangeError } from '../account/account-checks';
import { apiErrorOf } from './api-error';
import { type Answer, type ApiRequest, apiRequest } from './api-request';
import { refuse, requestCancelled } from './request-checks';
import { deleteOnce } from './request-deletion';
import {
  answerFromDevice,
  askByServiceIds,
  askServiceFirst,
  fallBackToDevice,
  queueOnDevice,
} from './request-device-routing';
import { heedRefusal, heedReply } from './request-outcomes';
import { relay, type ServiceReply, send } from './request-transport';
import { openWire, type Wire } from './request-wire';

export interface RequestOptions extends RequestInit {
  headers?: Record<string, string>;
  /** Milliseconds; without it the kind of request decides, and a negative value waits as long as the line holds. */
  timeoutMs?: number;
  /** Sends saved work, or must reach the service: the device neither answers nor keeps it. */
  offlineReplay?: boolean;
  /** A read whose failure nobody waits for: saved data must not stand in. */
  backgroundRead?: boolean;
  /** Under this name the device keeps a write only once. */
  operationId?: string;
  /** A write that must not wait on the device when the network fails. */
  noLiveWriteQueue?: boolean;
  /** What a document that is stored whole said before: a device that keeps the write sends only what changed of it. */
  before?: object;
  /** A read of the register's catalog, which the service may answer with "unchanged". */
  posCatalogRead?: boolean;
  /** Such a read that wants the whole answer. */
  forceCatalogRead?: boolean;
}

/**
 * Every request of the main page comes through here: it is refused, answered from the device, kept on the
 * device, relayed by a main register, or sent to the service. A refusal of the service is an `ApiError`.
 */
export async function api<Reply = unknown>(url: string, options: RequestOptions = {}): Promise<Reply> {
  const request = apiRequest(url, options);
  const answer = await (request.method === 'DELETE' ? deleteOnce(request, answerTo) : answerTo(request));
  return answer.body as Reply;
}

async function answerTo(request: ApiRequest): Promise<Answer> {
  await refuse(request);
  return (
    (await askServiceFirst(request, askService)) ??
    (await answerFromDevice(request)) ??
    (await queueOnDevice(request)) ??
    (await askByServiceIds(request, askService))
  );
}

async function askService(request: ApiRequest): Promise<Answer> {
  const wire = openWire(request);
  let reply: ServiceReply;
  try {
    if (wire.abandoned()) throw requestCancelled();
    reply = (await relay(request, wire)) ?? (await send(request, wire));
  } catch (failure) {
    return await recover(request, wire, failure as Error);
  } finally {
    wire.close();
  }
  if (!reply.ok) {
    const refusal = apiErrorOf(request.method, reply);
    heedRefusal(request, refusal);
    throw refusal;
  }
  heedReply(request, reply.body);
  return reply;
}

/** No answer came. Unless that is what the caller wanted, the device may still have one. */
async function recover(request: ApiRequest, wire: Wire, failure: Error & { code?: unknown }): Promise<Answer> {
  if (wire.abandoned()) throw requestCancelled();
  if (String(failure.code).startsWith('POS_CATALOG_')) throw failure;
  const reason = wire.timedOut() ? new TypeError('The POS server connection timed out.') : failure;
  // One answer that never comes is no reason to leave a service that gives others.
  if ((request.options.backgroundRead && request.method === 'GET') || wire.stayedSilent()) throw reason;
  if (request.accountChange && offline.offlineNetworkFailure(reason)) {
    // A slow service is there: whoever looks for the Wi-Fi then looks in vain.
    throw wire.timedOut() ? reason : offlineAccountChangeError(request.accountChange, reason);
  }
  return fallBackToDevice(request, reason);
}

/** A change whose answer is missing waits on the device, where that can keep it and takes over; else nothing. */
export async function keepOnDevice<Reply>(
  url: string,
  options: RequestOptions,
  failure: unknown,
): Promise<{ body: Reply } | undefined> {
  return fallBackToDevice(apiRequest(url, options), failure).then(
    answer => answer as { body: Reply },
    thrown => {
      if (thrown !== failure) throw thrown;
      return undefined;
    },
  );
}
