/*
 * Turns the description of a list into a table to draw, and into the charts above it.
 * resourceTable looks the type up with listOf and adds what depends on the person: row buttons and
 * drag handles that their permissions allow. renderResourceTable goes on to markup at once, while
 * other callers can take the options themselves. For an unknown type these give undefined and a
 * general empty text; resourceInsights then still charts the number of rows.
 */
import { type ChoicesByItem, choicesByItem } from '../../../shared/catalog/dish-prices';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Category, PermissionAction } from '../../../shared/records';
import { type TableOptions, tableMarkup } from '../../../shared/screen/data-table';
import { can } from '../../../shell/permissions';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { reports } from '../../../subsystems';
import { countEntries } from '../chart-series';
import { empty, insightGrid } from '../page-helpers';
import { loaded } from './cells';
import { type ListedRow, listOf } from './resource-lists';

export interface ResourceTableOptions {
  /** Whose names the rows show; else those that are loaded. */
  categories?: readonly Category[];
  /** What items come in. */
  choices?: ChoicesByItem | undefined;
}

/** How the records of one kind are listed: their columns, and the buttons that this person may use. */
export function resourceTable(type: string, given: ResourceTableOptions = {}): TableOptions<ListedRow> | undefined {
  const list = listOf(type);
  if (!list) return undefined;
  // Bound to the right of the list, not to its type: for suppliers, "update" is asked of
  // 'inventory'.
  const may = (action: PermissionAction) => can(list.right, action);
  // The text for an empty list is made from the type, so 'table-groups' reads "No table groups
  // yet"; replace changes the first hyphen, and no type has more than one. Handles are spread in
  // under a condition: spreading false adds nothing, so a list that cannot be ordered has no such
  // key.
  return {
    tr,
    id: ({ id }) => id,
    columns: list.columns(given.categories ?? loaded('categories'), given.choices ?? choicesByItem()),
    empty: empty(tr(`No ${type.replace('-', ' ')} yet`), tr('Add the first one to get started.')),
    actions: row => html`${raw(rowButtons(type, row, may))}`,
    ...(isOrdered(type) && may('update') && { handles: handlesOf(type) }),
  };
}

/** The list as markup, for pages that draw it at once. */
export function renderResourceTable(type: string, rows: readonly ListedRow[], options?: ResourceTableOptions): Markup {
  const table = resourceTable(type, options);
  return table
    ? tableMarkup(rows, table)
    : empty(tr('Nothing to show'), tr('This section is ready for its first record.'));
}

/** What the register shows in the order in which it stands here. */
const isOrdered = (type: string) => type === 'items' || type === 'combos';

/**
 * Reached for items and combos alone, which is why one comparison is enough to choose the words.
 * The label names the row, so that the handles can be told apart without seeing them.
 */
function handlesOf(type: string): NonNullable<TableOptions<ListedRow>['handles']> {
  const isItem = type === 'items';
  return {
    title: tr(isItem ? 'Item order' : 'Combo order'),
    label: ({ name }) => `${tr(isItem ? 'Reorder item' : 'Reorder combo')}: ${name}`,
    hint: tr('Drag to reorder, or use Arrow Up / Arrow Down.'),
  };
}

function rowButtons(type: string, { id, store_id }: ListedRow, may: (action: PermissionAction) => boolean): Markup[] {
  const button = (label: string, attributes: Markup) =>
    html`<button type="button" ${raw(attributes)}>${tr(label)}</button>`;
  // Each entry is markup or false, and the order here is the order on the row. Items have no
  // "Delete" and combos no "Edit", whatever the rights. "In / out" asks the inventory directly,
  // because may would ask the right of the ingredients. The data attributes carry the type and ids
  // that a click handler needs to find the record.
  const buttons: (Markup | false)[] = [
    type === 'items' && may('update') && button('Menu access', html`data-menu-access="${id}"`),
    type === 'members' && button('Card & wallet', html`data-member-wallet="${id}"`),
    type === 'tables' && button('QR', html`data-qr-table="${id}"`),
    type === 'ingredients' && can('inventory', 'create') && button('In / out', html`data-move-inventory="${id}"`),
    type !== 'combos' &&
      may('update') &&
      button('Edit', html`data-edit-resource="${type}" data-id="${id}" data-record-store="${store_id}"`),
    type !== 'items' &&
      may('delete') &&
      button('Delete', html`class="danger" data-delete-resource="${type}" data-id="${id}"`),
  ];
  // A condition that fails leaves the value false itself, so this comparison drops exactly those
  // entries.
  return buttons.filter(markup => markup !== false);
}

/** Two charts above a list: how many records are in use, and what they are. */
export function resourceInsights(type: string, rows: readonly ListedRow[]): Markup {
  // An unknown type falls back to an empty object, so it has neither status nor breakdown and gets
  // one chart.
  const { status, breakdown } = listOf(type) ?? {};
  // Where rows can be out of use, they are counted in two groups: active values of 1, 0 and 1 give
  // Active 2 and Inactive 1. Other lists show the bare number of rows. The last argument keeps the
  // labels as written here.
  const entries = status
    ? countEntries(
        rows,
        row => (status(row) ? 'Active' : 'Inactive'),
        label => label,
      )
    : [{ label: 'Records', value: rows.length }];
  // Counts the rows handed in, so for a filtered list it is the number after filtering.
  const about = `${number(rows.length)} ${tr('records in this view')}`;
  return insightGrid([
    reports.donutChart('Record status', about, entries, 'Records'),
    ...(breakdown
      ? [reports.barChart(breakdown.title, breakdown.about, breakdown.entries(rows), breakdown.money ? idr : undefined)]
      : []),
  ]);
}
