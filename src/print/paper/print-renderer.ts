import { escapeXml } from '../../shared/printing/escape-xml';
import { normalizeFontScale } from '../../shared/printing/font-scale';
import { isPaidOrder } from '../../shared/printing/paid-order';
import { buildDocument } from '../document/compose-document';
import { PAPER_WIDTH_DOTS } from '../document/print-model';
import { effectiveLayout, TEMPLATE_OPTIONS } from '../document/print-templates';
import { COPY_TEXT, LANGUAGE_NAMES, TEXT } from '../document/print-texts';
import { kitchenPrintJobs, printLanguages } from '../receipt-page/print-jobs';
import { layoutCommands } from './print-layout';
import { plainText, renderHtml, renderSvg } from './print-output';
import { wrap } from './wrap-text';

/** From an order's data to a drawn document. It needs no page, so that any host can load it. */
export const printRenderer = Object.freeze({
  PAPER_WIDTH_DOTS,
  TEMPLATE_OPTIONS,
  TEXT,
  COPY_TEXT,
  LANGUAGE_NAMES,
  normalizeFontScale,
  isPaidOrder,
  printLanguages,
  kitchenPrintJobs,
  effectiveLayout,
  buildDocument,
  layoutCommands,
  renderSvg,
  renderHtml,
  plainText,
  wrap,
  escapeXml,
});
