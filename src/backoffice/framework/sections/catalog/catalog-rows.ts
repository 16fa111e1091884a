/*
 * Decides how the records of a catalog tab are drawn. catalogRows answers a function that draws
 * the screen's rows and returns a count. The category tree and the modifier rail are mounted by
 * editors found on globalThis, which get the rows, the person's rights and callbacks. Those
 * callbacks write a choice into screen.filter and refresh, or pass a new order on to be saved.
 */
import { toast } from '../../../../shell/dialogs/notices';
import { $ } from '../../../../shell/dom';
import { can } from '../../../../shell/permissions';
import { tr } from '../../../../shell/texts/language';
import { idr } from '../../../../shell/texts/money-text';
import type { CountedCategory } from '../../../catalog/categories/category-rows';
import type { Modifier } from '../../../catalog/modifiers/modifier-records';
import { openResourceModal } from '../../editor/resource-editor';
import type { CatalogScreen } from './catalog-screen';
import { saveCategoryOrder, saveModifierOrder } from './order-saving';
import { plainList } from './plain-list';
import { openVariantGroupEditor } from './variant-group-editor';

/** Draws the records that the filter leaves, and answers how many they are. */
export type RowsDrawer = () => number;

/** Categories are a tree; variants and toppings bring a rail of their own. */
export function catalogRows(screen: CatalogScreen): RowsDrawer {
  const { tab } = screen;
  // Without the editor on globalThis the tab falls through to the plain list, so the `!` in
  // categoryTree holds when drawing starts.
  if (tab === 'categories' && globalThis.NalvoCategoryCatalog) return () => categoryTree(screen);
  if (tab === 'variants' || tab === 'toppings')
    if (globalThis.NalvoModifierCatalog) return () => modifiers(screen, tab);
  return plainList(screen);
}

function categoryTree(screen: CatalogScreen): number {
  const { filter } = screen;
  const expanded = filter.expandedCategoryIds ?? [];
  return globalThis.NalvoCategoryCatalog!.mount(screen.tableHost, screen.rows as readonly CountedCategory[], {
    expanded,
    query: filter.query,
    tr,
    canUpdate: can('categories', 'update'),
    canDelete: can('categories', 'delete'),
    disabled: screen.isSaving,
    onExpand(id) {
      // With [1, 2] open, a click on 2 stores [1] and a click on 3 stores [1, 2, 3]. `expanded`
      // dates from this mount, so the refresh has to follow.
      filter.expandedCategoryIds = expanded.includes(id) ? expanded.filter(other => other !== id) : [...expanded, id];
      screen.refresh();
    },
    onReorder: (order, movedId) => saveCategoryOrder(screen, order, movedId),
  });
}

function modifiers(screen: CatalogScreen, tab: 'variants' | 'toppings'): number {
  const { filter, groups, categories } = screen;
  const isVariants = tab === 'variants';
  const editGroup = (id: number | null) => {
    if (isVariants)
      return openVariantGroupEditor(
        screen,
        groups.find(group => group.id === id),
      );
    // Nothing waits for this promise, so a failure to open the form is told here or nowhere.
    openResourceModal('topping-categories', id).catch(failure => toast(tr((failure as Error).message), 'error'));
  };
  return globalThis.NalvoModifierCatalog!.mount({
    railHost: $('[data-rail]', screen.host)!,
    tableHost: screen.tableHost,
    records: screen.rows as readonly Modifier[],
    options: {
      type: tab,
      selected: (isVariants ? filter.variantGroup : filter.category) ?? '',
      query: filter.query,
      groups,
      categories,
      tr,
      idr,
      canCreateGroup: can(tab, 'create'),
      canEditGroup: can(tab, 'update'),
      canUpdate: can(tab, 'update'),
      canDelete: can(tab, 'delete'),
      disabled: screen.isSaving,
    },
    onSelect(value) {
      if (isVariants) chooseGroup(screen, value);
      else filter.category = value;
      screen.refresh();
    },
    onNewGroup: () => editGroup(null),
    onEditGroup: editGroup,
    onReorder: (order, movedId) => saveModifierOrder(screen, order, movedId),
  });
}

/**
 * Sets id and name together, so they cannot disagree. Ids are numbers and the value is text, hence
 * String(id). A value that matches no group, such as 'ungrouped', gets an empty name.
 */
export function chooseGroup({ filter, groups }: CatalogScreen, value: string): void {
  filter.variantGroup = value;
  filter.variantGroupName = groups.find(({ id }) => String(id) === value)?.name ?? '';
}
