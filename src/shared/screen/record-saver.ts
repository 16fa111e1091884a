import { isRefusal } from '../refusal';
import type { Services } from './services';

/** A kind of record, and the one that a form shows. */
export interface FormRecord<Row extends { id: number }, Fields extends object> {
  /** As it was when the form opened; none for a new one. */
  stored?: Row | undefined;
  /** Those that were there then. */
  known: readonly { id: number }[];
  /** All that the form says, as the service takes it. */
  read: (form: HTMLFormElement) => Fields;
  /** What a stored record says in the same words, where the service has other ones. */
  wordsOf?: (row: Row) => object;
  /** Such as a rate and its unit: they change as one. */
  together?: readonly (readonly Name<Fields>[])[];
  /** Fields that hold many, each changed for itself; others are one value, whatever they hold. */
  groups?: readonly Name<Fields>[];
  /** Sales and the like change these all the time: they are sent only when they were typed. */
  moving?: readonly string[];
  /** Where its kind is made; each stands below that under its id. */
  url: string;
  /** `arrived` tells what came of a creation whose reply got lost, for `sendChange`. */
  send: (url: string, method: 'POST' | 'PATCH', fields: NoInfer<Fields>, arrived?: Arrived<Row>) => Promise<Row>;
  /** Never from a cache. */
  list: () => Promise<readonly Row[]>;
  /** One of them, where it can be read alone. */
  one?: (id: number) => Promise<Row | undefined>;
  /** Whether this came of what was sent: by name, unless told otherwise. */
  isSame?: (row: Row, sent: NoInfer<Fields>) => boolean;
}

type Name<Fields> = keyof NoInfer<Fields> & string;
type Arrived<Row> = () => Promise<Row | undefined>;
type Values = Readonly<Record<string, unknown>>;

/**
 * Saves the record of a form, as often as its button is pressed. What was made is made once: a creation without a reply is
 * looked for before anything is sent again. And nobody undoes what another has changed: a field that was left alone goes out
 * as it is stored now.
 */
export function recordSaver<Row extends { id: number }, Fields extends object>(
  form: HTMLFormElement,
  record: FormRecord<Row, Fields>,
): () => Promise<Row> {
  const { stored, read, url, send, list, wordsOf = row => row, isSame = hasSameName } = record;
  const { together = [], groups = [], moving = [] } = record;
  const known = new Set(record.known.map(row => Number(row.id)));
  const one = record.one ?? (async id => (await list()).find(row => Number(row.id) === id));
  const untouched = stored && untouchedFields(form, read);
  /** All that went out so far. */
  const attempts: Fields[] = [];
  let id = stored?.id;
  let unheard: Fields | null = null;

  const find = async (sent: Fields) => (await list()).find(row => !known.has(Number(row.id)) && isSame(row, sent));

  async function make(fields: Fields): Promise<Row> {
    let look: Promise<Row | undefined> | undefined;
    const arrived = () => {
      look ??= find(fields).catch(() => undefined);
      return look;
    };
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

  async function change(id: number, fields: Fields): Promise<Row> {
    const now = stored && (await one(id));
    const readings = (untouched ? [untouched(), ...attempts] : attempts) as Values[];
    const isTyped = (name: string) => isTouched(name, fields, readings);
    const others = now ? othersChanges(fields, { readings, groups, before: wordsOf(stored), now: wordsOf(now) }) : {};
    for (const group of together) if (group.some(isTyped)) for (const name of group) delete others[name];
    const left = moving.filter(name => !isTyped(name));
    const changes = Object.entries({ ...fields, ...others }).filter(([name]) => !left.includes(name));
    return send(url.replace(/(?=\?)|$/, `/${id}`), 'PATCH', Object.fromEntries(changes) as Fields);
  }

  return async () => {
    // The form's controls are off as soon as this waits.
    const fields = read(form);
    if (unheard) {
      const sent = unheard;
      const made = await find(sent);
      unheard = null;
      id = made?.id;
      if (made && textOf(sent) === textOf(fields)) return made;
    }
    const request = id === undefined ? make(fields) : change(Number(id), fields);
    attempts.push(fields);
    const row = await request;
    id = row?.id ?? id;
    return row;
  };
}

/** The usual `send` of a page that is handed its `api`. */
export function sendBy(api: Services['api']) {
  return async <Row>(url: string, method: string, fields: object): Promise<Row> =>
    (await api<{ data: Row }>(url, { method, body: JSON.stringify(fields) })).data;
}

function hasSameName(row: { name?: unknown }, sent: { name?: unknown }): boolean {
  return textOf(row.name).trim() === textOf(sent.name).trim();
}

/** What the form said before anybody touched it: until then, some go on filling themselves. */
function untouchedFields<Fields>(form: HTMLFormElement, read: (form: HTMLFormElement) => Fields): () => Fields {
  // What can't be read yet counts as typed.
  const readSafely = () => {
    try {
      return read(form);
    } catch {
      return {} as Fields;
    }
  };
  let fields = readSafely();
  let isTouched = false;
  const note = ({ type }: Event) => {
    // What a browser's helper fills in comes without a press, and is there already.
    if (!isTouched && type !== 'input') fields = readSafely();
    isTouched = true;
  };
  const place = form.closest('.modal') ?? form;
  for (const type of ['pointerdown', 'keydown', 'beforeinput', 'click', 'input'])
    place.addEventListener(type, note, { capture: true });
  return () => fields;
}

interface Readings {
  /** What the form said at first, and each time it was sent. */
  readings: readonly Values[];
  before: object;
  now: object;
  groups?: readonly string[];
}

/** What was left alone in the form, and is stored otherwise now than when it opened. */
function othersChanges(fields: object, { readings, groups = [], ...stored }: Readings): Record<string, unknown> {
  const [before, now] = [stored.before, stored.now] as [Values, Values];
  const changes: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(fields)) {
    if (textOf(before[name]) === textOf(now[name])) continue;
    if (groups.includes(name)) {
      const inner = { readings: readings.map(partOf(name)), before: partOf(name)(before), now: partOf(name)(now) };
      changes[name] = { ...value, ...othersChanges(value, inner) };
    } else if (!isTouched(name, fields, readings)) changes[name] = inWordsOf(value, now[name]);
  }
  return changes;
}

/** A value that went out before counts as typed, even when it is the first one again. */
function isTouched(name: string, fields: object, readings: readonly Values[]): boolean {
  return readings.some(reading => textOf(reading[name]) !== textOf((fields as Values)[name]));
}

const partOf = (name: string) => (values: Values) => (values[name] ?? {}) as Values;

function textOf(value: unknown): string {
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '');
}

/** A stored value of the kind that the form sends: 1 is true, and an amount can be a text. */
function inWordsOf(sent: unknown, stored: unknown): unknown {
  if (typeof sent === 'boolean') return Boolean(stored);
  if (typeof sent === 'string' && typeof stored !== 'object') return String(stored ?? '');
  return stored ?? (typeof sent === 'string' ? '' : null);
}
