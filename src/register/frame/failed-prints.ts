import { state } from '../../shell/state';

/** When somebody was last at the print tasks. */
let lookedAt = 0;

export function notePrintTasksSeen(): void {
  lookedAt = Date.now();
}

/** What failed to print here since then: a kitchen without its ticket doesn't cook, and a notice is soon gone. */
export function unseenFailedPrints(): number {
  const { storeId, boot } = state;
  const failed = globalThis.NalvoPrint?.history.filter(
    job =>
      job.status === 'failed' &&
      job.updatedTime > lookedAt &&
      job.storeId === Number(storeId) &&
      job.userId === boot?.user.id,
  );
  return failed?.length ?? 0;
}
