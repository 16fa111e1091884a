import { isRefusal } from '../../shared/requests/refusal';
import type { Answer, ApiRequest } from './api-request';

/** Deletions that may be done, though nobody has heard of it. */
const unheard = new Set<string>();

/**
 * Sees a deletion through: when one is pressed again because no answer came, and finds nothing, it is done. Otherwise its row
 * would stay, and each further press say that there is no such record.
 */
export async function deleteOnce(request: ApiRequest, send: (request: ApiRequest) => Promise<Answer>): Promise<Answer> {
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
    throw failure;
  }
}
