/*
 * Types the messages that go to the device's register database and the link between registers, and
 * the answers that come back. `LocalPosActions` gives each action a pair, the request's fields
 * first and the reply's second, and the two generic types at the end pick their half by the
 * action's name. A new outlet copy is written in a fixed order: `begin` hands out a generation,
 * `part` brings rows under it and `commit` closes it. Reading goes from `manifest`, which gives
 * the header and section sizes, to `page`.
 */
import type {
  Boot,
  Epoch,
  LocalChange,
  LocalIdMappings,
  LocalRevision,
  OfflineModeStatus,
  OfflineSnapshot,
  Order,
} from '../../shared/records';
import type { DeviceGrant } from '../../shared/requests/service/registers';
import type { PlacementDraft } from './saved-work';

/** An outlet copy without its lists; those travel as sections. */
export type LocalCopyHeader = Omit<OfflineSnapshot, 'posData'> & { posData: object; _local_parts_format?: 2 };

/** Rows by the name of their section. */
export type SectionSizes = Record<string, number>;

/**
 * Orders and mutations travel through the same actions, so the `id` alone would not tell which of
 * the two is meant.
 */
type EntryName = { kind: 'order' | 'mutation'; id: string };
type Page = { offset: number; limit: number };
/**
 * Adds no field when it is joined to the action: `LocalPosRequest<'manifest'>` comes down to `{
 * action: 'manifest' }`.
 */
type Nothing = Record<never, never>;

/** The operations of the device's register database and of the link between registers, by their `action`. */
export interface LocalPosActions {
  // the saved copy of the outlet
  manifest: [
    Nothing,
    { available?: boolean; header?: LocalCopyHeader; sections?: SectionSizes; generation?: string | number },
  ];
  /**
   * The generation lets a reader compare these rows with the manifest it started from, in case the
   * copy was replaced between two pages.
   */
  page: [{ section: string } & Page, { rows?: unknown[]; generation?: string | number }];
  projections: [Page, { changes?: LocalChange[] }];
  begin: [{ header: LocalCopyHeader; sections: SectionSizes }, { generation: string | number }];
  /**
   * The `offset` places the rows in their section, so that a long section can be split over
   * several parts.
   */
  part: [{ generation: string | number; section: string; offset: number; rows: unknown[] }, Nothing];
  commit: [{ generation: string | number }, OfflineModeStatus];

  // orders and shifts
  watermark: [Nothing, { revision: number }];
  order: [{ id: string }, { order?: Order | null }];
  /**
   * `working` is the literal `true`, so a request that leaves it out or sets it to false does not
   * compile.
   */
  orders: [Page & { working: true }, { orders?: Order[] }];
  history: [
    { query: Record<string, unknown> & { timezone: string; openOnly: boolean } },
    { data?: Order[]; meta?: unknown },
  ];
  'shift-summary': [{ start: Epoch; end: Epoch; operatorId: number }, { data?: Record<string, unknown> }];

  // the ticket that is being placed
  draft: [Nothing, { draft?: PlacementDraft | null }];
  'save-draft': [{ draft: PlacementDraft }, { placed?: boolean }];

  // what the service says
  mappings: [Nothing, { mappings?: LocalIdMappings }];
  'remote-revision': [{ value?: LocalRevision }, { revision?: LocalRevision | null }];
  'remote-changes': [{ changes: LocalChange[]; watermark: number }, { changes?: LocalChange[] }];
  'remote-order': [{ order: Order; watermark: number }, { applied?: boolean; order?: Order }];
  'rebind-session': [{ boot: Boot }, Nothing];
  'mark-attempt': [EntryName, Nothing];

  // the other registers of the outlet
  'lan-identity': [Nothing, { publicKey?: string }];
  'lan-authorize': [{ authorization: DeviceGrant }, Nothing];
  'lan-authorization': [Nothing, { userId?: number; storeId?: number; expires?: Epoch }];
  'lan-prepare': [{ boot: Boot }, Nothing];
  'lan-forward': [EntryName, { request?: object }];
  'lan-ready': [
    Nothing,
    { ready?: boolean; mainReachable?: boolean; hostDeviceId?: string; reason?: string; proof?: string },
  ];
  'lan-retry': [Nothing, Nothing];
  'lan-pull': [Nothing, { retry?: boolean; revision?: unknown; catalogChanged?: boolean }];
  'lan-notice': [{ id: string }, Nothing];
  'lan-proxy': [{ request: LanRequest }, { httpStatus: number; body: unknown }];
}

export interface LanRequest {
  method: string;
  path: string;
  body: Record<string, unknown>;
  /** Only "X-POS-Admin-Approval" and "X-POS-Print-Transport". */
  headers: Record<string, string>;
}

/**
 * For 'order' this gives `{ action: 'order' } & { id: string }`; a field of another action is a
 * compile error in an object literal.
 */
export type LocalPosRequest<Action extends keyof LocalPosActions> = { action: Action } & LocalPosActions[Action][0];
export type LocalPosReply<Action extends keyof LocalPosActions> = LocalPosActions[Action][1];
