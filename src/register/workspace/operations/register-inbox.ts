/*
 * Runs the register's inbox: mountInbox builds its section, selectInbox switches between the
 * orders already on the page and the notices read from the service, and loadInbox reads and draws
 * those. The mounted section, the chosen kind and the history switch are shared module state.
 * `reading` holds the one list read in progress; a newer read aborts it, and a late reply is
 * checked against the shared state before it counts. The timer's refreshInbox also counts waiting
 * notices apart from the list, unless a list read already asks the same.
 */
import { drawIfChanged } from '../../../shared/page/draw-if-changed';
import { draw, html, nodesOf } from '../../../shared/page/html';
import { type SteadyList, steadyList } from '../../../shared/page/steady-list';
import type { Epoch } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import type { CallKind } from '../../frame/waiting-guests';
import { inboxToolbar, noticesMarkup } from './inbox-markup';
import { main } from './operations-context';
import type { PaintedView } from './view-additions';

/** The customers' orders, who calls for a waiter, and who says to have paid. */
export type InboxKind = 'qr_order' | 'waiter_call' | 'payment_notice';

/** What a guest told the register. */
export interface InboxNotice {
  id: number;
  status: string;
  table_name?: string;
  order_number?: string;
  message?: string;
  create_time: Epoch;
  acknowledged_time?: Epoch | null;
}

/**
 * Less than the 15 seconds between two refreshes.
 */
const READ_MS = 4500;

/** Where the inbox stands now. */
interface Mounted {
  storeId: number;
  userId: number;
  section: HTMLElement;
  /** The customers' orders; none for who may not read them. */
  approvals: HTMLElement | null;
  signal: AbortSignal | null;
  steady: SteadyList;
}

let mounted: Mounted | null = null;
/** What somebody looked at last; another person or outlet begins anew. */
let kind: InboxKind | null = null;
let showsHistory = false;
/**
 * The key names outlet, kind and status of the list read, such as `7:waiter_call:pending`.
 */
let reading: { key: string; controller: AbortController } | null = null;

/** Adds the guests' messages to their page, with the customers' orders among them. */
export function mountInbox({ signal = null }: Pick<PaintedView, 'signal'>): void {
  const page = document.querySelector('.cashier-message-page');
  if (!page) return;
  const approvals = page.querySelector<HTMLElement>('[data-cashier-qr-view]');
  const section = page.querySelector<HTMLElement>('#pos-inboxes') ?? addSection(page);
  // The same section is still in place, so choice, list and running read stay.
  if (mounted?.section === section) return;
  stopReading();
  const { state, can } = main;
  const next: Mounted = {
    section,
    approvals,
    signal,
    steady: steadyList(section, '[data-notice-id]'),
    storeId: Number(state.storeId),
    userId: Number(state.boot?.user.id),
  };
  // With nothing mounted yet the first comparison already differs, so `mounted.userId` is not
  // reached. Without a user the id is NaN, which equals nothing, so the choice starts anew then
  // too.
  if (mounted?.storeId !== next.storeId || mounted.userId !== next.userId) {
    kind = null;
    showsHistory = false;
  }
  // A remembered kind whose tab is no longer offered would leave nothing chosen, so the default
  // takes its place.
  if (kind === 'payment_notice' && !can('payments')) kind = null;
  if (kind === 'qr_order' && !approvals) kind = null;
  mounted = next;

  draw(section, inboxToolbar(!!approvals, showsHistory));
  if (approvals) {
    // Moves the orders' element, and below its count, instead of copying them, so code that holds
    // these nodes still reaches what is on the screen.
    section.append(approvals);
    const count = approvals.querySelector('[data-qr-count]');
    if (count) section.querySelector('[data-kind="qr_order"]')!.append(count);
  }
  showCounts(section);
  section.append(nodesOf(html`<div class="inbox-notices" data-inbox-notices aria-live="polite"></div>`));
  // An older view's signal must not stop the read of a section mounted since.
  signal?.addEventListener('abort', () => {
    if (mounted === next) stopReading();
  });
  // Comes last, as it needs `mounted`, the tabs and the notices element in place.
  selectInbox(kind ?? (approvals ? 'qr_order' : 'waiter_call'));
}

function addSection(page: Element): HTMLElement {
  const section = document.createElement('section');
  section.id = 'pos-inboxes';
  page.insertBefore(section, page.querySelector('[data-pos-message-alerts]'));
  return section;
}

function stopReading(): void {
  reading?.controller.abort();
  reading = null;
}

export function selectInbox(chosen: InboxKind): void {
  const { section, approvals } = mounted ?? {};
  // A tab that was not drawn, for want of a right, cannot be chosen.
  if (!section?.isConnected || !section.querySelector(`[data-kind="${chosen}"]`)) return;
  kind = chosen;
  for (const tab of section.querySelectorAll<HTMLElement>('[data-kind]')) {
    const isChosen = tab.dataset['kind'] === chosen;
    tab.classList.toggle('active', isChosen);
    tab.setAttribute('aria-pressed', String(isChosen));
  }
  const showsOrders = chosen === 'qr_order';
  if (approvals) approvals.hidden = !showsOrders;
  for (const part of section.querySelectorAll<HTMLElement>('.inbox-filters, [data-inbox-notices]'))
    part.hidden = showsOrders;
  if (showsOrders) stopReading();
  else void loadInbox(false);
}

/** Also shows what somebody has looked after already, or only what waits. */
export function toggleInboxHistory(): void {
  if (!mounted || kind === 'qr_order') return;
  showsHistory = !showsHistory;
  const button = mounted.section.querySelector('[data-pos-operation="inbox-history"]')!;
  button.classList.toggle('active', !showsHistory);
  button.setAttribute('aria-pressed', String(!showsHistory));
  void loadInbox(false);
}

/** Reads the chosen kind of messages. In the background, nobody hears of a failure. */
export async function loadInbox(background: boolean): Promise<void> {
  const from = mounted;
  if (!from?.section.isConnected || from.signal?.aborted || !kind || kind === 'qr_order') return;
  const shown = kind;
  const status = showsHistory ? 'all' : 'pending';
  const key = `${from.storeId}:${shown}:${status}`;
  // The same list is on its way, so another press or a background refresh starts no second read.
  if (reading?.key === key) return;
  stopReading();
  const read = { key, controller: new AbortController() };
  reading = read;
  const { state, tr } = main;
  // False once a newer read, another section, outlet or person has taken over.
  const isCurrent = () =>
    reading === read &&
    mounted === from &&
    Number(state.storeId) === from.storeId &&
    Number(state.boot?.user.id) === from.userId;

  const list = from.section.querySelector('[data-inbox-notices]')!;
  const button = from.section.querySelector<HTMLButtonElement>('[data-pos-operation="inbox-refresh"]')!;
  if (!background) drawIfChanged(list, html`<p class="empty quiet">${tr('Loading…')}</p>`);
  button.disabled = true;
  try {
    const data = await readNotices(from.storeId, shown, status, read.controller.signal);
    // A reply with the history may also hold acknowledged notices, so it does not feed the count.
    if (isCurrent() && status === 'pending') noteWaiting(shown, data);
    from.steady.change(() => {
      // Asks for section and kind instead of isCurrent, which is false as soon as `finally` has
      // cleared `reading`.
      if (mounted === from && kind === shown) drawIfChanged(list, noticesMarkup(data, shown));
    });
  } catch (failure) {
    if (isCurrent() && !background)
      drawIfChanged(list, html`<p class="empty" role="alert">${tr((failure as Error).message)}</p>`);
  } finally {
    // A read that was replaced leaves the button to its successor, which has disabled it again.
    if (reading === read) {
      reading = null;
      button.disabled = false;
    }
  }
}

async function readNotices(storeId: number, shown: InboxKind, status: string, signal?: AbortSignal) {
  const address = `/api/pos-inbox?store_id=${storeId}&kind=${shown}&status=${status}`;
  const options = { timeoutMs: READ_MS, backgroundRead: true, cache: 'no-store', signal: signal ?? null } as const;
  return (await main.api<ReplyTo<'GET /api/pos-inbox'>>(address, options)).data;
}

function noteWaiting(calls: CallKind, notices: readonly InboxNotice[]): void {
  main.showGuestCalls(calls, notices);
  if (mounted) showCounts(mounted.section);
}

/** Each kind says how many there are: together as many as the register's tools say. */
function showCounts(section: HTMLElement): void {
  for (const badge of section.querySelectorAll<HTMLElement>('[data-calls]')) {
    const count = main.waitingCalls(badge.dataset['calls'] as CallKind);
    badge.textContent = String(count);
    badge.hidden = !count;
  }
}

async function countNotices(shown: CallKind): Promise<void> {
  const { storeId, boot } = main.state;
  // loadInbox is reading this very list and will note the count itself; a read with the history
  // has another key and does not stand in for it.
  if (reading?.key === `${Number(storeId)}:${shown}:pending`) return;
  // A failed count leaves the former one standing.
  const notices = await readNotices(Number(storeId), shown, 'pending').catch(() => null);
  const isSame = main.state.storeId === storeId && main.state.boot?.user.id === boot?.user.id;
  if (notices && isSame) noteWaiting(shown, notices);
}

/** Somebody goes to the table, or has seen the payment. */
export async function acknowledgeInboxNotice(button: HTMLButtonElement): Promise<void> {
  if (button.disabled || !mounted?.steady.takes(button)) return;
  button.disabled = true;
  const [from, shown] = [mounted, kind];
  try {
    const url = `/api/pos-inbox/${button.dataset['noticeId']}/acknowledge`;
    await main.sendChange(url, { method: 'PATCH', body: '{}' });
  } catch (failure) {
    // Enabled again for another try; after success it stays disabled while the list is read anew.
    button.disabled = false;
    throw failure;
  }
  if (mounted !== from || kind !== shown) return;
  // A read begun before the answer may still bring the notice as pending, and with the same key it
  // would make loadInbox return at once.
  stopReading();
  await loadInbox(false);
}

/**
 * Keeps the messages fresh while they are on the screen. Who calls for a waiter or the bill is counted in every view, and
 * also while nobody looks at the register.
 */
export function refreshInbox(): void {
  const { route, posView, offlineMode } = main.state;
  if (route !== 'pos' || offlineMode.active) return;
  // Before the counts, since loadInbox sets `reading` before its first wait and countNotices then
  // skips that kind.
  if (posView === 'messages' && !document.hidden) void loadInbox(true);
  // The list above is refreshed without this right; the counts need it.
  if (!main.can('orders')) return;
  void countNotices('waiter_call');
  if (main.can('payments')) void countNotices('payment_notice');
}
