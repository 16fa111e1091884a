import type { Order, PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { offlineFindOrder } from '../offline-data';
import type { ChangeLog } from './change-log';

export type Fields = Record<string, unknown>;

/** A write that the device applies at once, to the register data that it has. */
export interface OfflineChange {
  data: PosData;
  /** Of the record that the address names. */
  id: number;
  /** As the service will get it. */
  body: Readonly<Fields>;
  capturedAt: number;
  mutationId: string;
  /** For the record that the change creates. */
  localId: number;
  /** Hands out a saved record for changing: as it is now, it can be put back. */
  edit: ChangeLog['edit'];
}

/** In the form of the service's. */
export interface ChangeReply<Data> {
  data: Data;
}

/** What a request says of itself, not of the record. */
const REQUEST_FIELDS = [
  'admin_approval_token',
  'local_admin_approval',
  'expected_update_time',
  'expected_offline_operation_id',
];

/** The fields of the record that a request sends. */
export function recordFields(body: Readonly<Fields>): Fields {
  return Object.fromEntries(Object.entries(body).filter(([name]) => !REQUEST_FIELDS.includes(name)));
}

/** Marks a record that the change touched. */
export function stamp({ capturedAt }: OfflineChange) {
  return { update_time: capturedAt, offline_pending: true };
}

/** A new record of the fields that were sent, with `own` fields of its maker. */
export function createdRecord<Row>(change: OfflineChange, own: Partial<Row> = {}): Row {
  const { body, localId, capturedAt, mutationId } = change;
  const marks = { create_time: capturedAt, ...stamp(change), offline_mutation_id: mutationId };
  return { id: localId, ...recordFields(body), ...own, ...marks } as Row;
}

/** Lays the fields that were sent over their record; nothing when the device doesn't have it. */
export function changedRecord<Row extends { id: number }>(
  rows: readonly Row[] | undefined,
  change: OfflineChange,
): Row | undefined {
  const row = savedRow(rows, change.id);
  return row && Object.assign(change.edit(row), recordFields(change.body), stamp(change));
}

/** What was made here has another id since the service's row took its place; an open page still knows the first. */
export function savedRow<Row extends { id: number }>(rows: readonly Row[] | undefined, id: number): Row | undefined {
  const since = Object.values(state.offlineMode.mappings ?? {}).find(ids => ids[id])?.[id];
  return rows?.find(row => Number(row.id) === id) ?? rows?.find(row => Number(row.id) === since);
}

/** The bill that the address names, for changing. */
export function namedOrder({ id, edit }: OfflineChange): Order | undefined {
  const order = offlineFindOrder(id);
  return order && edit(order);
}

/** Stands in for a record that the device doesn't have. */
export function unknownRecord<Row>({ id, body }: OfflineChange): Row {
  return { id, ...recordFields(body), offline_pending: true } as Row;
}

/** The list itself stays: the saved copy has it too. */
export function putFirst<Row>(rows: Row[] | undefined, row: Row): Row[] {
  rows?.unshift(row);
  return rows ?? [row];
}
