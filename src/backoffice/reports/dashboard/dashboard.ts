/*
 * Draws the dashboard into the main content and carries what its controls choose back into the
 * shared state. A render first settles which view the account may see, then notes what it was
 * begun for, fetches, and draws only if it is still current. The controls don't draw anything
 * themselves: they change the range, view or period in the state and leave the rest to the router.
 */
import { draw, esc, html, type Markup, raw } from '../../../shared/page/html';
import type { DashboardData } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { monthToDate } from '../../../shared/time/business-date';
import { changeActiveStore } from '../../../shell/account/outlet-choice';
import { currentStore } from '../../../shell/current-outlet';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { page, state } from '../../../shell/state';
import { language, locale, tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { framework } from '../../../subsystems';
import type { DashboardRender } from '../../framework';
import { defaultReportAnchor } from '../report-anchor';
import { moreDetails } from './dashboard-details';
import type { DashboardCallbacks, DashboardOptions, DashboardRange } from './dashboard-options';
import { renderDashboardStatistics } from './dashboard-statistics';
import { dashboardViewTabs } from './dashboard-views';

/** The office's first screen: how the outlet does. */
export async function renderDashboard(force = false): Promise<void> {
  // Comes before any request, so an account without the right gets the notice and no data is
  // fetched for it.
  if (!can('dashboard')) {
    const empty = framework.empty(
      tr('Dashboard access required'),
      tr('This account does not have permission to view the dashboard.'),
    );
    draw(
      $('#main-content')!,
      html`<h1 class="unseen">${tr('Dashboard')}</h1><section class="card">${raw(empty)}</section>`,
    );
    return;
  }
  // The fallback is written to the state and not just used here, so that whatever reads the view
  // later agrees with what is drawn.
  if (state.dashboardView === 'statistics' && !framework.dashboardStatisticsAllowed()) state.dashboardView = 'overview';
  const { storeId, dashboardView: view } = state;
  // The number is raised before anything is awaited, so a render begun later holds a higher one.
  // Outlet and view are kept as they were at the start, to be compared once the reply is in.
  const render = { request: ++page.dashboardRenderRequest, storeId, view };
  await (view === 'statistics' ? renderDashboardStatistics(force, render) : renderDashboardOverview(render));
}

/** Whether the range is the month to date: that one goes on with the days, and with the outlet's hours. */
let isMonthToDate = false;

/** A range that was chosen, or the day so far. It is read afresh each time. */
async function renderDashboardOverview(render: DashboardRender): Promise<void> {
  // Worked out again for each drawing: a month to date pressed on 7 March ends on the 8th when
  // drawn a day later. A range chosen by hand has the flag off and is left alone.
  if (state.dashboardDateRange && isMonthToDate)
    state.dashboardDateRange = monthToDate(defaultReportAnchor('daily'), currentStore() ?? {});
  const { start, end } = state.dashboardDateRange ?? {};
  // Both ends have to be filled to be sent; with either one missing the request is for the day so
  // far.
  const range: Record<string, string> = start && end ? { start_local: start, end_local: end } : { through_now: '1' };
  const query = new URLSearchParams({ store_id: String(render.storeId), ...range });
  const reply = await api<ReplyTo<'GET /api/dashboard'>>(`/api/dashboard?${query}`);
  const data = reply.data as DashboardData;
  // Has to stand between the await and the drawing. Without it a slow reply to an earlier render
  // would overwrite the newer one.
  if (!framework.dashboardRenderCurrent(render)) return;
  const host = $('#main-content')!;
  const actions = dashboardViewTabs('overview');
  const options = optionsOf(render, actions);
  // Either global can draw the page, and the main one is preferred. It places the view tabs
  // itself, from the actions in the options, and only it adds rankings; for the summary the tabs
  // are drawn here, after the filters.
  const main = globalThis.NalvoMainDashboard;
  const drawing = main ?? globalThis.NalvoDashboardSummary!;
  draw(
    host,
    html`<div class="dashboard">
      <h1 class="unseen">${tr('Dashboard')}</h1>
      ${raw(drawing.filters(data, options))}${raw(!main && actions)}
      ${raw(drawing.summary(data, options))}${raw(drawing.chart(data, options))}${raw(main?.rankings(data, options))}
      ${raw(moreDetails(data))}
    </div>`,
  );
  // Comes after the drawing, because the controls to listen to exist only then.
  drawing.bind(host, data, options, callbacks());
}

/**
 * Gathers what the drawing code needs from session, language and rights, so that it can work from
 * its arguments. It needs a signed-in session.
 */
function optionsOf({ storeId }: DashboardRender, actions: Markup): DashboardOptions {
  return {
    esc,
    idr,
    number,
    lang: language(),
    locale: locale(),
    storeId,
    stores: state.boot!.stores ?? [],
    storeName: currentStore()?.name ?? '',
    showCosts: can('cogs'),
    showMembers: can('members'),
    actions,
  };
}

function callbacks(): DashboardCallbacks {
  // Sets range and flag together, so a range chosen by hand can't inherit the flag of an earlier
  // month to date. Without a range the stored one is removed, which brings back the day so far.
  const show = (range?: DashboardRange, toDate = false) => {
    if (range) state.dashboardDateRange = range;
    else delete state.dashboardDateRange;
    isMonthToDate = toDate;
    return route(true);
  };
  return {
    apply: show,
    today: () => show(),
    switchOutlet,
    calendar: { modal, closeModal, translate: tr, locale: locale() },
  };
}

/** Through the top bar's switcher, so that both name the same outlet. */
async function switchOutlet(id: number): Promise<boolean> {
  const switcher = $<HTMLSelectElement>('#store-switcher')!;
  // Set before the call, since the handler is given nothing but the select as its event target.
  switcher.value = String(id);
  await changeActiveStore({ target: switcher } as unknown as Event);
  // Judged by the state and not by the call having returned: if the outlet did not change, the
  // answer is false.
  return state.storeId === id;
}

export function showDashboardView(view: string): Promise<void> {
  state.dashboardView = view;
  return route();
}

/** Shows the current day, month or year. */
export function showDashboardPeriod(period: string): Promise<void> {
  state.dashboardPeriod = period;
  // Stored along with the anchor to tell which kind of period that anchor was made for.
  state.dashboardAnchorPeriod = period;
  state.dashboardAnchor = defaultReportAnchor(period);
  return route(true);
}
