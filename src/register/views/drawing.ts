import { isFingerDown } from '../../shared/page/steady-list';
import { $ } from '../../shell/dom';
import { noteOwner, noteVisit } from '../../shell/late-replies';
import { catalogGeneration } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { orders } from '../../subsystems';
import { isPosCatalogView } from './view-resolution';

export interface DrawingOptions {
  /** Reads go past what is cached. */
  force: boolean;
  /** The view is drawn from what is loaded. */
  local: boolean;
  /** Something changed elsewhere: the cashier's own work goes first. */
  background: boolean;
  signal: AbortSignal | null;
  /** What was chosen of a dish when somebody asked for the drawing. */
  dish: Element | null;
  /** How many lines the ticket had then. */
  lines: number;
}

export const dishInHand = (): Element | null => $('#cashier-product-editor');

/** One run of the dispatcher: what it was asked for, and whether it is still wanted. */
export interface Drawing extends Readonly<DrawingOptions> {
  /** The view in the address. */
  readonly view: string;
  /** The cache generation in which its reads began: what others have done since isn't in them. */
  readonly cache: object;
  /** Nobody asked for another view, or for this one again. */
  isCurrent(): boolean;
  /** And the outlet, person and data are still those that its reads began with. */
  isWanted(): boolean;
  /** The cashier has opened a dish since: the next guest's, while what the last one paid is still being read. */
  isOvertakenByDish(): boolean;
  /** What is read from now on belongs to the outlet, person and data of now. */
  startReading(): void;
}

export function beginDrawing(options: DrawingOptions): Drawing {
  const run = ++page.posRenderRequest;
  const sameVisit = noteVisit(options.signal);
  const isCurrent = () => page.posRenderRequest === run && sameVisit();
  // What is drawn again gets no newer by it.
  let cache = (options.local && page.posViewDataContext?.cache) || state.cache;
  let stillHere = noteData();
  return {
    ...options,
    view: state.posView,
    get cache() {
      return cache;
    },
    isCurrent,
    isWanted: () => isCurrent() && stillHere(),
    isOvertakenByDish() {
      const dish = dishInHand();
      const isNew = !!dish && dish !== options.dish;
      return showsCatalog() ? isNew : beginsByItself() && (isNew || isSelling(options.lines));
    },
    startReading() {
      // Reads that began beside the access check still count when only orders have changed.
      if (!stillHere()) ({ cache } = state);
      stillHere = noteData();
    },
  };
}

/**
 * Other registers place orders all the time: a view that the cashier waits for is drawn all the same, and again soon
 * after. Any other change overtakes it.
 */
export function noteData(): () => boolean {
  const sameOwner = noteOwner();
  const generation = catalogGeneration();
  return () => sameOwner() && catalogGeneration() === generation;
}

/**
 * For a view that can be read anew while it is being read, asked before each reading: what was asked for later never gives way
 * to an older answer, whose figures lack what was done since.
 */
export function answersInOrder(): () => () => boolean {
  let begun = 0;
  let drawn = 0;
  return () => {
    const own = ++begun;
    return () => {
      if (own < drawn) return false;
      drawn = own;
      return true;
    };
  };
}

const showsCatalog = () => isPosCatalogView(state.posView, state.cashierProfile, state.posData);

/** After a payment, the next order begins at the bare address. Whoever goes back there brings their goods along. */
const beginsByItself = () => location.hash === '#pos';

/** The last guest's catalog is still there, and the next one's goods were scanned in it. */
const isSelling = (before: number) => state.cart.length > before && !!$('#pos-search');

/** What was begun there goes on there. */
function stayInCatalog(): void {
  history.replaceState(history.state, '', '#pos/catalog');
  state.posView = 'catalog';
}

/** A live change waits while the cashier has something in hand, and comes back by itself. */
export function yieldsToCashier({ background, isOvertakenByDish }: Drawing): boolean {
  const waits = background ? isFingerDown() || orders.posLiveInputFocused() : isOvertakenByDish();
  if (!waits) return false;
  if (!background && !showsCatalog()) stayInCatalog();
  orders.refreshPosFromLiveEvent();
  return true;
}

/** Runs for which the cashier waits. */
let awaited = 0;

export async function whileCashierWaits(draw: () => Promise<unknown>): Promise<unknown> {
  awaited += 1;
  try {
    return await draw();
  } finally {
    awaited -= 1;
  }
}

/** A live change must not take the place of a view that the cashier asked for. */
export async function unlessCashierWaits(draw: () => Promise<unknown>): Promise<unknown> {
  if (!awaited) return draw();
  orders.refreshPosFromLiveEvent();
  return undefined;
}
