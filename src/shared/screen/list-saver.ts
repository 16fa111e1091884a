import { carryList, isSameValue } from '../carry-change';
import { isRefusal } from '../requests/refusal';

/** A list that belongs to a record, and is replaced as a whole. */
export interface FormList<Row> {
  /** As it was when the form opened, in the words in which it is sent. */
  stored: readonly Row[];
  /** What tells its rows apart. */
  nameOf: (row: Row) => unknown;
  /** As it is stored now, never from a cache. */
  readNow: () => Promise<readonly Row[]>;
  write: (rows: Row[]) => Promise<unknown>;
}

/**
 * Saves such a list, as often as it is called: what was added, changed or removed in the form is laid over the list as it is
 * by then. With nobody else at work, exactly what the form says goes out.
 */
export function listSaver<Row>({ stored, nameOf, readNow, write }: FormList<Row>): (typed: Row[]) => Promise<void> {
  let before = stored;
  let unheard: { typed: Row[]; sent: Row[] } | null = null;
  return async typed => {
    const now = await readNow();
    if (unheard && isSameValue(unheard.sent, now)) before = unheard.typed;
    const sent = carryList(before, typed, now, nameOf);
    try {
      await write(sent);
      before = typed;
      unheard = null;
    } catch (failure) {
      if (!isRefusal(failure)) unheard = { typed, sent };
      throw failure;
    }
  };
}
