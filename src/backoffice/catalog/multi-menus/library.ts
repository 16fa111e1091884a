import { categoryBranchIds } from '../../../shared/category-tree';
import { html, type Markup, nodesOf, raw } from '../../../shared/html';
import type { Category } from '../../../shared/records';
import { showFieldError } from '../../../shared/screen/fields';
import { growingList } from '../../../shared/screen/growing-list';
import { openDialogLayer } from '../../../shared/screen/layer';
import { rowSearch } from '../../../shared/screen/row-search';
import type { Translate } from '../../../shared/screen/services';
import { Assignments, type Tier } from './assignments';
import { fieldKey, includedShare, type LibraryRows, libraryRow, readPrice, refreshRow } from './library-rows';
import { type MenuProduct, productChoices } from './menu-products';

export interface ItemLibrary {
  host: Element;
  tr: Translate;
  text: (english: string) => string;
  products: readonly MenuProduct[];
  categories: readonly Category[];
  /** Only "Confirm" changes the menu: the library works on a copy. */
  model: Assignments;
  menu: LibraryRows['menu'];
  done: (model: Assignments) => void;
}

/** Pixels; a row of one price. */
const LOWEST_ROW = 52;
/** So many fill most windows at first. */
const FIRST_ROWS = 12;
/** Milliseconds; while somebody types, the rows come first. */
const LULL = 120;
const FORM = 'menu-library';

/** Chooses what a menu sells, and sets its prices. */
export function openItemLibrary(library: ItemLibrary): void {
  const { host, tr, text, products, categories, done } = library;
  const names = new Map(categories.map(({ id, name }) => [Number(id), name]));
  const model = new Assignments(products, library.model.collect());
  const rows: LibraryRows = {
    model,
    text,
    menu: library.menu,
    categoryName: ({ category_id }) => names.get(Number(category_id)),
    faults: new Map(),
  };
  const layer = openDialogLayer({
    host,
    tr,
    title: text('Item Library'),
    closeLabel: text('Cancel'),
    wide: true,
    overForm: true,
    className: 'picker-layer menu-library',
    focus: '[data-search="name"]',
    body: libraryBody(library),
    footer: html`<button type="button" class="button" data-layer-close>${text('Cancel')}</button><button type="submit" form="${FORM}" class="button primary">${text('Confirm')}</button>`,
  });
  const find = <Found extends Element = HTMLInputElement>(selector: string) =>
    layer.root.querySelector<Found>(selector)!;
  const table = find<HTMLElement>('.picker-rows');
  const selectAll = find('[data-select-all]');
  const onlySelected = find('[data-only-selected]');

  const byName = rowSearch<MenuProduct>(({ name }) => name);
  const byCode = rowSearch<MenuProduct>(({ id, sku }) => `${id}\n${sku ?? ''}`);
  byName.begin(products);
  byCode.begin(products);
  let branch: ReadonlySet<number> | null = null;
  let shown: readonly MenuProduct[] = [];
  let lull: ReturnType<typeof setTimeout> | undefined;
  const drawRows = rowDrawer(rows);
  const grow = growingList(
    () => table.querySelector('tbody')!,
    (from, to) => drawRows(shown.slice(from, to)),
  );

  const filter = (drawn = 0) => {
    const typed = (name: string) => find(`[data-search="${name}"]`).value.trim().toLowerCase();
    shown = byName.find(typed('name'));
    const code = typed('code');
    const coded = code ? new Set(byCode.find(code)) : null;
    if (coded || branch || onlySelected.checked)
      shown = shown.filter(
        product =>
          (!coded || coded.has(product)) &&
          (!branch || branch.has(Number(product.category_id))) &&
          (!onlySelected.checked || model.included(product)),
      );
    const inSight = Math.ceil(table.clientHeight / LOWEST_ROW) || FIRST_ROWS;
    grow(shown.length, Math.max(drawn, inSight));
    find<HTMLElement>('[data-no-match]').hidden = shown.length > 0;
    clearTimeout(lull);
    lull = setTimeout(showSelection, LULL);
  };
  const showSelection = () => {
    const shares = new Set<string>();
    for (const product of shown) {
      shares.add(includedShare(product, model));
      if (shares.size > 1) break;
    }
    selectAll.disabled = !shown.length;
    selectAll.checked = shares.size === 1 && shares.has('all');
    selectAll.indeterminate = shares.size > 1 || shares.has('some');
    find<HTMLElement>('.count').textContent = `${model.count(products)} / ${products.length}`;
  };
  const selectionChanged = (changed: Iterable<Element>) => {
    if (onlySelected.checked) {
      const { scrollTop } = table;
      filter(table.querySelectorAll('[data-row]').length);
      table.scrollTop = scrollTop;
      return;
    }
    for (const row of changed) refreshRow(row, productOf(row), rows);
    showSelection();
  };
  const productOf = (element: Element) => {
    const key = element.closest<HTMLElement>('[data-row]')!.dataset['row'];
    return shown.find(({ kind, id }) => `${kind}:${id}` === key)!;
  };
  const keepPrice = (field: HTMLInputElement) => {
    const product = productOf(field);
    const choice = productChoices(product)[Number(field.dataset['price'])]!;
    const tier = field.dataset['tier'] as Tier;
    const price = readPrice(field.value);
    const key = fieldKey(product, choice, tier);
    rows.faults.delete(key);
    if (price === undefined) rows.faults.set(key, field.value);
    else model.priceEntry(product, choice)[`${tier}_price`] = price;
  };
  /** The field of a text that is no price; its row may be out of sight, or not drawn yet. */
  const faultyField = () => {
    for (const product of products)
      for (const [place, choice] of productChoices(product).entries())
        for (const tier of ['general', 'member'] as const) {
          if (!rows.faults.has(fieldKey(product, choice, tier)) || !model.choiceIncluded(product, choice)) continue;
          const selector = `[data-row="${product.kind}:${product.id}"] [data-price="${place}"][data-tier="${tier}"]`;
          if (!find(selector)) {
            for (const search of layer.root.querySelectorAll<HTMLInputElement>('[data-search]')) search.value = '';
            find('[data-search="name"]').value = product.name;
            showCategory('');
          }
          return find(selector);
        }
    return null;
  };
  const showCategory = (id: string) => {
    branch = id ? categoryBranchIds(categories, id) : null;
    for (const button of layer.root.querySelectorAll<HTMLElement>('[data-category]')) {
      const isShown = button.dataset['category'] === id;
      button.classList.toggle('active', isShown);
      button.setAttribute('aria-pressed', String(isShown));
    }
    filter();
  };

  layer.root.addEventListener('input', ({ target }) => {
    const field = target as HTMLInputElement;
    if (field.matches('[data-price]')) keepPrice(field);
    else if (field.matches('[data-search]')) filter();
  });
  layer.root.addEventListener('change', ({ target }) => {
    const box = target as HTMLInputElement;
    if (box === onlySelected) {
      filter();
    } else if (box === selectAll) {
      for (const product of shown) model.select(product, box.checked);
      selectionChanged(table.querySelectorAll('[data-row]'));
    } else if (box.matches('[data-include], [data-choice]')) {
      const product = productOf(box);
      const choice = productChoices(product)[Number(box.dataset['choice'])];
      if (choice) model.selectChoice(product, choice, box.checked);
      else model.select(product, box.checked);
      selectionChanged([box.closest('[data-row]')!]);
    } else if (box.matches('[data-price]')) {
      refreshRow(box.closest('[data-row]')!, productOf(box), rows);
    }
  });
  layer.root.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-category]');
    if (button) showCategory(button.dataset['category']!);
  });
  layer.root.addEventListener('submit', event => {
    event.preventDefault();
    const wrong = rows.faults.size ? faultyField() : null;
    if (wrong) {
      showFieldError(wrong, tr('Check what you entered here.'));
      return;
    }
    layer.close();
    done(model);
  });
  filter();
}

/** Rows keep their elements, and with them their pictures, for the next search that finds them. */
function rowDrawer(rows: LibraryRows): (products: readonly MenuProduct[]) => DocumentFragment {
  const drawn = new Map<MenuProduct, Element>();
  return products => {
    const added = products.filter(product => !drawn.has(product));
    // Rows are only allowed inside a table, so the parser needs one around them.
    const parsed = nodesOf(html`<table><tbody>${raw(added.map(product => libraryRow(product, rows)))}</tbody></table>`);
    for (const [place, row] of [...parsed.querySelector('tbody')!.children].entries()) drawn.set(added[place]!, row);
    const fragment = document.createDocumentFragment();
    for (const product of products) {
      const row = drawn.get(product)!;
      refreshRow(row, product, rows);
      fragment.append(row);
    }
    return fragment;
  };
}

function libraryBody({ text, products, categories }: ItemLibrary): Markup {
  const heads = ['Name', 'Category', 'Price', 'Member Price'].map(title => html`<th>${text(title)}</th>`);
  const search = (name: string, label: string) =>
    html`<label class="field search"><input type="search" data-search="${name}" placeholder="${label}" aria-label="${label}" autocomplete="off"></label>`;
  return html`<form id="${FORM}" class="picker" novalidate>
    <nav class="picker-rail" aria-label="${text('Category')}">
      <button type="button" class="active" data-category="" aria-pressed="true">${text('All')}</button>
      ${raw(railOf(categories, products))}
    </nav>
    <div class="picker-tools">
      <label class="tick-line"><input type="checkbox" class="tick-box" data-only-selected><span>${text('Only selected items')}</span></label>
      ${raw(search('name', text('Name')))}${raw(search('code', text('ID Item')))}
      <span class="quiet count" role="status"></span>
    </div>
    <div class="picker-rows">
      <table class="data-table">
        <thead><tr><th class="pick"><label><input type="checkbox" class="tick-box" data-select-all aria-label="${text('Select all')}"></label></th>${raw(heads)}</tr></thead>
        <tbody></tbody>
      </table>
      <p class="empty" data-no-match hidden>${text('No matching items.')}</p>
    </div>
    <p class="quiet menu-library-help">${text('Leave prices blank to use the catalog price or adjustment.')}</p>
  </form>`;
}

/** Each category with how many products lie in it and below. */
function railOf(categories: readonly Category[], products: readonly MenuProduct[]): Markup[] {
  const counts = new Map<number, number>();
  for (const { category_id } of products) {
    const id = Number(category_id);
    counts.set(id, (counts.get(id) ?? 0) + 1);
  }
  return categories.map(({ id, name, parent_category_id }) => {
    const count = [...categoryBranchIds(categories, id)].reduce((sum, member) => sum + (counts.get(member) ?? 0), 0);
    const depth = Number(parent_category_id) > 0 ? 1 : 0;
    return html`<button type="button" data-category="${id}" aria-pressed="false" style="--depth: ${depth}"><span data-no-translate>${name}</span> <small>${count}</small></button>`;
  });
}
