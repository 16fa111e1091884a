import { isRefusal } from '../../shared/requests/refusal';
import type { ApiError } from './api-error';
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
    if (!isRefusal(failure)) unheard.add(name);
    else if (unheard.delete(name) && (failure as ApiError).status === 404) return { body: null };
    throw failure;
  }
}
