/*
 * Runs the inbox on the screen: it draws the frame once, then reads requests, shows them and sends
 * the cashier's answers. A read goes from `refresh` through `change`, which may hold or drop it,
 * to `show`. `isLoading` and `isReviewing` keep a new read from starting, and `isWantedAgain`
 * remembers that one was asked for until both have ended. An answer may begin while a read is on
 * its way; what that read brings is then not drawn over it. Work that ends late asks `isCurrent`
 * before it draws.
 */
import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { every } from '../../shared/page/every';
import { draw, html, type Markup } from '../../shared/page/html';
import { type SteadyList, steadyList } from '../../shared/page/steady-list';
import type { SentTo } from '../../shared/requests/service';
import { LONGEST_ANSWER_MS } from '../../shared/requests/time-limit';
import type { QrRequest } from '../live/qr-requests';
import { openApprovalSettings } from './approval-settings';
import { inboxMarkup, requestsMarkup } from './inbox-markup';
import type { Inbox } from './inbox-options';
import { type Answer, review } from './review';
import { SIDE_LISTS } from './side-lists';

const POLL_MS = 5000;
/** While the order stream tells of every change, a read now and then will do. */
const LIVE_MS = 30_000;
/**
 * `sideReads` allows one read per fold, so a read without a reply must end soon or it would block
 * the next.
 */
const SIDE_READ_MS = 4500;
/** What is older than this may lack an order: then the cashier hears that it can't be read. */
const STALE_MS = 60_000;
const ANSWERS = '[data-qr-review], [data-queue-status]';

/** The customers' orders on the screen. Loads and answers never overlap. */
export class QrInbox {
  readonly host: HTMLElement;
  readonly storeId: number;
  private readonly count: HTMLElement;
  private readonly stopPolling: (() => void) | undefined;
  /**
   * Folds whose list is being read right now.
   */
  private readonly sideReads = new Set<HTMLElement>();
  /**
   * Rows that were read successfully at least once; a later failure leaves them as they are.
   */
  private readonly readSideLists = new Set<Element>();
  private readonly steady: SteadyList;
  private requests: QrRequest[] = [];
  /** A list that was on its way meanwhile still has them. */
  private readonly answered = new Set<number>();
  private filter = 'all';
  private isLoading = false;
  private isReviewing = false;
  /**
   * A mark rather than a counter: however many reads are asked for meanwhile, one follows.
   */
  private isWantedAgain = false;
  private isDisposed = false;
  /**
   * 0 until a list has been shown, which makes any failure before that count as old.
   */
  private loadedAt = 0;

  constructor(
    private readonly inbox: Inbox,
    openFolds: readonly string[],
    private readonly onDestroy: () => void,
  ) {
    const { host, storeId, pushOnly } = inbox;
    this.host = host;
    this.storeId = storeId;
    draw(host, inboxMarkup(inbox));
    this.steady = steadyList(host, ANSWERS);
    // The register may move it to where it is seen from every list.
    this.count = this.part('[data-qr-count]');
    // Setting `open` fires `toggle` a little later, when the listener below is in place, so a fold
    // restored as open reads its list too.
    for (const fold of this.folds()) {
      fold.open = openFolds.includes(fold.dataset['qrFold']!);
      fold.addEventListener('toggle', () => void this.loadSideList(fold));
    }
    host.addEventListener('click', this.onClick);
    document.addEventListener('click', this.closeFold);
    if (!pushOnly) this.stopPolling = every(POLL_MS, null, () => this.poll());
  }

  /** Reads the requests again, at once or as soon as what is going on has ended. */
  refresh = async (isAsked = false): Promise<void> => {
    if (!this.isCurrent()) return;
    if (this.isLoading || this.isReviewing) {
      this.isWantedAgain = true;
      return;
    }
    this.isLoading = true;
    const button = this.part<HTMLButtonElement>('[data-qr-refresh]');
    button.disabled = true;
    try {
      const { data = [] } = await this.inbox.loadRequests();
      // The result is handed over rather than drawn, since an answer may have begun during the
      // read.
      this.change(this.part('[data-qr-list]'), () => this.show(data));
    } catch (failure) {
      // A failure nobody asked about is told only if the last list is over 60 seconds old. One
      // after 20 seconds passes silently, unless the cashier pressed the button.
      const isOld = Date.now() - this.loadedAt > STALE_MS;
      if (this.isCurrent() && (isAsked || isOld)) this.tellFailure((failure as Error).message);
    } finally {
      // Must be cleared before `loadIfWanted`, which does nothing while a read is marked as under
      // way.
      this.isLoading = false;
      button.disabled = false;
      this.part('[data-qr-list]').removeAttribute('aria-busy');
      this.loadIfWanted();
    }
  };

  /**
   * Doesn't stop a read or an answer in progress. A read finds `isCurrent` false and draws
   * nothing; an answer still prints and tells its result.
   */
  destroy(): void {
    this.isDisposed = true;
    this.stopPolling?.();
    this.host.removeEventListener('click', this.onClick);
    document.removeEventListener('click', this.closeFold);
    this.onDestroy();
  }

  openFolds(): string[] {
    return this.folds().flatMap(({ open, dataset }) => (open ? dataset['qrFold']! : []));
  }

  private isCurrent(): boolean {
    return !this.isDisposed && this.host.isConnected && !this.inbox.signal?.aborted;
  }

  private poll(): void {
    // A host that was taken off the page without `destroy` ends its own polling at the next tick.
    if (!this.host.isConnected) {
      this.destroy();
      return;
    }
    const isLive = globalThis.NalvoOrderPushStatus?.status === 'live';
    // With a live stream, a list read 10 seconds ago is left alone and one read 31 seconds ago is
    // read again. Without it, each tick may read.
    const isDue = !isLive || Date.now() - this.loadedAt > LIVE_MS;
    if (!document.hidden && !this.isReviewing && isDue) void this.refresh();
  }

  private loadIfWanted(): void {
    if (!this.isWantedAgain || this.isReviewing || this.isLoading) return;
    // Cleared first, so that a wish arriving during the new read is kept for another one.
    this.isWantedAgain = false;
    void this.refresh();
  }

  /** Others change these lists: under a finger, or during an answer, they stay as they are. */
  private change(part: Element, work: () => void): void {
    // The state is checked when the change is carried out, not when it is handed in, because the
    // steady list may hold it for a while. During an answer the drawing is dropped and a fresh
    // read asked for instead.
    const change = () => {
      if (this.isReviewing) this.isWantedAgain = true;
      else if (this.isCurrent()) work();
    };
    this.steady.change(change, part);
  }

  private show(read: QrRequest[]): void {
    // A list sent before the answer took effect may still contain the request, and would offer it
    // a second time.
    const requests = read.filter(({ id }) => !this.answered.has(id));
    this.requests = requests;
    this.loadedAt = Date.now();
    this.part('[data-qr-error]').hidden = true;
    this.count.textContent = String(requests.length);
    this.count.hidden = false;
    drawIfChanged(this.part('[data-qr-list]'), requestsMarkup(requests, this.inbox));
    // Newly drawn entries are all visible, so the filter has to be applied after drawing.
    this.applyFilter();
    for (const fold of this.folds()) void this.loadSideList(fold);
  }

  /** What was read before stays. */
  private tellFailure(message: string): void {
    // Before the first success the list holds only the loading text, which would be wrong beside
    // an error.
    if (!this.loadedAt) this.part('[data-qr-list]').textContent = '';
    const line = this.part('[data-qr-error]');
    line.textContent = this.inbox.tr(message);
    line.hidden = false;
  }

  private applyFilter(): void {
    for (const button of this.parts('[data-qr-filter]')) {
      const isChosen = button.dataset['qrFilter'] === this.filter;
      button.classList.toggle('active', isChosen);
      button.setAttribute('aria-pressed', String(isChosen));
    }
    const entries = this.parts('.qr-request');
    for (const entry of entries) entry.hidden = this.filter !== 'all' && entry.dataset['channel'] !== this.filter;
    // Shown only if there are requests and the filter hides them all. With no requests, the list
    // already says so itself.
    this.part('[data-qr-none]').hidden = !entries.length || entries.some(({ hidden }) => !hidden);
  }

  private async loadSideList(fold: HTMLDetailsElement): Promise<void> {
    const list = SIDE_LISTS[fold.dataset['qrFold']!];
    // Closed folds and a host inside something hidden cost no request. `show` calls this again for
    // all folds with each new list.
    const isShown = () => this.isCurrent() && !this.host.closest('[hidden]') && fold.open;
    if (!list || !isShown() || this.sideReads.has(fold)) return;
    this.sideReads.add(fold);
    const { api, signal = null, tr } = this.inbox;
    const rows = fold.querySelector('[data-qr-rows]')!;
    // The loading text appears only in empty rows, so a repeated read doesn't wipe what is there.
    if (!rows.childElementCount) draw(rows, html`<p class="quiet">${tr('Loading…')}</p>`);
    const options = { signal, timeoutMs: SIDE_READ_MS, backgroundRead: true, cache: 'no-store' } as const;
    const show = (markup: Markup) => this.change(rows, () => drawIfChanged(rows, markup));
    try {
      const { data } = await api<{ data?: never[] }>(`${list.address}?store_id=${this.storeId}`, options);
      show(list.markup(data ?? [], tr));
      this.readSideLists.add(rows);
    } catch (failure) {
      // Nobody asked for a second reading.
      if (!this.readSideLists.has(rows)) show(html`<p class="quiet">${tr((failure as Error).message)}</p>`);
    } finally {
      this.sideReads.delete(fold);
    }
  }

  /**
   * One listener on the host serves all buttons, since those in the lists are drawn anew again and
   * again.
   */
  private readonly onClick = ({ target }: Event): void => {
    const button = (target as Element).closest<HTMLButtonElement>('button');
    if (!button || button.disabled || !this.isCurrent() || this.isReviewing) return;
    // The steady list may decline the press of an answer button, and then nothing is sent; other
    // buttons aren't asked.
    if (button.matches(ANSWERS) && !this.steady.takes(button)) return;
    // `data-qr-settings` and `data-qr-refresh` carry no value, so their presence is tested against
    // `undefined`.
    const { qrFilter, qrSettings, qrRefresh, qrReview, queueStatus, id } = button.dataset;
    if (qrFilter) {
      this.filter = qrFilter;
      this.applyFilter();
    } else if (qrSettings !== undefined) void openApprovalSettings(this.inbox);
    else if (qrRefresh !== undefined) void this.refresh(true);
    else if (qrReview && this.inbox.canReview)
      void this.answer(() => this.reviewRequest(Number(id), qrReview as Answer));
    else if (queueStatus) void this.answer(() => this.changeQueue(Number(id), queueStatus, button));
  };

  /** Beside the list of orders it lies over them. What is pressed in a dialog is still about it. */
  private readonly closeFold = ({ target }: Event): void => {
    const fold = this.host.querySelector<HTMLDetailsElement>('[data-qr-fold="inbox"]');
    // Only a press within `#main-content` closes the fold; a dialog outside it leaves the fold
    // open.
    const isOutside = !this.host.contains(target as Node) && !!(target as Element).closest('#main-content');
    if (fold?.open && isOutside) fold.open = false;
  };

  /** One answer at a time. What it prints and tells, it does also when the cashier has gone elsewhere meanwhile. */
  private async answer(work: () => Promise<void>): Promise<void> {
    // Set before anything is awaited, so a second press in the same moment already finds it.
    this.isReviewing = true;
    for (const button of this.parts<HTMLButtonElement>(ANSWERS)) button.disabled = true;
    try {
      await work();
    } catch (failure) {
      this.tellError(failure);
    } finally {
      this.isReviewing = false;
      // After a failure too the list is read again, since the request may have changed on the
      // service.
      this.isWantedAgain = true;
      // Looked up again, as the list may have been redrawn. Queue buttons all come back, review
      // buttons only for those who may review.
      for (const button of this.parts<HTMLButtonElement>(ANSWERS))
        button.disabled = !!button.dataset['qrReview'] && !this.inbox.canReview;
      this.loadIfWanted();
    }
  }

  private async reviewRequest(id: number, answer: Answer): Promise<void> {
    const { tr, toast, openOrder, noteOpening } = this.inbox;
    // Noted before the answer is sent, so that whatever the cashier begins during the wait can
    // prevent the opening.
    const mayOpen = (openOrder && noteOpening?.()) ?? (() => true);
    const request = this.requests.find(request => request.id === id);
    // If this throws, nothing below runs: the request isn't marked as answered, and `answer` tells
    // the error.
    const orderId = await review(this.inbox, id, answer, request);
    toast(tr(answer === 'approved' ? 'Order approved.' : 'Order rejected.'));
    // Has to come before the redraw at the end, where `show` leaves out what is in this set.
    this.answered.add(id);
    // Not awaited, so a slow register doesn't keep the buttons disabled.
    void this.meanwhile(() => this.inbox.refresh());
    if (orderId && mayOpen()) void this.meanwhile(() => openOrder?.(orderId));
    // Goes to the steady list directly, because `change` would drop the drawing while
    // `isReviewing` is set. With requests 4 and 5 and 4 answered, 5 stays and the count falls to 1
    // without waiting for a read.
    this.steady.change(() => this.isCurrent() && this.show(this.requests), this.part('[data-qr-list]'));
  }

  /** In a rush, or on a poor line, that takes long, and the next guest doesn't wait for it. */
  private async meanwhile(work: () => unknown): Promise<void> {
    try {
      await work();
    } catch (failure) {
      this.tellError(failure);
    }
  }

  private tellError(failure: unknown): void {
    this.inbox.toast(this.inbox.tr((failure as Error).message), 'error');
  }

  private async changeQueue(id: number, status: string, button: HTMLElement): Promise<void> {
    const { api, tr, toast } = this.inbox;
    // The time limit matters because `isReviewing` blocks every button in the inbox until this
    // call ends.
    await api(`/api/features/queue_entries/${id}`, {
      method: 'PATCH',
      body: JSON.stringify({ status } satisfies SentTo<'PATCH /api/features/queue_entries/{id}'>),
      timeoutMs: LONGEST_ANSWER_MS,
    });
    toast(tr('Updated.'));
    // What comes next stands in the list that is read now.
    button.hidden = true;
    // As with a review, the register's refresh is started but not waited for.
    void this.meanwhile(() => this.inbox.refresh());
  }

  private folds(): HTMLDetailsElement[] {
    return this.parts<HTMLDetailsElement>('[data-qr-fold]');
  }

  /**
   * Returns null despite its type if nothing matches, so it suits only parts that the frame always
   * contains.
   */
  private part<Part extends HTMLElement>(selector: string): Part {
    return this.host.querySelector<Part>(selector)!;
  }

  private parts<Part extends HTMLElement>(selector: string): Part[] {
    return [...this.host.querySelectorAll<Part>(selector)];
  }
}
