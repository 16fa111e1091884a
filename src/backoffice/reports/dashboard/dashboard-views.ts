import { html, type Markup, raw } from '../../../shared/page/html';
import { tr } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';

/** The dashboard's two views, of which the second needs the right to reports. */
export function dashboardViewTabs(active: string): Markup {
  const tab = (view: string, name: string) =>
    html`<button type="button" role="tab" data-dashboard-view="${view}" aria-selected="${String(view === active)}" class="${view === active && 'active'}">${tr(name)}</button>`;
  return html`<div class="tabs" role="tablist" aria-label="${tr('Dashboard view')}">${raw(tab('overview', 'Overview'))}${raw(framework.dashboardStatisticsAllowed() && tab('statistics', 'Statistics'))}</div>`;
}

/** Takes the report on show along; the buttons remember which one that is. */
export function dashboardActions(period: string, anchor: string): Markup {
  if (!framework.dashboardStatisticsAllowed()) return html``;
  const button = (format: string, text: string, className: string) =>
    html`<button type="button" class="button${className}" data-dashboard-export="${format}" data-export-period="${period}" data-export-anchor="${anchor}">${tr(text)}</button>`;
  return html`${raw(button('pdf', 'Export PDF', ''))}${raw(button('xlsx', 'Export Excel', ' primary'))}`;
}
