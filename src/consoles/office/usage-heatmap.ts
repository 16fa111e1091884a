/*
 * Draws a heatmap of how often menus were used in the last 30 days, for all companies together.
 * The counts come from the server in one reply; the largest of them sets the scale, and each menu
 * becomes a list item whose share of it is handed to the stylesheet as a percentage. Without menus
 * a short notice takes the list's place.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
import type { MenuUsage } from '../../shared/requests/service/consoles/provider';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { framework } from '../../subsystems';

/** Keys that say little. */
const NAMES: Record<string, string | undefined> = { classic: 'Other menu pages', pnl: 'Profit and loss' };

/** Percent of the accent colour in the busiest cell. */
const HOTTEST = 80;

/** How often people of all companies use each menu: the busiest are the darkest. */
export async function renderUsageAnalytics(): Promise<void> {
  // Noted before the request, so that a late reply leaves a page opened meanwhile alone.
  const isHere = notePage();
  const { data } = await api<ReplyTo<'GET /api/provider/usage-heatmap'>>('/api/provider/usage-heatmap?days=30');
  if (!isHere()) return;
  const counts = data.menus.map(({ event_count }) => event_count);
  // The 1 keeps the division below sound when all counts are 0, and gives a finite number when
  // there are none.
  const most = Math.max(1, ...counts);
  const total = counts.reduce((sum, count) => sum + count, 0);
  const subtitle = tr('See which menus and features users visit most often across Kuvo POS.');
  // If the busiest menu has 200 events, one with 50 gets round(0.25 × 80) = 20 percent, and the
  // busiest gets 80.
  const cells = data.menus.map(menu => cell(menu, Math.round((menu.event_count / most) * HOTTEST)));
  const none = framework.empty(tr('No usage data yet'), tr('Open menus and features to begin building the heatmap.'));
  draw(
    $('#main-content')!,
    html`${raw(framework.pageHead(tr('Admin IT analytics'), tr('Usage heatmap'), subtitle))}
      <section class="card">
        <header class="card-head"><div><h2>${tr('Last 30 days')}</h2>
          <p class="quiet">${total} ${tr('recorded views and clicks')}</p></div></header>
        ${raw(cells.length ? html`<ul class="usage-heatmap">${raw(cells)}</ul>` : none)}
      </section>`,
  );
}

/**
 * A menu without a name of its own above is shown by its key in title case. The heat is a CSS
 * variable, so the colour itself is left to the stylesheet.
 */
function cell({ menu_key, event_count, unique_users, company_count, surface }: MenuUsage, heat: number): Markup {
  return html`<li style="--heat: ${heat}%">
    <small>${tr(surface)}</small>
    <span>${tr(NAMES[menu_key] ?? titleCase(menu_key))}</span>
    <strong>${number(event_count)}</strong>
    <small>${number(unique_users)} ${tr('users')} · ${number(company_count)} ${tr('companies')}</small>
  </li>`;
}
