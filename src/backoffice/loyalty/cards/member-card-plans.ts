/*
 * Edits the top-up plans linked to one card as rows of a table, and sends them as one list with
 * the versions they were read at. A row shows the price and the gift, while the payload carries
 * their sum as the credit. Since a reply can get lost after the plans have been stored, a save
 * that fails, or is tried again after that, compares the stored plans with the rows before it
 * counts as failed or is sent.
 */
import { money as toCents } from '../../../shared/money/money';
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { MemberCardType, TopupPlan } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { SentTo } from '../../../shared/requests/service';
import type { CardPlan } from '../../../shared/requests/service/loyalty';
import { pageText as tr } from '../../../shared/screen/company-request';
import { amountIn, moneyText } from '../../../shared/screen/fields';
import { planCards } from '../../../shared/top-up-plans';
import { planGift } from './card-faces';
import type { CardPage } from './card-page';
import { openPopup } from './layered-popup';

/** Changes all top-up plans of one kind of card at once. */
export function editCardPlans(page: CardPage, card: MemberCardType): void {
  const { context } = page;
  // Taken once, as the popup opens. Another try sends the versions of these plans and not those
  // that isStored has read since, so changes by others aren't passed off as seen.
  const plans = page.plans.filter(plan => planCards(plan).includes(card.id));
  const mayDelete = context.can('member_levels', 'delete');
  const note =
    'Shared plan edits apply to all linked cards. Removing a shared plan here only unlinks it from this card.';
  const heads = ['Top Up Amount', 'Gift Amount', 'Gift Points'].map(head => html`<th class="figure">${tr(head)}</th>`);
  // Whether an earlier try may have reached the server. Once true, it stays so while the popup is
  // open.
  let mayBeStored = false;
  const { root } = openPopup({
    title: 'Top Up Plan',
    isForm: true,
    body: html`<form class="card-plans" novalidate>
      ${raw(plans.some(plan => planCards(plan).length > 1) && html`<p class="note">${tr(note)}</p>`)}
      <table><thead><tr>${raw(heads)}<th><span class="unseen">${tr('Actions')}</span></th></tr></thead>
      <tbody>${raw(plans.map(plan => planRow(plan, mayDelete)))}</tbody></table>
      ${raw(context.can('member_levels', 'create') && html`<button type="button" class="button" data-plan-add>+ ${tr('Add')}</button>`)}
    </form>`,
    // Rows are read before anything is sent, so a bad row stops the save here. The versions name
    // each plan the popup opened with, also those whose row has been removed.
    action: async root => {
      const fields: SentTo<'PUT /api/member-cards/{id}/topup-plans'> = {
        expected_versions: versionsOf(plans),
        plans: readRows(page, root, plans),
      };
      // Sent again unseen, new plans would be there twice.
      if (!mayBeStored || !(await isStored(page, card, fields.plans)))
        try {
          await page.request(`/api/member-cards/${card.id}/topup-plans`, 'PUT', fields);
        } catch (failure) {
          // A refusal is an answer, so it leaves the flag as it is; any other failure leaves open
          // whether the plans were stored. A refusal that follows a lost reply still counts as
          // saved if the plans are found.
          mayBeStored ||= !isRefusal(failure);
          // This reads them anew as well: whoever opens the plans again finds what others have made of them.
          const isThere = await isStored(page, card, fields.plans).catch(() => false);
          if (!mayBeStored || !isThere) throw failure;
        }
      // Set after a success too: if drawing the page fails below, the popup stays, and the next
      // save looks for the plans first.
      mayBeStored = true;
      await page.render();
      await page.detail(card.id);
      context.toast(tr('Top-up plans saved.'));
    },
  });
  // Enter in a field would otherwise submit the form and have the browser leave the page.
  root.querySelector('form')!.addEventListener('submit', event => event.preventDefault());
  root.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest('button');
    if (button && 'planAdd' in button.dataset) {
      // Rows are only allowed inside a table, so the parser needs one around them.
      const parsed = nodesOf(html`<table><tbody>${raw(planRow(null, true))}</tbody></table>`);
      const row = parsed.querySelector('tr')!;
      root.querySelector('tbody')!.append(row);
      row.querySelector('input')!.focus();
    } else if (button && 'planRemove' in button.dataset) button.closest('tr')!.remove();
  });
}

/** Whether the reply was all that got lost: sent again, the same plans would be refused as out of date. */
async function isStored(page: CardPage, card: MemberCardType, rows: PlanRow[]): Promise<boolean> {
  // Refreshes page.plans as a side effect. If it fails before a second try, that try ends with
  // nothing sent.
  await page.load();
  // Compares numbers and leaves out ids and names, as a new row has no id yet. A price of 2, a
  // credit of 2.2, no points and an active plan become "2,2.2,0,1".
  const texts = (plans: PlanRow[]) =>
    plans.map(plan => [plan.pay_amount, plan.credit_amount, plan.bonus_points ?? 0, plan.active].map(Number).join());
  const stored = page.plans.filter(plan => planCards(plan).includes(card.id));
  // Sorted, so order doesn't matter, but number does: two equal rows need two equal stored plans.
  return String(texts(stored).sort()) === String(texts(rows).sort());
}

type PlanRow = Pick<TopupPlan, 'pay_amount' | 'credit_amount' | 'bonus_points' | 'active'>;

function versionsOf(plans: TopupPlan[]): Pick<TopupPlan, 'id' | 'update_time'>[] {
  return plans.map(({ id, update_time }) => ({ id, update_time }));
}

/**
 * Without a plan, draws an active row with no price, no gift and an empty data-plan, which marks
 * it as new.
 */
function planRow(plan: TopupPlan | null, mayRemove: boolean): Markup {
  // Rounded because 0.3 - 0.1 is 0.19999999999999998 in floating point, and should show as 0.2.
  const gift = plan ? toCents(planGift(plan)) : 0;
  const cell = (name: string, label: string, value: number | string, unit: boolean) =>
    html`<td data-title="${tr(label)}"><span class="field money">${raw(unit && html`<span class="unit">Rp</span>`)}<input type="text" inputmode="decimal" autocomplete="off" data-number="money" data-stored="${value}" name="${name}" value="${moneyText(value)}" aria-label="${tr(label)}" required></span></td>`;
  const remove = html`<button type="button" class="button plain icon-only" data-plan-remove aria-label="${tr('Remove')}">×</button>`;
  const isActive = !plan || !!plan.active;
  return html`<tr data-plan="${plan?.id ?? ''}">
    ${raw(cell('pay', 'Top Up Amount', plan?.pay_amount ?? '', true))}
    ${raw(cell('gift', 'Gift Amount', gift, true))}
    ${raw(cell('points', 'Gift Points', plan?.bonus_points ?? 0, false))}
    <td class="plan-controls"><label class="tick-line"><input type="checkbox" class="tick-box" name="active"${isActive && ' checked'}><span>${tr('Active')}</span></label>${raw(mayRemove && remove)}</td>
  </tr>`;
}

function readRows({ money }: CardPage, root: HTMLElement, plans: TopupPlan[]): CardPlan[] {
  return [...root.querySelectorAll<HTMLElement>('tr[data-plan]')].map(row => {
    const field = (name: string) => row.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
    const amount = (name: string) => {
      const text = amountIn(field(name));
      // Number('') would be 0, so an empty field is made NaN to tell it from a typed 0.
      return text === '' ? Number.NaN : Number(text);
    };
    const [pay_amount, gift, bonus_points] = [amount('pay'), amount('gift'), amount('points')];
    // Negated so that NaN fails as well. A gift may be below zero: -10 on a price of 100 gives a
    // credit of 90.
    if (!(pay_amount >= 0.01 && bonus_points >= 0) || Number.isNaN(gift))
      throw new Error('Complete the required fields.');
    // Compared as text, as data attributes are. A new row's empty text matches no plan.
    const known = plans.find(({ id }) => String(id) === row.dataset['plan']);
    // The name follows the price only where it contains the old one as money writes it: "Top up
    // Rp500.000" becomes "Top up Rp600.000", while "Lebaran" stays.
    return {
      id: known?.id ?? '',
      // Most names say the amount, and nowhere else can they be changed.
      name: known?.name?.replace(money(known.pay_amount), money(pay_amount)) ?? `${tr('Top up')} ${money(pay_amount)}`,
      pay_amount,
      credit_amount: toCents(pay_amount + gift),
      bonus_points,
      active: field('active').checked,
    };
  });
}
