/*
 * Keeps the customer's page up to date with two things: the bill snapshot and the outlet's
 * library. Snapshots are read from storage at the start and then come by broadcast channel, app
 * event or storage event, all through `receive`, which drops foreign and older ones. The library
 * is fetched apart from them by `updateLibrary`. Both end in `render`, which chooses between the
 * bill and the idle show. The shell has to be drawn first, because the other steps look up their
 * elements in it.
 */
import { Maximize } from 'lucide';
import { every } from '../../shared/page/every';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { nameScreenLanguage, screenText as t } from '../../shared/texts/public-screen-texts';
import type { BridgeEventDetail } from '../android/bridge-connection';
import type { CustomerDisplaySnapshot } from '../bridge-records';
import { billView, clockTime } from './customer-bill';
import { createIdleShow } from './idle-show';
import type { PublicLibrary } from './idle-slides';
import { keepLibrary, keptLibrary, readLibrary } from './public-library';

/**
 * Also the name that a normalized snapshot carries when the register gave none, so `render` reads
 * it as no name; the two texts must stay equal.
 */
const PRODUCT = 'Kuvo POS';
const PRODUCT_LOGO = '/assets/logo.svg';
/** The screen stays on for weeks, and the office changes its slides meanwhile. */
const READ_AGAIN_MS = 60_000;

/** The screen that faces the customer: the bill while it is paid, the outlet's slides at any other time. */
export function startCustomerDisplay(): void {
  nameScreenLanguage();
  const screens = globalThis.NalvoScreenManager;
  // The script that sets the screen manager has to run before this one; without it the page stays
  // empty.
  if (!screens) return;
  const root = document.querySelector<HTMLElement>('#customer-display-root')!;
  const part = <Part extends HTMLElement>(name: string) => root.querySelector<Part>(`[data-display="${name}"]`)!;

  // Empty when the address names no outlet. The first message with a `store_key` then fills it,
  // and after that it stays the same.
  let storeKey = storeKeyOf(location.pathname);
  let library: PublicLibrary | null = keptLibrary(storeKey);
  let snapshot: CustomerDisplaySnapshot = screens.readCustomerView(localStorage, storeKey);

  draw(root, displayShell());
  // Holds on to the body element, so the shell must not be drawn again after this.
  const idleShow = createIdleShow(part('body'), screens.customerIdleSlides);
  part('full-screen').addEventListener('click', toggleFullScreen);
  // An outlet's picture may be gone.
  root.addEventListener('error', ({ target }) => showProductLogo(target as HTMLImageElement), true);
  // Shows the stored bill or the kept slides at once, without waiting for the network.
  render();
  void updateLibrary();
  every(READ_AGAIN_MS, null, () => root.classList.contains('idle') && updateLibrary());

  try {
    new BroadcastChannel(screens.channelName(storeKey)).addEventListener('message', ({ data }) => receive(data));
  } catch {
    // The other roads remain.
  }
  addEventListener('pos-bridge', event => {
    const { type, payload } = (event as CustomEvent<BridgeEventDetail>).detail;
    if (type === 'customer-display-update') receive(payload);
  });
  // The browser sends this event to the other pages of the origin, not to the one that wrote. The
  // key is worked out at each event because `storeKey` may be filled in later.
  addEventListener('storage', ({ key, newValue }) => {
    if (key === screens.customerKey(storeKey)) receive(storedSnapshot(newValue, storeKey));
  });

  /** The same bill may come by several roads, and late on a slow one: an older one never replaces a newer. */
  function receive(received: unknown): void {
    if (typeof received !== 'object' || received === null) return;
    const given = received as Partial<CustomerDisplaySnapshot>;
    if (!storeKey && given.store_key) {
      storeKey = String(given.store_key);
      library = keptLibrary(storeKey);
      void updateLibrary();
    }
    // A message that names no outlet is taken as this outlet's own.
    if (given.store_key && given.store_key !== storeKey) return;
    const next = screens!.normalizeCustomerSnapshot(given);
    // With a bill of time 2000 on the screen, one of 1000 is dropped and another of 2000 replaces
    // it. A message without a usable time was stamped with the present one by the normalizing.
    if (next.updated_at < snapshot.updated_at) return;
    snapshot = next;
    render();
  }

  async function updateLibrary(): Promise<void> {
    // The outlet may become known while the request runs; an answer for the earlier key is then
    // thrown away.
    const readFor = storeKey;
    const read = await readLibrary(readFor);
    // A failed read leaves the present library and its kept copy as they are.
    if (!read?.store || readFor !== storeKey) return;
    library = read;
    keepLibrary(storeKey, read);
    const { brand_name, name } = read.store;
    part<HTMLImageElement>('logo').alt = logoOf(read).alt_text || brand_name || name || PRODUCT;
    render();
  }

  function render(): void {
    // Without a bill, the register may tell no name.
    const name = [snapshot.store_name, library?.store?.name].find(given => given && given !== PRODUCT) ?? PRODUCT;
    const logo = snapshot.store_logo_url || logoOf(library).url || PRODUCT_LOGO;
    part('store-name').textContent = name;
    showPicture(part('logo'), logo);

    // A bill without lines has nothing to look over, so it counts as idle too.
    const idle = snapshot.stage === 'idle' || !snapshot.lines.length;
    root.classList.toggle('idle', idle);
    if (idle) {
      // May be called at each render: the show goes on undisturbed while these values stay equal.
      idleShow.run({ storeKey, name, logo, library });
      return;
    }
    // Must come before the bill is drawn, or a waiting timer would put the next slide over it.
    idleShow.stop();
    draw(part('body'), billView(snapshot));
    part('updated').textContent = t('Updated {time}', clockTime(snapshot.updated_at));
  }
}

/** The last part of an address such as /customer-display/OUTLET. */
function storeKeyOf(path: string): string {
  // `/customer-display/a%20b` gives `a b`, and `/customer-display/` gives an empty key. A broken
  // percent sign makes the decoding throw, which also ends in an empty key.
  if (!path.startsWith('/customer-display/')) return '';
  try {
    return decodeURIComponent(path.split('/').filter(Boolean).slice(1).pop() ?? '');
  } catch {
    return '';
  }
}

function storedSnapshot(text: string | null, storeKey: string): unknown {
  // A removed entry means that the bill is gone. Having no time of its own, it gets the present
  // one and so replaces the bill shown.
  if (text === null) return { stage: 'idle', store_key: storeKey };
  try {
    return JSON.parse(text);
  } catch {
    // `receive` ignores this, so unreadable text leaves the screen unchanged.
    return undefined;
  }
}

function logoOf(library: PublicLibrary | null): { url?: string; alt_text?: string } {
  const logo = library?.logo;
  return typeof logo === 'string' ? { url: logo } : (logo ?? {});
}

function showPicture(image: HTMLImageElement, address: string): void {
  // Compares the attribute as written, since the `src` property gives back the full address and
  // would differ from a path each time.
  if (image.getAttribute('src') !== address) image.src = address;
}

function showProductLogo(image: HTMLImageElement): void {
  // The listener hears failures of anything inside the root. When the product logo itself fails,
  // `showPicture` finds the same address and does nothing, so no loop starts.
  if (image.localName === 'img') showPicture(image, PRODUCT_LOGO);
}

async function toggleFullScreen(): Promise<void> {
  try {
    await (document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen());
  } catch {
    // The page stays as it is.
  }
}

/** What stands around the bill. */
function displayShell(): Markup {
  // `part` finds elements by these `data-display` names; a name changed here must be changed there
  // too.
  return html`<header class="display-head">
      <img data-display="logo" src="${PRODUCT_LOGO}" alt="Kuvo POS">
      <div class="display-name"><strong data-display="store-name">Kuvo POS</strong><span>${t('Customer order review')}</span></div>
      <span class="display-live">${t('Live')}</span>
      <button type="button" class="button plain icon-only" data-display="full-screen" title="${t('Enter full screen')}" aria-label="${t('Enter full screen')}">${raw(icon(Maximize))}</button>
    </header>
    <div class="display-body" data-display="body"></div>
    <footer class="display-foot">
      <span>${t('Powered by Kuvo POS')}</span>
      <span data-display="updated">${t('Waiting for register')}</span>
    </footer>`;
}
