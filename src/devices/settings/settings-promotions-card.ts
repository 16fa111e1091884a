/*
 * Lists the outlet's promotions and opens the editor for them. Rows come from the loyalty
 * subsystem or, without a connection, from the offline one, and the same function draws them for a
 * new drawing and for changes made elsewhere. After the editor reports back, the view is redrawn
 * with `force`, so that the list is read past the cache.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import type { Promotion } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { framework, loyalty, offline } from '../../subsystems';
import { panelHead } from './settings-card';
import type { SettingsTab, SettingsView } from './settings-tab';

/** The outlet's offers, as the back office has them. */
export const promotionsTab: SettingsTab<Promotion[]> = {
  key: 'promotions',
  label: 'Promotions',
  offered: () => can('promotions'),
  read: readPromotions,
  content: (_view, rows) => cashierPromotionSettingsMarkup(rows),
  bind(panel, view) {
    // One listener on the panel serves all edit buttons, including those drawn into it later.
    // `closest` also catches clicks on something inside a button.
    panel.addEventListener('click', ({ target }) => {
      const button = (target as Element).closest<HTMLElement>('[data-edit-promotion]');
      if (!button) return;
      // An edit button carries its promotion's id, so "12" gives 12. The add button has the
      // attribute without a value, which becomes 0 and then null: no existing promotion.
      const id = Number(button.dataset['editPromotion']) || null;
      loyalty
        .openPromotionEditor(id, () => view.redraw(true))
        .catch((failure: Error) => toast(failure.message, 'error'));
    });
  },
  follow: view => void followPromotions(view),
};

/** Somebody may have changed them elsewhere. */
async function followPromotions(view: SettingsView): Promise<void> {
  // A failed read gives undefined and leaves the table as it is. An empty list still counts as an
  // answer and draws the table without promotions.
  const rows = await loyalty.promotionsFollowed().catch(() => undefined);
  // Asked after the wait, because by then the panel may belong to another tab, which these rows
  // would overwrite.
  if (rows && view.isCurrent()) redraw($('#settings-panel')!, cashierPromotionSettingsMarkup(rows));
}

/**
 * `force` and `signal` matter only with a connection. Offline, an answer that is null or has no
 * `data` ends as an empty list.
 */
async function readPromotions({ offline: isOffline, force, signal }: SettingsView): Promise<Promotion[]> {
  if (!isOffline) return loyalty.promotionRows(force, signal);
  return (offline.offlineReadResponse('/api/promotions') as { data?: Promotion[] } | null)?.data ?? [];
}

function cashierPromotionSettingsMarkup(rows: readonly Promotion[]): Markup {
  const count = `${number(rows.length)} ${tr(rows.length === 1 ? 'configured promotion' : 'configured promotions')}`;
  // Five headings, the last one blank above the buttons. `promotionRow` has to give as many cells,
  // and the `colspan` in `noPromotions` must match.
  const head = ['Promotion', 'Discount', 'Schedule & condition', 'Status', ''].map(
    title => html`<th>${tr(title)}</th>`,
  );
  return html`${raw(
    panelHead(
      'Automatic offers',
      'Promotions',
      'Create the same scheduled and purchase-qualified promotions available in Back Office.',
    ),
  )}
    <section class="card cashier-settings-card">
      <header class="panel-tools">
        <div><h3>${count}</h3><p class="quiet">${tr('A same-day purchase condition needs an identified member and an earlier fully paid order at this outlet.')}</p></div>
        ${raw(!androidPosHost() && html`<a class="button plain" href="#classic/promotions">${tr('Open Back Office promotions')}</a>`)}
        ${raw(can('promotions', 'create') && html`<button type="button" class="button" data-edit-promotion>${tr('+ Add promotion')}</button>`)}
      </header>
      <table class="settings-table settings-promotions"><thead><tr>${raw(head)}</tr></thead>
        <tbody>${raw(rows.length ? rows.map(promotionRow) : noPromotions())}</tbody></table>
    </section>`;
}

/**
 * Names, descriptions and outlet names are the merchant's own words, so they are marked to stay
 * untranslated; only the fallback "This outlet" goes through `tr`.
 */
function promotionRow(promotion: Promotion): Markup {
  const { id, name, description, store_name, enabled } = promotion;
  const about = description || store_name;
  const edit = html`<button type="button" class="button plain" data-edit-promotion="${id}">${tr('Edit')}</button>`;
  // An id below 1 belongs to a promotion that still waits to be synced, so it gets a note and no
  // button, whatever the person's rights. With id 12, the button appears only for those who may
  // update promotions.
  const action = id < 1 ? html`<small>${tr('Pending sync')}</small>` : can('promotions', 'update') && edit;
  return html`<tr>
    <td><strong data-no-translate>${name}</strong>${raw(about ? html`<small data-no-translate>${about}</small>` : html`<small>${tr('This outlet')}</small>`)}</td>
    <td>${loyalty.promotionDiscount(promotion)}<small>${framework.promotionSelectionLabel(promotion)}</small></td>
    <td>${raw(loyalty.promotionScheduleMarkup(promotion))}</td>
    <td>${raw(framework.statusBadge(enabled ? 'active' : 'inactive'))}</td>
    <td>${raw(action)}</td>
  </tr>`;
}

function noPromotions(): Markup {
  const text = 'Add a two-day offer and choose its discounted and qualifying items.';
  return html`<tr><td colspan="5"><div class="empty"><strong>${tr('No promotions yet')}</strong><p>${tr(text)}</p></div></td></tr>`;
}
