import { isRefusal } from '../../shared/requests/refusal';

/** What is kept of an order on its way, so that each try carries the same id. */
export interface PendingSubmission<Body = object> {
  at: number;
  /** Equal orders have equal ones. */
  signature: string;
  payload: Body & { submission_id: string };
}

export interface SubmissionOptions {
  storage: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;
  /** Whose orders they are, and for which table. */
  key: string;
  /** Makes an id that nobody can guess. */
  nonce(): string;
  now?(): number;
  /** From 0 to 1. */
  random?(): number;
  wait?(ms: number): Promise<unknown>;
}

export interface OrderSubmission {
  /** An order that may have reached the service without an answer. Until one comes, every order goes by its id. */
  unanswered(): PendingSubmission | null;
  prepare<Body extends object>(payload: Body): PendingSubmission<Body>;
  /** Asks until the service answers, as long as a send would. */
  persist<Reply>(ask: () => Promise<Reply>, onRetry?: (retry: number) => void): Promise<Reply>;
  send<Body extends object, Reply>(
    payload: Body,
    request: (body: Body & { submission_id: string }) => Promise<Reply>,
    onRetry?: (retry: number) => void,
  ): Promise<Reply>;
}

/** It may name when to come back. */
interface Failure {
  retryAfterMs?: number;
}

const KEPT_MS = 86_400_000;
const LONGEST_SEND_MS = 90_000;
const MOST_TRIES = 10;

/** Sends one order at a time, and each only once: the service knows a repeated order by its id. */
export function create({
  storage,
  key,
  nonce,
  now = () => Date.now(),
  random = Math.random,
  wait = ms => new Promise(done => setTimeout(done, ms)),
}: SubmissionOptions): Readonly<OrderSubmission> {
  let held: PendingSubmission | null = null;
  let running: Promise<unknown> | null = null;

  function lastRecord(): PendingSubmission | null {
    let record = held;
    try {
      record = JSON.parse(storage.getItem(key) ?? 'null') ?? held;
    } catch {
      return held;
    }
    return record && record.at <= now() && now() - record.at < KEPT_MS ? record : null;
  }

  function prepare<Body extends object>(payload: Body): PendingSubmission<Body> {
    const signature = JSON.stringify(payload);
    const last = lastRecord();
    if (last?.signature === signature) {
      held = last;
      return last as PendingSubmission<Body>;
    }
    const submission_id = last?.payload.submission_id ?? nonce();
    const record = { at: last?.at ?? now(), signature, payload: { ...payload, submission_id } };
    held = record;
    try {
      storage.setItem(key, JSON.stringify(record));
    } catch {
      // It then lasts as long as the page.
    }
    return record;
  }

  /** The service has answered; what another tab has begun meanwhile stays. */
  function forget(id: string): void {
    if (held?.payload.submission_id === id) held = null;
    try {
      const stored = JSON.parse(storage.getItem(key) ?? 'null') as PendingSubmission | null;
      if (stored?.payload.submission_id === id) storage.removeItem(key);
    } catch {
      // Then nothing was kept either.
    }
  }

  const persist: OrderSubmission['persist'] = async (ask, onRetry = () => {}) => {
    const start = now();
    for (let tries = 0; ; tries++) {
      try {
        return await ask();
      } catch (failure) {
        const left = LONGEST_SEND_MS - (now() - start);
        if (isRefusal(failure) || tries === MOST_TRIES - 1 || left <= 0) throw failure;
        onRetry(tries + 1);
        await wait(Math.min(left, pauseAfter(tries, (failure as Failure).retryAfterMs, random())));
      }
    }
  };

  const send: OrderSubmission['send'] = (payload, request, onRetry) => {
    const sendAll = async () => {
      const { payload: body } = prepare(payload);
      try {
        const reply = await persist(() => request(body), onRetry);
        forget(body.submission_id);
        return reply;
      } catch (failure) {
        if (isRefusal(failure)) forget(body.submission_id);
        throw failure;
      }
    };
    running ??= sendAll().finally(() => {
      running = null;
    });
    return running as ReturnType<typeof request>;
  };

  return Object.freeze({ unanswered: lastRecord, prepare, persist, send });
}

/** Longer each time, never shorter than the service asks for, and not the same on all phones. */
function pauseAfter(tries: number, retryAfterMs = 0, random: number): number {
  const pause = Math.min(8000, 750 * 2 ** Math.min(tries, 4));
  const hint = retryAfterMs > 0 ? Math.min(30_000, retryAfterMs) : 0;
  const jitter = Math.floor(Math.min(1, Math.max(0, random)) * Math.min(1000, pause / 4));
  return Math.max(pause, hint) + jitter;
}
