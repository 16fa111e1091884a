import { capture, decode, describe, encode, normalize } from './pos-page-report';

const posPageReport = Object.freeze({ normalize, capture, encode, decode, describe });
globalThis.KuvoPosPageReport = posPageReport;

declare global {
  /** Which page a register shows, for the service. */
  var KuvoPosPageReport: typeof posPageReport | undefined;
}
