import { api, type RequestOptions } from '../../../shell/request/request';
import { offline } from '../../../subsystems';

export interface HedgedReadOptions extends Pick<RequestOptions, 'posCatalogRead' | 'forceCatalogRead'> {
  /** For the whole read, with its backup. */
  timeoutMs?: number;
  backupAfterMs?: number;
  /** What the backup asks for, where that is less. */
  backupUrl?: string;
  signal?: AbortSignal | null;
}

const ONE_TRY_MS = 7500;

/**
 * A read for which a view waits on the tablet: when the service is slow or stumbles, a second request goes after the
 * first, and whichever is answered first counts. It fails as cancelled once `current` no longer holds.
 */
export function readAndroidPosNavigation<Reply>(
  url: string,
  current: () => boolean,
  options: HedgedReadOptions = {},
): Promise<Reply> {
  const { timeoutMs = 12_000, backupAfterMs = 4000, backupUrl = url, signal = null, ...catalogMarks } = options;
  const request: RequestOptions = { ...catalogMarks, cache: 'no-store', backgroundRead: true };
  const throughMainRegister = offline.nativeLanSupported() && offline.zazavevoRequired();
  if (navigator.onLine === false || throughMainRegister)
    return api<Reply>(url, { ...request, timeoutMs: ONE_TRY_MS, signal });

  return new Promise((resolve, reject) => {
    const deadline = performance.now() + timeoutMs;
    const running = new Set<AbortController>();
    // The app helps out by itself with the reads that it knows.
    let backupLeft = backupUrl !== url || globalThis.POSBridge?.canReadPosCloud(url) !== true;
    let lastFailure: unknown;

    const settle = (outcome: () => void) => {
      clearTimeout(expiry);
      clearTimeout(backup);
      signal?.removeEventListener('abort', cancel);
      for (const request of running) request.abort();
      outcome();
    };
    const fail = (failure: unknown) => settle(() => reject(failure));
    const cancel = () => fail(contextChanged());

    const start = async (address: string) => {
      if (!current()) {
        fail(lastFailure ?? contextChanged());
        return;
      }
      const controller = new AbortController();
      running.add(controller);
      const timeLeft = Math.max(1, Math.ceil(deadline - performance.now()));
      try {
        const reply = await api<Reply>(address, { ...request, timeoutMs: timeLeft, signal: controller.signal });
        settle(() => (current() ? resolve(reply) : reject(contextChanged())));
      } catch (failure) {
        running.delete(controller);
        lastFailure = failure;
        if (!passes(failure) || !current()) fail(failure);
        else if (backupLeft) startBackup();
        else if (!running.size) fail(failure);
      }
    };
    const startBackup = () => {
      if (!backupLeft) return;
      backupLeft = false;
      clearTimeout(backup);
      void start(backupUrl);
    };

    const expiry = setTimeout(() => fail(lastFailure ?? timedOut()), timeoutMs);
    const backup = setTimeout(startBackup, backupAfterMs);
    signal?.addEventListener('abort', cancel);
    if (signal?.aborted) cancel();
    else void start(url);
  });
}

/** Another try may well succeed. */
export function passes(failure: unknown): boolean {
  return failure instanceof TypeError || offline.posGatewayUnavailable(failure);
}

/** Callers take it for a cancellation. */
export function contextChanged(): Error {
  return new DOMException('The register context has changed.', 'AbortError');
}

function timedOut(): Error {
  return new TypeError('The POS server connection timed out.');
}
