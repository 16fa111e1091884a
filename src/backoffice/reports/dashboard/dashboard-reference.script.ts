import { breakdown, chart, chartGeometry } from './breakdown-chart';
import { bind } from './dashboard-binding';
import { words } from './dashboard-texts';
import { filters, validRange } from './range-filter';
import { rankings } from './rankings';

const own = { words, validRange, chartGeometry, filters, chart, breakdown, rankings, bind };

// It stands on the summary, which the page loads before it.
if (globalThis.NalvoDashboardSummary)
  globalThis.NalvoMainDashboard = Object.freeze({ ...globalThis.NalvoDashboardSummary, ...own });

declare global {
  /* The dashboard with its range, its outlets and what sold best. */
  var NalvoMainDashboard:
    | Readonly<Omit<NonNullable<typeof NalvoDashboardSummary>, keyof typeof own> & typeof own>
    | undefined;
}
