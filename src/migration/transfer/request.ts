import { type RequestError, requestJson } from '../../shared/requests/module-request';

export const BASE = '/api/zorim/migrations/transfers';

const ATTEMPTS = 5;
const SECOND = 1000;
const LONGEST_PAUSE = 10 * SECOND;
const LIMIT_PAUSE = 10;
const LONGEST_LIMIT_PAUSE = 60;
const TEMPORARY = [408, 500, 502, 503, 504];
const CHUNK = /^\/uploads\/[^/]+\/chunks\/\d+$/;

/** The chosen file can't be read any more. */
export class FileReadError extends Error {}

/** A file that was changed or removed can't be read at any place. */
export async function checkReadable(piece: Blob): Promise<void> {
  await piece
    .slice(0, 1)
    .arrayBuffer()
    .catch((error: Error) => Promise.reject(new FileReadError(error.message)));
}

/** Sends nothing, a record or the bytes of a piece. What may safely be sent twice is, when the way there fails. */
export async function transferRequest<Data>(
  tell: (text: string) => void,
  path: string,
  body?: object | Blob,
): Promise<Data> {
  const isSafe = !body || CHUNK.test(path);
  for (let attempt = 0; ; attempt++) {
    try {
      return (await requestJson<{ data: Data }>(BASE + path, { body, failure: 'Request failed ({status}).' })).data;
    } catch (error) {
      const { status, retryAfter } = error as Partial<RequestError>;
      // To a browser, a file that changes while it is sent is a broken connection.
      if (!status && body instanceof Blob) await checkReadable(body);
      if (attempt === ATTEMPTS - 1) throw error;
      if (status === 429) {
        tell('Upload is waiting for the request limit to reset. It will resume automatically.');
        await wait(limitPause(retryAfter ?? null));
        continue;
      }
      // Without a status no answer came at all, or one that broke off.
      if (!isSafe || (status && !TEMPORARY.includes(status))) throw error;
      tell(
        status
          ? 'The server is temporarily unavailable. Retrying the saved upload request…'
          : 'Connection interrupted. Retrying the saved upload request…',
      );
      await wait(Math.min(LONGEST_PAUSE, SECOND * 2 ** attempt));
    }
  }
}

function limitPause(retryAfter: string | null): number {
  const seconds = Number(retryAfter ?? LIMIT_PAUSE);
  return SECOND * Math.min(LONGEST_LIMIT_PAUSE, Math.max(1, Number.isNaN(seconds) ? LIMIT_PAUSE : seconds));
}

function wait(milliseconds: number): Promise<void> {
  return new Promise(done => setTimeout(done, milliseconds));
}
