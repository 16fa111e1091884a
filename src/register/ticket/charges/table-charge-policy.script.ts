/*
 * Puts the imported fees on the global object, frozen.
 */
import { fees } from './table-charge-policy';

const tableCharges = Object.freeze({ fees });
globalThis.NalvoTableCharges = tableCharges;

declare global {
  var NalvoTableCharges: typeof tableCharges | undefined;
}
