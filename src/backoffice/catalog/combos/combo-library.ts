/*
 * Opens a picker over the form with the items and variants a combo can contain, and writes the
 * choice into one group of the model. Rows, search tests, prices and identities come from
 * combo-model; columnsOf adds what the table shows. Identities such as "12:0" for an item and
 * "12:3" for its variant tie picker rows to group entries. The model changes in the done handler,
 * after which the caller's own callback runs.
 */
import { categoryBranchIds } from '../../../shared/catalog/category-tree';
import { html, raw } from '../../../shared/page/html';
import type { PricePair } from '../../../shared/prices/variant-pricing';
import { rowById } from '../../../shared/row-by-id';
import type { Column } from '../../../shared/screen/data-table';
import { dialogRoot } from '../../../shared/screen/leaving';
import { openPicker } from '../../../shared/screen/picker';
import { pictureOf } from './combo-markup';
import { type Candidate, type ComboModel, candidatesFor, hasCode, hasName, identityOf, priceOf } from './combo-model';

/** Chooses the items of a group. What it had already keeps its quantity and its price. */
export function openComboLibrary(model: ComboModel, place: number, done: () => void): void {
  const { tr, groups, categories } = model;
  const group = groups[place]!;
  // Identities used by the other groups. A combo may hold each one once, and collectItems throws
  // on a repeat, so these rows are switched off in the picker.
  const elsewhere = new Set(groups.filter(other => other !== group).flatMap(({ entries }) => entries.map(identityOf)));
  const candidates = candidatesFor(model);
  // Keeps the ids of each category's branch for as long as this picker is open, so that testing
  // many rows doesn't walk the tree again for each.
  const branches = new Map<string, Set<number>>();
  const isIn = ({ item }: Candidate, category: string) => {
    const branch = branches.get(category) ?? categoryBranchIds(categories, category);
    branches.set(category, branch);
    return branch.has(Number(item.category_id));
  };
  openPicker<Candidate>({
    host: dialogRoot(),
    overForm: true,
    tr,
    title: tr('Item Library'),
    rows: candidates,
    id: ({ id }) => id,
    categories: [
      { id: '', name: tr('All') },
      ...categories.map(({ id, name, parent_category_id }) => ({
        id: String(id),
        name,
        isName: true,
        depth: Number(parent_category_id) > 0 ? 1 : 0,
      })),
    ],
    isIn,
    searches: [
      { label: tr('Name'), about: tr('Search items by name'), matches: hasName },
      { label: tr('ID Item / code'), about: tr('Search items by ID or code'), matches: hasCode },
    ],
    columns: columnsOf(model, elsewhere),
    chosen: group.entries.map(identityOf),
    isOff: ({ id }) => elsewhere.has(id),
    // Gives "Latte · Large" for a variant and plain "Latte" for an item, as the filter drops the
    // absent variant before joining.
    label: ({ item, variant }) => [item.name, variant?.name].filter(Boolean).join(' · '),
    count: chosen => `${tr('Selected')} ${chosen.size} / ${candidates.length}`,
    empty: html`<p class="empty">${tr('No matching items.')}</p>`,
    cancelLabel: tr('Cancel'),
    done(chosen) {
      // Taken before group.entries is replaced, to tell new choices from kept ones. With entries
      // 5:0 and 7:2 and the choice 7:2 and 9:0, 5:0 goes, 7:2 stays as it was, and 9:0 is appended
      // with quantity 1 and no extra price.
      const known = new Set(group.entries.map(identityOf));
      group.entries = [
        ...group.entries.filter(entry => chosen.has(identityOf(entry))),
        ...candidates
          .filter(({ id }) => chosen.has(id) && !known.has(id))
          .map(({ item, variant }) => ({
            item_id: item.id,
            variant_id: variant?.id ?? null,
            quantity: 1,
            price_delta: 0,
          })),
      ];
      // Called last, so the caller finds the new entries in the model.
      done();
    },
  });
}

function columnsOf(model: ComboModel, elsewhere: ReadonlySet<string>): Column<Candidate>[] {
  const { tr, categories } = model;
  // Takes the tier first and returns a cell function, so both price columns share one calculation.
  const price =
    (tier: keyof PricePair) =>
    ({ item, variant }: Candidate) =>
      priceOf(model, item, variant, tier);
  return [
    {
      title: tr('Name'),
      isName: true,
      cell({ id, item, variant }) {
        // A variant row shows the variant's name; an item row shows the item's second name, if it
        // has one.
        const second = variant?.name ?? (item.bilingual_name || item.name_zh);
        const code = `${item.sku ?? ''} · #${item.id}${elsewhere.has(id) ? ` · ${tr('Already in another category')}` : ''}`;
        return html`<span class="person">${raw(pictureOf(item, item.name))}<span><strong>${item.name}</strong><small>${second && `${second} · `}${code}</small></span></span>`;
      },
    },
    {
      title: tr('Category'),
      isName: true,
      cell: ({ item }) => html`${rowById(categories, item.category_id)?.name ?? '—'}`,
    },
    { title: tr('Price'), figure: true, cell: price('general') },
    { title: tr('Member price'), figure: true, cell: price('member') },
  ];
}
