import { render, titles } from './report-summaries';

const reportSummaries = Object.freeze({ titles, render });
globalThis.NalvoReportSummaries = reportSummaries;

declare global {
  /* Seven summaries in a screen of their own, for a page that opens it. */
  var NalvoReportSummaries: typeof reportSummaries | undefined;
}
