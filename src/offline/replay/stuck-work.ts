import { reachService } from '../../shell/request/service-reach';
import { state } from '../../shell/state';
import { refusalReason, wasRefusedFor } from '../refusal-notes';
import type { Failure } from './change-life';

/*
 * Saved work goes out in its order, so that the rest waits for what the service fails at each time. The register's status names
 * that then, and somebody can set it aside: from then on it is refused work like any other.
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
  const tries = offlineMode.firstInLine?.id === id ? offlineMode.firstInLine.tries : 0;
  if (!reason) delete offlineMode.firstInLine;
  else if (await isServiceWell()) offlineMode.firstInLine = { id, reason, tries: tries + 1 };
}

function isServiceWell(): Promise<boolean> {
  return reachService('saved_work').then(
    () => true,
    () => false,
  );
}

/** Why the rest waits for an entry, once it needs somebody to see to it. */
export function stuckReason(id = state.offlineMode.firstInLine?.id): string | undefined {
  const { firstInLine } = state.offlineMode;
  return firstInLine && firstInLine.id === id && firstInLine.tries >= TRIES ? firstInLine.reason : undefined;
}

export function isSetAside(id: string): boolean {
  return [UNKNOWN, FAILS].includes(refusalReason(id) ?? '');
}

/** What was set aside stays there when the service fails at it once more: nothing waits for it again. */
export function answerAbout(id: string, failure: Failure): Failure {
  const reason = reasonIn(failure);
  return reason && wasRefusedFor(reason, id) ? Object.assign(new Error(reason), { status: 422 }) : failure;
}
