import type { KitchenRevision, Order } from '../../shared/records';
import { newUuid } from '../../shared/uuid';
import type { ReceiptData } from '../document/receipt-data';

const STATUSES = ['pending', 'printing', 'sent', 'failed', 'interrupted'] as const;

export type PrintJobStatus = (typeof STATUSES)[number];

/** Whose jobs: those of one person in one outlet. */
export interface PrintOwner {
  userId?: number | null | undefined;
  storeId?: number | null | undefined;
}

/** A job as it is listed and kept: without what it prints. */
export interface PrintJob {
  id: string;
  /** Negative for an order that the device made. */
  orderId: number;
  orderNumber: string;
  storeId: number | null;
  userId: number | null;
  type: string;
  /** The print plan. */
  routeId: string | null;
  registerKitchen: boolean;
  printerName: string;
  /** Empty for all that the document takes. */
  lineIds: number[];
  status: PrintJobStatus;
  error: string | null;
  time: number;
  updatedTime: number;
  /** The job that repeats this one; "requested" while that one is being made. */
  retriedBy: string | null;
  /** It prints kitchen changes, which aren't kept. */
  requiresSelection: boolean;
  /** It prints data that the register gave along. */
  offline: boolean;
  /** The kitchen has the order under this number. */
  kitchenNumber?: string | undefined;
  /** Its printers are still to be found: those for its lines. */
  search: 'lines' | null;
  /** Where its dishes are by now, if their bill was split or merged before it printed. */
  places?: PrintPlace[] | undefined;
  /** The browser's tab, which stays the same after a reload. */
  tab: string;
}

/** Lines of a bill. */
export type PrintPlace = Pick<PrintJob, 'orderId' | 'orderNumber' | 'lineIds'>;

/** One line of a bill. */
export interface DishPlace {
  orderId: number;
  orderNumber: string;
  lineId: number;
}

export interface ListedPrintJob extends PrintJob {
  canRetry: boolean;
}

export interface PrintJobOptions extends PrintOwner {
  orderNumber?: string | null | undefined;
  printerName?: string | null | undefined;
  routeId?: string | null | undefined;
  lineIds?: readonly number[] | undefined;
  /** Prints on this register's own kitchen printer. */
  registerKitchen?: boolean | undefined;
  /** What to print instead of what the service knows of the order. */
  data?: ReceiptData | null | undefined;
  /** Makes that anew: by the time that somebody tries again, the printer may have another address. */
  renewData?: (() => ReceiptData | undefined) | undefined;
  /** The kitchen changes to print. */
  selection?: KitchenRevision | null | undefined;
  /** The job can't be repeated without its selection. */
  requiresSelection?: boolean | undefined;
  /** Finds the printers first. `order` is what the caller knows of it. */
  search?: PrintJob['search'] | undefined;
  kitchenNumber?: PrintJob['kitchenNumber'];
  places?: PrintJob['places'];
  order?: Order | undefined;
}

/** The reason is that of a failure, which the message has too. */
export type PrintNotice = (message: string, kind: 'error', reason?: string) => void;

/** What the main page does for the queue. */
export interface PrintHelper {
  /** Answers what enqueues the job's tickets, or why nobody can tell their printers yet. Fails when nobody will. */
  find(job: PrintJob, order: Order | undefined): Promise<Found>;
  /** The data of a job from before this page, unless the service has them. */
  renew(job: PrintJob): ReceiptData | undefined;
}

export type Found = { print: () => void } | { reason: string };

/** A job of this page, with what it prints until that is done. */
export interface LiveJob {
  record: PrintJob;
  data: ReceiptData | null;
  renewData?: PrintJobOptions['renewData'];
  selection: KitchenRevision | null;
  notify: PrintNotice;
  order?: Order | undefined;
  /** What the last search for its printers finds. */
  found?: Promise<Found | Error>;
  searches?: number;
}

/** Empty when nobody, or no outlet, is known; such jobs are never stored. */
export function ownerKey({ userId, storeId }: PrintOwner): string {
  return Number(userId) > 0 && Number(storeId) > 0 ? `${Number(userId)}.${Number(storeId)}` : '';
}

export function newJob(
  id: string,
  orderId: number,
  type: string,
  notify: PrintNotice,
  options: PrintJobOptions,
): LiveJob {
  const { data = null, selection = null, lineIds = [], registerKitchen, requiresSelection, search = null } = options;
  const time = Date.now();
  const record: PrintJob = {
    id,
    orderId: Number(orderId),
    orderNumber: String(options.orderNumber ?? '').slice(0, 100),
    storeId: Number(options.storeId) || null,
    userId: Number(options.userId) || null,
    type: String(type),
    routeId: options.routeId || null,
    registerKitchen: registerKitchen === true,
    printerName: String(options.printerName ?? '').slice(0, 120),
    lineIds: [...lineIds],
    status: 'pending',
    error: null,
    time,
    updatedTime: time,
    retriedBy: null,
    requiresSelection: !!selection || requiresSelection === true,
    offline: !!data || !(Number(orderId) >= 1),
    kitchenNumber: options.kitchenNumber,
    search,
    places: options.places,
    tab: tabId(),
  };
  return { record, data, renewData: options.renewData, selection, notify, order: options.order };
}

/** Where a job's dishes are after some have moved; nothing when none of them has. */
export function placesAfter(
  { orderId, orderNumber, lineIds, places = [{ orderId, orderNumber, lineIds }] }: PrintJob,
  movedTo: (orderId: number, lineId: number) => DishPlace[] | undefined,
): PrintPlace[] | undefined {
  const now = new Map<number, PrintPlace>();
  let isMoved = false;
  for (const place of places) {
    for (const lineId of place.lineIds) {
      const moved = movedTo(place.orderId, lineId);
      isMoved ||= !!moved;
      for (const { lineId: id, ...bill } of moved ?? [{ ...place, lineId }]) {
        const there = now.get(bill.orderId) ?? { ...bill, lineIds: [] };
        there.lineIds.push(id);
        now.set(bill.orderId, there);
      }
    }
  }
  return isMoved ? [...now.values()] : undefined;
}

export function canRetry({ record, data, selection }: LiveJob): boolean {
  const { status, retriedBy, requiresSelection, orderId, search } = record;
  const ended = status === 'failed' || status === 'interrupted';
  return ended && !retriedBy && (!requiresSelection || !!selection) && (orderId >= 1 || !!data || !!search);
}

const TAB = 'kuvo.print-tab';

/** The tablet has one page, which may also end with the app. */
export function tabId(): string {
  if (document.documentElement.dataset['posBridgeHost'] === 'android') return 'tablet';
  try {
    const id = sessionStorage.getItem(TAB) ?? newUuid();
    sessionStorage.setItem(TAB, id);
    return id;
  } catch {
    return '';
  }
}

export function newestFirst(jobs: Iterable<LiveJob>): LiveJob[] {
  return [...jobs].reverse().sort((one, other) => other.record.time - one.record.time);
}

/** For what comes out of a storage that other versions also write. */
export function isPrintJob(entry: unknown): entry is PrintJob {
  const { id, status } = (entry ?? {}) as Partial<PrintJob>;
  return !!id && STATUSES.includes(status as PrintJobStatus);
}
