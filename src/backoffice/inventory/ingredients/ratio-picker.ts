/*
 * Lets a person pick one item in the library dialog and tick which of its sizes and variants get
 * ratios of their own. The catalogue is turned once into library rows. After that the picked id
 * and the set of ticked keys hold the whole selection, and the dialog reads and changes them
 * through its callbacks. Accepting turns the ticked keys back into choices and hands them to
 * `done`.
 */
import { categoryTreeRows } from '../../../shared/catalog/category-tree';
import type { Item } from '../../../shared/records';
import { isInCategory, type LibraryItem, libraryCategories, openItemLibrary } from '../../../shared/stock/item-library';
import { basePrice, type Choice, choicePrices, choicesOf, type RatioCatalog, type RatioGroup } from './ratio-records';
import { itemCategory, type Workspace } from './workspace';

/** Chooses one item, and which of its sizes and variants have ratios of their own. */
export function openRatioPicker(
  workspace: Workspace,
  catalog: RatioCatalog,
  shown: { item: Item | undefined; groups: readonly RatioGroup[] },
  done: (item: Item, choices: Choice[]) => Promise<void>,
): void {
  const { page } = workspace;
  const { tr, toast } = page;
  const { items, categories } = catalog;
  // Options and variants are numbered apart, so the kind is part of the key: option 7 and variant
  // 7 become `option-7` and `variant-7`.
  const keyOf = ({ choice_kind, choice_id }: Pick<RatioGroup, 'choice_kind' | 'choice_id'>) =>
    `${choice_kind}-${choice_id}`;
  // 0 means that nothing is picked, and the count then reads 0 of all items.
  const own = Number(shown.item?.id ?? 0);
  // Only the item the picker was opened with starts with ticks; any other starts with none.
  const tickedAtFirst = (id: number) => new Set(id === own ? shown.groups.map(keyOf) : []);
  let picked = own;
  let ticked = tickedAtFirst(own);

  const rows = items.map((item): LibraryItem => {
    const general = basePrice(item);
    return {
      ...item,
      category: itemCategory(workspace, categories, item.category_id),
      general,
      member: item.member_price ?? general,
      choices: choicesOf(catalog, Number(item.id)).map(choice => ({
        key: keyOf(choice),
        name: choice.name,
        ...choicePrices(item, choice),
      })),
    };
  });
  /** The one that was picked before. */
  const pick = (id: number): LibraryItem[] => {
    // Ticking a size of the item already picked comes through here too, and must not reset the
    // other ticks.
    if (id === picked) return [];
    const before = rows.filter(row => row.id === picked);
    picked = id;
    ticked = tickedAtFirst(id);
    return before;
  };
  openItemLibrary({
    page,
    items: rows,
    isSingle: true,
    categories: libraryCategories(
      tr,
      categoryTreeRows(categories).map(({ id, name, _depth }) => ({ id: Number(id), name, depth: _depth })),
    ),
    isWithin: ({ category_id }, category) => isInCategory(categories, category_id, category),
    isChosen: ({ id }) => id === picked,
    has: key => ticked.has(key),
    // Switching the picked item off passes its own id, so it can be replaced but not cleared.
    pick: ({ id }, on) => pick(on ? id : picked),
    choose({ id }, key, on) {
      // The pick goes first: a change of item replaces the set of ticks, and a key added before
      // that would be lost.
      const before = pick(id);
      if (on) ticked.add(key);
      else ticked.delete(key);
      return before;
    },
    count: () => `${tr('Selected')} ${Number(picked > 0)}/${items.length}`,
    empty: tr('No matching records.'),
    async accept() {
      const item = items.find(({ id }) => Number(id) === picked);
      if (!item) {
        toast(tr('Select an item.'), 'error');
        return false;
      }
      try {
        await done(
          item,
          choicesOf(catalog, picked).filter(choice => ticked.has(keyOf(choice))),
        );
        return true;
      } catch (failure) {
        toast(tr((failure as Error).message), 'error');
        return false;
      }
    },
    done: () => {},
  });
}
