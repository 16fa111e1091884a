/*
 * Gathers what a record's dialog needs before it opens: its fields, its values and the lists its
 * fields choose from. Fields are filtered by permission first, because the lists to read follow
 * from the fields that remain. The lists and any extra values are then fetched together, and one
 * failure fails the whole read.
 */
import type { RecordType } from '../../../shared/requests/service/records';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { contextualField } from '../../../shell/texts/business-texts';
import { tr } from '../../../shell/texts/language';
import { providerUserList, userList } from '../account-lists';
import { formDefinitions, taxDefinition } from './form-definitions';
import { isReference } from './record-choice-field';
import type { RecordEdit } from './record-edit';
import type { RecordRow } from './record-row';
import { recordSteps } from './record-steps';

/** Reads a record and the lists that its fields choose from. */
export async function readRecordEdit(type: string, id: number | null, mode?: string): Promise<RecordEdit> {
  const steps = recordSteps[type];
  const fields = (formDefinitions[type] ?? [])
    .filter(([name]) => isOffered(name, id))
    .map(field => contextualField(type, field));
  // A set, so that two fields offering the same type lead to one read. Kinds without a list, such
  // as `checkbox`, add nothing.
  const types = new Set([...fields.flatMap(([, , kind]) => listOf(kind) ?? []), ...(steps?.lists ?? [])]);
  // The record's own list is read for a new one too, since it becomes `known`.
  const [all, more, ...lists] = await Promise.all([
    readList(type),
    id === null ? steps?.defaults?.() : steps?.read?.(id),
    ...[...types].map(async list => [list, await readList(list)] as const),
  ]);
  // Ids are compared as numbers, so one that arrives as text still matches. A new record starts
  // empty; an id that isn't in the list ends in the error below.
  const stored = id === null ? {} : all.find(row => Number(row.id) === id);
  if (!stored) throw new Error(tr('Record not found.'));
  const isTax = type === 'fees' && (mode === 'tax' || stored['fee_type'] === 'tax');
  // Later parts win: what the type's steps read replaces a stored value of the same name. For a
  // new record `stored` is empty, so the steps' defaults replace the `is_global` of a new tax.
  const record: RecordRow = { ...(isTax && id === null && { is_global: 1 }), ...stored, ...more };
  const rowsByType = new Map(lists);
  return {
    type,
    id,
    record,
    isTax,
    fields: isTax ? taxDefinition : fields,
    // Fields are drawn without waiting, so this answers from the lists already read, and with an
    // empty one for a type that wasn't.
    rows: list => rowsByType.get(list) ?? [],
    known: all,
    isHalfSaved: false,
    uploaded: new Set(),
  };
}

/** People who may not see the tiers change members without them, and only who may change members gives them points. */
function isOffered(name: string, id: number | null): boolean {
  // An existing member keeps the points field whatever the permission; a new one gets it only from
  // somebody who may update members.
  if (name === 'points_balance') return id !== null || can('members', 'update');
  return name !== 'level_id' || can('member_levels');
}

/**
 * Kinds of fields whose name differs from the type of records they offer. `parent-category` leads
 * to `categories`, while a kind such as `units` is its own type and is left to isReference.
 */
const LISTS: Readonly<Partial<Record<string, string>>> = {
  'topping-category': 'topping-categories',
  'topping-parent': 'topping-categories',
  'parent-category': 'categories',
};

/** The type of the records that a kind of field offers. */
function listOf(kind: string): string | undefined {
  return LISTS[kind] ?? (isReference(kind) ? kind : undefined);
}

/** `force` reads past what the page remembers. */
export function readList(type: string, force = false): Promise<RecordRow[]> {
  // Both kinds of users have readers of their own; other types go through the shared `resource`.
  if (type === 'users') return userList(force) as Promise<unknown[]> as Promise<RecordRow[]>;
  if (type === 'provider-users') return providerUserList(force) as Promise<unknown[]> as Promise<RecordRow[]>;
  return resource(type as RecordType, force) as Promise<object[]> as Promise<RecordRow[]>;
}
