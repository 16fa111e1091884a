import { noteOwner } from '../../shell/late-replies';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { billOfEntry, refusedEntries } from '../local-register/refused-entries';
import { refusedCount } from './offline-status';
import { paintOfflineStatus } from './offline-status-markup';

/** Reads from the device all that the service has refused, and why: the register may have started anew since. Never fails. */
export async function readRefusals(): Promise<void> {
  if (!refusedCount()) return;
  const sameOwner = noteOwner();
  try {
    const entries = await refusedEntries();
    if (!sameOwner()) return;
    state.offlineMode.refusals = entries.map(entry => ({ message: reasonOf(entry), bill: billOfEntry(entry) }));
    paintOfflineStatus();
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

function reasonOf(entry: Awaited<ReturnType<typeof refusedEntries>>[number]): string {
  return (entry.kind === 'order' ? entry.order : entry.change).refused ?? '';
}
