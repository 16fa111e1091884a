import { isRefusal } from '../../shared/refusal';
import { api } from '../../shell/request/request';
import { save } from '../../shell/request/save';

interface Saved {
  id: number;
  name: string;
}

interface SavedList {
  /** The list's address; a record stands below it. */
  url: string;
  /** None for a new record. */
  id: number | null;
  /** The records that were there when the form opened. */
  known: readonly Saved[];
  /** What the list's address needs to be read with. */
  query: string;
  /** The same for writes. */
  sentQuery?: string;
}

/**
 * Saves the record of a form, as often as its button is pressed. A new one whose reply got lost is looked for by its name
 * before anything is sent again: it must not be there twice.
 */
export function recordSaver({ url, id, known, query, sentQuery }: SavedList) {
  const knownIds = new Set(known.map(row => row.id));
  const sent = sentQuery ? `?${sentQuery}` : '';
  let unheard: string | null = null;
  const find = async (name = '') => {
    const { data } = await api<{ data: Saved[] }>(`${url}?${query}`, { cache: 'no-store' });
    return data.find(row => !knownIds.has(row.id) && row.name === name);
  };
  return async (fields: { name?: string }, done: string): Promise<void> => {
    if (unheard !== null) {
      id = (await find(unheard))?.id ?? null;
      unheard = null;
    }
    if (id !== null) {
      await save(`${url}/${id}${sent}`, { method: 'PATCH', fields, done });
      return;
    }
    const arrived = async () => {
      const data = await find(fields.name).catch(() => undefined);
      return data && { data };
    };
    try {
      await save(`${url}${sent}`, { method: 'POST', fields, done, arrived });
    } catch (failure) {
      if (!isRefusal(failure)) unheard = fields.name ?? '';
      throw failure;
    }
  };
}
