import list from '../../../i18n/texts/report-workspace-labels.tsv';
import { publishLabels, type ReportLabels } from '../../../shared/reports/report-labels';

publishLabels('NalvoWorkspaceReportLabels', list);

declare global {
  /* Words of materials, shifts, and several outlets. */
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;
}
