import type { PosData } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import type { ApiError } from '../../shell/request/api-error';
import { page, state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { framework, offline, orders } from '../../subsystems';
import { takeProfile } from '../data/cashier-profile';
import { news } from '../data/news';
import { posData } from '../data/pos-data';
import { finishUnheardDeeds } from '../deeds/sent-deeds';
import { cashierViewAllowed } from '../frame/register-views';
import { ensureSalesTypeSelection } from '../ticket/channel/ticket-sales-type';
import { resumeInterruptedPlacement } from '../ticket/drafts/resume-draft';
import { mayHaveArrived } from '../ticket/placing/placement-identity';
import { finishUnheardOrders } from '../ticket/placing/unheard-orders';
import { requestCartPreview } from '../ticket/prices/cart-preview';
import { followMenuPrices, tellGoneTable } from '../ticket/prices/reprice-cart';
import { beginTicket, nextGuest } from '../ticket/ticket-in-hand';
import { isPlacing } from '../ticket/ticket-state';
import {
  beginDrawing,
  type Drawing,
  type DrawingOptions,
  dishInHand,
  noteData,
  unlessCashierWaits,
  whileCashierWaits,
  yieldsToCashier,
} from './drawing';
import { checkAccess, goOffline, type Opening } from './opening/opening';
import { canReusePosViewData, canShowLoadedPosView, notePaintedData, takeLoadedPosData } from './opening/painted-data';
import { productsReleased } from './press-guard';
import { posMenuAccessScope } from './register-view-utilities';
import { type FramedScreen, screenOf } from './screen';
import { posViewDataReady } from './view-data-ready';
import { drawInFrame, drawUnavailable } from './view-painting';
import { hasLostItsTable, isPosCatalogView, resolvedView } from './view-resolution';

/**
 * Draws the register's current view. `local` asks to draw it from what is loaded, where that will do; `background` that
 * a live change must not disturb the cashier. False when this person may not open the register.
 */
export async function renderPOS(
  force = false,
  local = false,
  background = false,
  signal: AbortSignal | null = state.posNavigationController?.signal ?? null,
  startup = true,
): Promise<unknown> {
  if (local && !force) takeLoadedPosData();
  const inHand = { dish: dishInHand(), lines: state.cart.length };
  const draw = () =>
    drawCurrentView({ force, local: !force && mayDrawLocally(local), background, signal, ...inHand }, startup);
  return background ? unlessCashierWaits(draw) : whileCashierWaits(draw);
}

/**
 * The view isn't drawn anew while something stands in the search field, which can be hours. The guest would pay prices
 * that the ticket doesn't show.
 */
export async function priceBehindSearch(): Promise<void> {
  const isCurrent = noteData();
  if (!state.cart.length || !isSearching()) return;
  try {
    const data = await posData(false, false, null, true);
    if (!data || !isCurrent() || !isSearching() || !mayReprice()) return;
    state.posData = data;
    followMenuPrices();
    news.ticketPriced();
    await requestCartPreview();
  } catch {
    console.warn('Ticket pricing synchronization failed.');
  }
}

function isSearching(): boolean {
  return state.route === 'pos' && !!$<HTMLInputElement>('#pos-search')?.value && orders.posLiveInputFocused();
}

/** After a change that was saved and told: red words about its reading would make people do it again. */
export async function drawSaved(force = true): Promise<void> {
  try {
    await renderPOS(force);
  } catch (failure) {
    if ((failure as ApiError).status === 401) throw failure;
    orders.refreshPosFromLiveEvent();
  }
}

async function drawCurrentView(options: DrawingOptions, startup: boolean): Promise<unknown> {
  const drawing = beginDrawing(options);
  const knownCheck = drawing.local ? (page.posViewDataContext?.accessCheckedAt ?? 0) : 0;
  const asksService = !drawing.local && !state.offlineMode.active;
  const opening = asksService ? await checkAccess(drawing, startup) : { checkedAt: knownCheck };
  if (!opening) return false;
  if (!drawing.isCurrent() || yieldsToCashier(drawing)) return undefined;
  if (!state.storeId) return framework.renderNoStore();

  void offline.refreshZazaVevoPresence();
  globalThis.NalvoPrint?.configure({ storeId: state.storeId, userId: state.boot!.user.id }, toast);
  if (!cashierViewAllowed(drawing.view)) return drawUnavailable();

  drawing.startReading();
  const sameOwner = noteOwner();
  // A change was saved or delivered meanwhile, and what was read is out of date. Nobody else would draw the view.
  const startOver = () => {
    if (drawing.isCurrent() && sameOwner()) return drawCurrentView({ ...options, local: false }, startup);
    // The cashier's own press was drawn from what was loaded before.
    return drawing.background ? orders.refreshPosFromLiveEvent() : undefined;
  };
  const worksOffline = state.offlineMode.active && !drawing.local;
  if (worksOffline) await takeSavedCopy();
  if (!drawing.isWanted()) return startOver();
  const screen = screenOf(drawing.view);
  if ('draw' in screen) {
    const drawn = await screen.draw(drawing, opening.reads?.isUsable() ? opening.reads : undefined);
    // What the service knows prints without the register's data, too.
    if (asksService && !offline.localFirstEnabled() && drawing.isCurrent()) finishInterruptedPrints();
    return drawn;
  }

  const data = worksOffline || drawing.local ? state.posData! : await loadData(drawing, opening);
  if (!drawing.isWanted()) return startOver();
  if (!posViewDataReady(data)) throw stillPreparing();
  const isShown = await drawView(drawing, data, opening);
  return isShown || drawing.isWanted() ? undefined : startOver();
}

/** A session that was just reopened on the device also shows what it has, before anybody is asked. */
function mayDrawLocally(asked: boolean): boolean {
  const { posData: data, posView: view } = state;
  if (view === 'members' && (data?.membersComplete === false || data?.screenDataOnly)) return false;
  // Combos that are still on their way reach only the drawing that asked for them.
  const lacksCombos = view === 'catalog' && data?.catalogComplete === false;
  if (asked && !lacksCombos && (canReusePosViewData() || canShowLoadedPosView())) return true;
  if (!state.apkResumePending || !posViewDataReady(data) || data.reservationsScreenOnly) return false;
  return data.ordersComplete !== false || isPosCatalogView(view, data.cashierProfile, data);
}

async function takeSavedCopy(): Promise<void> {
  state.posData = await offline.offlinePosData();
}

/** The register's data for the view; null when nobody waits for it any more. */
async function loadData(drawing: Drawing, opening: Opening): Promise<PosData | null> {
  try {
    const data = await readData(drawing, opening);
    if (!state.offlineMode.active) return data;
  } catch (failure) {
    if (!(state.offlineMode.active ? drawing.isCurrent() : drawing.isWanted())) return null;
    if (!state.offlineMode.active) await goOffline(failure);
  }
  // The network failed on the way.
  if (!drawing.isCurrent()) return null;
  await takeSavedCopy();
  drawing.startReading();
  return state.posData!;
}

async function readData(drawing: Drawing, { access, reads }: Opening): Promise<PosData | null> {
  const { force, signal } = drawing;
  if (reads?.data && reads.isUsable()) {
    try {
      const data = await reads.data;
      if (data || !drawing.isWanted()) return data ?? null;
    } catch (failure) {
      const signedInAnew = (failure as ApiError).status === 401 && !state.offlineMode.active;
      if (!signedInAnew || !drawing.isWanted()) throw failure;
    }
  }
  return posData(force, false, access, true, signal);
}

function stillPreparing(): Error {
  const message = tr(
    'The register is still preparing its menu and tables. Please wait a moment, then retry. Your saved data is kept.',
  );
  return Object.assign(new Error(message), { code: 'POS_DATA_PREPARING' });
}

/** False when what was read doesn't hold any more, or the cashier's own work goes first. */
async function drawView(drawing: Drawing, loaded: PosData, { reads, checkedAt, coldFloor }: Opening): Promise<boolean> {
  const asked = screenOf(drawing.view) as FramedScreen;
  const data = asked.complete ? await asked.complete(loaded, drawing, reads) : loaded;
  // What this cashier has just pressed is there for the next finger; what comes later must not move under one.
  if (!drawing.local || drawing.background) await productsReleased();
  if (!data || !drawing.isWanted() || yieldsToCashier(drawing)) return false;

  const scopeBefore = page.posViewDataContext?.menuAccessScope ?? '';
  state.posData = data;
  if (data.reservationsScreenOnly) takeProfile(data.cashierProfile);
  else state.cashierProfile = data.cashierProfile;
  if (hasLostItsTable(drawing, data)) {
    location.replace('#pos/tables');
    return true;
  }
  const view = resolvedView(drawing.view, data);
  if (view === 'catalog' && isInAddress(drawing)) leaveSelectedBill();
  ensureSalesTypeSelection(data);
  const scope = drawing.local ? scopeBefore : posMenuAccessScope();
  notePaintedData(data, drawing.cache, checkedAt, data.reservationsScreenOnly ? '' : scope);
  // What others have ordered since may be on its way: this drawing took its place.
  if (drawing.local && drawing.cache !== state.cache) orders.refreshPosFromLiveEvent();

  if (view === 'catalog' && mayReprice()) {
    followMenuPrices();
    tellGoneTable(data);
  }
  const catalogMissing = !!coldFloor && !drawing.force && !drawing.background;
  await drawInFrame(drawing, { view, data, catalogMissing });
  if (drawing.isCurrent()) finishInterruptedWork();
  return true;
}

/** The address changes a moment before its view: whoever opens a bill there while this one is drawn keeps it. */
function isInAddress({ view }: Drawing): boolean {
  return view === (location.hash.split('/')[1] || 'sale');
}

/** A bill was open at the side of the floor: only "Add items" has what is sold now go there, so the ticket is a new one. */
function leaveSelectedBill(): void {
  const { cashierTableOrder, editingOrderId, cart } = state;
  if (cashierTableOrder && !editingOrderId && !cart.length && !isPlacing()) beginTicket(nextGuest());
}

let isOpened = false;

/** What the page was doing when it went away the last time, or when this person did. */
function finishInterruptedWork(): void {
  finishInterruptedPrints();
  if (isOpened) return;
  isOpened = true;
  void finishUnheardOrders();
  void resumeInterruptedPlacement();
}

function finishInterruptedPrints(): void {
  globalThis.NalvoPrint?.resume?.(toast);
  void finishUnheardDeeds();
}

function mayReprice(): boolean {
  const { submittingOrder, checkoutOpening } = state;
  return !submittingOrder && !checkoutOpening && !mayHaveArrived();
}
