import { carryList } from '../carry-change';
import { changedByOthers, isRefusal } from '../requests/refusal';
import { untouchedFields } from './untouched-fields';

export interface StoredRow {
  id: number | string | null;
  update_time?: unknown;
}

/** A kind of record, and the one that a form shows. */
export interface FormRecord<Row extends StoredRow, Fields extends object> extends SentRecord<Row, Fields> {
  /** All that the form says, as the service takes it. */
  read: (form: HTMLFormElement) => Fields;
}

export interface SentRecord<Row extends StoredRow, Fields extends object> {
  /** As it was when the form opened; none for a new one. */
  stored?: Row | undefined;
  /** Those that were there then. */
  known: readonly StoredRow[];
  /** What a stored record says in the same words, where the service has other ones. */
  wordsOf?: (row: Row) => object;
  /** Such as a rate and its unit, wherever they stand: they change as one. */
  together?: readonly (readonly string[])[];
  /** Fields that hold many, each changed for itself; others are one value, whatever they hold. */
  groups?: readonly string[];
  /** What tells the rows of its lists apart, where it is no id. */
  nameOf?: (row: object) => unknown;
  /** Sales and the like change these all the time: they are sent only when they were typed. */
  moving?: readonly string[];
  /** Those of them that nobody can count anew: who types one corrects what the form showed, and not what has come since. */
  balances?: readonly string[];
  /** The service refuses what is out of date by itself. */
  versioned?: boolean;
  /** Where its kind is made; each stands below that under its id. */
  url: string;
  /** `arrived` tells what came of a creation whose reply got lost, for `sendChange`. */
  send: (url: string, method: 'POST' | 'PATCH', fields: NoInfer<Fields>, arrived?: Arrived<Row>) => Promise<Row>;
  /** Never from a cache. */
  list: () => Promise<readonly Row[]>;
  /** One of them, where it can be read alone. */
  one?: (id: Row['id']) => Promise<Row | undefined>;
  /** Whether this came of what was sent: all that it says has to be there, unless told otherwise. */
  isSame?: (row: Row, sent: NoInfer<Fields>) => boolean;
}

type Arrived<Row> = () => Promise<Row | undefined>;
type Values = Readonly<Record<string, unknown>>;

/**
 * Saves the record of a form, as often as its button is pressed. What was made is made once: a creation without a reply is
 * looked for before anything is sent again. And nobody undoes what another has changed: all that the form says is sent, but
 * what was left alone in it goes out as it is stored now.
 */
export function recordSaver<Row extends StoredRow, Fields extends object>(
  form: HTMLFormElement,
  record: FormRecord<Row, Fields>,
): () => Promise<Row> {
  const send = recordSender<Row, Fields>(record, record.stored && untouchedFields(form, record.read));
  // The form's controls are off as soon as this waits.
  return () => send(record.read(form));
}

/** The same for what is made beside a form, such as a category while a topping is typed. One of these makes one record. */
export function recordSender<Row extends StoredRow, Fields extends object>(
  record: SentRecord<Row, Fields>,
  untouched?: () => Fields,
): (fields: Fields) => Promise<Row> {
  const { stored, url, send, wordsOf = row => row } = record;
  // A page may answer with no list: then no newer version is known.
  const list = async () => [((await record.list()) as readonly Row[] | undefined) ?? []].flat();
  const { together = [], groups = [], moving = [], balances = [], versioned, nameOf = idOf } = record;
  const cameOf = record.isSame ?? ((row: Row, sent: Fields) => isSaid(withoutThese(sent, moving), wordsOf(row)));
  const known = new Set(record.known.map(({ id }) => String(id)));
  const one = record.one ?? (async id => (await list()).find(row => String(row.id) === String(id)));
  /** All that went out so far. */
  const attempts: Fields[] = [];
  let last = stored;
  let unheard: Fields | null = null;
  let isSure = true;

  const find = async (sent: Fields) => (await list()).find(row => !known.has(String(row.id)) && cameOf(row, sent));

  async function make(fields: Fields): Promise<Row> {
    const arrived = () => find(fields).catch(() => undefined);
    try {
      return await send(url, 'POST', fields, arrived);
    } catch (failure) {
      if (isRefusal(failure)) throw failure;
      const made = await arrived();
      if (made) return made;
      unheard = fields;
      throw failure;
    }
  }

  async function change(id: Row['id'], fields: Fields): Promise<Row> {
    const address = url.replace(/(?=\?)|$/, `/${id}`);
    if (versioned) {
      const now = isSure ? undefined : await one(id);
      // The newer version is the one that came of the last attempt.
      if (now && says(wordsOf(now), attempts.at(-1)!)) last = now;
      return send(address, 'PATCH', { ...fields, expected_update_time: last?.update_time });
    }
    const readings = (untouched ? [untouched(), ...attempts] : attempts) as Values[];
    const now = stored && (await one(id));
    const body = now ? besideOthers(fields, now, readings) : ({ ...fields } as Record<string, unknown>);
    for (const name of moving) if (!isTouched(name, fields, readings)) delete body[name];
    const seen = [stored && wordsOf(stored), ...attempts, fields] as Values[];
    if (now && balances.some(name => name in body && hasMoved(name, seen, wordsOf(now) as Values)))
      throw changedByOthers();
    return send(address, 'PATCH', body as Fields);
  }

  function besideOthers(fields: Fields, now: Row, readings: Values[]): Record<string, unknown> {
    const body = { ...fields } as Record<string, unknown>;
    const versions = { readings, before: wordsOf(stored!) as Values, now: wordsOf(now) as Values };
    // One of several that stand for the same may have taken the place of another.
    const own = [...Object.keys(fields), ...together.flat()];
    for (const [name, value] of othersChanges(body, versions, together)) if (own.includes(name)) body[name] = value;
    Object.assign(body, sharedLists(fields, versions, nameOf));
    for (const name of groups) if (name in fields) body[name] = besideIn(name, fields, versions);
    return body;
  }

  /** What belongs together in a group is changed part by part as well, such as the rights of a role. */
  function besideIn(name: string, fields: object, { readings, before, now }: Versions): Values {
    const partOf = (values: object) => ((values as Values)[name] ?? {}) as Values;
    const typed = partOf(fields);
    const parts = { readings: readings.map(partOf), before: partOf(before), now: partOf(now) };
    const theirs = Object.fromEntries(othersChanges(typed, parts, together));
    const deeper = Object.keys(typed).filter(
      name => !(name in theirs) && [typed, parts.before, parts.now].every(values => isGroup(values[name])),
    );
    return {
      ...typed,
      ...theirs,
      ...sharedLists(typed, parts, nameOf),
      ...Object.fromEntries(deeper.map(name => [name, besideIn(name, typed, parts)])),
    };
  }

  return async fields => {
    if (unheard) {
      const sent = unheard;
      const made = await find(sent);
      unheard = null;
      last = made;
      if (made && textOf(sent) === textOf(fields)) return made;
    }
    try {
      const row = await (last ? change(last.id, fields) : make(fields));
      last = row?.id ? row : last;
      isSure = true;
      return row;
    } catch (failure) {
      isSure = isRefusal(failure);
      throw failure;
    } finally {
      attempts.push(fields);
    }
  };
}

type Api = <Reply>(url: string, options: { method: string; body: string }) => Promise<Reply>;

/** The usual `send` of a page that is handed its `api`. */
export function sendBy(api: Api) {
  return async <Row>(url: string, method: string, fields: object): Promise<Row> =>
    (await api<{ data: Row } | null>(url, { method, body: JSON.stringify(fields) }))?.data as Row;
}

/** Whether a stored value says what was sent, as far as both name it. What was left empty, the service may have filled in. */
function isSaid(sent: unknown, stored: unknown): boolean {
  if ((sent ?? '') === '' || stored === undefined) return true;
  if (typeof sent === 'boolean') return Boolean(stored) === sent;
  if (Array.isArray(sent)) {
    if (!Array.isArray(stored) || stored.length !== sent.length) return false;
    const texts = stored.map(String);
    return sent.every((one, at) => (typeof one === 'object' ? isSaid(one, stored[at]) : texts.includes(String(one))));
  }
  if (typeof sent === 'object')
    return Object.entries(sent!).every(([name, value]) => isSaid(value, (stored as Values | null)?.[name]));
  // Addresses are kept in small letters, and amounts with as many digits as there may be.
  const [one, other] = [sent, stored].map(value => textOf(value).trim().toLowerCase());
  return one === other || Number(one) === Number(other);
}

function withoutThese(fields: object, names: readonly string[]): object {
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name)));
}

interface Versions {
  /** What the form said at first, and each time it was sent. */
  readings: readonly Values[];
  /** What was stored when it opened. */
  before: Values;
  now: Values;
}

/** What was left alone in the form, and what somebody else has made of it since that opened. */
function othersChanges(
  fields: object,
  { readings, before, now }: Versions,
  together: readonly (readonly string[])[],
): [name: string, value: unknown][] {
  const isTyped = (name: string) => isTouched(name, fields, readings);
  const own = together.filter(group => group.some(isTyped)).flat();
  const names = Object.keys({ ...fields, ...now }).filter(name => !own.includes(name) && !isTyped(name));
  return names
    .filter(name => textOf(before[name]) !== textOf(now[name]))
    .map(name => [name, inWordsOf((fields as Values)[name], now[name])]);
}

/** Lists that were changed here, and by somebody else as well. */
function sharedLists(
  fields: object,
  { readings, before, now }: Versions,
  nameOf: (row: object) => unknown,
): Record<string, unknown[]> {
  const lists = Object.entries(fields).filter(([name, typed]) => {
    const isMineAlone = [before, ...readings.slice(1)].some(known => textOf(known[name]) === textOf(now[name]));
    return !isMineAlone && isTouched(name, fields, readings) && [typed, now[name]].every(Array.isArray);
  });
  return Object.fromEntries(
    lists.map(([name, typed]) => {
      const first = (readings[0]?.[name] ?? before[name] ?? []) as unknown[];
      const named = (row: unknown) => (typeof row === 'object' && row ? nameOf(row) : row);
      return [name, carryList(first, typed as unknown[], now[name] as unknown[], named)];
    }),
  );
}

/** Whether it is neither what the form showed nor what was typed in it. */
function hasMoved(name: string, seen: readonly Values[], now: Values): boolean {
  const balance = (values: Values) => Number(values[name] ?? 0);
  return !seen.some(values => balance(values) === balance(now));
}

const isGroup = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);

function idOf(row: { id?: unknown }): unknown {
  return row.id;
}

function says(row: object, sent: object): boolean {
  return Object.entries(sent).every(
    ([name, value]) => textOf(inWordsOf(value, (row as Values)[name])) === textOf(value),
  );
}

/** A value that went out before counts as typed, even when it is the first one again. */
function isTouched(name: string, fields: object, readings: readonly Values[]): boolean {
  return readings.some(reading => textOf(reading[name]) !== textOf((fields as Values)[name]));
}

function textOf(value: unknown): string {
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '');
}

/** A stored value of the kind that the form sends: 1 is true, and an amount can be a text. */
function inWordsOf(sent: unknown, stored: unknown): unknown {
  if (typeof sent === 'boolean') return Boolean(stored);
  if (typeof sent === 'string' && typeof stored !== 'object') return String(stored ?? '');
  return stored;
}
