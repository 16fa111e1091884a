import { keeper } from '../../shell/kept-rows';
import { pageStorage } from '../../shell/page-storage';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';

/** When this person was last at the print tasks of the outlet; a restart interrupts jobs, and forgets no look. */
const keyOf = () => `kuvo.print-tasks-seen.${keeper()}`;

export function notePrintTasksSeen(): void {
  try {
    pageStorage().setItem(keyOf(), String(Date.now()));
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

function lookedAt(): number {
  try {
    return Number(pageStorage().getItem(keyOf()) ?? 0);
  } catch {
    return 0;
  }
}

/** What failed to print here since then: a kitchen without its ticket doesn't cook, and a notice is soon gone. */
export function unseenFailedPrints(): number {
  const seen = lookedAt();
  const owner = { userId: state.boot?.user.id, storeId: Number(state.storeId) };
  const failed = (globalThis.NalvoPrint?.list(owner) ?? []).filter(
    ({ status, updatedTime, retriedBy }) =>
      (status === 'failed' || status === 'interrupted') && !retriedBy && updatedTime > seen,
  );
  return failed.length;
}
