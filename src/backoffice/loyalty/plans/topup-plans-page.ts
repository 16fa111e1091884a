/*
 * Lists the top-up plans of a company and opens the editor for one of them. One `page` object
 * holds the loaded plans, cards and stores, and `editPlan` gets that same object, so list and
 * editor share their data. Rendering loads afresh, draws the frame once and then refills the
 * table; editing loads only when plans or cards are empty. Clicks inside the list report failures
 * as a toast, while callers of the returned functions receive the rejection themselves.
 */
import { money as toCents } from '../../../shared/money/money';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { MemberCardType, TopupPlan } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { companyRequest, pageText as tr } from '../../../shared/screen/company-request';
import { type DataTable, dataTable } from '../../../shared/screen/data-table';
import type { CardPageContext, CardStore } from '../cards/card-page';
import { editPlan } from './topup-plan-editor';

export type PlanPageContext = Omit<CardPageContext, 'storeId' | 'accessibleStores'>;

/** One visit of the page, with what it has loaded. */
export interface PlanPage {
  readonly context: PlanPageContext;
  readonly number: (value: number) => string;
  readonly request: ReturnType<typeof companyRequest>;
  plans: TopupPlan[];
  cards: MemberCardType[];
  stores: CardStore[];
  render(): Promise<void>;
}

/** The page of all top-up plans of the company. */
export function create(context: PlanPageContext): { render(): Promise<void>; edit(id?: number | null): Promise<void> } {
  const { host, isCurrent, money = String, number = String } = context;
  // Stays null until the first render, so `edit` can run before there is a list and then skips the
  // table.
  let table: DataTable<TopupPlan> | null = null;
  let selected: number | null = null;
  const request = companyRequest(context);
  const load = async () => {
    const [plans, cards] = await Promise.all([
      request<ReplyTo<'GET /api/member-topup-plans'>>('/api/member-topup-plans'),
      request<ReplyTo<'GET /api/member-cards'>>('/api/member-cards'),
    ]);
    // Fills the existing object in place, because `page` may already be in the editor's hands. It
    // is declared further down, which works since loading starts only once `create` has returned.
    Object.assign(page, { plans: plans.data, cards: cards.data, stores: cards.stores ?? [] });
  };
  const page: PlanPage = { context, number, request, plans: [], cards: [], stores: [], render };

  async function render(): Promise<void> {
    await load();
    // The visit may have ended while the lists were loading; drawing then would overwrite whatever
    // the host shows now.
    if (!host.isConnected || !isCurrent()) return;
    // The frame and its click listener are made once. A later render passes only new rows.
    table ??= planTable();
    table.show(page.plans);
  }
  async function edit(id: number | null = null): Promise<void> {
    // An empty list can't be told from one that was not loaded, so a company without plans or
    // cards loads again at each edit.
    if (!page.plans.length || !page.cards.length) await load();
    if (!isCurrent()) return;
    const plan = page.plans.find(plan => plan.id === id);
    if (id !== null && !plan) throw new Error('Top-up plan not found.');
    // Past the check above, a missing plan means that `id` is null: a new plan is wanted, which
    // needs the right to create.
    if (!plan && !context.can('member_levels', 'create'))
      throw new Error('You do not have permission for this action.');
    // Must be set before the table is shown again, since the row attributes compare each id with
    // it to mark the current plan.
    selected = id;
    table?.show(page.plans);
    editPlan(page, plan);
  }
  const tell = (work: Promise<void>) =>
    void work.catch((failure: Error) => context.toast(tr(failure.message), 'error'));

  function planTable(): DataTable<TopupPlan> {
    const add = html`<p class="list-filters"><button type="button" class="button primary" data-plan-add>+ ${tr('Add')}</button></p>`;
    draw(
      host,
      html`${raw(context.can('member_levels', 'create') && add)}<div class="card list-card"><div class="list-table"></div></div>`,
    );
    host.querySelector('[data-plan-add]')?.addEventListener('click', () => tell(edit()));
    return dataTable<TopupPlan>(host.querySelector<HTMLElement>('.list-table')!, {
      tr,
      id: ({ id }) => id,
      empty: html`<div class="empty"><strong>${tr('No top-up plans')}</strong></div>`,
      open: ({ id }) => tell(edit(id)),
      row: ({ id }) => html`role="button" aria-current="${String(id === selected)}"`,
      columns: [
        { title: tr('Top Up Plan'), cell: planCell },
        {
          title: tr('Member Card'),
          // The single name is used only if the list of names is null or undefined; an empty list
          // gives an empty cell. Missing names are dropped before joining, so no stray commas
          // appear.
          cell: ({ card_names, card_name }) => html`${(card_names ?? [card_name]).filter(Boolean).join(', ')}`,
          isName: true,
        },
        { title: tr('Time'), cell: () => html`${tr('Unlimited')}` },
        {
          title: tr('Status'),
          cell: ({ active }) =>
            html`<span class="badge${!!active && ' active'}">${tr(active ? 'Active' : 'Inactive')}</span>`,
        },
      ],
    });
  }
  function planCell(plan: TopupPlan): Markup {
    const { amount, points } = summary(plan, tr, money, number);
    return html`<strong>${amount}</strong>${raw(!!points && html`<small>${points}</small>`)}`;
  }
  return { render, edit };
}

const plain = (value: unknown): string => String(value ?? '');

/** What a plan takes and gives, and its points. */
export function summary(
  plan: TopupPlan,
  say: (text: string) => string = plain,
  money: (amount: number) => string = plain,
  number: (value: number) => string = plain,
): { amount: string; points: string } {
  // The sign picks the wording. With the default formatters, paying 100 for a credit of 90 reads
  // "Top up 100 · Wallet receives 90": a smaller credit is shown whole, not as a difference. Equal
  // amounts add nothing.
  const gift = toCents(plan.credit_amount - plan.pay_amount);
  const more =
    gift > 0
      ? ` ${say('Get extra')} ${money(gift)}`
      : gift < 0
        ? ` · ${say('Wallet receives')} ${money(plan.credit_amount)}`
        : '';
  // Missing or zero points become an empty text, by which `planCell` knows to leave out the second
  // line.
  const points = Number(plan.bonus_points ?? 0);
  return {
    amount: `${say('Top up')} ${money(plan.pay_amount)}${more}`,
    points: points ? `${say('Point Rewards')} ${number(points)}` : '',
  };
}
