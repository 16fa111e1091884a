import type { DataOf } from '../requests/module-request';
import type { SyncResult } from '../requests/service/registers';
import type { BookkeepingLedger } from './bookkeeping';
import type { BirthdayBenefit } from './local-pricing';
import type { Coupon, MemberCardType, PointRules, Promotion, TopupPlan } from './member';
import type { PosData } from './pos-data';
import type { RegisterShift, ShiftSummary } from './register-shift';
import type { Boot } from './session';
import type { Epoch } from './values';

/** The device's report of its offline mode. Numbers may come as text. */
export type RemedyName = 'aside' | 'approve' | 'custom' | 'ticket' | 'drop' | 'give-back' | 'give-up';

export interface Refusal {
  message: string;
  /** In the device's queue. */
  entryId?: string;
  /** What was to be done, where it is no whole order. */
  what?: string;
  /** What helps, beside sending it again. */
  remedies?: RemedyName[];
  /** Sold and paid for: only the office can put right what is in its way. */
  needsOffice?: boolean;
  /** The bill that it is about, and the amount of the payment or of the bill. */
  bill?: { id: number; number: string; amount: number; isPayment?: boolean } | undefined;
}

export interface OfflineModeStatus {
  supported?: boolean;
  enabled?: boolean;
  /** The app switched it on by itself. */
  defaultEnabled?: boolean;
  deviceId?: string;
  /** The device's trusted time when it reported. */
  trustedNow?: Epoch;

  // the network
  networkAvailable?: boolean;
  internetAvailable?: boolean;
  /** "pos_server_verified": the device saw no network, but the service answered. */
  networkQuality?: string;

  // the saved copy and session
  snapshotAvailable?: boolean;
  snapshotSavedAt?: Epoch;
  storeId?: number | string | null;
  userId?: number | string | null;
  sessionAvailable?: boolean;
  offlineSessionActive?: boolean;

  // work that waits
  pendingOrders?: number | string;
  pendingMutations?: number | string;
  /** Both together. */
  pendingOperations?: number | string;
  /** Refused by the service, still stored. */
  failedOrders?: number | string;
  failedMutations?: number | string;
  /** Handed to the main register, not yet confirmed. */
  lanPending?: boolean;
  /** The device could not read its queues. */
  storageError?: unknown;

  // what the device can do; 1 when it can
  localDatabase?: number | string;
  localLan?: number | string;
  /** It hands out its queue of changes page by page. */
  pagedQueues?: number | string;
  localDeltas?: number | string;
  localRevisions?: number | string;
  sharedTablePlacement?: number | string;
  /** It sells only beside a main register. */
  deviceLite?: boolean;
}

/** The register's own view of its offline work. The record lasts as long as the page. */
export interface OfflineModeState {
  status: OfflineModeStatus | null;
  /** Page time at which `status` arrived. */
  clockReceivedAt?: number;
  /** The saved copy in use. */
  snapshot: OfflineSnapshot | null;
  /** Working without the service. */
  active: boolean;
  /** Working from the device's database, online too. */
  localFirst?: boolean;
  /** The last failure that no screen asked about. */
  lastError: string;

  // sending what was saved
  syncing: boolean;
  syncPromise: Promise<ReplayResult> | null;
  /** What went out last and failed, how often it has by now, and at which page time it got no answer: the rest waits for it. */
  firstInLine?: { id: string; reason: string; tries: number; silentAt?: number };
  /** What the service refused last, and why. */
  refusal?: Refusal;
  /** All that the device keeps of it, as last read. */
  refusals?: Refusal[];
  /** Whether none of it is this person's, in any outlet. */
  refusedToOthers?: boolean;
  /** The device's queue has changes that its copy of the outlet lacks. */
  copyLags?: boolean;
  /** Orders whose totals the service changed. */
  adjustments: OrderAdjustment[];
  mappings?: LocalIdMappings;
  mutationSaveQueue?: Promise<unknown>;
  /** User, outlet and company for whom the session is being renewed. */
  sessionRecovery?: { scope: string; pending: Promise<boolean> } | null;
  /** The service wants this person to sign in again: until then it gets nothing from here, and tells nothing. */
  sessionEnded?: boolean;
  syncRetry?: SyncRetry | null;
  /** A payment sends its own bill; nothing else may meanwhile. */
  checkoutReplay?: boolean;
  savedSyncCheck?: Promise<void> | null;
  /** What the service asks of this register. */
  requestedSyncCheck?: RequestedWork;
  lastRenderedSyncResult?: ReplayResult;
  /** The service's list of shifts has yet to take the place of the device's. */
  shiftsSettled?: boolean;
  /** Orders of which the device holds news back. */
  heldOrders?: Set<number>;
  localSyncTimer?: ReturnType<typeof setTimeout>;
  localSyncWake?: boolean;
  localRetryDelay?: number;

  // preparing the device's copy
  preparationAbort?: AbortController | null;
  localPreparePromise?: Promise<boolean> | null;
  localPrepareRetryAt?: number;
  localPrepareRetryDelay?: number;
  localPrepareRetryTimer?: ReturnType<typeof setTimeout>;
  /** A manual update waits for the network. */
  dataRefreshOnReconnect?: boolean;
  dataRefreshInFlight?: unknown;
  paymentSettingsSaveFailed?: boolean;

  // following the service's changes
  wantedRevision?: LocalRevision | null;
  remoteRevision?: LocalRevision | null;
  localCatchup?: Promise<unknown> | null;
  catchupRetry?: number;
  catchupTimer?: ReturnType<typeof setTimeout>;
  lastMaintenanceCheck?: number;
  /** What screens are reading from the database, by cache generation and question. */
  interactiveReads?: WeakMap<object, Map<string, Promise<object>>> | null;

  // the other registers of the outlet
  /** User id, ":" and outlet id. */
  lanAuthorizedBinding?: string;
  lanAuthExpires?: Epoch;
  lanAuthRetryAt?: number;
  lanNotice?: unknown;
  lanSeenRevision?: unknown;
  pullingLan?: unknown;
  reloadingLan?: unknown;

  /** Admin approvals given on the device, by token: what each allows. */
  approvals?: Record<string, { scope: string; [detail: string]: unknown }>;
  pricingError?: unknown;
}

/** What the service asked of one register and its person, and how far that is. */
export interface RequestedWork {
  storeId: number;
  userId: number;
  /** The service isn't asked before. */
  next: Epoch;
  inFlight: boolean;
  /** The service has not heard of this yet. */
  ack?: SyncResult;
  /** How much was sent for a request to synchronize. */
  sync?: { requestId: string; synced: number };
  completedCaptureId?: string;
  appUpdate?: {
    requestId: string;
    /** The app's last check when it was asked to look; a later one is the answer. */
    checkAfter?: Epoch;
    checks: number;
    /** The service knows that this register installs. */
    claimed: boolean;
    /** The app was told to. */
    asked?: boolean;
  };
}

/** What became of saved work that was sent to the service. */
export interface ReplayResult {
  /** Taken by the service. */
  synced: number;
  syncedOrders?: number;
  syncedMutations?: number;
  /** Refused by the service; they stay on the device. */
  failed?: number;
  /** Still on the device. */
  pending: number;
  /** The service could not be reached. */
  networkFailed?: boolean;
  /** The session has ended. */
  authFailed?: boolean;
  /** It could not run now. */
  deferred?: boolean;
}

/** When saved work goes out again by itself after a failure. */
export interface SyncRetry {
  storeId: number;
  userId: number;
  /** Milliseconds; it grows with each failure in a row. */
  delay: number;
  after: Epoch;
  /** The change that was refused last, and why: only refused changes wait then. */
  mutationId?: string;
  code?: string | undefined;
}

/** Where the service's records of the outlet stand. */
export interface LocalRevision {
  catalog: number;
  orders: number;
}

export interface OrderAdjustment {
  clientId: string;
  orderNumber: string;
  localTotal: number;
  serverTotal: number;
}

/**
 * The service's ids of records that the device made, by kind of record and local id.
 * `order_versions` holds the orders' last `update_time` instead.
 */
export type LocalIdMappings = Partial<
  Record<
    | 'orders'
    | 'order_lines'
    | 'order_versions'
    | 'register_shifts'
    | 'reservations'
    | 'seasonalPrices'
    | 'promotions'
    | 'member_card_accounts',
    Record<string, number>
  >
>;

/** The copy of an outlet that the device keeps. */
export interface OfflineSnapshot {
  schema: 1;
  binding: SnapshotBinding;
  savedAt: Epoch;
  /** It has the changes up to then, by the clock that they are stamped with. */
  changedUntil?: Epoch;
  storeId: number;
  boot: Boot;
  posData: PosData;

  // of a register that works from its own database
  localPricingProtocol?: 1;
  serverNow?: Epoch;
  _server_revision?: LocalRevision;
  _next_sequence?: number;
  _local_watermark?: unknown;
}

/** To whom a copy belongs. */
export interface SnapshotBinding {
  schema: 1;
  companyId: number;
  storeId: number;
  userId: number;
}

/** Screens beside the sale, saved for work without the service. */
export interface OfflineViews {
  binding?: SnapshotBinding;
  savedAt?: Epoch;
  promotions?: Promotion[];
  /** The list above really arrived. */
  promotionsLoaded?: boolean;
  birthdayBenefit?: BirthdayBenefit | null;
  memberPrograms?: {
    cards?: MemberCardType[];
    topupPlans?: TopupPlan[];
    coupons?: Coupon[];
    pointRules?: PointRules;
  };
  registerShifts?: RegisterShift[];
  /** What the person's open shift had come to when the register's database was made; the list above is read anew. */
  shiftBefore?: ShiftSummary;
  bookkeeping?: BookkeepingLedger;
  /** By period, and by period, ":" and anchor. */
  salesReports?: Record<string, DataOf<'GET /api/pos/reports/sales'> | undefined>;
  receivables?: DataOf<'GET /api/receivables'>;
  reservationConfig?: DataOf<'GET /api/reservation-availability'>;
  attendanceHistory?: DataOf<'GET /api/attendance/history'>;
  receiptProfile?: DataOf<'GET /api/receipt-profile'>;
  branding?: DataOf<'GET /api/branding'>;
}
