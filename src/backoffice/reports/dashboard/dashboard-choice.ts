/*
 * Writes the person's choice into the shared state before it routes, since what is drawn
 * afterwards reads it there; a new period also replaces the anchor.
 */
import { route } from '../../../shell/navigation/router';
import { state } from '../../../shell/state';
import { defaultReportAnchor } from '../report-anchor';

export function showDashboardView(view: string): Promise<void> {
  state.dashboardView = view;
  return route();
}

/** Shows the current day, month or year. */
export function showDashboardPeriod(period: string): Promise<void> {
  state.dashboardPeriod = period;
  state.dashboardAnchorPeriod = period;
  state.dashboardAnchor = defaultReportAnchor(period);
  return route(true);
}
