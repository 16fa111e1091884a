/*
 * Draws the controls for a member's cards and top-ups, and sends the changes made with them.
 * `walletControls` adds the entry button, `manageWallet` shows the list, and its buttons carry the
 * ids that `cardControl` and `correctTopup` take. Those two read the wallet again before they open
 * their form, and after saving both go through `finish`, which refreshes and returns to the list.
 * Whatever waits for a reply first notes the open dialog with `noteDialog` and gives up when that
 * is no longer the current one.
 */
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { MemberCardAccount, MemberWallet, TopupPlan } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import type { TopupRow } from '../../../shared/requests/service/loyalty';
import { selectField, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { actionButton, moneyText, refreshAfterChange, showDialog, tellFailure } from './operation-parts';
import { main } from './operations-context';

/**
 * A function and not a constant: `main` is looked up at the time of the call, so the rights are
 * those of the page connected by then.
 */
const mayControlCards = () => main.can('member_card_admin', 'update');
const mayCorrect = () => main.can('member_topup_corrections', 'update');

/** Adds to the open dialog of a member's cards what only some may do with them. */
export function walletControls({ cards = [] }: Pick<MemberWallet, 'cards'>, memberId: number): void {
  const overview = document.querySelector('.member-wallet-overview');
  // Runs before the rights are checked, so that people without either right also see which cards
  // are frozen. A card without an element in the dialog is passed over.
  for (const { id } of cards.filter(({ frozen }) => frozen))
    overview
      ?.querySelector(`[data-wallet-card="${id}"]`)
      ?.prepend(nodesOf(html`<p class="note">${main.tr('Frozen — balance and history preserved')}</p>`));
  if (!mayControlCards() && !mayCorrect()) return;
  const marks = html`data-member-id="${memberId}"`;
  overview?.append(nodesOf(actionButton('wallet-controls', 'Card controls & top-up corrections', marks)));
}

/** All cards and top-ups of a member, with what may be done about them. */
export async function manageWallet(memberId: number): Promise<void> {
  // Has to be taken before the first `await`; taken later, it would note whatever dialog had
  // replaced this one meanwhile.
  const stillHere = main.noteDialog();
  // Both reads run side by side, and a failure of either rejects the call before anything is
  // drawn. Without the `payments` right no history is requested, and the empty list leads to the
  // text in `none`.
  const [{ member, cards }, history] = await Promise.all([
    readWallet(memberId),
    main.can('payments') ? readHistory(memberId) : [],
  ]);
  if (!stillHere()) return;
  const { tr } = main;
  const marks = html`data-member-id="${memberId}"`;
  const none = html`<p class="quiet">${tr('No top-ups at this outlet.')}</p>`;
  showDialog({
    title: 'Card controls & top-up corrections',
    wide: true,
    body: html`<div class="wallet-controls">
      <p class="quiet"><span data-no-translate>${member.name}</span> · ${tr('Each change requires a reason and stays in the audit history.')}</p>
      <ul>${raw(cards.map(card => cardRow(card, marks)))}</ul>
      <h3>${tr('Top-up history for this outlet')}</h3>
      ${raw(history.length ? html`<ul>${raw(history.map(row => topupRow(row, marks)))}</ul>` : none)}
    </div>`,
    footer: actionButton('cancel', 'Close'),
  });
}

/**
 * The attributes grow from `marks` to `card` to `freeze`. For member 9 and the frozen card 4 the
 * first button gets data-member-id="9" data-card-id="4" data-frozen="false", the second the same
 * without data-frozen.
 */
function cardRow({ id, card_name, card_number, balance, frozen }: MemberCardAccount, marks: Markup): Markup {
  const { tr } = main;
  const card = html`${raw(marks)} data-card-id="${id}"`;
  // Holds the state to change to, not the present one.
  const freeze = html`${raw(card)} data-frozen="${String(!frozen)}"`;
  const controls = html`${raw(actionButton('card-freeze', frozen ? 'Unfreeze card' : 'Freeze card', freeze))}${raw(actionButton('card-replace', 'Replace card number', card))}`;
  return html`<li>
    <div><strong data-no-translate>${card_name}</strong> <span class="badge${frozen ? ' warn' : ' good'}">${tr(frozen ? 'Frozen' : 'Active')}</span>
      <small data-no-translate>${card_number} · ${moneyText(balance)}</small></div>
    ${raw(mayControlCards() && controls)}
  </li>`;
}

function topupRow(row: TopupRow, marks: Markup): Markup {
  const { tr, number, dateTime } = main;
  // A missing snapshot is shown as 0 points here; `correction` still tells it from a real 0.
  const { public_id, tender_method, bonus_points_snapshot: points } = row;
  return html`<li>
    <div><strong>${moneyText(row.paid_amount)} → ${moneyText(row.amount)}</strong> <span class="quiet">${dateTime(row.create_time)}</span>
      <small><span data-no-translate>${public_id}</span> · ${tr(main.titleCase(tender_method ?? ''))} · ${number(points ?? 0)} ${tr('points')}</small></div>
    ${raw(correction(row, marks))}
  </li>`;
}

/**
 * The order of the checks matters. A reversal is shown to everybody who sees the row, and comes
 * first so that a reversed top-up can't be offered again. Then the right is checked, and last
 * whether the points are known. `false` leaves the place in the row empty.
 */
function correction(row: TopupRow, marks: Markup): Markup | false {
  const { tr } = main;
  const { id, bonus_points_snapshot, reversal_id, reversal_reason, member_card_account_id } = row;
  if (reversal_id)
    return html`<p><span class="badge">${tr('Reversed')}</span> · <span data-no-translate>${reversal_reason}</span></p>`;
  if (!mayCorrect()) return false;
  // Compared with `null` and not by truthiness: a snapshot of 0 is a known value, and such a
  // top-up gets its button.
  if (bonus_points_snapshot === null)
    return html`<p class="quiet">${tr('Historical reward snapshot unavailable — reviewed adjustment required.')}</p>`;
  const topup = html`${raw(marks)} data-transaction-id="${id}" data-card-id="${member_card_account_id}"`;
  return actionButton('topup-correct', 'Void / correct this top-up', topup);
}

const reasonField = () =>
  textField({
    name: 'reason',
    label: main.tr('Reason'),
    required: true,
    more: html`minlength="3" maxlength="300" autocomplete="off"`,
  });

/** Freezes a card or lets it pay again; without `freeze`, gives it another number. */
export async function cardControl(memberId: number, cardId: number, freeze?: boolean): Promise<void> {
  const { tr, state } = main;
  const stillHere = main.noteDialog();
  // Ids are compared as numbers, so that one delivered as text matches too.
  const card = (await readWallet(memberId)).cards.find(({ id }) => Number(id) === cardId);
  if (!card || !stillHere()) return;
  // `false` means unfreeze, so a test for a falsy `freeze` would turn unfreezing into a
  // replacement.
  const replaces = freeze === undefined;
  const number = textField({
    name: 'card_number',
    label: tr('New card number'),
    required: true,
    more: html`minlength="6" maxlength="30" pattern="[A-Za-z0-9\\-]{6,30}" title="${tr('6 to 30 letters, digits or “-”.')}" autocomplete="off"`,
  });
  formDialog(main, {
    title: tr(replaces ? 'Replace card number' : freeze ? 'Freeze card' : 'Unfreeze card'),
    body: html`<p><strong data-no-translate>${card.card_name} · ${card.card_number}</strong><br>${tr('The balance, member and transaction history remain on this card account.')}</p>
      ${raw(replaces && number)}${raw(reasonField())}`,
    submit: tr('Confirm change'),
    save: form => {
      const { reason, card_number } = Object.fromEntries(new FormData(form)) as Record<string, string>;
      // The form has the number field only for a replacement; otherwise `card_number` is undefined
      // and must not be trimmed. The request thus carries either a new number or a frozen state,
      // not both.
      const change = replaces ? { card_number: card_number!.trim() } : { frozen: freeze };
      return main.sendChange(`/api/members/${memberId}/cards/${cardId}`, {
        method: 'PATCH',
        body: JSON.stringify({
          store_id: state.storeId,
          reason: reason!.trim(),
          ...change,
        } satisfies SentTo<'PATCH /api/members/{id}/cards/{card}'>),
      });
    },
    saved: () => finish('Card updated.', memberId),
  });
}

/** Takes a wrong top-up back, and books another plan in its place. */
export async function correctTopup(memberId: number, topupId: number, cardId: number): Promise<void> {
  const { tr, state } = main;
  const stillHere = main.noteDialog();
  const [{ cards }, history] = await Promise.all([readWallet(memberId), readHistory(memberId)]);
  const card = cards.find(({ id }) => Number(id) === cardId);
  const topup = history.find(({ id }) => Number(id) === topupId);
  if (!stillHere()) return;
  // Set by `save` and read by `saved`, which needs the plan that was really sent to count the
  // money.
  let replacement: TopupPlan | undefined;
  // The empty value stands for no replacement, and is the sole choice when the card isn't found or
  // has no plans.
  const plans = [{ value: '', label: tr('Void only — no replacement') }, ...(card?.plans ?? []).map(planChoice)];
  const note =
    'This reverses the original wallet credit, bonus and points. Spent balances or points cannot be reversed. It records a refund/correction only; return money through the original terminal or provider separately.';
  formDialog(main, {
    title: tr('Void / correct top-up'),
    body: html`<p class="note">${tr(note)}</p>
      ${raw(selectField({ name: 'plan', label: tr('Replacement plan') }, plans))}
      ${raw(reasonField())}
      <label class="choice with-box"><input type="checkbox" name="checked" required><span>${tr('I have checked the original payment and the money to return or collect.')}</span></label>`,
    submit: tr('Record correction'),
    save: form => {
      const { reason, plan } = Object.fromEntries(new FormData(form)) as Record<string, string>;
      // The chosen plan arrives as text: "12" becomes 12, and the empty choice becomes `null`, not
      // the 0 that `Number('')` would give.
      const fields: SentTo<'POST /api/members/{id}/topups/{topup}/reverse'> = {
        store_id: state.storeId,
        reason: reason!.trim(),
        replacement_plan_id: plan ? Number(plan) : null,
      };
      replacement = card?.plans?.find(({ id }) => id === fields.replacement_plan_id);
      return main.sendChange(`/api/members/${memberId}/topups/${topupId}/reverse`, {
        method: 'POST',
        body: JSON.stringify(fields),
        // Looks the top-up up in a fresh history. The result is `{}` when it is reversed by now,
        // `null` when it is there without a reversal, and `undefined` when it isn't listed.
        arrived: async () => {
          const now = (await readHistory(memberId)).find(({ id }) => Number(id) === topupId);
          return now && (now.reversal_id ? {} : null);
        },
      });
    },
    saved: () => {
      // Skipped when the top-up wasn't in the history read at the start, as its amounts are
      // unknown then.
      if (topup) noteCorrection(topup, replacement);
      finish('Top-up correction recorded.', memberId);
    },
  });
}

/** The drawer is counted without the network too. */
function noteCorrection({ paid_amount, amount, tender_method = '' }: TopupRow, replacement?: TopupPlan): void {
  // A top-up of 100 paid and 110 credited is noted as -100 and -110. A replacement of 50 paid and
  // 55 credited then adds 50 and 55, which leaves -50 and -55 in all. Both go under the tender of
  // the original top-up.
  main.noteTopup(-paid_amount, -amount, tender_method);
  if (replacement) main.noteTopup(replacement.pay_amount, replacement.credit_amount, tender_method);
}

function planChoice({ id, name, pay_amount, credit_amount, bonus_points }: TopupPlan) {
  const amounts = `${moneyText(pay_amount)} → ${moneyText(credit_amount)}`;
  const label = `${name} · ${amounts} · ${main.number(bonus_points ?? 0)} ${main.tr('points')}`;
  return { value: id, label, isName: true };
}

/**
 * Returns at once and lets the refresh run on. The list is opened again only if no other dialog
 * has taken over meanwhile, and a failure of the refresh or of the reopening ends in
 * `tellFailure`.
 */
function finish(done: string, memberId: number): void {
  main.toast(main.tr(done));
  const stillHere = main.noteDialog();
  void refreshAfterChange()
    .then(() => (stillHere() ? manageWallet(memberId) : undefined))
    .catch(tellFailure);
}

async function readWallet(memberId: number): Promise<MemberWallet> {
  return (
    await main.api<ReplyTo<'GET /api/members/{id}/wallet'>>(
      `/api/members/${memberId}/wallet?store_id=${main.state.storeId}`,
    )
  ).data;
}

async function readHistory(memberId: number): Promise<TopupRow[]> {
  const url = `/api/members/${memberId}/topup-history?store_id=${main.state.storeId}`;
  return (await main.api<ReplyTo<'GET /api/members/{id}/topup-history'>>(url)).data;
}
