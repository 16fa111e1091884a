/*
 * Reads the guest's orders, keeps the last good list, and redraws the panel when something
 * changed. Polls, stream events and a guest coming back to the page lead to refresh, which lets
 * one read run at a time and notes a further wish for when it ends. A finished read sets the next
 * poll, and a good one opens the event stream. `revision` guards the list: whatever makes it
 * outdated moves the number, and a reply asked for under the old number is dropped. Call destroy
 * before another tracker takes the same host.
 */
import { draw } from '../../shared/page/html';
import type { CustomerOrderRow } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { GuestReply } from '../../shared/requests/service/guests';
import { ordersMarkup } from './order-cards';
import { OrderStream } from './order-stream';

export interface OrdersContext {
  host: HTMLElement | null;
  request<Reply>(url: string, options?: RequestInit): Promise<Reply>;
  storePublicId: string;
  tableCode: string | null;
  guestQrToken: string | null;
  tr(text: string): string;
  money(amount: number): string;
  toast(message: string, kind?: 'success' | 'error'): void;
  onBrowse(): void;
  onAddItems(row: CustomerOrderRow): void;
  /**
   * Called after the first good read, and later when a reply differs from what is held.
   */
  onOrders(rows: CustomerOrderRow[], unpaidOrder: CustomerOrderRow | null): void;
  onForget(): void;
}

type OrdersReply = Partial<GuestReply<'GET /my-orders'>>;

/** When this browser last forgot its orders. Its other tabs listen to it. */
const FORGOTTEN = 'nalvo.customer-orders-forgotten';
const STALE_MS = 2000;
const POLL = { hidden: 30_000, live: 15_000, waiting: 2000, orders: 5000, none: 10_000 };

/** Follows the orders that the service links to this browser, and shows them. */
export class OrderTracker {
  private rows: CustomerOrderRow[] = [];
  private unpaidOrder: CustomerOrderRow | null = null;
  private isLoaded = false;
  private hasFailed = false;
  private lastReadAt: number | null = null;
  /** Moves when whatever is being read no longer counts. */
  private revision = 0;
  private reading: Promise<number> | null = null;
  private wantedAgain: 'asked' | 'forced' | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Infinity means that no poll is pending, so whatever is due counts as sooner.
   */
  private timerDue = Number.POSITIVE_INFINITY;
  private painted = '';
  /**
   * One signal removes the page listeners and also marks the tracker as stopped.
   */
  private readonly stop = new AbortController();
  private readonly stream: OrderStream;

  constructor(private readonly context: OrdersContext) {
    this.stream = new OrderStream(this.address('/events'), {
      onNews: () => void this.refresh(true),
      // A live stream pushes the poll back; a lost one may only bring it forward, so repeated
      // errors cannot keep postponing it.
      onPace: isLive => this.schedule(!isLive),
    });
    const { signal } = this.stop;
    document.addEventListener('visibilitychange', () => this.onVisibility(), { signal });
    addEventListener('online', () => void this.reconnect(), { signal });
    addEventListener('focus', () => !document.hidden && void this.refreshIfStale(), { signal });
    // The browser sends storage events to the other tabs, not to the one that wrote, so `forget`
    // clears its own list itself.
    addEventListener('storage', ({ key }) => key === FORGOTTEN && this.forgetHere(), { signal });
    context.host?.addEventListener('click', event => this.onClick(event), { signal });
  }

  /** Reads the orders; a read that is under way is followed by another. Answers how many there are. */
  refresh(forced: boolean): Promise<number> {
    if (this.isStopped) return Promise.resolve(0);
    if (this.reading) {
      // A forced wish is not weakened by a later unforced one. The promise handed back covers the
      // extra read as well.
      this.wantedAgain = forced || this.wantedAgain === 'forced' ? 'forced' : 'asked';
      return this.reading;
    }
    // A hidden page that has its list waits; the first read is made even when hidden.
    if (document.hidden && this.isLoaded && !forced) {
      this.schedule();
      return Promise.resolve(this.rows.length);
    }
    this.reading = this.readOn().finally(() => {
      this.reading = null;
      this.schedule();
    });
    return this.reading;
  }

  /**
   * refresh resolves even when the read failed, so the failure has to be taken from hasFailed.
   */
  async confirm(): Promise<void> {
    await this.refresh(true);
    if (this.hasFailed) throw new Error('no orders');
  }

  refreshIfStale(): Promise<number> {
    if (this.reading) return this.reading;
    const isFresh = !this.hasFailed && this.lastReadAt !== null && Date.now() - this.lastReadAt < STALE_MS;
    return isFresh ? Promise.resolve(this.rows.length) : this.refresh(true);
  }

  /** Another guest may be signed in now, or the network is back. */
  reconnect(): Promise<number> {
    // Moving the revision first discards a reply that is still on its way for the guest before.
    this.startOver();
    return this.refresh(true);
  }

  /** Another tracker takes over. */
  destroy(): void {
    this.stop.abort();
    clearTimeout(this.timer);
    this.stream.drop();
  }

  private get isStopped(): boolean {
    return this.stop.signal.aborted;
  }

  private address(rest = ''): string {
    const { storePublicId, tableCode, guestQrToken } = this.context;
    const guest = { ...(tableCode && { table: tableCode }), ...(guestQrToken && { guest: guestQrToken }) };
    const query = String(new URLSearchParams(guest));
    return `/api/public/store/${encodeURIComponent(storePublicId)}/my-orders${rest}${query && `?${query}`}`;
  }

  private async readOn(): Promise<number> {
    do {
      // Cleared before the request, so that a wish made while it runs leads to another round.
      this.wantedAgain = null;
      const { revision } = this;
      const reply = await this.context
        .request<OrdersReply | null>(this.address(), { cache: 'no-store' })
        .catch(() => undefined);
      if (this.isStopped) return 0;
      // In this loop `continue` goes to the condition below: an outdated reply is dropped, and a
      // new read follows only if one was asked for.
      if (revision !== this.revision) continue;
      if (reply === undefined) {
        this.hasFailed = true;
        this.paint();
      } else this.take(reply ?? {});
    } while (this.wantedAgain === 'forced' || (this.wantedAgain && !document.hidden));
    return this.rows.length;
  }

  private take({ data, unpaid_order = null }: OrdersReply): void {
    const rows = Array.isArray(data) ? data : [];
    // Compared before the new rows are stored. The first good reply counts as news even when it is
    // empty.
    const isNew =
      !this.isLoaded || JSON.stringify([rows, unpaid_order]) !== JSON.stringify([this.rows, this.unpaidOrder]);
    Object.assign(this, { rows, unpaidOrder: unpaid_order, isLoaded: true, hasFailed: false, lastReadAt: Date.now() });
    if (isNew) this.context.onOrders(rows, unpaid_order);
    this.paint();
    this.stream.open();
  }

  private schedule(onlySooner = false): void {
    if (this.isStopped) return;
    const delay = POLL[this.pace()];
    const due = Date.now() + delay;
    // With 1 second left on the timer and a pace of 5 seconds, a lost stream leaves the timer
    // alone.
    if (onlySooner && this.timerDue <= due) return;
    clearTimeout(this.timer);
    this.timerDue = due;
    this.timer = setTimeout(() => {
      this.timerDue = Number.POSITIVE_INFINITY;
      void this.refresh(false);
    }, delay);
  }

  /**
   * The first match wins: a hidden page stays slow even with an order waiting, and a fresh stream
   * outweighs a waiting order too.
   */
  private pace(): keyof typeof POLL {
    if (document.hidden) return 'hidden';
    if (this.stream.isFresh) return 'live';
    if (this.rows.some(({ status }) => status === 'pending_approval')) return 'waiting';
    return this.rows.length || this.unpaidOrder ? 'orders' : 'none';
  }

  private onVisibility(): void {
    if (!document.hidden) {
      void this.refresh(true);
      return;
    }
    this.stream.drop();
    this.schedule();
  }

  private startOver(): void {
    this.revision++;
    this.lastReadAt = null;
    this.stream.drop();
  }

  private paint(): void {
    const { host, tr, money } = this.context;
    const { rows, unpaidOrder, hasFailed } = this;
    // The translated title is part of the state, so a change of language draws the panel again
    // though no order changed.
    const state = JSON.stringify([rows, unpaidOrder, hasFailed, tr('My orders')]);
    if (!host || state === this.painted) return;
    this.painted = state;
    const cards = [...host.querySelectorAll<HTMLElement>('[data-order]')];
    // Taken from the page before it is drawn anew, so that cards closed by hand stay closed.
    const folded = cards.filter(card => !card.querySelector('details')?.open).map(({ dataset }) => dataset['order']!);
    const hadFocus =
      document.activeElement?.matches('[data-orders="refresh"]') && host.contains(document.activeElement);
    draw(host, ordersMarkup({ rows, unpaidOrder, hasFailed }, money, folded));
    host.hidden = false;
    if (hadFocus) host.querySelector<HTMLElement>('[data-orders="refresh"]')!.focus();
  }

  private onClick({ target }: Event): void {
    const button = (target as Element).closest<HTMLButtonElement>('[data-orders]');
    const id = button?.closest<HTMLElement>('[data-order]')?.dataset['order'];
    const row = this.rows.find(({ public_id }) => public_id === id);
    const action = button?.dataset['orders'];
    if (action === 'refresh') void this.refresh(true);
    else if (action === 'browse') this.context.onBrowse();
    else if (action === 'add' && row) this.context.onAddItems(row);
    else if (action === 'forget') void this.forget(button!);
  }

  private async forget(button: HTMLButtonElement): Promise<void> {
    const { request, toast, tr } = this.context;
    if (!confirm(tr('Forget this browser’s orders? This does not cancel any order or payment.'))) return;
    button.disabled = true;
    // A read begun before this point could still list the orders, so its reply no longer counts.
    this.revision++;
    try {
      await request(this.forgetAddress(), { method: 'POST', body: '{}' }).catch(async failure => {
        // Without an answer, the list tells. Once it is empty nobody can press again.
        if (isRefusal(failure)) throw failure;
        // If the list now reads empty, the request did its work and just the answer was lost. If
        // this read fails too, or orders remain, the first failure is shown.
        await this.refresh(true);
        if (this.hasFailed || this.rows.length) throw failure;
      });
    } catch (failure) {
      button.disabled = false;
      toast(tr((failure as Error).message), 'error');
      return;
    }
    this.forgetHere();
    try {
      // The time makes the value differ from the last one, which a storage event needs.
      localStorage.setItem(FORGOTTEN, String(Date.now()));
    } catch {
      // Other tabs then learn of it with their next read.
    }
    toast(tr('Orders forgotten on this device.'));
  }

  private forgetAddress(): string {
    return `/api/public/store/${encodeURIComponent(this.context.storePublicId)}/my-orders/forget`;
  }

  private forgetHere(): void {
    this.startOver();
    Object.assign(this, { rows: [], unpaidOrder: null, hasFailed: false });
    this.context.onForget();
    this.paint();
    this.schedule();
  }
}
