/*
 * Builds the markup of the member card picker and redraws its two changing areas from one shared
 * `CardPicker` state. `body` gives the frame with the search field, the empty areas and the keys;
 * `showList` and `showDetail` later fill those areas by their data attributes, so the frame has to
 * be on the picker's root first. Neither changes the state: callers set the fields and then draw
 * again.
 */
import { Lock } from 'lucide';
import { alertLine } from '../../../shared/checkout/adjust-panel';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { keySign } from '../../../shared/page/key-sign';
import { patchElement } from '../../../shared/page/patch';
import { type CardRow, filterCards } from './member-cards';
import type { TenderPanel } from './panel';
import { receivedLabel } from './received-label';
import type { TenderPicker } from './tender-picker';

/** In four columns; the last key fills the end of its column. */
const KEYS = ['1', '2', '3', 'back', '4', '5', '6', 'clear', '7', '8', '9', 'confirm', '0', '.', '00'];

/**
 * An untranslated text, passed through `tr` both in the list and in the message after a click.
 */
export const UNAVAILABLE = 'Card unavailable at this outlet';

/** The open picker of member cards. */
export interface CardPicker {
  readonly panel: TenderPanel;
  readonly picker: TenderPicker;
  readonly search: HTMLInputElement;
  /**
   * Null until the first answer has come; an empty array means that it came without cards.
   */
  rows: CardRow[] | null;
  /**
   * Stays chosen when a later search replaces `rows`.
   */
  card: CardRow | null;
  /** To charge. */
  value: string;
  /** The next digit begins a new value. */
  fresh: boolean;
  /** Only the answer to the newest search counts. */
  sequence: number;
  timer: ReturnType<typeof setTimeout> | undefined;
}

export function body(tr: (text: string) => string): Markup {
  const hint = tr('Search card number, phone or member');
  // Spoken names for the keys that aren't characters; the others are read out as they are.
  const names: Record<string, string> = { back: tr('Backspace'), clear: tr('Clear amount'), confirm: tr('Confirm') };
  const keys = KEYS.map(key => {
    const face = key === 'confirm' ? html`${tr('Confirm')}` : keySign(key);
    return html`<button type="button" class="button${key === 'confirm' && ' strong'}" data-card-key="${key}" aria-label="${names[key] ?? key}">${raw(face)}</button>`;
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

export function showList({ panel, picker, search, rows, card: chosen }: CardPicker): void {
  const { tr, idr } = panel.context;
  // Filters the rows at hand by the text of this moment, so the list narrows before a new answer
  // comes.
  const found = rows && filterCards(rows, search.value);
  // An unavailable card is only `aria-disabled`: a truly disabled button would get no click, and
  // the cashier no reason. Non-breaking spaces keep the phone number on one line.
  const row = (
    card: CardRow,
  ) => html`<button type="button" class="member-card${card === chosen && ' active'}" data-card="${card.id}"
      aria-disabled="${String(!card.available)}">
      <span class="card-face" data-no-translate><strong>${card.card_name || tr('Member Card')}</strong><span>${card.card_number}</span>${raw(!card.available && icon(Lock))}</span>
      <span><strong data-no-translate>${card.card_name || tr('Member Card')}</strong>
        <small data-no-translate>${[card.member_name, card.phone?.replace(/ /g, '\u00a0')].filter(Boolean).join(' · ')}</small>
        ${raw(!card.available && html`<small class="refusal">${tr(UNAVAILABLE)}</small>`)}</span>
      <strong class="figure">${idr(card.balance)}</strong>
    </button>`;
  // With `rows` null, `found` is null and this says "Loading…"; an empty array is truthy and says
  // that there are no cards.
  const nothing = html`<p class="empty quiet">${tr(found ? 'No active prepaid cards.' : 'Loading…')}</p>`;
  const list = picker.root.querySelector('[data-cards]')!;
  // A shallow clone: same attributes, no children. The new rows are drawn into it off the page and
  // then patched in.
  const next = list.cloneNode() as Element;
  draw(next, found?.length ? html`${raw(found.map(row))}` : nothing);
  // An answer may come in the middle of a press: what is pressed stays.
  patchElement(list, next);
}

export function showDetail({ panel, picker, card, value }: CardPicker): void {
  const { tr, idr } = panel.context;
  // A function, because `card!` may only be read once a card is known to be chosen.
  const chosen = () => html`<h3 data-no-translate>${card!.member_name}</h3>
    <p><span>${tr('Receivable')}</span><strong>${idr(panel.due)}</strong></p>
    <p><span>${receivedLabel(tr)}</span><strong class="card-charge">${idr(Number(value) || 0)}</strong></p>`;
  const none = () => html`<p class="quiet">${tr('Choose a card')}</p>`;
  draw(picker.root.querySelector('[data-detail]')!, card ? chosen() : none());
}
