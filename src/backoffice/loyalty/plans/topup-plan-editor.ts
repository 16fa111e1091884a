/*
 * Edits a top-up plan, or makes a new one, in a form dialog. The user enters what is paid and what
 * is given on top, while the plan stores what is paid and what is credited; editPlan takes the
 * gift out of the stored amounts and planIn adds it back. complaint checks the fields before
 * saving, and the record saver gets ways to send, list and compare plans. After saving or
 * deleting, a notice is shown and the page behind is drawn again. Users without the permission get
 * the same form, switched off.
 */
import { money as toCents } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { MemberCardType, TopupPlan } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { pageText as tr } from '../../../shared/screen/company-request';
import { amountField, amountIn, fieldIn, moneyField, moneyText, switchField } from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { recordSaver } from '../../../shared/screen/record-saver';
import { planCards } from '../../../shared/top-up-plans';
import type { PlanPage } from './topup-plans-page';

/** Changes a plan for all its cards, or makes a new one. */
export function editPlan(page: PlanPage, plan?: TopupPlan): void {
  const { context } = page;
  const { can, modal, closeModal, toast } = context;
  // An existing plan needs the right to update, a new one the right to create.
  const editable = can('member_levels', plan ? 'update' : 'create');
  const linked = plan ? planCards(plan) : [];
  // Cards without stored value are offered only if the plan is already linked to them, so the user
  // can see a link that saving will drop.
  const cards = page.cards.filter(({ id, prepaid_enabled }) => prepaid_enabled || linked.includes(id));
  // Paid 100,000 and credited 110,000 gives a gift of 10,000. For a new plan it stays undefined,
  // which leaves the field empty.
  const gift = plan && toCents(plan.credit_amount - plan.pay_amount);
  // A gift is normally 0 or more. A plan that already credits less than is paid may stay so: paid
  // 100 and credited 80 gives a gift of −20, and the field then takes anything from −100 up.
  const lowest = gift !== undefined && gift < 0 ? -plan!.pay_amount : 0;
  // The notice doesn't wait for the page. If drawing fails, that is told separately, as the change
  // itself has gone through.
  const tellDone = (done: string) => {
    toast(tr(done));
    void page.render().catch((failure: Error) => toast(tr(failure.message), 'error'));
  };
  const form = formDialog(
    { modal, closeModal, tr },
    {
      id: 'topup-plan-form',
      title: tr('Top Up Plan'),
      wide: true,
      body: html`<fieldset class="plan-fields"${!editable && ' disabled'}>${raw(fields(page, plan, gift))}${raw(cardChoices(page, cards, linked))}
        ${raw(switchField({ name: 'active', label: tr('Plan is active'), on: !plan || !!plan.active }))}</fieldset>`,
      submit: tr('Save'),
      busy: tr('Saving…'),
      deletion: !!plan &&
        can('member_levels', 'delete') && {
          label: tr('Delete'),
          question: { title: tr('Delete top-up plan'), text: tr('Delete this top-up plan?') },
          // The update time names the state of the plan that the user was looking at when deleting
          // it.
          send: () =>
            page.request(`/api/member-topup-plans/${plan.id}`, 'DELETE', { expected_update_time: plan.update_time }),
          deleted: () => tellDone('Top-up plan deleted.'),
        },
      check: form => complaint(form, lowest),
      saver: form =>
        recordSaver(form, {
          stored: plan,
          known: page.plans,
          versioned: true,
          url: '/api/member-topup-plans',
          // The reply may be null, in which case there is no record to hand on.
          send: async (url, method, payload) =>
            (await page.request<ReplyTo<'POST /api/member-topup-plans'> | null>(url, method, payload))
              ?.data as TopupPlan,
          list: async () =>
            (await page.request<ReplyTo<'GET /api/member-topup-plans'>>('/api/member-topup-plans')).data,
          // Stored amounts are turned into numbers before comparing. Both card lists are sorted
          // the same way and compared as text, so [9, 10] and [10, 9] count as the same; the
          // sorting also reorders the sent list itself.
          isSame: (row, sent) =>
            ['pay_amount', 'credit_amount', 'bonus_points'].every(
              name => Number(row[name as 'pay_amount']) === sent[name as 'pay_amount'],
            ) && String(planCards(row).sort()) === String(sent.card_type_ids.sort()),
          read: planIn,
        }),
      showAnew: page.render,
      // Saving tells and redraws in the same way as deleting, through tellDone.
      saved: () => tellDone('Top-up plan saved.'),
    },
  );
  // The disabled fieldset covers the fields only; the submit button lies outside it and has to be
  // taken away.
  if (!editable) form.closest('.modal')!.querySelector('[type="submit"]')!.remove();
}

/**
 * The gift comes in ready-made, since the plan has no such field. Below 0 it also brings a note
 * that the difference is kept.
 */
function fields(_page: PlanPage, plan: TopupPlan | undefined, gift: number | undefined): Markup {
  const retained = 'This existing plan credits less than its paid amount. Its difference is retained.';
  const named = (name: string, label: string, value: number | undefined) => ({
    name,
    label: tr(label),
    placeholder: tr(label),
    value: value ?? '',
  });
  return html`<div class="field-pair">
      ${raw(moneyField({ ...named('pay', 'Top Up Amount', plan?.pay_amount), required: true }))}
      ${raw(moneyField(named('gift', 'Gift Amount', gift)))}
    </div>
    ${raw(amountField(named('points', 'Total extra points', plan?.bonus_points)))}
    ${raw((gift ?? 0) < 0 && html`<p class="note">${tr(retained)}</p>`)}`;
}

function cardChoices(page: PlanPage, cards: MemberCardType[], linked: number[]): Markup {
  const none = html`<p class="quiet">${tr('No prepaid member cards are available.')}</p>`;
  const choice = (card: MemberCardType) => {
    // Read when a card is drawn, so the shared card drawing has to be loaded by then. An empty
    // list doesn't need it.
    const { face, rule } = globalThis.NalvoMemberCardReference!;
    // A linked card without stored value is both ticked and disabled: the tick shows the link, and
    // being disabled keeps it out of what chosenCards reads.
    const ticks = html`${linked.includes(card.id) && 'checked'} ${!card.prepaid_enabled && 'disabled'}`;
    const without =
      !card.prepaid_enabled && html`<small>${tr('Prepaid balance is disabled for this member card.')}</small>`;
    return html`<label class="plan-card">${raw(face(card))}
      <span><strong data-no-translate>${card.name}</strong>${raw(!card.active && html` <span class="badge">${tr('Inactive')}</span>`)}
        <small>${rule(card, tr, page.number)} · ${tr('Outlet')}: <span data-no-translate>${outletText(page, card)}</span></small>${raw(without)}</span>
      <input type="checkbox" class="tick-box" name="cards" value="${card.id}" ${raw(ticks)}></label>`;
  };
  return html`<h3>${tr('Range of Application')}</h3>
    <div class="plan-cards">${raw(cards.length ? cards.map(choice) : none)}</div>
    <p class="quiet">${tr('Changes apply to every selected card.')}</p>`;
}

/**
 * A card with no outlets listed counts for all of them. A single outlet is shown by name,
 * otherwise their number: with three outlets, an empty list gives 3 and a list with one of them
 * gives its name.
 */
function outletText({ stores, number }: PlanPage, { store_ids }: MemberCardType): string {
  const outlets = store_ids.length ? stores.filter(({ id }) => store_ids.includes(id)) : stores;
  return outlets.length === 1 ? outlets[0]!.name : number(outlets.length);
}

/**
 * An empty field counts as 0, so an empty gift or empty points are valid, while an empty amount to
 * pay is caught by complaint.
 */
function amount(form: HTMLFormElement, name: string): number {
  return Number(amountIn(fieldIn(form, name)) || 0);
}

/**
 * Turns the gift back into the credited amount: 100,000 paid with a gift of 10,000 is sent as
 * 110,000. The gift itself isn't sent.
 */
function planIn(form: HTMLFormElement) {
  const pay = amount(form, 'pay');
  return {
    pay_amount: pay,
    credit_amount: toCents(pay + amount(form, 'gift')),
    bonus_points: amount(form, 'points'),
    card_type_ids: chosenCards(form),
    active: fieldIn(form, 'active').checked,
  };
}

/** Those without stored value are off, and lose the plan. */
function chosenCards(form: HTMLFormElement): number[] {
  // A disabled fieldset disables the boxes in it as well, so a form that can't be edited gives an
  // empty list here.
  return [...form.querySelectorAll<HTMLInputElement>('[name="cards"]:checked:enabled')].map(({ value }) =>
    Number(value),
  );
}

/**
 * Gives the first complaint in the order of the form, or null when all is well. `lowest` is the
 * least gift allowed, as worked out when the form was opened.
 */
function complaint(form: HTMLFormElement, lowest: number): Complaint | null {
  const wrong = (field: string, least: number) => ({
    field,
    message: tr('Enter {x} or more.').replace('{x}', moneyText(least)),
  });
  // "Not at least" rather than "less than", here and below, because NaN fails every comparison and
  // is refused this way too.
  if (!(amount(form, 'pay') >= 0.01)) return wrong('pay', 0.01);
  if (!(amount(form, 'gift') >= lowest)) return wrong('gift', lowest);
  if (!(amount(form, 'points') >= 0)) return wrong('points', 0);
  // This complaint is a plain text without a field, as it concerns all the boxes together.
  return chosenCards(form).length ? null : tr('Choose at least one prepaid member card.');
}
