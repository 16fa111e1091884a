import type {
  Epoch,
  LocalChange,
  LocalIdMappings,
  OfflineModeStatus,
  OfflineSnapshot,
  Order,
  StoredMutation,
  StoredOrder,
} from '../../shared/records';

/** Some actions answer with the status itself, others hold it in `status`. */
export type StatusReply = OfflineModeStatus & { status?: OfflineModeStatus };

export type OfflineModeOptions = { enabled: true; snapshot: OfflineSnapshot; pin: string } | { enabled: false };

export interface SnapshotReply {
  snapshot?: OfflineSnapshot | null;
  status?: OfflineModeStatus;
}

/** Without them the whole queue is read. */
export interface QueuePage {
  offset?: number;
  limit?: number;
}

export interface OrderQueue {
  orders?: StoredOrder[];
  total?: number;
  status?: OfflineModeStatus;
}

export interface MutationQueue {
  mutations?: StoredMutation[];
  total?: number;
  status?: OfflineModeStatus;
}

export interface EnqueuedOrder {
  entry?: StoredOrder;
  status?: OfflineModeStatus;
  /** Another register's open bill holds the same table. */
  tableConflict?: { tableId: number | string; order: Pick<Order, 'id' | 'offline_client_id'> };
}

export interface EnqueuedMutation {
  entry?: StoredMutation;
  status?: OfflineModeStatus;
  /** A main register took the change over the LAN; `changes` is what it made of it. */
  lanAccepted?: boolean;
  changes?: LocalChange[];
  /** The bill of the table changed in the meantime. */
  tableAppendRejected?: boolean;
}

/** What the service made of a queued entry. */
export interface Resolution {
  mappings?: LocalIdMappings;
  projection?: LocalChange[];
}

export interface PinCheck {
  pin: string;
  userId: number;
  storeId: number;
}

export interface OfflineSessionState {
  active: boolean;
  /** At most 300 characters. */
  reason: string;
}

/** The ticket that is just being placed, so that a stop of the app loses nothing. */
export interface PlacementDraft {
  state: 'prepared' | 'placed';
  clientId: string;
  capturedAt: Epoch;
  key: string;
  storeId: number;
  userId: number;
  cart: unknown[];
  meta: unknown;
  draftId?: string | null;
  draftScope?: unknown;
  draftRevision?: number | null;
}
