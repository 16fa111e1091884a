/*
 * Opens a member's wallet as a dialog and carries out what is pressed in it: issuing and removing
 * cards, clearing points, topping up and looking at history. openMemberWallet loads the wallet and
 * the card types, draws them and binds the buttons. The three changes go through `change`, which
 * saves, refreshes the page behind and opens the wallet anew, so the dialog is never patched in
 * place. Each change brings its own test of whether a wallet already shows it. Failures of pressed
 * actions end in `perform`, which tells them in a notice.
 */
import { html, raw } from '../../shared/page/html';
import type { MemberCardAccount, MemberCardType, MemberWallet } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { CardChange } from '../../shared/requests/service/loyalty';
import { fieldIn, showFieldError } from '../../shared/screen/fields';
import { wrongField } from '../../shared/screen/form-dialog';
import { ask } from '../../shared/screen/layer';
import { closeModal, modal, noteDialog, noteOpening } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { type Change, save } from '../../shell/request/save';
import { lookUp } from '../../shell/request/send-change';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { framework, workspace } from '../../subsystems';
import { randomMemberCardNumber } from './member-card-number';
import { type ShownWallet, walletBody } from './member-wallet-content';
import { openMemberWalletHistory } from './member-wallet-history';

/** A member's cards, what is on them, and what can be done with them. */
export async function openMemberWallet(memberId: number): Promise<void> {
  // Noted before loading; if something else has been opened by the time both replies are here,
  // this wallet isn't drawn.
  const isCurrent = noteOpening();
  const [{ data: wallet }, types] = await Promise.all([
    api<ReplyTo<'GET /api/members/{id}/wallet'>>(walletAddress(memberId)),
    readCardTypes(),
  ]);
  if (!isCurrent()) return;
  const { member, cards = [] } = wallet;
  // The ids are turned into numbers here and in the filter below, as a Set would not find the
  // number 7 under the text "7".
  const held = new Set(cards.map(({ card_type_id }) => Number(card_type_id)));
  const points = pointsOf(member);
  // The wallet gets the defaulted card list, so the drawing code can count on one. Card types that
  // are inactive or already held are left out; if the types couldn't be read, null is passed on,
  // not an empty list.
  const shown: ShownWallet = {
    wallet: { ...wallet, cards },
    points,
    issuable: types?.filter(({ id, active }) => active && !held.has(Number(id))) ?? null,
  };
  const clear =
    can('members', 'update') &&
    points > 0 &&
    html`<button type="button" class="button danger wallet-clear" data-wallet-clear>${tr('Clear available points')}</button>`;
  modal({
    title: `${tr('Cards & wallet')} · ${member.name}`,
    subtitle: tr(
      'A member can hold multiple cards. Every card keeps its own number, stored-value balance, and transaction history.',
    ),
    wide: true,
    body: walletBody(shown),
    footer: html`${raw(clear)}
      <button type="button" class="button" data-wallet-points>${tr('Point activity')}</button>
      <button type="button" class="button" data-wallet-close>${tr('Close')}</button>`,
  });
  // Has to follow the dialog, because it looks for the buttons inside it.
  bind(memberId, cards);
  globalThis.NalvoPosOperations?.walletControls(wallet, memberId);
}

/**
 * A balance of 0 at the outlet counts as an answer: with 0 available and 50 in total this gives 0,
 * and no button for clearing is drawn. The total is used only when the available points are
 * missing.
 */
const pointsOf = (member: MemberWallet['member']): number =>
  Number(member.available_points ?? member.points_balance ?? 0);

function walletAddress(memberId: number): string {
  return `/api/members/${memberId}/wallet?store_id=${state.storeId}`;
}

/** The kinds of cards that this outlet gives out; null when nobody could say. */
async function readCardTypes(): Promise<MemberCardType[] | null> {
  // On the register's own route the cashier options are asked first. If their reply has no list of
  // cards, the general list is asked as well, so null comes only after that one has failed to be a
  // list.
  const { storeId } = state;
  if (state.route === 'pos') {
    const { data } = await api<ReplyTo<'GET /api/cashier-options'>>(`/api/cashier-options?store_id=${storeId}`);
    if (Array.isArray(data?.cards)) return data.cards;
  }
  // A register that works from its saved copy finds them here.
  const { data } = await api<Partial<ReplyTo<'GET /api/member-cards'>>>(`/api/member-cards?store_id=${storeId}`);
  return Array.isArray(data) ? data : null;
}

function bind(memberId: number, cards: MemberCardAccount[]): void {
  const dialog = $('#modal-root .modal')!;
  // The name is the data attribute in its dataset form: `data-wallet-topup` is read as
  // `walletTopup`. Attributes hold text, so the card's id is compared as text.
  const cardOf = (button: HTMLElement, name: string) => cards.find(({ id }) => String(id) === button.dataset[name])!;
  // Looks only within the dialog and binds every match, as there is one such button for each card.
  const onPress = (mark: string, work: (button: HTMLElement) => unknown) => {
    for (const button of $$<HTMLElement>(mark, dialog))
      button.addEventListener('click', () => perform(() => work(button)));
  };
  onPress('[data-wallet-close]', () => closeModal());
  onPress('[data-wallet-points]', () => openMemberWalletHistory(memberId));
  onPress('[data-wallet-clear]', () => clearPoints(memberId));
  onPress('[data-wallet-history]', button => openMemberWalletHistory(memberId, cardOf(button, 'walletHistory')));
  onPress('[data-wallet-topup]', button =>
    workspace.openPosMemberTopup(memberId, cardOf(button, 'walletTopup').id, true),
  );
  onPress('[data-wallet-remove]', button => removeCard(memberId, cardOf(button, 'walletRemove')));
  // The form is missing when the member can't get another card, hence the optional binding below.
  const form = $<HTMLFormElement>('#issue-member-card', dialog);
  form?.addEventListener('submit', event => {
    // Without this the browser would submit the form itself and leave the page.
    event.preventDefault();
    perform(() => issueCard(memberId, form, cards));
  });
}

/**
 * Awaiting inside the async function catches both an error thrown at once and a promise that fails
 * later. The caller doesn't wait for the work.
 */
function perform(work: () => unknown): void {
  void (async () => {
    try {
      await work();
    } catch (failure) {
      toast(tr((failure as Error).message), 'error');
    }
  })();
}

async function issueCard(memberId: number, form: HTMLFormElement, cards: MemberCardAccount[]): Promise<void> {
  const button = form.querySelector<HTMLButtonElement>('[type="submit"]')!;
  // The disabled button doubles as the lock: a second submit while the first is under way ends
  // here.
  if (button.disabled) return;
  const complaint = wrongField(form, tr);
  if (complaint) return showFieldError(fieldIn(form, complaint.field), complaint.message);
  const number = fieldIn(form, 'card_number');
  const type = fieldIn(form, 'card_type_id');
  button.disabled = true;
  try {
    // A number that was emptied is replaced by a new one. It is written into the field, so the
    // user sees what is sent and a retry sends the same number.
    if (!number.value.trim()) number.value = randomMemberCardNumber(cards);
    const card_number = number.value.trim();
    const fields = { card_type_id: Number(type.value), card_number };
    // The new card's id isn't known before the reply, so the card is recognised by its number.
    const isDone = ({ cards }: MemberWallet) => cards.some(card => card.card_number === card_number);
    await change(memberId, 'card', { method: 'PUT', fields, isDone, done: tr('Member card issued.') });
  } finally {
    // Also runs after a failure, so that the user can correct the form and try again.
    button.disabled = false;
  }
}

/**
 * The card's name is in the question because several cards may be shown. Nothing here checks the
 * balance; the text only tells the user of the condition.
 */
async function removeCard(memberId: number, { id, card_name }: MemberCardAccount): Promise<void> {
  const question = `${tr('Remove')} ${card_name}?`;
  const text = tr('The card must have a zero balance.');
  if (!(await askAbove({ title: question, text, yes: tr('Remove') }))) return;
  // Removing uses the same address and method as issuing. A null card type together with the
  // account's id is what makes it a removal.
  const fields = { card_type_id: null, member_card_account_id: id };
  const isDone = ({ cards }: MemberWallet) => !cards.some(card => card.id === id);
  await change(memberId, 'card', { method: 'PUT', fields, isDone, done: tr('Member card removed.') });
}

async function clearPoints(memberId: number): Promise<void> {
  const title = tr('Clear this member’s available point balance?');
  const text = tr('This is recorded in the audit and point ledger.');
  if (!(await askAbove({ title, text, yes: tr('Clear available points') }))) return;
  // Measured with pointsOf, like the button that starts it, so "cleared" means the points
  // available at this outlet and not necessarily the total.
  const isDone = ({ member }: MemberWallet) => !pointsOf(member);
  await change(memberId, 'points/clear', { method: 'POST', fields: {}, isDone, done: tr('Member points cleared.') });
}

/**
 * The question is placed in the same root as the wallet's dialog, and is marked as dangerous for
 * both removing and clearing.
 */
function askAbove(question: { title: string; text: string; yes: string }): Promise<boolean> {
  return ask({ host: $('#modal-root')!, tr, danger: true, ...question });
}

interface WalletChange extends Pick<Change, 'method' | 'done'> {
  fields: CardChange | Record<string, never>;
  /** Whether the wallet shows that it arrived. A change that is there already would be refused when it is sent again. */
  isDone: (wallet: MemberWallet) => boolean;
}

/** Saves a change of what a member holds, and shows all of it as it is now. */
async function change(memberId: number, what: string, { fields, isDone, ...request }: WalletChange): Promise<void> {
  // Reads the wallet afresh and gives a reply-like object if the change is in it. Undefined stands
  // both for a wallet that couldn't be read and for one without the change.
  const arrived = async () => {
    const wallet = await lookUp<MemberWallet>(walletAddress(memberId));
    return wallet && isDone(wallet) ? { data: null } : undefined;
  };
  const sent = { store_id: state.storeId, ...fields };
  // Noted before saving: a user who closes the wallet while it saves doesn't get it opened again
  // at the end.
  const stillShown = noteDialog();
  // If saving fails, the error leaves from here, so neither the page behind nor the wallet is
  // refreshed.
  await save(`/api/members/${memberId}/${what}`, { ...request, fields: sent, arrived });
  // At the register the member's actions are brought up to date before the wallet opens again.
  if (state.route === 'pos') await workspace.refreshMemberActions(memberId);
  // The wallet doesn't wait for a long list.
  else perform(() => (state.route === 'customers' ? framework.renderCustomers(true) : framework.renderClassic(true)));
  if (stillShown()) await openMemberWallet(memberId);
}
