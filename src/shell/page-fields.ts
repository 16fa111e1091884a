import type { OrderPush, OrderPushStatus } from '../orders/live/order-push';
import type { AdminApproval, OrderEvent, PosData } from '../shared/records';
import type { CashierCheck, PeerCredential } from '../shared/requests/service/registers';

type Timer = ReturnType<typeof setTimeout>;

/** Values that several subsystems share but that no module gets to see. What one file needs stays in that file. */
export interface PageValues {
  // shell
  /** Navigations begun, and the last one that was drawn to its end. */
  routeRequest: number;
  routeCompleted: number;
  posFullscreenEnabled: boolean;
  /** Bookkeeping of timed reads, by cache generation. */
  posRequestCache: WeakMap<object, Map<string, TimedRead>>;

  /** Who saw the application shell last. */
  lastUserId: number | null;

  // register/catalog
  posRenderRequest: number;
  posOrderSelectionRequest: number;
  /** The register data that is on screen. */
  posViewDataContext: PaintedData | null;
  nativeImagePrefetchKey: string;
  nativeImageManifestRevision: string;

  // register/ticket
  /** An admin's leave to change the register's settings. */
  posSettingsApproval: AdminApproval | null;
  posSettingsApprovalTimer: Timer | null;
  /** When somebody last touched the page; the register locks by it. */
  registerLastActivity: number;
  /** Dishes that were named, since the sign-in, as having no kitchen printer; each with its outlet. */
  unprintedDishes: Set<string>;

  // offline
  zazavevoPresence: LitePresence;
  /** Writes of the saved copy queue up here; sign-out waits for the last. */
  offlineSnapshotWrites: Promise<unknown>;
  /** Register data that waits to be written to the saved copy. */
  pendingOfflineSnapshot: { data: PosData; readAt: number; storeId: number; userId: number; cache: object } | null;
  /** The background download of the saved copy. */
  offlinePreparation: Promise<unknown> | null;

  // orders
  orderPushController: OrderPush | null;
  orderPushConnection: OrderPushStatus;
  nativeOrderStreamStoreId: number | null;
  outletSyncTimer: Timer | null;
  posLiveRefreshTimer: Timer | null;
  orderPushBannerState: { event: OrderEvent; title: string; body: string; expiresAt: number } | null;
  /** Sounds the alerts of a register in a browser. */
  orderPushAudio: AudioContext | null;
  /** Audio time at which the last queued tone ends. */
  orderPushSoundEnds: number;
  /** The tones of each customer order that still sound. */
  qrOrderAlarmTones: Map<OrderEvent, Pick<OscillatorNode, 'stop'>[]>;
  paymentSettingsSyncRevision: number;
  /** Approved customer orders that are being printed. */
  qrPrintPending: Set<string>;
  /** Customer orders that came meanwhile are being printed, or fetched. */
  qrPrintCatchUpPending: boolean;
  qrCatchUpPending: boolean;

  // backoffice/reports
  /** Dashboards begun; only the newest is drawn. */
  dashboardRenderRequest: number;
}

export interface TimedRead {
  pending?: Promise<unknown> | null;
  begunAt: number;
  expiresAt: number;
  signal?: AbortSignal | null;
}

export interface PaintedData {
  data: PosData;
  cache: object;
  storeId: number;
  userId: number;
  offline: boolean;
  /** 0 when unknown. */
  accessCheckedAt?: number;
  menuAccessScope?: string;
}

/** What a register that depends on a main register knows of it. */
export interface LitePresence {
  status: LitePresenceStatus | null;
  pending: Promise<LitePresenceStatus | undefined> | null;
  checkedAt: number;
  /** User id, ":" and outlet id of the last check. */
  binding: string;
  /** The app's alone: no screen shows it, no log has it. */
  peerCredential: PeerCredential | null;
  serverReached: boolean;
  /** Oldest first. */
  logs: { at: number; message: string }[];
  detailsOpen: boolean;
}

/** The last answer of the service, or of the device that asked its main register. */
export interface LitePresenceStatus extends Partial<CashierCheck> {
  // of the device
  reason?: string;
  /** The main register answers over the local network. */
  mainReachable?: boolean;
  hostDeviceId?: string;
  /** For requests that the main register relays. */
  proof?: string;
}
