/*
 * Opens the three pickers that decide which dishes, categories or variants a kitchen print plan
 * prints. Each looks up the plan and the printer data in shared state and quietly stops if either
 * is absent. The plan's present ids go to the picker as numbers, and confirming sends the new ids
 * through saveSelection, which replaces one field of the plan and leaves the other two alone. Ids
 * are turned into numbers on both sides of each comparison, because records may carry them as
 * text.
 */
import { choicesByItem, generalPrice, memberPrice } from '../../shared/catalog/dish-prices';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Item, PrintPlan, Variant } from '../../shared/records';
import { openPicker } from '../../shared/screen/picker';
import { initials } from '../../shared/texts/initials';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { registerCatalog } from '../../subsystems';
import { requireKitchenPlan } from '../printer-records';
import { commitCashierSettings } from '../settings-autosave';
import type { Rerender } from './printer-destination';

type Selection = 'item_ids' | 'category_ids' | 'variant_ids';

/**
 * Gives undefined when no profile is loaded, when it has no kitchen list, or when the id is gone;
 * the pickers then do not open.
 */
function kitchenPlan(id: string): PrintPlan | undefined {
  return state.cashierProfile?.printers.kitchen?.find(plan => plan.id === id);
}

/** Stores what a plan prints. It holds here at once, and goes out with the next save should this one not get through. */
function saveSelection(planId: string, field: Selection, ids: number[], message: string, rerender: Rerender): void {
  void commitCashierSettings({
    change({ printers }) {
      // The plan is found again by id in the printers handed over, as the one seen when the picker
      // opened may not be the same object. If it is no longer there, nothing is written.
      const plan = printers.kitchen?.find(({ id }) => id === planId);
      if (plan) plan[field] = ids;
    },
    updatePrinters: printers => void requireKitchenPlan(printers, planId, rerender),
    message,
    rerender,
  });
}

/**
 * Evens out mixed ids so they match the numeric row ids: ['7', 8] becomes [7, 8], and a plan
 * without the field gives an empty list.
 */
const numbers = (ids: Iterable<string | number> | undefined) => [...(ids ?? [])].map(Number);
/**
 * A function rather than a constant, so the modal root is looked up and the labels are translated
 * at each opening, in the language then in use.
 */
const frame = () => ({
  host: $('#modal-root')!,
  tr,
  focusSearch: false,
  saveLabel: tr('Save selection'),
  cancelLabel: tr('Cancel'),
});

/** The dishes that a kitchen plan prints, each chosen by itself. */
export function openPrinterItemPicker(planId: string, rerender: Rerender): void {
  const plan = kitchenPlan(planId);
  const data = state.posPrinterData;
  if (!plan || !data) return;
  const { items = [], categories = [] } = data;
  const choices = choicesByItem(data.options, data.variants);
  const names = new Map(categories.map(({ id, name }) => [Number(id), name]));
  const branches = new Map<string, Set<number>>();
  // The branch of a category is worked out on first use and kept for as long as this picker lives,
  // since isIn asks about the same category for row after row.
  const branchOf = (category: string) => {
    const known = branches.get(category) ?? registerCatalog.categoryBranchIds(categories, category);
    branches.set(category, known);
    return known;
  };
  // The rail works with text ids, where the empty id stands for all dishes, so category ids become
  // text here and isIn goes back to numbers through the branch set.
  const rail = registerCatalog
    .categoryTreeRows(categories)
    .map(({ id, name, _depth }) => ({ id: String(id), name, depth: _depth, isName: true }));

  openPicker<Item>({
    ...frame(),
    title: tr('Item Library'),
    subtitle: tr(
      'Choose individual items for this kitchen plan. Leave both item and category selections empty to print every item.',
    ),
    rows: items,
    id: ({ id }) => Number(id),
    categories: [{ id: '', name: tr('All') }, ...rail],
    isIn: ({ category_id }, category) => branchOf(category).has(Number(category_id)),
    onlyChosenLabel: tr('Only selected items'),
    searches: [
      { label: tr('Name'), matches: searchIn(({ name }) => name) },
      { label: tr('Item code'), matches: searchIn(({ sku, barcode }) => `${sku ?? ''} ${barcode ?? ''}`) },
    ],
    columns: [
      { title: tr('Item'), cell: itemCell },
      {
        title: tr('Category'),
        cell: ({ category_id }) => {
          const name = names.get(Number(category_id));
          return name ? html`<span data-no-translate>${name}</span>` : html`${tr('Uncategorised')}`;
        },
      },
      { title: tr('General price'), figure: true, cell: item => generalPrice(item, choices, idr) },
      { title: tr('Member price'), figure: true, cell: item => memberPrice(item, choices, idr) },
    ],
    chosen: numbers(plan.item_ids),
    label: ({ name }) => name,
    count: chosen => `${tr('Selected')} ${chosen.size}/${items.length}`,
    empty: html`<strong>${tr('No matching items')}</strong><p class="quiet">${tr('Change the category or search filters.')}</p>`,
    // The chosen ids are stored in the order of the set and are not compared with the rows, unlike
    // in the two pickers below.
    done: chosen =>
      saveSelection(planId, 'item_ids', numbers(chosen), 'Kitchen plan item routing saved automatically.', rerender),
  });
}

/** Each row's text is made ready once, as every key asks for all of them. */
function searchIn<Row extends object>(textOf: (row: Row) => string): (row: Row, typed: string) => boolean {
  // Keyed by the row object itself, so a text is found again only while the same objects are
  // passed in. The map lives as long as the returned function.
  const texts = new Map<Row, string>();
  return (row, typed) => {
    // An empty text counts as known here, because ?? passes over undefined but not over ''.
    const text = texts.get(row) ?? textOf(row).toLowerCase();
    texts.set(row, text);
    return text.includes(typed.toLowerCase());
  };
}

function itemCell({ name, sku, barcode }: Item): Markup {
  // An empty sku falls through to the barcode; with neither, the cell says that there is no code.
  const code = sku || barcode;
  return html`<span class="person"><span class="thumb" data-no-translate>${initials(name)}</span><span><strong data-no-translate>${name}</strong>${raw(code ? html`<small data-no-translate>${code}</small>` : html`<small>${tr('No item code')}</small>`)}</span></span>`;
}

/** The parts of the menu that a kitchen plan prints, with all below them. */
export function openPrinterCategoryPicker(planId: string, rerender: Rerender): void {
  const plan = kitchenPlan(planId);
  const data = state.posPrinterData;
  if (!plan || !data) return;
  const rows = registerCatalog.categoryTreeRows(data.categories ?? []);
  openPicker({
    ...frame(),
    title: tr('Categories'),
    subtitle: tr('Choose categories for this kitchen print plan.'),
    text: tr(
      'Items in a selected category, including its nested subcategories, print on this plan. Items also selected directly are included without being printed twice.',
    ),
    rows,
    onlyChosenLabel: '',
    id: ({ id }) => Number(id),
    columns: [
      {
        title: tr('Category'),
        isName: true,
        cell: ({ name, _depth }) => html`<span class="nested" style="--depth: ${_depth}">${name}</span>`,
      },
    ],
    chosen: numbers(plan.category_ids),
    label: ({ name }) => name,
    empty: html`<strong>${tr('No categories are available.')}</strong>`,
    done(chosen) {
      // Going through the rows puts the ids in menu order and drops those that are no longer
      // listed. With rows 5, 2, 9 and chosen 9, 5, 77, the plan gets [5, 9].
      const ids = rows.map(({ id }) => Number(id)).filter(id => chosen.has(id));
      saveSelection(planId, 'category_ids', ids, 'Kitchen plan category routing saved automatically.', rerender);
    },
  });
}

/** The sizes and kinds of a dish that a kitchen plan prints. */
export function openPrinterVariantPicker(planId: string, rerender: Rerender): void {
  const plan = kitchenPlan(planId);
  const data = state.posPrinterData;
  if (!plan || !data) return;
  const items = new Map((data.items ?? []).map(({ id, name }) => [Number(id), name]));
  // A variant whose dish is not in the data gets an empty dish name, which sorts ahead of the
  // named ones.
  const itemOf = ({ item_id }: Variant) => items.get(Number(item_id)) ?? '';
  // The sort keys in order of weight: dish, group, set position, name. A missing or unreadable
  // position counts as 0.
  const keys = (row: Variant) => [itemOf(row), row.group_name ?? '', Number(row.sort_order) || 0, row.name] as const;
  // Spread into a new array first, since sort works in place and the variants belong to shared
  // state.
  const rows = [...(data.variants ?? [])].sort((one, other) => {
    const [mine, theirs] = [keys(one), keys(other)];
    // The first comparison that is not 0 decides. Two variants of the same dish and group with
    // positions 2 and 1 give 0, 0, then 1, so the second comes first.
    return (
      mine[0].localeCompare(theirs[0]) ||
      mine[1].localeCompare(theirs[1]) ||
      mine[2] - theirs[2] ||
      mine[3].localeCompare(theirs[3])
    );
  });
  openPicker<Variant>({
    ...frame(),
    title: tr('Variants'),
    subtitle: tr('Choose exact product variants for this kitchen print plan.'),
    text: tr(
      'A line prints on this station when it matches any selected item, category, or variant. Leave all three selections empty only when this station should receive every kitchen line.',
    ),
    rows,
    onlyChosenLabel: '',
    id: ({ id }) => Number(id),
    searches: [{ label: tr('Name'), matches: searchIn(row => `${row.name} ${itemOf(row)}`) }],
    columns: [
      {
        title: tr('Variant'),
        isName: true,
        cell: row => {
          // Empty parts are dropped before joining, so a variant without a group or sku shows no
          // stray dots.
          const line = [itemOf(row), row.group_name, row.sku].filter(Boolean).join(' · ');
          return html`<strong>${row.name}</strong><small>${line}</small>`;
        },
      },
    ],
    chosen: numbers(plan.variant_ids),
    label: ({ name }) => name,
    empty: html`<strong>${tr('No variants are available.')}</strong>`,
    done(chosen) {
      // As with categories, ids without a listed row fall away; the rest keep the sorted order
      // shown above.
      const ids = rows.map(({ id }) => Number(id)).filter(id => chosen.has(id));
      saveSelection(planId, 'variant_ids', ids, 'Kitchen plan variant routing saved automatically.', rerender);
    },
  });
}
