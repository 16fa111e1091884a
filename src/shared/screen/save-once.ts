import { isRefusal } from '../refusal';

interface Record<Fields> {
  /** None for a new one. */
  id?: number | undefined;
  make: (fields: Fields) => Promise<unknown>;
  change: (id: number, fields: Fields) => Promise<unknown>;
  /** The id of what was made with these fields since the form opened. */
  find: (fields: Fields) => Promise<number | undefined>;
}

/**
 * Saves what a form holds, as often as its button is pressed. Whether a new record whose reply got lost is there already is
 * read first: nothing may be booked twice. While that can't be read, nothing is sent.
 */
export function saveOnce<Fields extends object>({ id, make, change, find }: Record<Fields>) {
  let unheard: Fields | null = null;
  return async (fields: Fields): Promise<void> => {
    if (unheard) {
      id = await find(unheard);
      const isDone = id !== undefined && JSON.stringify(unheard) === JSON.stringify(fields);
      unheard = null;
      if (isDone) return;
    }
    if (id !== undefined) {
      await change(id, fields);
      return;
    }
    try {
      await make(fields);
    } catch (failure) {
      if (!isRefusal(failure)) unheard = fields;
      throw failure;
    }
  };
}
