import { can } from '../../shell/permissions';
import { page, state } from '../../shell/state';

/** What a dashboard was begun for. */
export interface DashboardRender {
  request: number;
  storeId: number | null;
  view: string;
}

export function dashboardStatisticsAllowed(): boolean {
  return can('reports');
}

/** Whether a dashboard may still be drawn: none was begun since, and the person is where it was asked for. */
export function dashboardRenderCurrent({ request, storeId, view }: DashboardRender): boolean {
  const sameScreen = state.route === 'dashboard' && state.dashboardView === view;
  return request === page.dashboardRenderRequest && storeId === state.storeId && sameScreen;
}
