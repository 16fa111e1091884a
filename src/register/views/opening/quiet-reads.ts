import type { ApiError } from '../../../shell/request/api-error';
import { api } from '../../../shell/request/request';

export interface QuietReads {
  read<Reply>(url: string): Promise<Reply>;
  /** The service can't be asked now; what was read is not whole. */
  failed(): boolean;
}

const READ_MS = 8000;
const SHORTEST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 2000;

/** Reads in the background, one after the other: each waits for a pause in the cashier's work, and then as long as the last one took. */
export function quietReads(signal: AbortSignal, idle: () => Promise<boolean>): QuietReads {
  let last: Promise<unknown> = Promise.resolve();
  let earliestStart = 0;
  let failed = false;

  const requireIdle = async () => {
    if (failed || !(await idle())) throw new DOMException('Offline preparation cancelled.', 'AbortError');
  };
  const readNext = async <Reply>(url: string): Promise<Reply> => {
    await requireIdle();
    await new Promise(done => setTimeout(done, Math.max(0, earliestStart - performance.now())));
    await requireIdle();
    const started = performance.now();
    try {
      const reply = await api<Reply>(url, { signal, timeoutMs: READ_MS, backgroundRead: true });
      const took = performance.now() - started;
      earliestStart = performance.now() + Math.min(LONGEST_PAUSE_MS, Math.max(SHORTEST_PAUSE_MS, took));
      return reply;
    } catch (failure) {
      const { status } = failure as ApiError;
      failed ||= !status || status === 401 || status >= 500;
      throw failure;
    }
  };
  return {
    read(url) {
      const reply = last.then(() => readNext<never>(url));
      last = reply.catch(() => undefined);
      return reply;
    },
    failed: () => failed,
  };
}
