/*
 * Makes attach and open reachable through a global name, without an import.
 */
import { attach } from './report-preview';
import { open } from './report-preview-dialog';

const reportPreview = { attach, open };
globalThis.NalvoReportPreview = reportPreview;

declare global {
  var NalvoReportPreview: typeof reportPreview | undefined;
}
