/*
 * Gathers the functions of the shift report in one object and sets it on globalThis when the
 * script runs, for code that reaches them without an import.
 */
import { layoutLines, previewSvg } from './receipt-rows';
import { legacyPaymentSummary } from './shift-legacy-payments';
import { paymentLines, printLines } from './shift-report-lines';
import { render, renderPayments } from './shift-report-markup';
import { defaultSections, expectedCash, model, sections } from './shift-report-model';
import { capture, displayed } from './shift-snapshot';

const shiftReport = {
  sections,
  defaultSections,
  expectedCash,
  capture,
  displayed,
  model,
  render,
  renderPayments,
  paymentLines,
  printLines,
  layoutLines,
  previewSvg,
  legacyPaymentSummary,
};
globalThis.NalvoShiftReport = shiftReport;

/**
 * The type includes undefined because the global doesn't exist until this script has run.
 */
declare global {
  var NalvoShiftReport: typeof shiftReport | undefined;
}
