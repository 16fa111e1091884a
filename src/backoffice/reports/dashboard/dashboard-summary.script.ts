/*
 * Gathers the summary's functions and texts in one frozen object on `globalThis`, where the
 * reference script looks for it as it loads and builds upon it.
 */
import { chartGeometry } from './chart-geometry';
import { bind, filters } from './summary-binding';
import { summary } from './summary-cells';
import { chart } from './summary-chart';
import { breakdown } from './summary-ring';
import { copy, keys } from './summary-texts';

const dashboardSummary = Object.freeze({ copy, keys, summary, filters, chartGeometry, chart, breakdown, bind });
globalThis.NalvoDashboardSummary = dashboardSummary;

declare global {
  /* How an outlet did, in eight figures and a line. */
  var NalvoDashboardSummary: typeof dashboardSummary | undefined;
}
