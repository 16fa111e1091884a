import { html, type Markup, raw } from '../page/html';
import type { Category } from '../records';
import type { OpenPicker, PickerCategory } from '../screen/picker';
import { openPicker } from '../screen/picker';
import type { Services } from '../screen/services';

/** A size or variant that can be chosen by itself. */
export interface LibraryChoice {
  key: string;
  name: string;
  general: number;
  member: number;
}

export interface LibraryItem {
  id: number;
  name: string;
  bilingual_name?: string | undefined;
  sku?: string | undefined;
  /** Who scans goods finds them by their barcodes, those of sizes too. */
  barcodes?: readonly (string | undefined)[];
  image_url?: string | undefined;
  category_id?: number | null | undefined;
  category: string;
  general: number;
  member: number;
  choices: readonly LibraryChoice[];
}

interface ItemLibrary {
  page: Pick<Services, 'tr' | 'idr'>;
  items: readonly LibraryItem[];
  categories: readonly PickerCategory[];
  /** Ids of categories by the one above them. */
  isWithin: (item: LibraryItem, category: string) => boolean;
  /** The whole item is chosen, or a part of it. */
  isChosen: (item: LibraryItem) => boolean;
  isPartly?: (item: LibraryItem) => boolean;
  has: (key: string) => boolean;
  /** What a tick does; answers the other items that it changes. */
  pick: (item: LibraryItem, on: boolean) => readonly LibraryItem[];
  choose: (item: LibraryItem, key: string, on: boolean) => readonly LibraryItem[];
  count: () => string;
  empty: string;
  isReadOnly?: boolean;
  /** Only one item can be chosen. */
  isSingle?: boolean;
  accept?: () => Promise<boolean>;
  done: () => void;
}

/** The outlet's items with their sizes and variants, to choose from above a form. */
export function openItemLibrary(library: ItemLibrary): void {
  const { page, items, isReadOnly = false, isChosen, isPartly } = library;
  const { tr, idr } = page;
  const price = (name: 'general' | 'member') => (item: LibraryItem) =>
    item.choices.length
      ? html`<span class="library-choices">${raw(item.choices.map(choice => (name === 'general' ? choiceBox(choice) : html`<span><span data-no-translate>${choice.name}</span> <span>${idr(choice.member)}</span></span>`)))}</span>`
      : html`${idr(item[name])}`;
  const choiceBox = ({ key, name, general }: LibraryChoice): Markup =>
    html`<label class="tick-line"><input type="checkbox" class="tick-box" data-choice="${key}"${library.has(key) && ' checked'}${isReadOnly && ' disabled'}><span><span data-no-translate>${name}</span> <span>${idr(general)}</span></span></label>`;

  let isDrawing = false;
  const picker: OpenPicker = openPicker<LibraryItem>({
    host: document.getElementById('modal-root')!,
    tr,
    title: tr('Item Library'),
    overForm: true,
    rows: items,
    id: ({ id }) => id,
    categories: library.categories,
    isIn: library.isWithin,
    searches: [
      {
        label: tr('Name'),
        about: tr('Item name'),
        // The cursor stands here when somebody scans.
        matches: (row, text) => holds([row.name, row.bilingual_name], text) || !!row.barcodes?.includes(text.trim()),
      },
      { label: tr('ID Item'), matches: (row, text) => holds([row.sku, ...(row.barcodes ?? [])], text) },
    ],
    columns: [
      { title: tr('Name'), cell: itemName, isName: true },
      { title: tr('Category'), cell: ({ category }) => html`${category}`, isName: true },
      { title: tr('Price'), cell: price('general') },
      { title: tr('Member Price'), cell: price('member') },
    ],
    chosen: items.filter(isChosen).map(({ id }) => id),
    ...(isPartly && { isPartly }),
    ticked: (_chosen, item, on) => follow(item, library.pick(item, on)),
    label: ({ name }) => `${tr('Select')} ${name}`,
    count: library.count,
    isUneven: true,
    empty: html`<p class="empty">${library.empty}</p>`,
    readOnly: isReadOnly,
    ...(library.accept && { accept: library.accept }),
    done: library.done,
  });
  picker.root.classList.add('item-library');
  picker.root.classList.toggle('single-pick', !!library.isSingle);
  picker.root.addEventListener('change', ({ target }) => {
    const { choice } = (target as HTMLInputElement).dataset;
    const id = Number((target as Element).closest<HTMLElement>('[data-row]')?.dataset['row']);
    const item = items.find(row => row.id === id);
    if (choice && item) follow(item, library.choose(item, choice, (target as HTMLInputElement).checked));
  });

  /** The boxes of an item and of its choices tell the same. */
  function follow(item: LibraryItem, others: readonly LibraryItem[]): void {
    for (const row of [item, ...others]) {
      if (isChosen(row)) picker.chosen.add(row.id);
      else picker.chosen.delete(row.id);
    }
    // All boxes that one press ticks are drawn once.
    if (isDrawing) return;
    isDrawing = true;
    queueMicrotask(() => {
      isDrawing = false;
      picker.refresh();
      for (const box of picker.root.querySelectorAll<HTMLInputElement>('[data-choice]'))
        box.checked = library.has(box.dataset['choice']!);
    });
  }
}

function itemName({ name, bilingual_name, sku, image_url }: LibraryItem): Markup {
  const picture = image_url ? html`<img src="${image_url}" alt="" loading="lazy">` : html`□`;
  return html`<span class="person"><span class="thumb">${raw(picture)}</span><span><strong>${name}</strong><small>${[bilingual_name, sku].filter(Boolean).join(' · ')}</small></span></span>`;
}

function holds(texts: readonly (string | undefined)[], typed: string): boolean {
  return texts.filter(Boolean).join(' ').toLocaleLowerCase().includes(typed.trim().toLocaleLowerCase());
}

/** The rail of a picker of items: all, each category below its parent, and those without one. */
export function libraryCategories(
  tr: Services['tr'],
  rows: readonly { id: number; name: string; depth: number }[],
): PickerCategory[] {
  return [
    { id: '', name: tr('All') },
    ...rows.map(({ id, name, depth }) => ({ id: String(id), name, depth, isName: true })),
    { id: 'uncategorised', name: tr('Uncategorised') },
  ];
}

/** Whether a category is the chosen one or lies below it. */
export function isInCategory(
  categories: readonly Category[],
  category_id: number | null | undefined,
  chosen: string,
): boolean {
  if (!chosen || chosen === 'all') return true;
  if (chosen === 'uncategorised') return !category_id;
  const seen = new Set<number>();
  let id = Number(category_id);
  while (id && !seen.has(id)) {
    if (String(id) === chosen) return true;
    seen.add(id);
    id = Number(categories.find(category => Number(category.id) === id)?.parent_category_id ?? 0);
  }
  return false;
}
