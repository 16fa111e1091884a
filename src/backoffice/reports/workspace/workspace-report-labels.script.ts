import list from '../../../i18n/texts/report-workspace-labels.tsv';
import { publishLabels, type ReportLabels } from '../../../shared/reports/report-labels';

/** What the service calls the states of shifts, and people. */
const codes = {
  open: 'Open',
  closed: 'Closed',
  cashier: 'Cashier',
  admin_store: 'Admin Store',
  staff: 'Staff',
  supervisor: 'Supervisor',
  manager: 'Manager',
};

publishLabels('NalvoWorkspaceReportLabels', list, codes);

declare global {
  /* Words of materials, shifts, and several outlets. */
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;
}
