/*
 * Fills the panel below the tabs of the settings page with any view but the first, which the page
 * itself draws. `renderSettingsView` marks the chosen tab, puts a new panel in the place of the
 * old one and passes it on with the shared data. Tables and their groups are drawn from lists
 * already read, while the audit trail is fetched each time it is opened. The other views are drawn
 * by `drawCompanyForm` and the `settings` subsystem.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { Company, Table, TableGroup } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { tableMarkup } from '../../shared/screen/data-table';
import { $, $$ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework, reports, settings } from '../../subsystems';
import { drawCompanyForm } from './company-form';

/** What the tabs share, as it was when the first one was drawn. */
export interface SettingsData {
  company: Company;
  tables: Table[];
  /**
   * The count can be missing, and `drawTables` takes that as no items.
   */
  tableGroups: (TableGroup & { item_count?: number })[];
}

/**
 * Keyed by the value of `data-settings-tab`, so a new tab needs an entry here under the same name.
 * The entries that pass only the company do not hand over the panel, which is why it must be in
 * the page before they are called.
 */
const VIEWS: Record<string, (panel: HTMLElement, data: SettingsData) => unknown> = {
  tables: drawTables,
  'customer-menu': (_panel, { company }) => settings.renderCustomerMenuSettings(company),
  receipt: (_panel, { company }) => settings.renderReceiptDesigner(company),
  company: drawCompanyForm,
  integrations: (_panel, { company }) => settings.renderOpenApiSettings(company),
  audit: drawAudit,
};

/** Shows one tab of the settings. Each gets a panel of its own, so that an answer that comes late draws over nothing. */
export async function renderSettingsView(view: string, data: SettingsData): Promise<void> {
  // The class and `aria-pressed` change together: `renderSettings` reads the class to learn which
  // tab to keep after a redraw.
  for (const tab of $$('[data-settings-tab]')) {
    const isOpen = tab.dataset['settingsTab'] === view;
    tab.classList.toggle('active', isOpen);
    tab.setAttribute('aria-pressed', String(isOpen));
  }
  const panel = document.createElement('section');
  // The new panel needs the same id, or the next change of tabs would not find what to replace.
  panel.id = 'settings-panel';
  $('#settings-panel')!.replaceWith(panel);
  // A name without an entry leaves the panel empty. Waiting for the view passes its failure on to
  // the caller, who reports it.
  await VIEWS[view]?.(panel, data);
}

function drawTables(panel: HTMLElement, { tables, tableGroups }: SettingsData): void {
  // A table without a group id counts as ungrouped: of five tables with three assigned, the chart
  // shows 3 and 2.
  const grouped = tables.filter(({ table_group_id }) => table_group_id).length;
  const coverage = [
    { label: 'Grouped tables', value: grouped },
    { label: 'Ungrouped tables', value: tables.length - grouped },
  ];
  const items = tableGroups.map(({ name, item_count = 0 }) => ({ label: name, value: item_count }));
  draw(
    panel,
    html`<p class="note"><span><strong>${tr('Group tables to show a smaller menu')}</strong> ${tr('Assign tables to a group, then choose the items available to that group. Tables without a group continue to show every available item.')}</span></p>
      ${raw(
        framework.insightGrid([
          reports.donutChart('Table group coverage', 'Grouped and unrestricted guest tables', coverage, 'Tables'),
          reports.barChart('Items per table group', 'Menu availability configured for each group', items),
        ]),
      )}
      ${raw(tableCard('table-groups', 'Table groups', 'Example: Tables 1–3 in Group 1, Tables 4–5 in Group 2.', 'Add group', tableGroups))}
      ${raw(tableCard('tables', 'Guest tables', 'Generate a store-aware QR and optionally assign a menu group.', 'Add table', tables))}`,
  );
}

/**
 * `type` names the kind of record both for the button and for the table of rows. The right to
 * create tables also decides about groups.
 */
function tableCard(type: string, title: string, about: string, add: string, rows: (Table | TableGroup)[]): Markup {
  const button = html`<button type="button" class="button with-sign" data-new-resource="${type}">${raw(framework.signed('＋', tr(add)))}</button>`;
  return html`<section class="card list-card">
    <header class="part-head"><div><h2>${tr(title)}</h2><p class="quiet">${tr(about)}</p></div>${raw(can('tables', 'create') && button)}</header>
    ${raw(framework.renderResourceTable(type, rows as never))}
  </section>`;
}

async function drawAudit(panel: HTMLElement, { company }: SettingsData): Promise<void> {
  // Only this view waits for an answer of its own here. If the tab changes meanwhile, the result
  // is drawn into a panel that is no longer in the page.
  const { data } = await api<ReplyTo<'GET /api/audit'>>(`/api/audit?company_id=${company.id}`);
  const table = tableMarkup(data, {
    tr,
    id: ({ create_time }) => create_time,
    empty: framework.empty(tr('No records yet'), tr('Account activity will appear here.')),
    columns: [
      {
        title: tr('Time'),
        // Shows the time in readable form with the stored number of milliseconds below it, which
        // the heading of the card refers to.
        cell: ({ create_time }) => html`${dateTime(create_time)}<small class="quiet">${create_time}</small>`,
      },
      { title: tr('User'), cell: ({ user_name }) => html`${user_name || tr('System / guest')}`, isName: true },
      { title: tr('Action'), cell: ({ action }) => html`${titleCase(action)}` },
      { title: tr('Entity'), cell: ({ entity_type }) => html`${titleCase(entity_type)}` },
      { title: tr('ID'), cell: ({ entity_id }) => html`${entity_id ?? '—'}` },
    ],
  });
  draw(
    panel,
    html`<section class="card list-card"><header class="part-head"><div><h2>${tr('Recent account activity')}</h2><p class="quiet">${tr('Epoch-millisecond records')}</p></div></header>${raw(table)}</section>`,
  );
}
