import { deepCopy } from '../../shared/deep-copy';
import { CodedError } from '../../shared/requests/coded-error';
import { noteOwner } from '../../shell/late-replies';
import { catalogGeneration } from '../../shell/request/request-cache';
import { requestCancelled } from '../../shell/request/request-checks';
import { state } from '../../shell/state';
import { languageText } from '../../shell/texts/language';

type Question = { action: string; [field: string]: unknown };

const PATIENCE_MS = 6000;

/**
 * Reads from the device's register database, for a screen that waits. The reply is the caller's own. When something is
 * changed meanwhile, it is read again, once: the press that asked must not get lost over that. Orders of other registers
 * come all the time, and draw what is shown again by themselves.
 */
export async function readInteractiveLocalPosData<Reply extends object>(
  request: Question,
  signal?: AbortSignal | null,
): Promise<Reply> {
  const { offlineMode } = state;
  offlineMode.interactiveReads ??= new WeakMap();
  const reads = offlineMode.interactiveReads;
  const sameOwner = noteOwner();
  const isWanted = () => !signal?.aborted && sameOwner() && offlineMode.interactiveReads === reads;
  if (!isWanted()) throw requestCancelled();

  const waiting = endOfPatience(signal);
  try {
    for (let isAgain = false; ; isAgain = true) {
      const generation = catalogGeneration();
      const reply = await Promise.race([sharedRead(reads, request), waiting.end]);
      if (!isWanted()) throw requestCancelled();
      if (isAgain || catalogGeneration() === generation) return deepCopy(reply) as Reply;
    }
  } catch (failure) {
    const isBusy = ['BRIDGE_BUSY', 'BRIDGE_TIMEOUT'].includes((failure as CodedError).code);
    throw isBusy ? localPosReadPending() : failure;
  } finally {
    waiting.stop();
  }
}

/** Who asks the same before anything was changed shares the answer. One that comes too late still serves the next try. */
function sharedRead(reads: WeakMap<object, Map<string, Promise<object>>>, request: Question): Promise<object> {
  const running = reads.get(state.cache) ?? new Map<string, Promise<object>>();
  reads.set(state.cache, running);
  const key = JSON.stringify([state.storeId, state.boot?.user.id, state.posWriteRevision, request]);
  const known = running.get(key);
  if (known) return known;
  const read = globalThis.POSBridge!.localPosData(request as never).finally(() => running.delete(key));
  running.set(key, read);
  return read;
}

function endOfPatience(signal: AbortSignal | null | undefined): { end: Promise<never>; stop: () => void } {
  let stop = () => {};
  const end = new Promise<never>((_done, fail) => {
    const cancel = () => fail(requestCancelled());
    const timer = setTimeout(() => fail(localPosReadPending()), PATIENCE_MS);
    signal?.addEventListener('abort', cancel);
    stop = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    };
  });
  return { end, stop };
}

/** The device's register database doesn't answer in time. */
export function localPosReadPending(): Error {
  const message = languageText({
    en: 'This device is still loading saved POS data. Wait a moment, then retry.',
    id: 'Perangkat masih memuat data POS yang tersimpan. Tunggu sebentar, lalu coba lagi.',
    'zh-CN': '设备仍在加载已保存的收银数据。请稍候再试。',
  });
  return new CodedError('LOCAL_POS_READ_PENDING', message);
}
