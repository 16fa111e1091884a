/*
 * Shows the member cards as a list and opens the detail or the editor of one card. `create` builds
 * a page object whose functions share the list, the selected id and the arrays that `load` fills;
 * `render` loads anew each time, while `detail` and `edit` load only when no cards are held. The
 * cell functions turn a card into markup with the outlets and top-up plans of that same page
 * object. Presses in the list go through `perform`, which turns a rejected promise into a toast.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { MemberCardType } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { companyRequest, pageText as tr } from '../../../shared/screen/company-request';
import { listScreen, type ShownList } from '../../../shared/screen/list-screen';
import { planCards } from '../../../shared/top-up-plans';
import { showDetail } from './card-drawer';
import { face, planGift, rule } from './card-faces';
import { type CardPage, type CardPageContext, outletsOf } from './card-page';
import { editCard } from './member-card-editor';

/** The page of the kinds of member cards. */
export function create(context: CardPageContext): Pick<CardPage, 'render' | 'edit' | 'detail'> {
  const { host, isCurrent, can } = context;
  // Stays null until the first `render`; `detail` may run before that, hence its `list?.show`.
  let list: ShownList<MemberCardType> | null = null;
  // The rows read this through a closure while they are drawn, so a new value needs a `list.show`
  // after it, as in `detail`.
  let selected = 0;

  const page: CardPage = {
    context,
    money: context.money ?? String,
    number: context.number ?? String,
    cards: [],
    stores: [],
    plans: [],
    request: companyRequest(context),
    async load() {
      const [cards, plans] = await Promise.all([
        page.request<ReplyTo<'GET /api/member-cards'>>('/api/member-cards'),
        page.request<ReplyTo<'GET /api/member-topup-plans'>>('/api/member-topup-plans'),
      ]);
      // The arrays are put into the same page object that the cells and the drawer hold, so they
      // see the new data without being built again. Since both replies are awaited together, a
      // failure of either leaves the old arrays in place.
      Object.assign(page, { cards: cards.data, stores: cards.stores ?? [], plans: plans.data });
    },
    async render() {
      await page.load();
      // During the wait the host may have left the document or another page may have become
      // current; the data is then kept but nothing is drawn.
      if (!host.isConnected || !isCurrent()) return;
      // Built once and reused: a second `cardList` would bind another click listener for adding.
      list ??= cardList(page, ({ id }) => id === selected);
      list.show(page.cards);
    },
    async detail(id, known) {
      if (!isCurrent()) return;
      if (!page.cards.length) await page.load();
      // A card handed in by the caller wins over the search, so it need not be among the held
      // cards.
      const card = known ?? page.cards.find(card => card.id === id);
      if (!card) throw new Error('Member card not found.');
      selected = card.id;
      list?.show(page.cards);
      showDetail(page, card);
    },
    async edit(id = null, known) {
      // Called without an id, this asks for the right to create, otherwise for the right to
      // update, and it does so before any request is made.
      if (!can('member_levels', id === null ? 'create' : 'update'))
        throw new Error('You do not have permission for this action.');
      if (!page.cards.length) await page.load();
      const card = known ?? page.cards.find(card => card.id === id);
      // For a new card the search finds nothing and `editCard` gets undefined; only an id without
      // a card is an error.
      if (id !== null && !card) throw new Error('Member card not found.');
      editCard(page, card);
    },
  };
  return page;
}

/** Runs what a press has started; a failure is told. */
export function perform({ context }: CardPage, work: () => Promise<unknown>): void {
  // `work` has to return a promise: a plain throw before that would pass by this `catch`. `detail`
  // and `edit` are async, so their errors arrive here as rejections.
  work().catch((failure: Error) => context.toast(tr(failure.message), 'error'));
}

function cardList(page: CardPage, isSelected: (card: MemberCardType) => boolean): ShownList<MemberCardType> {
  const { host, can } = page.context;
  const add = html`<button type="button" class="button primary" data-card-add>+ ${tr('Add')}</button>`;
  const list = listScreen<MemberCardType>({
    tr,
    host,
    inCard: true,
    searchLabel: tr('Search member cards'),
    searchText: ({ name }) => name,
    ...(can('member_levels', 'create') && { tools: add }),
    count: shown => `${page.number(shown)} ${tr('records')}`,
    table: {
      tr,
      id: ({ id }) => id,
      empty: html`<div class="empty"><strong>${tr('No member cards found.')}</strong></div>`,
      open: card => perform(page, () => page.detail(card.id)),
      row: card => html`role="button" aria-current="${String(isSelected(card))}"`,
      columns: [
        {
          title: tr('Name'),
          cell: card => html`<div class="person">${raw(face(card))}<strong>${card.name}</strong></div>`,
          isName: true,
        },
        { title: tr('Rule'), cell: card => ruleCell(card, page) },
        { title: tr('Outlet'), cell: card => outletCell(card, page) },
        { title: tr('Top Up Plan'), cell: card => planCell(card, page) },
      ],
    },
  });
  // Without the right to create there is no such button, hence the `?.`.
  host.querySelector('[data-card-add]')?.addEventListener('click', () => perform(page, () => page.edit()));
  return list;
}

function ruleCell(card: MemberCardType, { number }: CardPage): Markup {
  const kind = tr(card.prepaid_enabled ? 'Support stored value' : 'Identity only');
  return html`${rule(card, tr, number)}<small>${kind}</small>${raw(!card.active && html`<span class="badge">${tr('Inactive')}</span>`)}`;
}

function outletCell(card: MemberCardType, { stores, number }: CardPage): Markup {
  const outlets = outletsOf(card, stores);
  // A single outlet is shown by name, or as unavailable when `outletsOf` finds none. In other
  // cases the number counts the outlets found, not the ids on the card.
  if (card.store_ids.length === 1) return html`<span data-no-translate>${outlets[0]?.name ?? tr('Unavailable')}</span>`;
  return html`${tr('Outlets')}: ${number(outlets.length)}`;
}

function planCell(card: MemberCardType, { plans, money, number }: CardPage): Markup {
  const lines = plans
    .filter(plan => planCards(plan).includes(card.id))
    .map(plan => {
      const gift = planGift(plan);
      const points = Number(plan.bonus_points ?? 0);
      // Zero and false parts drop out in the `filter` below. With plain `String` formatting, a
      // plan of 100000 with no gift and 50 points reads "Top up 100000 · Gift Points 50"; an
      // inactive one stays listed, with "Inactive" at the end.
      const parts = [
        `${tr('Top up')} ${money(plan.pay_amount)}`,
        gift && `${tr('Gift Amount')} ${money(gift)}`,
        points && `${tr('Gift Points')} ${number(points)}`,
        !plan.active && tr('Inactive'),
      ];
      return html`<div class="${!plan.active && 'quiet'}">${parts.filter(Boolean).join(' · ')}</div>`;
    });
  return html`${raw(lines)}`;
}
