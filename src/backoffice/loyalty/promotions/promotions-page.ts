/*
 * Draws the outlet's promotions as summary tiles above a searchable table, and starts what its
 * buttons ask for. The rows are read once per drawing, and the tiles and the table both work from
 * them. A press on a row's button is caught on the section around the table, which finds the
 * promotion by the id on its row and opens the editor, deletes, or fetches the poster. Replies
 * that come after somebody has moved on are dropped, so the check has to be taken before each
 * wait.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { PROMOTION_PLANS, promotionPlan } from '../../../shared/prices/promotion-plans';
import type { Promotion } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import type { Column } from '../../../shared/screen/data-table';
import { listScreen } from '../../../shared/screen/list-screen';
import { currentStore } from '../../../shell/current-outlet';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { framework } from '../../../subsystems';
import { promotionDiscount } from './promotion-discount';
import { deletePromotion, openPromotionEditor } from './promotion-editor';
import { openPromotionPoster } from './promotion-poster-dialog';
import { promotionRows } from './promotion-rows';
import { promotionScheduleMarkup } from './promotion-texts';

/** All promotions of the outlet. */
export async function renderPromotions(force = false): Promise<void> {
  // Taken before the rows are read: if another page is open by the time they arrive, drawing would
  // overwrite it.
  const isHere = notePage();
  const rows = await promotionRows(force);
  if (!isHere()) return;
  const add =
    can('promotions', 'create') &&
    html`<button type="button" class="button primary" data-add-promotion>${raw(framework.signed('＋', tr('Add promotion')))}</button>`;
  const page = $<HTMLElement>('#main-content')!;
  draw(
    page,
    html`${raw(framework.classicHead('promotions', html`${raw(add)}`))}
      <section class="promotion-totals" aria-label="${tr('Promotion summary')}">${raw(summary(rows))}</section>
      <p class="quiet">${tr('Add multiple offers, edit their rules, preview posters, or pause them without deleting history.')}</p>
      <section data-promotions></section>`,
  );
  const host = $<HTMLElement>('[data-promotions]', page)!;
  listScreen<Promotion>({
    tr,
    host,
    inCard: true,
    title: tr('Promotion menu'),
    searchLabel: tr('Search promotions'),
    // The plan goes in by its key, such as buy_x_get_y, and not by its translated label. A row
    // without an outlet is found by "all outlets".
    searchText: row => [row.name, row.description, row.store_name || 'all outlets', promotionPlan(row)].join(' '),
    count: shown => number(shown),
    table: {
      tr,
      columns: columns(),
      id: ({ id }) => id,
      className: 'promotions-table',
      empty: framework.empty(
        tr('No promotions yet'),
        tr('Add the first promotion and choose its products, schedule, and sales channels.'),
      ),
      actions: actionsFor,
    },
  }).show(rows);
  // The button is missing without the right to create, hence the optional call.
  $('[data-add-promotion]', page)?.addEventListener('click', () => open(null));
  // One listener on the section serves whatever rows the list draws into it later, so nothing has
  // to be bound again after a search.
  host.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-promotion-action]');
    if (!button) return;
    const id = Number(button.closest<HTMLElement>('[data-row]')!.dataset['row']);
    const { promotionAction } = button.dataset;
    if (promotionAction === 'edit') open(id);
    else if (promotionAction === 'delete') void deletePromotion(id);
    else void preview(id, button);
  });
}

/**
 * The click handlers don't wait for the editor, so a failure to open it has to be caught and shown
 * here.
 */
function open(id: number | null): void {
  openPromotionEditor(id).catch((failure: Error) => toast(failure.message, 'error'));
}

function summary(rows: readonly Promotion[]): Markup[] {
  // The tiles overlap and don't add up to the first one: an enabled item promotion that applies to
  // delivery counts in all four. The captions are keys for tr, translated only when drawn.
  const tiles: [string, (row: Promotion) => unknown][] = [
    ['Configured', () => true],
    ['Active', ({ enabled }) => enabled],
    ['Item promotions', ({ scope }) => scope === 'item'],
    ['Available for delivery', ({ applies_delivery }) => applies_delivery],
  ];
  return tiles.map(
    ([caption, counts]) =>
      html`<article><span>${tr(caption)}</span><strong>${number(rows.filter(counts).length)}</strong></article>`,
  );
}

function columns(): Column<Promotion>[] {
  const two = (first: string, second: string) => html`<strong>${first}</strong><small>${second}</small>`;
  return [
    {
      title: tr('Promotion'),
      cell: ({ name, description }) =>
        html`<strong data-no-translate>${name}</strong>${raw(description ? html`<small data-no-translate>${description}</small>` : html`<small>${tr('No description')}</small>`)}`,
    },
    {
      title: tr('Outlet'),
      cell: ({ store_name }) =>
        store_name ? html`<span data-no-translate>${store_name}</span>` : html`${tr('All outlets')}`,
    },
    {
      title: tr('Marketing plan'),
      cell(row) {
        // An older plan that can't be chosen any more has no entry in the list of plans; its key
        // is shown in title case instead.
        const plan = promotionPlan(row);
        const label = PROMOTION_PLANS.find(([value]) => value === plan)?.[1];
        return html`${label ? tr(label) : titleCase(plan)}`;
      },
    },
    {
      title: tr('Discount'),
      // A minimum of null becomes 0 and a missing one NaN; neither is above 0, so both read as any
      // amount.
      cell: row =>
        two(
          promotionDiscount(row),
          Number(row.minimum_spend) > 0 ? `${tr('Min.')} ${idr(row.minimum_spend!)}` : tr('Any amount'),
        ),
    },
    { title: tr('Rules'), cell: promotionScheduleMarkup },
    { title: tr('Scope'), cell: row => html`${tr(framework.promotionChannelLabel(row))}` },
    { title: tr('Status'), cell: ({ enabled }) => framework.statusBadge(enabled ? 'active' : 'inactive') },
  ];
}

/**
 * Takes no row, as the buttons are the same for each one; the click handler gets the id from the
 * row around them. Preview is there for everybody who sees the page, the other two by permission.
 */
function actionsFor(): Markup {
  const action = (name: string, label: string) =>
    html`<button type="button" class="button plain${name === 'delete' && ' danger'}" data-promotion-action="${name}">${tr(label)}</button>`;
  return html`${raw(action('preview', 'Preview'))}${raw(can('promotions', 'update') && action('edit', 'Edit'))}${raw(can('promotions', 'delete') && action('delete', 'Delete'))}`;
}

async function preview(id: number, button: HTMLButtonElement): Promise<void> {
  // Keeps a second press from asking for the same poster while the first request is under way.
  button.disabled = true;
  const query = `company_id=${currentStore()?.company_id ?? ''}&store_id=${state.storeId}`;
  // Noted before the request, so a poster that arrives after another dialog was opened doesn't
  // cover it. A failure is still told in that case.
  const isCurrent = noteOpening();
  try {
    const address = `/api/promotions/${id}/poster?${query}`;
    const { data } = await api<ReplyTo<'GET /api/promotions/{id}/poster'>>(address);
    if (isCurrent()) openPromotionPoster(data);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
  // Reached after success and failure alike, because the catch above doesn't throw again; without
  // it the button would stay dead after one error.
  button.disabled = false;
}
