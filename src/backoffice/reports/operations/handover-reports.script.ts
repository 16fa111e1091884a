import { render, titles } from './handover-reports';

const handoverReports = Object.freeze({ titles, render });
globalThis.NalvoHandoverReports = handoverReports;

declare global {
  /* Shifts at the register, and attendance. */
  var NalvoHandoverReports: typeof handoverReports | undefined;
}
