import { untouchedFields } from './untouched-fields';

/** Settings that are stored as one, and the form that shows them. */
export interface FormDocument<Fields extends object, Saved> {
  /** As they were when the form was drawn. */
  stored: object;
  /** All that the form says, as the service takes it. */
  read: (form: HTMLFormElement) => Fields;
  /** As they are stored now, never from a cache; in the same words as `stored`. */
  readNow: () => Promise<object>;
  /** Stores all of it. */
  write: (fields: Fields) => Promise<Saved>;
  /** Such as the start and the end of a period, wherever they stand: they change as one. */
  together?: readonly (readonly string[])[];
  /** Draws the form anew. Called when the changes of somebody else were stored with it, which it doesn't show. */
  redraw?: () => unknown;
}

type Values = Readonly<Record<string, unknown>>;

/**
 * Saves settings that are stored as one document, as often as the form's button is pressed: what was changed in the form is
 * laid over the document as it is by then, so that nobody undoes what another has changed. With nobody else at work, exactly
 * what the form says goes out.
 *
 *     bindFormSheet(services, form, mayChange, documentSaver(form, { stored, read, readNow, write }));
 */
export function documentSaver<Fields extends object, Saved>(
  form: HTMLFormElement,
  { stored, read, readNow, write, together = [], redraw }: FormDocument<Fields, Saved>,
): () => Promise<Saved> {
  let before = stored;
  let first = untouchedFields(form, read);
  /** What went out without an answer may be stored, and be taken back by the next attempt. */
  let attempts: Fields[] = [];
  return async () => {
    // The form's controls are off as soon as this waits.
    const typed = read(form);
    const asked = (all: object) => Object.fromEntries(Object.keys(typed).map(name => [name, (all as Values)[name]]));
    const readings = [first(), ...attempts];
    const now = await readNow();
    const fields = merge({ typed, readings, before: asked(before), now: asked(now) }, together) as Fields;
    attempts.push(typed);
    const saved = await write(fields);
    if (isSame(fields, typed)) {
      before = { ...now, ...fields };
      first = () => typed;
      attempts = [];
    } else await redraw?.();
    return saved;
  };
}

interface Sides {
  typed: unknown;
  /** What the form said at first, and each time it was sent. */
  readings: readonly unknown[];
  before: unknown;
  now: unknown;
}

type Together = readonly (readonly string[])[];

function merge(sides: Sides, together: Together): unknown {
  const { typed, readings, before, now } = sides;
  if (isSame(before, now)) return typed;
  if (![typed, before, now].every(isObject)) {
    if (!isTouched(sides)) return now;
    if ([typed, before, now].every(isRows)) return mergeRows(sides as RowSides, together);
    return [typed, before, now].every(isChoice) ? mergeChoice(sides as ChoiceSides) : typed;
  }

  const partOf = (name: string): Sides => {
    const part = (of: unknown) => (of as Values | undefined)?.[name];
    return { typed: part(typed), readings: readings.map(part), before: part(before), now: part(now) };
  };
  const isTyped = (name: string) => isTouched(partOf(name));
  const own = together.filter(group => group.some(isTyped)).flat();
  const added = Object.keys(now as Values).filter(name => !(name in (before as Values)));
  const names = new Set([...Object.keys(typed as Values), ...added]);
  return Object.fromEntries(
    [...names].map(name => {
      const part = partOf(name);
      return [name, own.includes(name) ? part.typed : merge(part, together)];
    }),
  );
}

/** A row of a list. What tells it from the others may come from the service. */
type Row = Values & { id?: unknown; key?: unknown; day?: unknown };
interface RowSides extends Sides {
  typed: readonly Row[];
  readings: readonly (readonly Row[] | undefined)[];
  before: readonly Row[];
  now: readonly Row[];
}

/** Each row changes for itself, and others' new ones stay. The order is mine when I have changed it. */
function mergeRows({ typed, readings, before, now }: RowSides, together: Together): Row[] {
  const own = typed.flatMap(row => {
    const [was, is] = [twinIn(before, row), twinIn(now, row)];
    const sides = { typed: row, readings: readings.map(rows => twinIn(rows, row)), before: was, now: is };
    if (was && is) return [merge(sides, together) as Row];
    // Somebody else has deleted what I left alone.
    return was && !isTouched(sides) ? [] : [row];
  });
  const sent = readings.flatMap(rows => rows ?? []);
  const others = now.filter(row => ![...before, ...typed].some(other => isTwin(other, row)) && !isAmong(sent, row));
  const rows = [...own, ...others];
  const orderOf = (list: readonly Row[] = []) => list.filter(row => twinIn(before, row)).map(nameOf);
  if (readings.some(list => !isSame(orderOf(list), orderOf(typed)))) return rows;
  const place = (row: Row) => (twinIn(now, row) ? now.findIndex(other => isTwin(other, row)) : now.length);
  return rows.sort((one, other) => place(one) - place(other));
}

interface ChoiceSides extends Sides {
  typed: readonly unknown[];
  readings: readonly (readonly unknown[] | undefined)[];
  before: readonly unknown[];
  now: readonly unknown[];
}

/** Ids or words: what others have added since stays, and what they took away is gone. */
function mergeChoice({ typed, readings, before, now }: ChoiceSides): unknown[] {
  const known = new Set([before, ...readings].flatMap(list => list ?? []));
  return [
    ...typed.filter(one => now.includes(one) || !before.includes(one)),
    ...now.filter(one => !known.has(one) && !typed.includes(one)),
  ];
}

const nameOf = ({ key, id, day }: Row) => key ?? id ?? day ?? null;
const isTwin = (one: Row, other: Row) => nameOf(one) !== null && String(nameOf(one)) === String(nameOf(other));
const twinIn = (rows: readonly Row[] | undefined, row: Row) => rows?.find(other => isTwin(other, row));

/** Whether a row came of one that was sent; a new one may have got its name by that. */
function isAmong(sent: readonly Row[], row: Row): boolean {
  const textOf = ({ id: _id, ...said }: Row) => JSON.stringify(said);
  return sent.some(other => isTwin(other, row) || (nameOf(other) === null && textOf(other) === textOf(row)));
}

function isTouched({ typed, readings }: Sides): boolean {
  return readings.some(reading => !isSame(reading, typed));
}

function isSame(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

const isObject = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);
const isChoice = (value: unknown) =>
  Array.isArray(value) && value.every(one => typeof one === 'string' || Number.isInteger(one));
const isRows = (value: unknown) =>
  Array.isArray(value) && value.every(row => isObject(row) && ['id', 'key', 'day'].some(name => name in row));
