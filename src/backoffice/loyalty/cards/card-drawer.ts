/*
 * Shows one kind of member card in a drawer, with its face, its rule, its outlets and the top-up
 * plans that go with it. The markup is built and opened first, and only then are the edit buttons
 * wired up. What they start runs through `perform`.
 */
import { Pencil } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { MemberCardType, TopupPlan } from '../../../shared/records';
import { pageText as tr } from '../../../shared/screen/company-request';
import { tableMarkup } from '../../../shared/screen/data-table';
import { planCards } from '../../../shared/top-up-plans';
import { face, planGift, rule } from './card-faces';
import { type CardPage, outletsOf } from './card-page';
import { editCardPlans } from './member-card-plans';
import { perform } from './member-card-types-page';

/** A kind of card with its outlets and its top-up plans. */
export function showDetail(page: CardPage, card: MemberCardType): void {
  const { context, stores, number } = page;
  // One right governs both pencils; the one for plans also needs a card that stores value.
  const mayUpdate = context.can('member_levels', 'update');
  const outlets = outletsOf(card, stores);
  const tags = outlets.map(({ name }) => html`<span class="badge" data-no-translate>${name}</span>`);
  // An empty list of outlets means all of them, including those opened later, and not none.
  const isEverywhere = !card.store_ids.length;
  context.modal({
    title: tr('Member'),
    drawer: true,
    body: html`<div class="card-type">
      ${raw(face(card, true))}
      <header>
        <div>
          <h3 data-no-translate>${card.name}</h3>
          <p>${rule(card, tr, number)}</p>
          <p class="quiet">${tr(card.prepaid_enabled ? 'Support stored value' : 'Identity only')}</p>
        </div>
        ${raw(mayUpdate && pencil('card-edit', 'Edit member card'))}
      </header>
      <section>
        <h3>${tr('Outlet')} <span class="quiet">${number(outlets.length)} ${tr('Outlets')}</span></h3>
        <p class="card-outlets">${raw(tags.length ? tags : html`<span class="quiet">${tr('No active outlets')}</span>`)}</p>
        ${raw(isEverywhere && html`<p class="quiet">${tr('All current and future company outlets')}</p>`)}
      </section>
      <section>
        <header><h3>${tr('Top Up Plan')}</h3>${raw(!!card.prepaid_enabled && mayUpdate && pencil('card-plans', 'Edit top-up plans'))}</header>
        ${raw(planTable(page, card))}
      </section>
    </div>`,
  });
  // Only works once the drawer is in the document. A pencil that was not drawn is not found, and
  // nothing is attached.
  const onPress = (mark: string, work: () => Promise<unknown>) =>
    document.querySelector(`[data-${mark}]`)?.addEventListener('click', () => perform(page, work));
  onPress('card-edit', () => page.edit(card.id, card));
  // Being async, it gives `perform` a promise, and an error thrown on the way in becomes a
  // rejection of that promise.
  onPress('card-plans', async () => editCardPlans(page, card));
}

function pencil(mark: string, label: string): Markup {
  // The mark has to match the one given to `onPress`: `card-edit` becomes `data-card-edit`, which
  // is what the selector looks for. Any other mark gets the attribute for plans.
  return html`<button type="button" class="button icon-only" ${raw(mark === 'card-edit' ? html`data-card-edit` : html`data-card-plans`)} aria-label="${tr(label)}" title="${tr(label)}">${raw(icon(Pencil))}</button>`;
}

/**
 * Lists the plans of one card. The columns share a helper that translates the title and sets them
 * as figures.
 */
function planTable({ plans, money, number }: CardPage, card: MemberCardType): Markup {
  const figure = (title: string, cell: (plan: TopupPlan) => Markup) => ({ title: tr(title), figure: true, cell });
  const inactive = html` <span class="badge">${tr('Inactive')}</span>`;
  // A plan can belong to several cards and then appears in the drawer of each. Inactive plans are
  // kept and carry a badge beside the amount.
  return tableMarkup(
    plans.filter(plan => planCards(plan).includes(card.id)),
    {
      tr,
      id: ({ id }) => id,
      empty: html`<p class="quiet">${tr('No top-up plans')}</p>`,
      columns: [
        figure('Top Up Amount', plan => html`${money(plan.pay_amount)}${raw(!plan.active && inactive)}`),
        figure('Gift Amount', plan => html`${money(planGift(plan))}`),
        figure('Gift Points', plan => html`${number(plan.bonus_points ?? 0)}`),
      ],
    },
  );
}
