/*
 * Publishes the texts, calculations, markup and mounting of the metric help as one frozen global
 * object, for scripts that cannot import them.
 */
import { details, markup } from './sales-metric-help';
import { mount } from './sales-metric-popovers';
import { copy } from './sales-metric-texts';

const salesMetricHelp = Object.freeze({ copy, details, markup, mount });
globalThis.NalvoSalesMetricHelp = salesMetricHelp;

declare global {
  /* What the figures of the sales mean. */
  var NalvoSalesMetricHelp: typeof salesMetricHelp | undefined;
}
