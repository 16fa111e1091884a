/*
 * Runs the member card picker from opening to charge, over one `CardPicker` state that the
 * handlers change and then redraw. Typing filters the loaded rows at once and asks for new ones
 * after a pause; a click on a card proposes an amount, and the keys then edit that amount instead
 * of the search. Confirming stores the choice for the order before it calls the dialog, and puts
 * the earlier choice back if that fails. `sequence` ties the asynchronous parts together: raising
 * it makes each earlier request stale.
 */
import { typeKey } from '../../../shared/checkout/amount-entry';
import { asShown, covers } from '../../../shared/money/money';
import { sameId } from '../../../shared/row-by-id';
import { body, type CardPicker, showDetail, showList, UNAVAILABLE } from './card-picker-view';
import type { CardRow } from './member-cards';
import { enabledMethod, openAmount, read, type TenderPanel } from './panel';
import { clearDraft, rememberChoice, rememberedChoice } from './remembered-choice';
import { openPicker, type TenderPicker } from './tender-picker';

const SEARCH_AFTER_MS = 300;

/** Lets the cashier charge a member's card. Answers once the cards are there. */
export async function chooseCard(panel: TenderPanel): Promise<TenderPicker | undefined> {
  // Only an explicit false stops here; an undefined permission lets the picker open.
  if (panel.context.canReadMembers === false) return undefined;
  const { tr } = panel.context;
  const picker = openPicker('Member Card', body(tr), tr, 'card-picker');
  const search = picker.root.querySelector<HTMLInputElement>('[type="search"]')!;
  const state: CardPicker = {
    panel,
    picker,
    search,
    rows: null,
    card: null,
    value: String(panel.due),
    fresh: true,
    sequence: 0,
    timer: undefined,
  };
  // Drawn before loading, so that the picker shows its loading text meanwhile.
  showList(state);
  showDetail(state);
  search.addEventListener('input', () => searchSoon(state));
  // One listener on the root serves rows that are drawn later too. `closest` finds the button when
  // the click lands on a text or icon inside it.
  picker.root.addEventListener('click', event => {
    const { card, cardKey } = (event.target as Element).closest('button')?.dataset ?? {};
    if (card) pickCard(state, Number(card));
    else if (cardKey === 'confirm') void confirm(state);
    else if (cardKey) pressKey(state, cardKey);
  });
  // `loadRows` handles a failed load itself, so the picker is returned then as well.
  await loadRows(state, '');
  return picker;
}

async function loadRows(state: CardPicker, query: string): Promise<void> {
  const { panel, picker } = state;
  state.sequence += 1;
  const asked = state.sequence;
  // If the first load holds 1 and typing raises the counter to 2, the first answer finds 1 against
  // 2 and is dropped. A picker that has left the page takes no answer either.
  const isCurrent = () => asked === state.sequence && picker.root.isConnected;
  try {
    const rows = await panel.context.loadCards(query);
    if (!isCurrent()) return;
    state.rows = rows;
    picker.error('');
    showList(state);
    showDetail(state);
  } catch (failure) {
    // The failure of an outdated search is no news to the cashier. Rows from an earlier answer
    // stay on show after a current one.
    if (!isCurrent()) return;
    // Nothing is on its way any more.
    if (!state.rows) picker.root.querySelector('[data-cards]')!.textContent = '';
    picker.error((failure as Error).message);
  }
}

function searchSoon(state: CardPicker): void {
  showList(state);
  clearTimeout(state.timer);
  // An answer that is on its way was for another text.
  state.sequence += 1;
  // Each further input restarts the wait, so a quickly typed word asks once, with the text as it
  // stands when the timer fires.
  state.timer = setTimeout(() => {
    if (state.picker.root.isConnected) void loadRows(state, state.search.value);
  }, SEARCH_AFTER_MS);
}

/** Points of the card's owner count towards the bill; those of somebody else don't. */
function pointsFor({ panel }: CardPicker, { member_id }: CardRow): string {
  return sameId(read(panel, 'member_id'), member_id) ? read(panel, 'points_used') || '0' : '0';
}

function limitOf(state: CardPicker, card: CardRow): number {
  // With 100000 due, 20 points worth 1000 each and a balance of 50000, this is the lesser of 80000
  // and 50000: 50000.
  return Math.min(openAmount(state.panel, pointsFor(state, card)), Number(card.balance));
}

function pickCard(state: CardPicker, id: number): void {
  // Rows must be loaded, which holds because card buttons are drawn from them. The id comes from a
  // data attribute, hence the comparison as numbers.
  const card = state.rows!.find(row => Number(row.id) === id)!;
  if (!card.available) {
    state.picker.error(state.panel.context.tr(UNAVAILABLE));
    return;
  }
  // What is still being searched for would take the choice away.
  clearTimeout(state.timer);
  // Clearing the timer stops only a search that hasn't begun; this also outdates one on its way.
  state.sequence += 1;
  Object.assign(state, { card, value: String(limitOf(state, card)), fresh: true });
  state.picker.error('');
  showList(state);
  showDetail(state);
}

/** Without a card, the keys write the search. */
function pressKey(state: CardPicker, key: string): void {
  const { search, card, fresh, value } = state;
  if (card) {
    // After a proposed 50000, a 7 starts from an empty value, while `back` edits the 50000. The
    // key `00` counts as a digit here.
    const startsAnew = fresh && /\d/.test(key);
    state.value = typeKey(startsAnew ? '' : value, key);
    state.fresh = false;
    showDetail(state);
  } else {
    search.value = key === 'clear' ? '' : key === 'back' ? search.value.slice(0, -1) : search.value + key;
    // Setting `value` from code fires no input event, so the search is started by hand.
    searchSoon(state);
  }
}

/** What speaks against charging the chosen card with so much. */
function refusalOf(state: CardPicker, amount: number): string | undefined {
  const { card } = state;
  if (!card) return 'Choose a card';
  return amount > 0 && covers(limitOf(state, card), amount) ? undefined : 'Invalid payment amount.';
}

async function confirm(state: CardPicker): Promise<void> {
  const { panel, picker, card, value } = state;
  // This `chooseCard` is the dialog's and hides the function above that opens the picker.
  const { order, tr, chooseCard } = panel.context;
  const amount = card ? asShown(Number(value), limitOf(state, card)) : 0;
  const refusal = refusalOf(state, amount);
  if (refusal) picker.error(tr(refusal));
  if (refusal || !card || picker.isLocked()) return;

  // Read before `rememberChoice` overwrites it, as the failure path needs it.
  const before = rememberedChoice(order);
  picker.setBusy(true);
  // First: the dialog may open anew for another member, and then starts from here.
  rememberChoice(order, {
    methodKey: enabledMethod(panel, ({ type }) => type === 'member_card')?.key ?? 'member_card',
    memberId: String(card.member_id),
    cardId: String(card.id),
    amount: String(amount),
    due: panel.due,
    points: pointsFor(state, card),
    keepTip: false,
  });
  try {
    await chooseCard(card, amount);
    // The dialog may have replaced the form meanwhile; a panel off the page is left alone.
    if (panel.form.isConnected) {
      panel.keepTip = false;
      panel.render();
    }
    picker.setBusy(false);
    picker.close();
  } catch (failure) {
    clearDraft(order);
    if (before) rememberChoice(order, before);
    // The picker stays open with the message, so the cashier can try again.
    picker.setBusy(false);
    picker.error((failure as Error).message);
  }
}
