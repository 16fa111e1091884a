import { reachService } from '../../shell/request/service-reach';
import { state } from '../../shell/state';
import { isUnheard, noteUndone, noteUnheard, refusalReason, wasRefusedFor } from '../refusal-notes';
import type { Entry } from '../saved-entries';
import { type Failure, isPayment, isRefused } from './change-life';

/*
 * Saved work goes out in its order, so that the rest waits for what the service fails at each time. The register's status names
 * that then, and somebody can set it aside: from then on it is refused work like any other. What may have been done already, and
 * would be done twice under another name, can only be given up.
 */

const TRIES = 3;
const UNKNOWN = 'The service does not know what this belongs to.';
const FAILS = 'The service fails at this each time.';

/** What the service says when it can't do this one thing. All else leaves open whether it was done. */
function reasonIn({ status, code }: Failure): string | undefined {
  if (code === 'LOCAL_DEPENDENCY_PENDING') return UNKNOWN;
  return status === 500 ? FAILS : undefined;
}

/** Counts what came of what is first in line. While the service isn't well, that says nothing about it. */
export async function noteFailedTry(id: string, failure: Failure): Promise<void> {
  const { offlineMode } = state;
  const reason = reasonIn(failure);
  if (!reason) {
    delete offlineMode.firstInLine;
    // Else the service, or a gateway before it, may still work on it, or have done it.
    const neverArrived = failure.status === 401 || failure.status === 429 || !navigator.onLine;
    if (!neverArrived) noteUnheard(id);
    return;
  }
  const isWell = await reachService('saved_work').then(
    () => true,
    () => false,
  );
  const before = offlineMode.firstInLine?.id === id ? offlineMode.firstInLine.tries : 0;
  if (isWell) offlineMode.firstInLine = { id, reason, tries: before + 1 };
}

/** Why the rest waits for an entry, once it needs somebody to see to it. */
export function stuckReason(id = state.offlineMode.firstInLine?.id): string | undefined {
  const { firstInLine } = state.offlineMode;
  return firstInLine && firstInLine.id === id && firstInLine.tries >= TRIES ? firstInLine.reason : undefined;
}

export function maySetAside(entry: Entry): boolean {
  return !!stuckReason(entry.id) && !mayComeTwice(entry);
}

/**
 * Whether it may have been done, and would be done again under another name. The service knows orders, top-ups and gifts by an id
 * of their own, and no shift begins or ends twice; a payment is looked for on its bill before it goes out (`billWithIt`).
 */
function mayComeTwice(entry: Entry): boolean {
  if (entry.kind === 'order' || !isUnheard(entry.id)) return false;
  const { path, body } = entry.change.request;
  return !isPayment(entry.change) && !body?.['request_id'] && !path.startsWith('/api/register-shifts');
}

export function isSetAside(id: string): boolean {
  return [UNKNOWN, FAILS].includes(refusalReason(id) ?? '');
}

/**
 * What was set aside stays there when the service fails at it once more: nothing waits for it again. What may have been done since
 * is first in line anew.
 */
export function answerAbout(entry: Entry, failure: Failure): Failure {
  if (isRefused(failure)) noteUndone(entry.id);
  const reason = reasonIn(failure);
  return reason && !mayComeTwice(entry) && wasRefusedFor(reason, entry.id)
    ? Object.assign(new Error(reason), { status: 422 })
    : failure;
}
