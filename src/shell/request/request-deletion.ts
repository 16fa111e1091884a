import { isRefusal } from '../../shared/requests/refusal';
import { offline } from '../../subsystems';
import type { Answer, ApiRequest } from './api-request';

/** Deletions that may be done, though nobody has heard of it. */
const unheard = new Set<string>();

/**
 * Sees a deletion through: without an answer it goes out once more at once, and when a repeated one finds nothing, it is done.
 * Otherwise its row would stay, and each further press say that there is no such record.
 */
export async function deleteOnce(
  request: ApiRequest,
  send: (request: ApiRequest) => Promise<Answer>,
  isFirst = true,
): Promise<Answer> {
  const { url, options } = request;
  const name = `${url} ${options.body ?? ''}`;
  try {
    const answer = await send(request);
    unheard.delete(name);
    return answer;
  } catch (failure) {
    const { status } = failure as { status?: number };
    const isGone = status === 404 && unheard.has(name);
    if (isRefusal(failure)) unheard.delete(name);
    else unheard.add(name);
    if (isGone) return { body: null };
    if (isFirst && offline.offlineNetworkFailure(failure)) return deleteOnce(request, send, false);
    throw failure;
  }
}
