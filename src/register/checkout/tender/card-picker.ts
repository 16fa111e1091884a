import { Lock } from 'lucide';
import { alertLine } from '../../../shared/checkout/adjust-panel';
import { typeKey } from '../../../shared/checkout/amount-entry';
import { draw, html, type Markup, raw } from '../../../shared/html';
import { icon } from '../../../shared/icon';
import { covers } from '../../../shared/money';
import { type CardRow, filterCards } from './member-cards';
import { enabledMethod, openAmount, read, type TenderPanel } from './panel';
import { clearDraft, rememberChoice, rememberedChoice } from './remembered-choice';
import { openPicker, type TenderPicker } from './tender-picker';

/** In four columns; the last key fills the end of its column. */
const KEYS = ['1', '2', '3', 'back', '4', '5', '6', 'clear', '7', '8', '9', 'confirm', '0', '.', '00'];
const SEARCH_AFTER_MS = 300;
const UNAVAILABLE = 'Card unavailable at this outlet';

interface CardPicker {
  readonly panel: TenderPanel;
  readonly picker: TenderPicker;
  readonly search: HTMLInputElement;
  rows: CardRow[] | null;
  card: CardRow | null;
  /** To charge. */
  value: string;
  /** The next digit begins a new value. */
  fresh: boolean;
  /** Only the answer to the newest search counts. */
  sequence: number;
  timer: ReturnType<typeof setTimeout> | undefined;
}

/** Lets the cashier charge a member's card. Answers once the cards are there. */
export async function chooseCard(panel: TenderPanel): Promise<TenderPicker | undefined> {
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
  showList(state);
  showDetail(state);
  search.addEventListener('input', () => searchSoon(state));
  picker.root.addEventListener('click', event => {
    const { card, cardKey } = (event.target as Element).closest('button')?.dataset ?? {};
    if (card) pickCard(state, Number(card));
    else if (cardKey === 'confirm') void confirm(state);
    else if (cardKey) pressKey(state, cardKey);
  });
  await loadRows(state, '');
  return picker;
}

function body(tr: (text: string) => string): Markup {
  const hint = tr('Search card number, phone or member');
  const faces: Record<string, [face: string, name?: string]> = {
    back: ['←', tr('Backspace')],
    clear: ['×', tr('Clear amount')],
    confirm: [tr('Confirm')],
  };
  const keys = KEYS.map(key => {
    const [face, name = face] = faces[key] ?? [key];
    return html`<button type="button" class="button${key === 'confirm' && ' strong'}" data-card-key="${key}" aria-label="${name}">${face}</button>`;
  });
  return html`<div class="card-columns">
    <div>
      <span class="field"><input type="search" autocomplete="off" placeholder="${hint}" aria-label="${hint}"></span>
      <div class="card-list" data-cards></div>
    </div>
    <div>
      <div class="card-detail" data-detail></div>
      ${raw(alertLine)}
      <div class="card-keys">${raw(keys)}</div>
    </div>
  </div>`;
}

function showList({ panel, picker, search, rows, card: chosen }: CardPicker): void {
  const { tr, idr } = panel.context;
  const found = rows && filterCards(rows, search.value);
  const row = (
    card: CardRow,
  ) => html`<button type="button" class="member-card${card === chosen && ' active'}" data-card="${card.id}"
      aria-disabled="${String(!card.available)}">
      <span class="card-face" data-no-translate><strong>${card.card_name || tr('Member Card')}</strong><span>${card.card_number}</span>${raw(!card.available && icon(Lock))}</span>
      <span><strong data-no-translate>${card.card_name || tr('Member Card')}</strong>
        <small data-no-translate>${[card.member_name, card.phone].filter(Boolean).join(' · ')}</small>
        ${raw(!card.available && html`<small class="refusal">${tr(UNAVAILABLE)}</small>`)}</span>
      <strong class="figure">${idr(card.balance)}</strong>
    </button>`;
  const nothing = html`<p class="empty quiet">${tr(found ? 'No active prepaid cards.' : 'Loading…')}</p>`;
  draw(picker.root.querySelector('[data-cards]')!, found?.length ? html`${raw(found.map(row))}` : nothing);
}

function showDetail({ panel, picker, card, value }: CardPicker): void {
  const { tr, idr } = panel.context;
  const chosen = () => html`<h3 data-no-translate>${card!.member_name}</h3>
    <p><span>${tr('Receivable')}</span><strong>${idr(panel.due)}</strong></p>
    <p><span>${tr('Receipts')}</span><strong class="card-charge">${idr(Number(value) || 0)}</strong></p>`;
  const none = () => html`<p class="quiet">${tr('Choose a card')}</p>`;
  draw(picker.root.querySelector('[data-detail]')!, card ? chosen() : none());
}

async function loadRows(state: CardPicker, query: string): Promise<void> {
  const { panel, picker } = state;
  state.sequence += 1;
  const asked = state.sequence;
  const isCurrent = () => asked === state.sequence && picker.root.isConnected;
  try {
    const rows = await panel.context.loadCards(query);
    if (!isCurrent()) return;
    state.rows = rows;
    showList(state);
    showDetail(state);
  } catch (failure) {
    if (isCurrent()) picker.error((failure as Error).message);
  }
}

function searchSoon(state: CardPicker): void {
  showList(state);
  clearTimeout(state.timer);
  // An answer that is on its way was for another text.
  state.sequence += 1;
  state.timer = setTimeout(() => {
    if (state.picker.root.isConnected) void loadRows(state, state.search.value);
  }, SEARCH_AFTER_MS);
}

/** Points of the card's owner count towards the bill; those of somebody else don't. */
function pointsFor({ panel }: CardPicker, { member_id }: CardRow): string {
  return Number(read(panel, 'member_id')) === Number(member_id) ? read(panel, 'points_used') || '0' : '0';
}

function limitOf(state: CardPicker, card: CardRow): number {
  return Math.min(openAmount(state.panel, pointsFor(state, card)), Number(card.balance));
}

function pickCard(state: CardPicker, id: number): void {
  const card = state.rows!.find(row => Number(row.id) === id)!;
  if (!card.available) {
    state.picker.error(state.panel.context.tr(UNAVAILABLE));
    return;
  }
  Object.assign(state, { card, value: String(limitOf(state, card)), fresh: true });
  state.picker.error('');
  showList(state);
  showDetail(state);
}

/** Without a card, the keys write the search. */
function pressKey(state: CardPicker, key: string): void {
  const { search, card, fresh, value } = state;
  if (card) {
    const startsAnew = fresh && /\d/.test(key);
    state.value = typeKey(startsAnew ? '' : value, key);
    state.fresh = false;
    showDetail(state);
  } else {
    search.value = key === 'clear' ? '' : key === 'back' ? search.value.slice(0, -1) : search.value + key;
    searchSoon(state);
  }
}

/** What speaks against charging the chosen card. */
function refusalOf(state: CardPicker): string | undefined {
  const { card, value } = state;
  if (!card) return 'Choose a card';
  const amount = Number(value);
  return amount > 0 && covers(limitOf(state, card), amount) ? undefined : 'Invalid payment amount.';
}

async function confirm(state: CardPicker): Promise<void> {
  const { panel, picker, card, value } = state;
  const { order, tr, chooseCard } = panel.context;
  const refusal = refusalOf(state);
  if (refusal) picker.error(tr(refusal));
  if (refusal || !card || picker.isLocked()) return;

  const before = rememberedChoice(order);
  picker.setBusy(true);
  // First: the dialog may open anew for another member, and then starts from here.
  rememberChoice(order, {
    methodKey: enabledMethod(panel, ({ type }) => type === 'member_card')?.key ?? 'member_card',
    memberId: String(card.member_id),
    cardId: String(card.id),
    amount: value,
    due: panel.due,
    points: pointsFor(state, card),
    keepTip: false,
  });
  try {
    await chooseCard(card, Number(value));
    if (panel.form.isConnected) {
      panel.keepTip = false;
      panel.render();
    }
    picker.setBusy(false);
    picker.close();
  } catch (failure) {
    clearDraft(order);
    if (before) rememberChoice(order, before);
    picker.setBusy(false);
    picker.error((failure as Error).message);
  }
}
