import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import type { LocalChange, Order, StoredMutation, StoredOrder } from '../../src/shared/records';

/** An order of the register's database. */
export interface OrderRow {
  /** The saved copy that it belongs to. */
  generation: string;
  id: string;
  order: Order;
  /** 1 for an open bill; the others have nothing, and aren't in its index. */
  open?: 1;
  created: number;
  updated: number;
  /** The service's time of the newest form that it told; 0 for an order that it doesn't know. */
  version: number;
  /** The number of the last write. */
  writtenAt: number;
}

/** An order that was placed here, or a change that was made here, until the service has it. */
export interface WorkRow {
  kind: 'order' | 'mutation';
  id: string;
  entry: StoredOrder | StoredMutation;
  state: 'waiting' | 'refused';
  /** The records that it changed: "data.orders 805". */
  touches: string[];
}

/** A record other than an order that is newer than the saved copy. */
export interface ChangeRow extends LocalChange {
  writtenAt: number;
  madeHere: boolean;
}

/** What the tablet keeps, in tables. */
export interface DeviceTables extends DBSchema {
  records: { key: string; value: unknown };
  orders: {
    key: [generation: string, id: string];
    value: OrderRow;
    indexes: {
      open: [string, number];
      created: [string, number];
      updated: [string, number];
      written: [string, number];
    };
  };
  work: {
    key: number;
    value: WorkRow;
    indexes: { id: [string, string]; kind: string; state: [string, string]; touches: string };
  };
  changes: { key: [section: string, key: string]; value: ChangeRow; indexes: { written: number } };
}

let opening: Promise<IDBPDatabase<DeviceTables>> | undefined;

export function deviceDatabase(): Promise<IDBPDatabase<DeviceTables>> {
  opening ??= openDB<DeviceTables>('sandbox-device', 2, {
    upgrade(tables, before) {
      if (!before) tables.createObjectStore('records');
      const orders = tables.createObjectStore('orders', { keyPath: ['generation', 'id'] });
      for (const name of ['open', 'created', 'updated'] as const) orders.createIndex(name, ['generation', name]);
      orders.createIndex('written', ['generation', 'writtenAt']);
      const work = tables.createObjectStore('work', { autoIncrement: true });
      work.createIndex('id', ['kind', 'id']);
      work.createIndex('kind', 'kind');
      work.createIndex('state', ['kind', 'state']);
      work.createIndex('touches', 'touches', { multiEntry: true });
      tables.createObjectStore('changes', { keyPath: ['section', 'key'] }).createIndex('written', 'writtenAt');
    },
  });
  return opening;
}
