import type { CategoryTreeRow } from '../../../shared/catalog/category-tree';
import type { Markup } from '../../../shared/page/html';
import type { Category } from '../../../shared/records';
import { type Choice, selectField } from '../../../shared/screen/fields';
import { tr } from '../../../shell/texts/language';
import { registerCatalog } from '../../../subsystems';
import type { DrawnField } from './form-fields';
import type { RecordRow } from './record-row';

interface Reference {
  none: string;
  choices?: (rows: readonly RecordRow[], field: DrawnField) => Choice[];
}

/** Types of records that a field can point to. */
const REFERENCES: Readonly<Record<string, Reference>> = {
  categories: { none: 'Select…', choices: rows => treeChoices(rows) },
  'ingredient-categories': { none: 'No category', choices: ingredientCategories },
  'table-groups': { none: 'All items (no group)' },
  items: { none: 'Select…' },
  units: { none: 'Select…' },
  'member-levels': { none: 'Select…' },
  users: { none: 'Select…' },
  members: { none: 'Select…' },
  tables: { none: 'Select…' },
  roles: { none: 'Select…' },
};

export function isReference(kind: string): boolean {
  return Object.hasOwn(REFERENCES, kind);
}

/** A choice among the records of another type; nothing for a kind that is none. */
export function referenceField(kind: string, field: DrawnField): Markup | null {
  const reference = isReference(kind) && REFERENCES[kind];
  if (!reference) return null;
  const { choices = named } = reference;
  return selectField(
    field,
    [{ value: '', label: tr(reference.none) }, ...choices(field.rows(kind), field)],
    lostName(field),
  );
}

/** The service names what a record points to, also when that was deleted. */
export function lostName({ name, value, record }: DrawnField): string {
  return String(record[name.replace(/_id$/, '_name')] ?? value);
}

function named(rows: readonly RecordRow[]): Choice[] {
  return rows.map(({ id, name = '' }) => ({ value: id!, label: name, isName: true }));
}

function ingredientCategories(rows: readonly RecordRow[], { value }: DrawnField): Choice[] {
  return rows
    .filter(({ id, active }) => active || id === Number(value))
    .toSorted((one, other) => order(one) - order(other) || one.name!.localeCompare(other.name!))
    .map(({ id, name, code }) => ({ value: id!, label: code ? `${name} · ${code}` : name!, isName: true }));
}

function order({ sort_order }: RecordRow): number {
  return Number(sort_order ?? 0);
}

/** Categories below their parents; `without` leaves out one with all that lies below it. */
export function treeChoices(rows: readonly RecordRow[], without?: number): Choice[] {
  const categories = rows as unknown as Category[];
  const left = without ? registerCatalog.categoryBranchIds(categories, without) : new Set();
  return registerCatalog
    .categoryTreeRows(categories)
    .filter(({ id }) => !left.has(Number(id)))
    .map(categoryChoice);
}

/** A category in a list to choose from, which shows how deep it lies. */
export function categoryChoice({ id, name, _depth }: CategoryTreeRow): Choice {
  return { value: id, label: '— '.repeat(_depth) + name, isName: true };
}
