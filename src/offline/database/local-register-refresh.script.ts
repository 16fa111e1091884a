import { refreshRecords } from './changed-records';

const localRefresh = Object.freeze({ refresh: refreshRecords });
globalThis.KuvoLocalRefresh = localRefresh;

declare global {
  /** Brings a register that works from its own database up to date, reading only what changed. */
  var KuvoLocalRefresh: typeof localRefresh | undefined;
}
