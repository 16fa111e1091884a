/*
 * Loading this puts tableFees on globalThis, inside a frozen object.
 */
import { tableFees } from './table-charge-policy';

const tableCharges = Object.freeze({ fees: tableFees });
globalThis.NalvoTableCharges = tableCharges;

declare global {
  var NalvoTableCharges: typeof tableCharges | undefined;
}
