import { catchUpDue } from './maintenance-rule';

const localMaintenance = Object.freeze({ due: catchUpDue });
globalThis.KuvoLocalMaintenance = localMaintenance;

declare global {
  /** When a register that works from its own database catches up with the service. */
  var KuvoLocalMaintenance: typeof localMaintenance | undefined;
}
