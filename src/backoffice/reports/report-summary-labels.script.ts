import list from '../../i18n/texts/report-summary-labels.tsv';
import { publishLabels, type ReportLabels } from '../../shared/reports/report-labels';

publishLabels('NalvoReportSummaryLabels', list);

declare global {
  /* Words of sales, orders and payments. */
  var NalvoReportSummaryLabels: ReportLabels | undefined;
}
