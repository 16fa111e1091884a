import type { IDBPObjectStore, StoreNames } from 'idb';
import type { PlacementDraft } from '../../../../src/bridge/bridge-records';
import type { LocalIdMappings } from '../../../../src/shared/records';
import { type DeviceTables, deviceDatabase } from '../../device-database';

interface WorkState {
  /** The number of the last change that waits or waited. */
  sequence: number;
  /** Rises with every write. */
  watermark: number;
  /** The saved copy that the register works from. */
  generation: string;
  mappings: LocalIdMappings;
  draft: PlacementDraft | null;
}

const TABLES = ['records', 'orders', 'work', 'changes'] as const;
type Table<Name extends StoreNames<DeviceTables>> = IDBPObjectStore<DeviceTables, typeof TABLES, Name, 'readwrite'>;

/** What the register made without the service, and the database that it works from. */
export interface RegisterWork {
  state: WorkState;
  records: Table<'records'>;
  orders: Table<'orders'>;
  work: Table<'work'>;
  changes: Table<'changes'>;
}

const NAME = 'register-state';

/** All that `edit` does is saved together, or nothing. It may wait for the tables only. */
export function editWork<Result>(edit: (work: RegisterWork) => Promise<Result>): Promise<Result> {
  return inTransaction('readwrite', edit);
}

export function readWork<Result>(read: (work: RegisterWork) => Promise<Result>): Promise<Result> {
  return inTransaction('readonly', read);
}

async function inTransaction<Result>(
  mode: 'readonly' | 'readwrite',
  use: (work: RegisterWork) => Promise<Result>,
): Promise<Result> {
  // Who reads gets the same tables, and the browser refuses whatever would be written.
  const transaction = (await deviceDatabase()).transaction(TABLES, mode as 'readwrite');
  const [records, orders, work, changes] = TABLES.map(name => transaction.objectStore(name)) as never as [
    Table<'records'>,
    Table<'orders'>,
    Table<'work'>,
    Table<'changes'>,
  ];
  const done = transaction.done.catch((failure: unknown) => failure ?? new Error('The tablet could not store this.'));
  try {
    const initial: WorkState = { sequence: 0, watermark: 0, generation: '', mappings: {}, draft: null };
    const state = ((await records.get(NAME)) as WorkState | undefined) ?? initial;
    const result = await use({ state, records, orders, work, changes });
    if (mode === 'readwrite') await records.put(state, NAME);
    const failure = await done;
    if (failure) throw failure;
    return result;
  } catch (failure) {
    try {
      transaction.abort();
    } catch {
      // It is over already.
    }
    throw failure;
  }
}
