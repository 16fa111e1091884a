/*
 * Puts the shared `fingerprint` function on `globalThis`, where scripts reach it without an
 * import.
 */
import { fingerprint } from '../../shared/reports/row-fingerprint';

const rowIdentity = { fingerprint };
globalThis.NalvoReportRowIdentity = rowIdentity;

declare global {
  var NalvoReportRowIdentity: typeof rowIdentity | undefined;
}
