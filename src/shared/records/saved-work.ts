import type { Order, OrderPayload } from './order';
import type { Epoch } from './values';

/** An order that the device keeps until the service has it. */
export interface QueuedOrder {
  clientId: string;
  capturedAt: Epoch;
  payload: OrderPayload;
  /** The order as the device made it. */
  localOrder: Order;
  /** The table's open bill may be another register's. */
  sharedTablePlacement?: true;
}

/** A change that the device keeps until the service has it. */
export interface QueuedMutation {
  mutationId: string;
  capturedAt: Epoch;
  storeId: number;
  request: SavedRequest;
  /** The reply that the screen got, in the form of the service's; `given` is what guests gave, where less of it is booked. */
  optimistic?: { data?: unknown; before?: object; given?: number; [member: string]: unknown } | null;
  /** The order's `update_time` before the change. */
  baseVersion?: Epoch;
  projection?: LocalChange[];
  tablePlacement?: TablePlacement;
}

export interface SavedRequest {
  method: string;
  path: string;
  body: Record<string, unknown>;
}

/** A new ticket whose lines go to the open bill of its table. */
export interface TablePlacement {
  /** The ticket's. */
  clientId: string;
  tableId: number | string;
  orderId: number;
}

/** One change to the register data. */
export interface LocalChange {
  /** "data." or "views." and the name of a member. */
  section: string;
  /** The row's id as text, or "$" for the whole member. */
  key: string;
  /** Nothing takes the row away. */
  value?: unknown;
}

/** What the device adds to each entry that it keeps. */
export interface QueueMarks {
  deviceId: string;
  storeId: number;
  userId: number;
  /** On work of or for another register. */
  lan?: { command?: { deviceId?: string } } | null;
  /** Why the service has refused it: the register's own note, of which the app knows nothing. */
  refused?: string;
}

export type StoredOrder = QueuedOrder & QueueMarks;
export type StoredMutation = QueuedMutation &
  QueueMarks & {
    /** Rises with every change of this device. */
    sequence: number;
  };
