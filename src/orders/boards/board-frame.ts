/*
 * Composes the fixed surroundings of a board: the head with its controls and an empty place for
 * the orders. It holds keys instead of most texts, so the language can change without composing
 * the frame anew. The ids are what other code finds the controls by, and must stay in step with
 * it.
 */
import { WifiOff } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { BoardLanguage, BoardName } from './board-texts';

const LOGO = html`<svg class="logo" viewBox="0 0 48 48" role="img" aria-label="Kuvo POS"><path d="M15 0h18a15 15 0 0 1 15 15v18a15 15 0 0 1-15 15H15A15 15 0 0 1 0 33V15A15 15 0 0 1 15 0Zm-2 14.5a2.75 2.75 0 0 1 5.5 0v19a2.75 2.75 0 0 1-5.5 0ZM34.2 12.6a2.75 2.75 0 0 1 0 3.9L26.7 24l7.5 7.5a2.75 2.75 0 0 1-3.9 3.9L20.9 25.95a2.75 2.75 0 0 1 0-3.9L30.3 12.6a2.75 2.75 0 0 1 3.9 0Z"/></svg>`;

/**
 * Each language is named in its own script, so that its readers find it whatever the board shows
 * now. The type demands a name for every BoardLanguage, and the options follow the order written
 * here.
 */
const LANGUAGES: Readonly<Record<BoardLanguage, string>> = {
  id: 'ID',
  en: 'EN',
  'zh-CN': '中文',
  ko: '한국어',
  ja: '日本語',
};

/**
 * Keys of texts, not texts: first the small line above the heading, then the heading.
 */
const HEADINGS = {
  kitchen: ['liveQueue', 'kitchenOrders'],
  delivery: ['handoffQueue', 'deliveryOrders'],
} as const;

/** What stands around the orders. Whatever names its text in `data-copy` gets it in the board's language. */
export function boardFrame(board: BoardName): Markup {
  const [queue, orders] = HEADINGS[board];
  const languages = Object.entries(LANGUAGES).map(([code, name]) => html`<option value="${code}">${name}</option>`);
  // The toast and the count below start hidden, the choice of stores starts without options, and a
  // spinner holds the place of the orders. The board's name serves as a key as well, so 'kitchen'
  // and 'delivery' must both have a text.
  return html`<header class="board-head">
      <a class="brand" href="/login">${raw(LOGO)}<span data-copy="${board}"></span></a>
      <div class="board-title">
        <p class="toast" id="board-toast" role="status" hidden></p>
        <p class="eyebrow" data-copy="${queue}"></p>
        <h1 data-copy="${orders}"></h1>
        <p class="board-count"><span id="board-caption"></span><b id="board-below" hidden></b></p>
      </div>
      <p class="live">${raw(icon(WifiOff))}<span data-copy="autoRefresh"></span></p>
      <label class="field"><select id="board-store"></select></label>
      <label class="field"><select id="board-language">${raw(languages)}</select></label>
      <button type="button" class="button" id="board-refresh" data-copy="refresh"></button>
      <a class="button" id="board-exit" href="/login" data-copy="backoffice"></a>
    </header>
    <main class="board-orders" id="board-orders"><div class="empty"><span class="spinner"></span></div></main>`;
}
