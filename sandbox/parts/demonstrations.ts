/*
 * Builds a list of live examples of the shared screen parts, each with a name, a short text and a
 * function that draws it. parts.ts first draws one section for each entry and then calls the show
 * functions in order, so a host is already on the page when its example fills it. What an example
 * remembers, such as the current page or the chosen entry, lives in variables inside its show
 * function. The dishes and their table options are made once, when the module loads, and shared by
 * the table, list and picker examples.
 */
import { draw, html, type Markup, raw } from '../../src/shared/page/html';
import { downloadCsv } from '../../src/shared/screen/csv';
import { type TableOptions, tableMarkup } from '../../src/shared/screen/data-table';
import {
  bindFields,
  choiceField,
  colourField,
  fieldIn,
  moneyField,
  percentField,
  readNumber,
  selectField,
  showFieldError,
  stepperField,
  switchField,
  switchPanel,
  textArea,
  textField,
} from '../../src/shared/screen/fields';
import { drawFilterRail } from '../../src/shared/screen/filter-rail';
import { formDialog } from '../../src/shared/screen/form-dialog';
import { ask, openDialogLayer } from '../../src/shared/screen/layer';
import { listScreen } from '../../src/shared/screen/list-screen';
import { pageOf, pager, rowsOf } from '../../src/shared/screen/pager';
import { openPicker } from '../../src/shared/screen/picker';
import { partTick } from '../../src/shared/screen/row-ticks';
import { closeModal, modal } from '../../src/shell/dialogs/dialogs';
import { toast } from '../../src/shell/dialogs/notices';
import { idr } from '../../src/shell/texts/money-text';

interface Demonstration {
  name: string;
  about: string;
  /**
   * Gets the empty element of its own section, once for each load of the page; drawing again after
   * a click is up to the example.
   */
  show: (host: HTMLElement) => void;
}

interface Dish {
  id: number;
  name: string;
  category: string;
  price: number;
}

/**
 * Gives the text back untranslated; null and undefined become an empty string, so the parts get a
 * string in every case.
 */
const tr = (text: unknown) => String(text ?? '');
/**
 * The order must match the names in DISHES, since both are picked by the same index % 4.
 */
const CATEGORIES = ['Kopi', 'Teh', 'Makanan', 'Roti'];
/**
 * Index 5, for example, gives id 6, "Teh Tarik 6", category Teh and a price of 9000 + 5 * 500 =
 * 11500. Prices repeat after fifty dishes and run from 9000 to 33500.
 */
const DISHES: Dish[] = Array.from({ length: 20_000 }, (_, index) => ({
  id: index + 1,
  name: `${['Es Kopi Susu', 'Teh Tarik', 'Nasi Goreng', 'Croissant'][index % 4]} ${index + 1}`,
  category: CATEGORIES[index % 4]!,
  price: 9000 + (index % 50) * 500,
}));

/** Some dishes can be chosen by their sizes. */
const sizesOf = ({ id, category }: Dish) => (category === 'Kopi' ? [`${id} Small`, `${id} Large`] : []);

/**
 * The table example takes this as it is, the list example adds opening and ticks, and the picker
 * borrows the columns and the empty text; a change here shows in all three.
 */
const dishTable: TableOptions<Dish> = {
  tr,
  id: dish => dish.id,
  empty: html`<div class="empty"><strong>No dishes yet</strong><p>Add the first one to get started.</p></div>`,
  columns: [
    { title: 'Menu item', cell: dish => html`<strong>${dish.name}</strong>`, sortBy: dish => dish.name, isName: true },
    { title: 'Category', cell: dish => html`${dish.category}`, isName: true },
    { title: 'General price', cell: dish => html`${idr(dish.price)}`, figure: true, sortBy: dish => dish.price },
  ],
  actions: () => html`<button type="button">Edit</button><button type="button" class="danger">Delete</button>`,
};

/**
 * The work runs in then and not in the timer's own callback, so an error thrown by it rejects the
 * returned promise, where the caller can catch it.
 */
const later = (work: () => void) => new Promise<void>(done => setTimeout(done, 900)).then(work);
/**
 * Looked up at each use, so the element need not exist yet when this module loads.
 */
const modalRoot = () => document.getElementById('modal-root')!;

/**
 * Adds to what the host already holds. The space after the button keeps neighbours apart, as
 * appended elements have no white space between them.
 */
function button(host: HTMLElement, label: string, press: () => void): void {
  const element = document.createElement('button');
  element.type = 'button';
  element.className = 'button';
  element.textContent = label;
  element.addEventListener('click', press);
  host.append(element, ' ');
}

/**
 * The unit's value, pack, is not among its choices, so that field shows how selectField treats a
 * value from outside its list.
 */
function fields(): Markup {
  return html`<div class="side-by-side">${raw([
    textField({ name: 'name', label: 'Supplier name', required: true, value: 'Toko Biji Kopi Gayo', isName: true }),
    moneyField({ name: 'price', label: 'General price', value: 1_500_000, hint: '"25.000" is twenty-five thousand.' }),
    percentField({ name: 'discount', label: 'Discount', value: 12.5 }),
    selectField({ name: 'unit', label: 'Unit', value: 'pack' }, [{ value: 'kg', label: 'Kilogram' }]),
    stepperField({ name: 'guests', label: 'Guests', value: 2, min: 1, max: 99 }),
    colourField({ name: 'colour', label: 'Colour', value: '#0f766e' }),
    choiceField({ name: 'type', label: 'Type', value: 'weight' }, [
      { value: 'weight', label: 'Weight' },
      { value: 'volume', label: 'Volume' },
      { value: 'count', label: 'Count' },
    ]),
    switchField({ name: 'active', label: 'Active', on: true, hint: 'Shown where goods are received.' }),
    textArea({ name: 'notes', label: 'Notes', placeholder: 'Optional' }),
    switchPanel(
      { id: 'more-names', label: 'Additional languages', hint: 'Opens what belongs to it.', on: true, tr },
      textField({ name: 'name_zh', label: 'Mandarin name', value: '加约咖啡', isName: true }),
    ),
  ])}</div>`;
}

/**
 * The order here is the order on the page, and the position in the list is what ties a section to
 * its show function.
 */
export const demonstrations: Demonstration[] = [
  {
    name: 'fields',
    about:
      'textField, moneyField, amountField, percentField, selectField, choiceField, stepperField, colourField, switchField, switchPanel, textArea; bindFields; readNumber, amountIn; showFieldError.',
    show(host) {
      draw(host, html`<form>${raw(fields())}</form>`);
      // Has to follow draw, because the fields it works on exist only from then on.
      bindFields(host);
      // Nothing was checked here: the price is 1,500,000, and the error is put there just to be
      // seen.
      showFieldError(host.querySelector<HTMLElement>('[name="price"]')!, 'Enter a price above zero.');
      // Takes the focus from whatever has it by now, so that loading the page leaves no field
      // active.
      (document.activeElement as HTMLElement).blur();
    },
  },
  {
    name: 'formDialog',
    about:
      "A form in the page's dialog: one save at a time; a failure is told in the dialog, and what was typed stays.",
    show(host) {
      // Counted outside the button's handler, so the count goes on when the dialog is closed and
      // opened again.
      let tries = 0;
      button(host, 'Open', () =>
        formDialog(
          { modal, closeModal, tr },
          {
            title: 'Supplier',
            subtitle: 'The first save fails.',
            body: html`${raw(textField({ name: 'name', label: 'Supplier name', required: true }))}${raw(moneyField({ name: 'price', label: 'Price' }))}`,
            submit: 'Save',
            busy: 'Saving…',
            // An empty price reads as null, counts as 1 and passes, since the field is not
            // required; a typed 0 is refused.
            check: form =>
              (readNumber(fieldIn(form, 'price').value) ?? 1) > 0
                ? null
                : { field: 'price', message: 'Enter a price above zero.' },
            save: () =>
              later(() => {
                // Counts before it decides: the first try makes 1, which is odd and fails, the
                // second makes 2 and succeeds, the third fails again.
                tries += 1;
                if (tries % 2) throw new Error('The POS server connection timed out.');
              }),
            saved: () => toast('Saved.'),
          },
        ),
      );
    },
  },
  {
    name: 'layer, ask',
    about: "openDialogLayer: a dialog above the dialog. ask: a question in it, which names what can't be undone.",
    show(host) {
      button(host, 'A dialog with a layer', () => {
        // The dialog must be open before the query below, which looks for this button inside it.
        modal({ title: 'Below', body: html`<button type="button" class="button" data-above>Open a layer</button>` });
        modalRoot()
          .querySelector('[data-above]')!
          .addEventListener('click', () =>
            openDialogLayer({ host: modalRoot(), tr, title: 'Above', body: html`<p>Escape closes only this one.</p>` }),
          );
      });
      // Waits for the answer and only tells it; no data changes either way.
      button(host, 'Ask', async () => {
        const question = { host: modalRoot(), tr, title: 'Delete "Toko Biji Kopi Gayo"?', yes: 'Delete', danger: true };
        toast((await ask({ ...question, text: 'Its documents stay, without a supplier.' })) ? 'Deleted.' : 'Kept.');
      });
    },
  },
  {
    name: 'tableMarkup, pager',
    about: "A table as markup with the pager's arithmetic below it.",
    show(host) {
      let page = 1;
      const show = () => {
        // Seventy-three dishes at five a page make fifteen pages, the last with three. The same 73
        // cuts the rows below, and the two must agree or the pager would count rows that the table
        // lacks.
        const shown = pageOf(73, page, 5);
        draw(host, html`${raw(tableMarkup(rowsOf(DISHES.slice(0, 73), shown), dishTable))}${raw(pager(tr, shown))}`);
      };
      // Listens on the host, which stays, while each redraw replaces the pager's buttons inside
      // it.
      host.addEventListener('click', event => {
        const to = (event.target as HTMLElement).dataset['page'];
        // A click on anything without a page number of its own changes nothing.
        if (!to) return;
        page = Number(to);
        show();
      });
      show();
    },
  },
  {
    name: 'listScreen, dataTable',
    about:
      '20,000 rows in hand: search, filter, count, ticks and sorting. Rows are drawn as they come into view. Without inCard, the search stands above the card.',
    show(host) {
      // Holds dish ids, so "Teh Tarik 2" and "Nasi Goreng 3" start out ticked.
      const chosen = new Set<number | string>([2, 3]);
      const list = listScreen<Dish>({
        tr,
        host,
        inCard: true,
        title: 'Menu items',
        searchLabel: 'Name / code',
        // The category is part of the searched text, so "Roti" finds the croissants, whose names
        // lack that word.
        searchText: dish => `${dish.name} ${dish.category}`,
        filters: [
          {
            name: 'category',
            label: 'Category',
            choices: [
              { value: '', label: 'Category (View All)' },
              ...CATEGORIES.map(value => ({ value, label: value })),
            ],
            // No dish has an empty category, so this test by itself would keep nothing for the
            // value of "View All".
            keeps: (dish, value) => dish.category === value,
          },
        ],
        count: (shown, all) => `${shown} / ${all} records`,
        table: {
          ...dishTable,
          open: dish => toast(`${dish.name} opens.`),
          ticks: { chosen, label: dish => dish.name, all: 'Select all visible items', changed: () => {} },
        },
      });
      list.show(DISHES);
      const table = host.querySelector<HTMLElement>('.list-card')!;
      // Makes the card scroll within itself, so that 20,000 rows do not stretch the page.
      table.style.cssText = 'max-height: 420px; overflow: auto';
      // The rows are asked for at the press, not when the button is made. Prices go out as plain
      // numbers, without the money format of the table.
      button(host, 'Download', () =>
        downloadCsv(
          'dishes.csv',
          list.rows().map(({ name, price }) => [name, price]),
        ),
      );
    },
  },
  {
    name: 'drawFilterRail',
    about: 'Narrows the list beside it; categories can be changed there too.',
    show(host) {
      let chosen = 'all';
      const entries = [
        { value: 'all', name: 'All' },
        ...CATEGORIES.map((name, index) => ({ value: name, name, isName: true, badge: index, edit: `Edit ${name}` })),
      ];
      const show = () =>
        drawFilterRail(host, { tr, label: 'Filter by category', heading: 'Category', add: 'Add', entries, chosen });
      // A click on something inside an entry counts for that entry; a click outside them keeps the
      // earlier choice and just draws it again.
      host.addEventListener('click', ({ target }) => {
        chosen = (target as Element).closest<HTMLElement>('[data-rail]')?.dataset['rail'] ?? chosen;
        show();
      });
      show();
    },
  },
  {
    name: 'openPicker',
    about: 'One or many of a long list, with categories and searches.',
    show(host) {
      button(host, 'Choose items', () =>
        openPicker<Dish>({
          host: modalRoot(),
          tr,
          title: 'Item Library',
          rows: DISHES.slice(0, 2000),
          id: dish => dish.id,
          categories: [{ id: '', name: 'All' }, ...CATEGORIES.map(name => ({ id: name, name, isName: true }))],
          isIn: (dish, category) => dish.category === category,
          searches: [{ label: 'Name', text: dish => dish.name }],
          columns: [
            ...dishTable.columns,
            {
              title: 'Sizes',
              // The id in front keeps sizes of different dishes apart, and only the word after the
              // space is shown: "5 Large" is ticked under that key and reads "Large".
              cell: dish => html`${raw(sizesOf(dish).map(size => partTick(size, html`${size.split(' ')[1]!}`)))}`,
            },
          ],
          parts: sizesOf,
          chosen: [1, 4],
          label: dish => dish.name,
          // The 2000 repeats the number of rows cut from DISHES above; change them together.
          count: chosen => `Selected ${chosen.size}/2000`,
          empty: dishTable.empty,
          done: chosen => toast(`${chosen.size} items.`),
        }),
      );
    },
  },
];
