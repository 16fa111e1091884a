import { html, type Markup, nodesOf, raw } from '../../shared/page/html';
import { partsAfter, patchElement, patchNode } from '../../shared/page/patch';
import type { PosData } from '../../shared/records';
import { restoreOrderPushBanner } from '../../shell/alerts/order-alert-preferences';
import { androidPosHost } from '../../shell/android-host';
import { maybeCelebrateBirthdayOrder } from '../../shell/dialogs/birthday-celebration';
import { $, $$ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { updateStoreClock } from '../../shell/texts/store-clock';
import { bindPosFullscreenControls } from '../../shell/window/pos-fullscreen';
import { devices, framework, offline } from '../../subsystems';
import { checkNativeImageManifest } from '../catalog/pictures/picture-manifest';
import { prefetchPosCatalogImages } from '../catalog/pictures/picture-prefetch';
import { warmAndroidRegisterCatalog } from '../data/catalog-warm-up';
import { cashierShell } from '../frame/register-frame';
import { cashierViewAllowed } from '../frame/register-views';
import { requestCartPreview } from '../ticket/prices/cart-preview';
import { afterPosPaint } from './after-paint';
import { type Drawing, yieldsToCashier } from './drawing';
import { startOutletCopy } from './opening/offline-copy-preparation';
import { type FramedScreen, screenOf } from './screen';

/** Their ticket, or their floor, has the dock in it. */
const WITH_DOCK = ['catalog', 'sale', 'tables'];

/** Puts a view into the register's frame. `actions` stand in the title bar. */
export function paintInFrame(view: string, content: Markup, title: string, actions?: Markup): void {
  const host = $('#main-content')!;
  // Somebody may be writing in a field that stays.
  const isPatched = isShown(host, view) && 'patch' in screenOf(view);
  if (view !== 'catalog' && !isPatched) globalThis.NalvoHtmlKeyboard?.dismissForBack();
  drawFrame(host, view, content, title, actions);
  globalThis.VezERIR18a?.syncSwitchers(host);
  restoreOrderPushBanner();
  bindPosFullscreenControls();
  updateStoreClock();
}

const TOP = '.cashier-stage > .cashier-worktop';

/** What each frame on the page shows. */
const views = new WeakMap<Element, string>();

const isShown = (host: Element, view: string) => !!host.firstElementChild && views.get(host.firstElementChild) === view;

/** Tools and title bar stay on the page and take over what differs, as does a view that is drawn again. */
function drawFrame(host: Element, view: string, content: Markup, title: string, actions?: Markup): void {
  // The orders have a title bar of their own.
  const isReady = view === 'orders' ? isShown(host, view) : !!$(TOP, host);
  const shown = isReady ? host.firstElementChild : null;
  const parts = partsAfter(shown);
  const drawn = nodesOf(cashierShell(view, content, title, actions, WITH_DOCK.includes(view), parts.named));
  if (shown) patchFrame(shown, drawn.firstElementChild!, view);
  else host.replaceChildren(drawn);
  const frame = host.firstElementChild!;
  parts.remember(frame);
  views.set(frame, view);
}

function patchFrame(shown: Element, next: Element, view: string): void {
  shown.className = next.className;
  patchNode(shown.firstElementChild!, next.firstElementChild!);
  const [stage, nextStage] = [shown.lastElementChild as HTMLElement, next.lastElementChild!];
  stage.className = nextStage.className;
  stage.inert = false;
  const [top, nextTop] = [$(TOP, shown), $(TOP, next)];
  if (top) patchElement(top, nextTop!);
  const [old, drawn] = [below(stage, top), below(nextStage, nextTop)];
  const [shownView, nextView] = [old, drawn].map(nodes => nodes.find(node => node instanceof Element)!);
  const { patch } = screenOf(view) as Partial<FramedScreen>;
  // A word in the place of the view, such as that it may not be opened, has another class.
  if (patch && shownView!.classList[0] === nextView!.classList[0]) patch(shownView!, nextView!);
  else {
    for (const node of old) node.remove();
    stage.append(...drawn);
  }
}

/** The view itself, and what may stand under it. */
function below(stage: Element, top: Element | null): ChildNode[] {
  const nodes = [...stage.childNodes];
  return top ? nodes.slice(nodes.indexOf(top) + 1) : nodes;
}

export function drawUnavailable(): void {
  const copy = 'Your role does not allow this action. Choose an available tool.';
  paintInFrame(
    state.posView,
    html`<section class="card">${raw(framework.empty(tr('Access unavailable'), tr(copy)))}</section>`,
    'Register',
  );
}

interface View {
  /** As the address led to it at this outlet. */
  view: string;
  data: PosData;
  /** The register opens with its floor; the catalog wasn't read. */
  catalogMissing: boolean;
}

/** Draws a view of the register's data, and then sees to what could wait until it is on the screen. */
export async function drawInFrame(drawing: Drawing, { view, data, catalogMissing }: View): Promise<void> {
  const screen = screenOf(view) as FramedScreen;
  const content = screen.content(data, drawing);
  // Most views are ready at once, and on the screen before anything else happens.
  const markup = typeof content === 'string' ? content : await content;
  if (!drawing.isCurrent() || yieldsToCashier(drawing)) return;
  const returnToField = noteField();
  const scrollBack = drawing.background ? noteScrolling() : null;
  paintInFrame(view, markup, screen.title());
  setTimeout(() => maybeCelebrateBirthdayOrder(data), 0);

  const { isCurrent, signal } = drawing;
  const isOnline = () => !state.offlineMode.active && !offline.localFirstEnabled();
  const afterPaint = (work: () => unknown) => afterPosPaint(() => void (isCurrent() && work()));
  if (catalogMissing && mayWarmCatalog()) afterPaint(() => isOnline() && warmAndroidRegisterCatalog(signal));
  screen.bind?.(data, drawing);
  globalThis.NalvoPosOperations?.mount({ view, data, signal });
  // The ticket may have come back from a draft, or with another member.
  if (view === 'catalog' && state.cart.length && !state.offlineMode.active) void requestCartPreview();
  if (androidPosHost()) {
    afterPaint(() => isOnline() && startOutletCopy(data).catch(noteSilentFailure));
    afterPaint(() => drawing.isWanted() && devices.refreshNativeBarcodeScannerStatus(false));
    if (view === 'catalog' && !state.offlineMode.active) afterPaint(() => drawing.isWanted() && fetchPictures(data));
  }
  scrollBack?.();
  returnToField();
  const search = view === 'catalog' && data.cashierProfile.behavior.quick_order === true;
  if (search) $('#pos-search')?.focus({ preventScroll: true });
}

/** Notes the field in which somebody writes: they go on there when the view is drawn anew under their hands. */
function noteField(): () => void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement) || !field.id || !field.closest('#main-content')) return () => {};
  const { id, selectionStart, selectionEnd } = field;
  return () => {
    // A word that is still being composed would end with a new selection.
    if (document.activeElement === field) return;
    const again = document.getElementById(id) as HTMLInputElement | null;
    again?.focus({ preventScroll: true });
    if (again && selectionStart !== null) again.setSelectionRange(selectionStart, selectionEnd);
  };
}

function mayWarmCatalog(): boolean {
  return can('orders', 'create') && can('items') && cashierViewAllowed('catalog');
}

function fetchPictures(data: PosData): void {
  if (state.offlineMode.active) return;
  void checkNativeImageManifest();
  prefetchPosCatalogImages(data);
}

/** Notes how far the lists of a view are scrolled: they return there when it is drawn anew under the cashier's eyes. */
export function noteScrolling(): () => void {
  const host = $('#main-content')!;
  const scrolled = $$('*', host).filter(({ scrollTop, className }) => scrollTop > 0 && className);
  const places = scrolled.map(list => {
    const alike = host.getElementsByClassName(list.className);
    return { alike, place: [...alike].indexOf(list), top: list.scrollTop };
  });
  return () => {
    for (const { alike, place, top } of places) if (alike[place]) alike[place].scrollTop = top;
  };
}
