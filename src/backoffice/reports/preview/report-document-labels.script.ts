/*
 * Publishes the words that report documents use under a global name: the list imported from a TSV
 * file, together with English names for codes, so that "dine_in" reads "Dine in". It exports
 * nothing, and its whole effect is the one call made on loading.
 */
import list from '../../../i18n/texts/report-document-labels.tsv';
import { publishLabels, type ReportLabels } from '../../../shared/reports/report-labels';

/** What the service calls states, services and charges. */
const codes = {
  paid: 'Paid',
  completed: 'Completed',
  cancelled: 'Cancelled',
  refunded: 'Refunded',
  confirmed: 'Confirmed',
  partially_paid: 'Partially paid',
  before_payment: 'Before payment',
  after_payment: 'After payment',
  pickup: 'Takeaway',
  dine_in: 'Dine in',
  delivery: 'Delivery',
  service: 'Service charge',
  tax: 'Tax',
  tip: 'Tip',
  other: 'Other',
  percentage: 'Percentage',
  fixed: 'Fixed',
  legacy_line_history: 'Item history',
  legacy_order_return: 'Order returned',
  legacy_payment_refund: 'Payment refunded',
};

publishLabels('NalvoReportDocumentLabels', list, codes);

/**
 * Readers have to reckon with undefined until this script has run.
 */
declare global {
  /* Words of the documents that reports open. */
  var NalvoReportDocumentLabels: ReportLabels | undefined;
}
