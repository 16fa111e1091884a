import { every } from '../../shared/page/every';
import { draw, html, raw } from '../../shared/page/html';
import type { Boot } from '../../shared/records';
import { RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import { ageText, isLate, minutesSince, orderCard } from './board-cards';
import { boardFrame } from './board-frame';
import { type BoardOrder, isShown, listOf, statusAddress } from './board-orders';
import { boardRequest } from './board-request';
import { type BoardLanguage, type BoardName, boardTitle, copy, isBoardLanguage, short } from './board-texts';
import { cardGrid, type GridCard } from './card-grid';

const READ_EVERY_MS = 15_000;
const TOAST_MS = 2_800;
const LANGUAGE_KEY = 'zavpos_language';
const OLDER_LANGUAGE_KEY = 'zav-pos-language';

type BoardSession = Pick<Boot, 'user' | 'stores'>;

/** The board that the page is marked as: it reads its orders again and again, and moves them on. */
export function startWorkBoard(): void {
  const page = document.body;
  const board = page.dataset['board'] as BoardName;
  draw(page, boardFrame(board));
  const find = <Found extends HTMLElement>(selector: string) => page.querySelector<Found>(selector)!;
  const [outlets, languages] = [find<HTMLSelectElement>('#board-store'), find<HTMLSelectElement>('#board-language')];
  const grid = cardGrid(find('#board-orders'), () => requestAnimationFrame(tellWhatIsBelow));

  let language = storedLanguage();
  let session: BoardSession | undefined;
  let store = 0;
  let orders: BoardOrder[] = [];
  const busy = new Set<number>();
  let reading = 0;
  let hideToast: ReturnType<typeof setTimeout> | undefined;

  function say(failure: unknown, lost: string): void {
    const toast = find('#board-toast');
    toast.textContent = failure instanceof RequestError ? failure.message : copy(language, lost);
    toast.hidden = false;
    clearTimeout(hideToast);
    hideToast = setTimeout(() => (toast.hidden = true), TOAST_MS);
  }

  const looksLive = (isLive: boolean) => page.classList.toggle('offline', !isLive);

  async function readSession(): Promise<void> {
    try {
      session = await boardRequest<BoardSession>('/api/bootstrap', language);
    } catch (failure) {
      looksLive(false);
      return say(failure, 'readLost');
    }
    const mode = workMode(session);
    if (mode !== 'backoffice' && mode !== board)
      return location.assign(mode === 'cashier' ? '/app#pos' : `/${mode}.html`);
    // The office would send them back here: what they can do is leave.
    find('#board-exit').dataset['copy'] = mode === board ? 'signOut' : 'backoffice';
    const { stores } = session;
    if (!stores.some(({ id }) => id === store)) store = stores[0]?.id ?? 0;
    const names = stores.map(({ id, name }) => html`<option value="${id}">${name}</option>`);
    draw(outlets, html`${raw(names)}`);
    outlets.value = String(store);
    applyTexts();
    await readOrders();
  }

  /** Only the newest read is drawn: a slow one may still be that of another outlet. */
  async function readOrders(): Promise<void> {
    const number = ++reading;
    try {
      const { data } = await boardRequest<{ data: BoardOrder[] }>(listOf(board, store), language);
      if (number !== reading) return;
      orders = data.filter(order => isShown(board, order));
      looksLive(true);
      paint();
    } catch (failure) {
      if (number !== reading) return;
      looksLive(false);
      say(failure, 'readLost');
    }
  }

  function paint(): void {
    const outlet = session?.stores.find(({ id }) => id === store)?.name ?? '';
    find('#board-caption').textContent = `${orders.length} ${short(language, 'active')} · ${outlet}`;
    const mapSearch = page.dataset['mapSearch'] ?? '';
    const cards = orders.map((order): GridCard => {
      const minutes = minutesSince(order);
      const state = {
        board,
        language,
        mapSearch,
        busy: busy.has(order.id),
        // What is ready wants nothing more from the kitchen.
        late: board === 'kitchen' && order.status !== 'ready' && isLate(minutes),
      };
      const version = JSON.stringify([order, state]);
      return {
        id: order.id,
        version,
        markup: named => orderCard(order, state, named),
        age: ageText(language, minutes),
      };
    });
    const nothing = copy(language, board === 'kitchen' ? 'emptyKitchen' : 'emptyDelivery');
    grid.show(cards, html`<div class="empty"><h2>${nothing}</h2><p>${copy(language, 'autoRefresh')}</p></div>`);
  }

  /** A screen on the wall has no scrollbar, and nobody to scroll it. */
  function tellWhatIsBelow(): void {
    const host = find('#board-orders');
    const end = host.getBoundingClientRect().bottom;
    const count = [...host.children].filter(card => end > 0 && card.getBoundingClientRect().top >= end).length;
    const line = find('#board-below');
    line.hidden = !count;
    line.textContent = `+${count} ${short(language, 'below')}`;
  }

  async function moveOn(button: HTMLButtonElement): Promise<void> {
    const id = grid.pressed(button);
    const order = orders.find(order => order.id === id);
    if (!order || busy.has(order.id)) return;
    const status = button.dataset['next']!;
    busy.add(order.id);
    paint();
    try {
      await boardRequest(statusAddress(board, order.id), language, { method: 'PATCH', body: { status } });
      // Reads that began before this change don't know of it; the one that follows does.
      orders = orders.map(order => (order.id === id ? { ...order, status } : order));
      busy.delete(order.id);
      paint();
      await readOrders();
    } catch (failure) {
      const isAnswered = isRefusal(failure);
      if (isAnswered) say(failure, 'changeLost');
      // It has gone on elsewhere, or the answer got lost.
      await readOrders();
      busy.delete(order.id);
      paint();
      // Pressed once more, an order that has moved on after all would go a step too far.
      if (!isAnswered && orders.some(one => one.id === id && one.status === order.status)) say(failure, 'changeLost');
    }
  }

  function applyTexts(): void {
    for (const element of page.querySelectorAll<HTMLElement>('[data-copy]'))
      element.textContent = copy(language, element.dataset['copy']!);
    document.documentElement.lang = language;
    document.title = boardTitle(language, board);
    languages.value = language;
    languages.setAttribute('aria-label', short(language, 'language'));
    outlets.setAttribute('aria-label', short(language, 'store'));
  }

  find('#board-exit').addEventListener('click', event => {
    if ((event.currentTarget as HTMLElement).dataset['copy'] !== 'signOut') return;
    event.preventDefault();
    boardRequest('/auth/logout', language, { method: 'POST' }).then(
      () => location.assign('/login'),
      failure => say(failure, 'changeLost'),
    );
  });
  outlets.addEventListener('change', () => {
    store = Number(outlets.value);
    void readOrders();
  });
  languages.addEventListener('change', () => {
    language = languages.value as BoardLanguage;
    localStorage.setItem(LANGUAGE_KEY, language);
    applyTexts();
    void readSession();
  });
  // Without a session there are no outlets to ask for: a board that was switched on before its network starts over.
  const readAgain = () => (session ? readOrders() : readSession());
  find('#board-orders').addEventListener('scroll', tellWhatIsBelow, { passive: true });
  find('#board-refresh').addEventListener('click', () => void readAgain());
  document.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-next]');
    if (button && !button.disabled) void moveOn(button);
  });
  every(READ_EVERY_MS, find('#board-orders'), () => void readAgain());
  addEventListener('online', () => void readAgain());
  // What slept shows old orders until it has read anew.
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'visible') return;
    looksLive(false);
    void readAgain();
  });
  applyTexts();
  void readSession();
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
