import { every } from '../../shared/page/every';
import { draw, html, raw } from '../../shared/page/html';
import type { Boot } from '../../shared/records';
import { RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import { ageText, isLate, minutesSince, orderCard } from './board-cards';
import { boardFrame } from './board-frame';
import { type BoardOrder, isShown, type KitchenOrder, listOf, statusAddress } from './board-orders';
import { boardRequest } from './board-request';
import { type BoardLanguage, type BoardName, boardTitle, copy, isBoardLanguage, short } from './board-texts';
import { type CardGrid, cardGrid, type GridCard } from './card-grid';

const READ_EVERY_MS = 15_000;
const TOAST_MS = 2_800;
const LANGUAGE_KEY = 'zavpos_language';
const OLDER_LANGUAGE_KEY = 'zav-pos-language';
/** The outlet that this screen showed last: whoever signs in at it next works there. */
const OUTLET_KEY = 'kuvo.board-outlet';
/** Steps that say of all dishes that they are made. */
const MADE = ['ready', 'completed'];

type BoardSession = Pick<Boot, 'user' | 'stores' | 'session'>;

/** The board that the page is marked as. */
export function startWorkBoard(): void {
  new WorkBoard(document.body).start();
}

/** Reads its orders again and again, and moves them on. */
class WorkBoard {
  private readonly board: BoardName;
  private readonly outlets: HTMLSelectElement;
  private readonly languages: HTMLSelectElement;
  private readonly grid: CardGrid;
  private language = storedLanguage();
  private session: BoardSession | undefined;
  /** It stands in the address: a screen on the wall shows the same outlet when it starts again. */
  private store = Number(new URLSearchParams(location.search).get('store'));
  private orders: BoardOrder[] = [];
  private readonly busy = new Set<number>();
  private reading = 0;
  private newest = Promise.resolve();
  private hideToast: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly page: HTMLElement) {
    this.board = page.dataset['board'] as BoardName;
    draw(page, boardFrame(this.board));
    this.outlets = this.find<HTMLSelectElement>('#board-store');
    this.languages = this.find<HTMLSelectElement>('#board-language');
    this.grid = cardGrid(this.find('#board-orders'), () => requestAnimationFrame(() => this.tellWhatIsBelow()));
  }

  start(): void {
    this.bindHead();
    this.bindOrders();
    this.keepReading();
    this.applyTexts();
    void this.readSession();
  }

  private bindHead(): void {
    this.find('#board-exit').addEventListener('click', event => {
      if ((event.currentTarget as HTMLElement).dataset['copy'] !== 'signOut') return;
      event.preventDefault();
      this.signOut();
    });
    this.outlets.addEventListener('change', () => {
      this.showOutlet(Number(this.outlets.value));
      void this.readOrders();
    });
    this.languages.addEventListener('change', () => {
      this.language = this.languages.value as BoardLanguage;
      localStorage.setItem(LANGUAGE_KEY, this.language);
      this.applyTexts();
      void this.readSession();
    });
    this.find('#board-refresh').addEventListener('click', () => void this.readAgain());
  }

  private bindOrders(): void {
    this.find('#board-orders').addEventListener('scroll', () => this.tellWhatIsBelow(), { passive: true });
    document.addEventListener('click', ({ target }) => {
      const button = (target as Element).closest<HTMLButtonElement>('[data-next]');
      if (button && !button.disabled) void this.moveOn(button);
    });
  }

  private keepReading(): void {
    every(READ_EVERY_MS, this.find('#board-orders'), () => void this.readAgain());
    addEventListener('online', () => void this.readAgain());
    // What slept shows old orders until it has read anew.
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState !== 'visible') return;
      this.looksLive(false);
      void this.readAgain();
    });
  }

  private applyTexts(): void {
    const { language, board } = this;
    for (const element of this.page.querySelectorAll<HTMLElement>('[data-copy]'))
      element.textContent = copy(language, element.dataset['copy']!);
    document.documentElement.lang = language;
    document.title = boardTitle(language, board);
    this.languages.value = language;
    this.languages.setAttribute('aria-label', short(language, 'language'));
    this.outlets.setAttribute('aria-label', short(language, 'store'));
  }

  /** Without a session there are no outlets to ask for: a board that was switched on before its network starts over. */
  private readAgain(): Promise<void> {
    return this.session ? this.readOrders() : this.readSession();
  }

  private async readSession(): Promise<void> {
    try {
      this.session = await boardRequest<BoardSession>('/api/bootstrap', this.language);
    } catch (failure) {
      this.looksLive(false);
      return this.say(failure, 'readLost');
    }
    const mode = workMode(this.session);
    if (mode !== 'backoffice' && mode !== this.board)
      return location.assign(mode === 'cashier' ? '/app#pos' : `/${mode}.html`);
    // The office would send them back here: what they can do is leave.
    this.find('#board-exit').dataset['copy'] = mode === this.board ? 'signOut' : 'backoffice';
    this.offerOutlets(this.session);
    this.applyTexts();
    await this.readOrders();
  }

  private offerOutlets({ stores, session }: BoardSession): void {
    // Whoever comes from the office has chosen an outlet there.
    const shownLast = Number(localStorage.getItem(OUTLET_KEY));
    const wanted = [this.store, session?.selected_store_id, shownLast, stores[0]?.id];
    this.showOutlet(wanted.find(each => stores.some(({ id }) => id === each)) ?? 0);
    const names = stores.map(({ id, name }) => html`<option value="${id}">${name}</option>`);
    draw(this.outlets, html`${raw(names)}`);
    this.outlets.value = String(this.store);
  }

  private showOutlet(store: number): void {
    this.store = store;
    history.replaceState(history.state, '', `?store=${store}`);
    try {
      localStorage.setItem(OUTLET_KEY, String(store));
    } catch {
      // A full storage leaves it in the address alone.
    }
  }

  /** Only the newest read is drawn: a slow one may still be that of another outlet. Who waits, waits for that one. */
  private readOrders(): Promise<void> {
    this.newest = this.readNumber(++this.reading);
    return this.newest;
  }

  private async readNumber(number: number): Promise<void> {
    try {
      const { data } = await boardRequest<{ data: BoardOrder[] }>(listOf(this.board, this.store), this.language);
      if (number !== this.reading) return this.newest;
      this.orders = data.filter(order => isShown(this.board, order));
      this.looksLive(true);
      this.paint();
    } catch (failure) {
      if (number !== this.reading) return this.newest;
      this.looksLive(false);
      this.say(failure, 'readLost');
    }
  }

  private paint(): void {
    const { board, language, orders, session, store } = this;
    const outlet = session?.stores.find(({ id }) => id === store)?.name ?? '';
    this.find('#board-caption').textContent = `${orders.length} ${short(language, 'active')} · ${outlet}`;
    const nothing = copy(language, board === 'kitchen' ? 'emptyKitchen' : 'emptyDelivery');
    this.grid.show(
      orders.map(order => this.cardOf(order)),
      html`<div class="empty"><h2>${nothing}</h2><p>${copy(language, 'autoRefresh')}</p></div>`,
    );
  }

  private cardOf(order: BoardOrder): GridCard {
    const { board, language } = this;
    const minutes = minutesSince(order);
    const state = {
      board,
      language,
      mapSearch: this.page.dataset['mapSearch'] ?? '',
      busy: this.busy.has(order.id),
      // What is ready wants nothing more from the kitchen.
      late: board === 'kitchen' && order.status !== 'ready' && isLate(minutes),
    };
    return {
      id: order.id,
      version: JSON.stringify([order, state]),
      markup: named => orderCard(order, state, named),
      age: ageText(language, minutes),
    };
  }

  /** A screen on the wall has no scrollbar, and nobody to scroll it. */
  private tellWhatIsBelow(): void {
    const host = this.find('#board-orders');
    const end = host.getBoundingClientRect().bottom;
    const count = [...host.children].filter(card => end > 0 && card.getBoundingClientRect().top >= end).length;
    const line = this.find('#board-below');
    line.hidden = !count;
    line.textContent = `+${count} ${short(this.language, 'below')}`;
  }

  private async moveOn(button: HTMLButtonElement): Promise<void> {
    const id = this.grid.pressed(button);
    const order = this.orders.find(order => order.id === id);
    if (!order || this.busy.has(order.id)) return;
    const status = button.dataset['next']!;
    this.busy.add(order.id);
    this.paint();
    try {
      if (MADE.includes(status) && (await this.hasOtherDishes(order))) this.say(null, 'changed');
      else {
        await boardRequest(statusAddress(this.board, order.id), this.language, { method: 'PATCH', body: { status } });
        // Reads that began before this change don't know of it; the one that follows does.
        this.orders = this.orders.map(order => (order.id === id ? { ...order, status } : order));
      }
      this.busy.delete(order.id);
      this.paint();
      await this.readOrders();
    } catch (failure) {
      const isAnswered = isRefusal(failure);
      if (isAnswered) this.say(failure, 'changeLost');
      // It has gone on elsewhere, or the answer got lost.
      await this.readOrders();
      this.busy.delete(order.id);
      this.paint();
      // Pressed once more, an order that has moved on after all would go a step too far.
      const isWhereItWas = this.orders.some(one => one.id === id && one.status === order.status);
      if (!isAnswered && isWhereItWas) this.say(failure, 'changeLost');
    }
  }

  /** What came to it since the board was read is on no card yet: nobody has made that. */
  private async hasOtherDishes(order: BoardOrder): Promise<boolean> {
    const { data } = await boardRequest<{ data: BoardOrder[] }>(listOf(this.board, this.store), this.language);
    const now = data.find(({ id }) => id === order.id);
    return !!now && dishesOf(now) !== dishesOf(order);
  }

  private signOut(): void {
    boardRequest('/auth/logout', this.language, { method: 'POST' }).then(
      () => location.assign('/login'),
      failure => this.say(failure, 'changeLost'),
    );
  }

  private say(failure: unknown, lost: string): void {
    const toast = this.find('#board-toast');
    toast.textContent = failure instanceof RequestError ? failure.message : copy(this.language, lost);
    toast.hidden = false;
    clearTimeout(this.hideToast);
    this.hideToast = setTimeout(() => (toast.hidden = true), TOAST_MS);
  }

  private looksLive(isLive: boolean): void {
    this.page.classList.toggle('offline', !isLive);
  }

  private find<Found extends HTMLElement>(selector: string): Found {
    return this.page.querySelector<Found>(selector)!;
  }
}

function dishesOf(order: BoardOrder): string {
  return JSON.stringify((order as KitchenOrder).lines);
}

function storedLanguage(): BoardLanguage {
  const code = localStorage.getItem(LANGUAGE_KEY) ?? localStorage.getItem(OLDER_LANGUAGE_KEY);
  return isBoardLanguage(code) ? code : 'en';
}

/** Only staff are held to one way of working. */
function workMode({ user }: BoardSession): string {
  if (user.role !== 'staff') return 'backoffice';
  return !user.work_mode || user.work_mode === 'auto' ? 'cashier' : user.work_mode;
}
