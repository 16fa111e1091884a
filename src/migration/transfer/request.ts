export const BASE = '/api/zorim/migrations/transfers';

const ATTEMPTS = 5;
const SECOND = 1000;
const LONGEST_PAUSE = 10 * SECOND;
const LIMIT_PAUSE = 10;
const LONGEST_LIMIT_PAUSE = 60;
const TEMPORARY = [408, 500, 502, 503, 504];
const CHUNK = /^\/uploads\/[^/]+\/chunks\/\d+$/;

/** The service refused; without a status, no answer came at all. */
export class TransferError extends Error {
  constructor(
    message: string,
    readonly status?: number,
    readonly code?: string,
  ) {
    super(message);
  }
}

/** Sends nothing, a record or the bytes of a piece. What may safely be sent twice is, when the way there fails. */
export async function transferRequest<Data>(
  tell: (text: string) => void,
  path: string,
  body?: object | Blob,
): Promise<Data> {
  const isSafe = !body || CHUNK.test(path);
  for (let attempt = 0; ; attempt++) {
    const isLast = attempt === ATTEMPTS - 1;
    const pause = Math.min(LONGEST_PAUSE, SECOND * 2 ** attempt);
    const answer = await answerTo(path, body).catch((error: Error) => error);
    if (answer instanceof Error) {
      if (!isSafe || isLast) throw new TransferError(answer.message);
      tell('Connection interrupted. Retrying the saved upload request…');
      await wait(pause);
    } else if (answer.status === 429 && !isLast) {
      tell('Upload is waiting for the request limit to reset. It will resume automatically.');
      await wait(limitPause(answer.retryAfter));
    } else if (isSafe && TEMPORARY.includes(answer.status) && !isLast) {
      tell('The server is temporarily unavailable. Retrying the saved upload request…');
      await wait(pause);
    } else return dataOf<Data>(answer);
  }
}

interface Answer {
  isFine: boolean;
  status: number;
  retryAfter: string | null;
  text: string;
}

/** An answer that breaks off is none. */
async function answerTo(path: string, body?: object | Blob): Promise<Answer> {
  const isBytes = body instanceof Blob;
  const reply = await fetch(BASE + path, {
    credentials: 'same-origin',
    cache: 'no-store',
    headers: {
      Accept: 'application/json',
      ...(body && { 'Content-Type': isBytes ? 'application/octet-stream' : 'application/json' }),
    },
    ...(body && { method: 'POST', body: isBytes ? body : JSON.stringify(body) }),
  });
  const { ok: isFine, status, headers } = reply;
  return { isFine, status, retryAfter: headers.get('Retry-After'), text: await reply.text() };
}

function dataOf<Data>({ isFine, status, text }: Answer): Data {
  const { data, error } = parsed(text);
  if (isFine) return data as Data;
  throw new TransferError(error?.message || `Request failed (${status}).`, status, error?.code);
}

function parsed(text: string): { data?: unknown; error?: { message?: string; code?: string } } {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    return {};
  }
}

function limitPause(retryAfter: string | null): number {
  const seconds = Number(retryAfter ?? LIMIT_PAUSE);
  return SECOND * Math.min(LONGEST_LIMIT_PAUSE, Math.max(1, Number.isNaN(seconds) ? LIMIT_PAUSE : seconds));
}

function wait(milliseconds: number): Promise<void> {
  return new Promise(done => setTimeout(done, milliseconds));
}
