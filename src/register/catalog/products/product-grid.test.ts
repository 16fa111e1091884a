/*
 * Runs the register's product grid on a small page of two category buttons, a search field and an
 * empty grid, and checks which cards it draws and what they say. Apart from the two tests on
 * sorting and indexing, each puts a catalog into the shared `state` and goes through `show`, which
 * sets category and query, repaints and reads the names back. Mocked timers stand for the delays
 * of row checks, prepared cards and later portions; pointer events stand for the finger that a
 * repaint waits for. Page and state are set anew before each test, since the grid's modules read
 * both globally.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { usePage } from '../../../../tools/testing/page-globals';
import { translateAsBrowsersDo } from '../../../../tools/testing/translated-page';
import { draw, html } from '../../../shared/page/html';
import type { Category, Combo, Item, PosData } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { onPosItemImageError } from '../../../shell/picture-fallback';
import { emptyCartMeta, state } from '../../../shell/state';
import { posIndexedRows } from '../catalog-index';
import { showPosCategory } from '../category-rail';
import { prepareGrid } from './prepared-grid';
import { queuePosProductSearch, refreshPosProductCards, refreshPosProductGrid } from './product-grid';
import { posOrderedProducts } from './product-order';
import { appendPosProductPage, mountPosProductPaging } from './product-paging';

const item = (id: number, name: string, more: Partial<Item> = {}) => ({ id, name, sell_price: 5, ...more }) as Item;
const combo = (id: number, name: string, more: Partial<Combo> = {}) =>
  ({ id, name, sell_price: 9, items: [{ id: 1, item_id: 1, quantity: 1 }], ...more }) as Combo;

/**
 * Coffee is a child of Drinks, so a product in category 2 is also expected under category 1. What
 * `more` brings replaces the empty lists, as it is spread last.
 */
function catalogOf(items: Item[], more: Partial<PosData> = {}): PosData {
  const categories = [
    { id: 1, name: 'Drinks' },
    { id: 2, name: 'Coffee', parent_category_id: 1 },
    { id: 3, name: 'Food' },
  ] as Category[];
  const none = { options: [], variants: [], itemBarcodes: [], salesTypes: [], combos: [] };
  return { ...none, items, categories, ...more } as unknown as PosData;
}

describe('the products', () => {
  usePage();
  // Kept in a variable because the clock test adds to it and connects it again afterwards. The
  // plain paragraph makes the text for an empty grid easy to compare.
  const doubles: Parameters<typeof connectAllBut>[0] = { framework: { empty: title => html`<p>${title}</p>` } };
  before(() => connectAllBut(doubles));
  beforeEach(() => {
    draw(
      document.body,
      html`<button data-pos-category="all"></button><button data-pos-category="1"></button>
      <input id="pos-search"><div id="product-grid"></div>`,
    );
    Object.assign(state, { activeTab: {}, cartMeta: emptyCartMeta(), posView: 'catalog' });
  });
  after(() => Object.assign(state, { activeTab: {}, cartMeta: emptyCartMeta(), posView: 'sale', posData: null }));

  // Reads the whole document and not just the grid, so a prepared card that was left behind would
  // show up in the list.
  const names = () => $$('.product-name').map(name => name.textContent);
  // Sets the two inputs that a paint reads. While a finger is down the paint is put off, and the
  // names returned are still those from before.
  function show(category: string, query = ''): unknown[] {
    state.activeTab['posCategory'] = category;
    $<HTMLInputElement>('#pos-search')!.value = query;
    assert.ok(refreshPosProductGrid());
    return names();
  }

  test('stand in the order that the outlet gave them, else the recommended ones first', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const order = (items: Item[], combos: Combo[]) => posOrderedProducts({ items, combos }).map(({ row }) => row.name);
    const [bun, ale, cake] = [item(1, 'Bun'), item(2, 'Ale'), item(3, 'Cake', { is_recommended: 1 })];
    // Without a saved place, items and combos are mixed: Cake leads as recommended, the rest
    // follow by name.
    assert.deepEqual(order([bun, ale, cake], [combo(1, 'Box')]), ['Cake', 'Ale', 'Box', 'Bun']);
    const sorted = { ...bun, sort_order: 1 } as Item;
    // One saved place is enough to change the rule for the whole list: items come first, Bun with
    // its 1 ahead of the two without a place, and combos follow after all items.
    assert.deepEqual(order([cake, ale, sorted], [combo(1, 'Box')]), ['Bun', 'Cake', 'Ale', 'Box']);
    // A place given as text doesn't count as saved, so the order falls back to recommendation and
    // name.
    const asText = { ...bun, sort_order: '1' } as unknown as Item;
    assert.deepEqual(order([asText, ale], []), ['Ale', 'Bun']);

    const items = [bun, ale];
    // Two wrapper objects around the same `items` array must give the very same result, because
    // the search texts are remembered by the identity of that list.
    assert.equal(posOrderedProducts({ items }), posOrderedProducts({ items }));
    // Renaming a row in place leaves array and row object as they were. Only the delayed
    // comparison with the stored names finds it, so the new order is there after the timer has
    // run.
    bun.name = 'A bun';
    t.mock.timers.tick(300);
    assert.deepEqual(
      posOrderedProducts({ items }).map(({ row }) => row.name),
      ['A bun', 'Ale'],
    );
  });

  test('an index lasts as long as its rows stay the same', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const rows = [{ id: 1 }, { id: 2 }];
    const index = posIndexedRows(rows);
    assert.equal(posIndexedRows(rows), index);
    // An equal row that is another object already counts as a change, and at once.
    rows[1] = { id: 2 };
    assert.notEqual(posIndexedRows(rows), index);
    posIndexedRows(rows);
    // An id changed inside the same row is noticed only after the delay.
    rows[0]!.id = 7;
    t.mock.timers.tick(300);
    assert.deepEqual([...posIndexedRows(rows).keys()], [7, 2]);
    // The text '3' and the number 3 fall on one numeric key, where the first row stays; 'none'
    // gives no key at all.
    const mixed = [{ id: '3' }, { id: 3 }, { id: 'none' }] as unknown as { id: number }[];
    assert.deepEqual([...posIndexedRows(mixed, 'id', false, true)], [[3, mixed[0]]]);
    assert.equal(posIndexedRows(null).size, 0);
  });

  test('are those of the chosen category, or whatever is searched for in all of them', () => {
    const items = [
      item(1, 'Latte', { category_id: 2, is_recommended: 1 }),
      item(2, 'Tea', { category_id: 1 }),
      item(3, 'Toast', { category_id: 3, sku: 'T-9' }),
    ];
    // Both options belong to item 2, so finding Tea by 'iced' or 'frappe' proves that choices are
    // searched too.
    const options = ['Iced', 'Frappé'].map((name, id) => ({ id, item_id: 2, name })) as PosData['options'];
    state.posData = catalogOf(items, { options, combos: [combo(4, 'Brunch', { category_id: 3 })] });
    // Latte is in Coffee and appears here through the parent category.
    assert.deepEqual(show('1'), ['Latte', 'Tea']);
    assert.deepEqual(show('3'), ['Brunch', 'Toast']);
    assert.deepEqual(show('recommended'), ['Latte']);
    assert.deepEqual(show('promo'), ['Latte', 'Brunch', 'Tea', 'Toast']);
    // A query looks past the chosen category: Toast isn't in category 1. Outer spaces, capitals
    // and accents make no difference in the searches here.
    assert.deepEqual(show('1', ' t-9 '), ['Toast']);
    assert.deepEqual(show('3', 'ICED'), ['Tea']);
    assert.deepEqual(show('3', 'frappe'), ['Tea']);
    assert.deepEqual(show('99'), []);
    assert.equal($('#product-grid')!.innerHTML, '<p>No menu items</p>');
    // No button stands for category 99, and the one that was active before must have lost its
    // mark.
    assert.deepEqual($$('.active').length, 0);
    show('1');
    // The page is altered under the grid as a browser's translation would do it; the next paints
    // must still end with the right cards and nothing left over beside them.
    translateAsBrowsersDo(document.body);
    assert.deepEqual(show('3'), ['Brunch', 'Toast']);
    show('1');
    assert.equal($$('#product-grid > button').length, 2);
    assert.equal($<HTMLElement>('.active')!.dataset['posCategory'], '1');
  });

  test('take over the cards that are there, and say what cannot be sold', () => {
    state.posData = catalogOf([
      item(1, 'Latte'),
      item(2, 'Tea', { min_order: 2 }),
      item(3, 'Toast', { is_for_sale: 0 }),
    ]);
    show('all');
    // These three elements are held on to for the rest of the test, to show that later paints fill
    // them again and don't replace them.
    const [latte, tea, toast] = $$<HTMLButtonElement>('.product-card');
    assert.deepEqual([latte!.title, latte!.disabled, toast!.title, toast!.disabled], ['Latte', false, 'Off', true]);
    assert.match(tea!.textContent!, /Minimum order 2/);
    // The price changes in place. All three names contain a 't', so each card keeps its product
    // and only the text is new.
    state.posData.items[0]!.sell_price = 7;
    show('all', 't');
    assert.match(latte!.textContent!, /Rp7/);
    assert.equal($$('.product-card')[1] === tea, true);
    // The first element now carries Toast, so its id and its disabled state must follow the new
    // product. With Tea next, it has to become sellable again.
    show('all', 'toast');
    assert.deepEqual([names(), latte!.dataset['addItem'], latte!.disabled], [['Toast'], '3', true]);
    show('all', 'tea');
    // Hidden parts are left out, so that only what a cashier can read is compared.
    const said = $$('.product-card > *').filter(part => !part.hidden);
    assert.deepEqual(
      [said.map(part => part.textContent), latte!.dataset['addItem'], latte!.disabled],
      [['T', 'Uncategorised', 'Tea', 'Minimum order 2', 'Rp5'], '2', false],
    );
  });

  test('of a pressed category lie ready until its tap, and go when there is none', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    state.posData = catalogOf([item(1, 'Latte', { category_id: 2 }), item(2, 'Toast', { category_id: 3 })]);
    // Frames run at once here, which leaves the mocked timers as the only wait.
    t.mock.method(globalThis, 'requestAnimationFrame', (work: () => void) => work());
    const press = () => prepareGrid({ target: $('[data-pos-category="1"]') } as unknown as Event);
    show('all');
    press();
    // Category 1 has one product and the whole list two. The count stays at two, so the prepared
    // card isn't yet among those on show.
    assert.equal($$('#product-grid .product-card').length, 2);
    // No tap followed the press, so after this time the prepared card must be gone from the
    // document.
    t.mock.timers.tick(800);
    assert.deepEqual(names(), ['Latte', 'Toast']);

    press();
    const ready = $('[aria-hidden] > .product-card')!;
    // The price changes between press and tap. The prepared element is used, but its text is made
    // anew when it is shown.
    state.posData.items[0]!.sell_price = 7;
    show('1');
    assert.equal($('#product-grid:not([aria-hidden]) > .product-card') === ready, true);
    assert.match(ready.textContent!, /Rp7/);
    t.mock.timers.tick(800);
    assert.deepEqual(names(), ['Latte']);
  });

  test('go on and off sale with the clock; nothing else of their cards is touched, and nothing under a finger', () => {
    // The fixed offset keeps the times the same on any machine's time zone.
    const at = (time: string) => Date.parse(`2027-12-31T${time}+07:00`);
    let now = at('17:59');
    connectAllBut({ ...doubles, offline: { trustedClockNow: () => now } });
    const picture = { image_url: '/media/1' };
    const seasonal = item(2, 'Tea', { ...picture, sale_start_time: at('18:00') });
    state.posData = catalogOf([item(1, 'Latte', picture), seasonal]);
    show('all');
    const [latte, tea] = $$<HTMLButtonElement>('.product-card');
    // Both pictures fail first, so that a picture found later tells which card was drawn again.
    for (const image of $$('.product-image')) onPosItemImageError({ target: image } as unknown as Event);
    assert.equal(tea!.disabled, true);
    now = at('18:00');
    // The finger lies on Latte, yet Tea must wait as well: the press holds back the whole refresh.
    latte!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    refreshPosProductCards();
    assert.equal(tea!.disabled, true);
    document.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
    assert.deepEqual([tea!.disabled, $$('.product-card')[1] === tea], [false, true]);
    // Latte says the same as before and stays without its picture; Tea went on sale, was drawn
    // again and so tries its picture once more.
    assert.deepEqual([!!latte!.querySelector('img'), !!tea!.querySelector('img')], [false, true]);
    // The doubles are connected just once for all tests, so the clock made here has to be taken
    // out again.
    connectAllBut(doubles);
  });

  test('get their picture back after it failed to load', () => {
    state.posData = catalogOf([item(1, 'Latte', { image_url: '/media/1' })]);
    show('all');
    onPosItemImageError({ target: $('.product-image') } as unknown as Event);
    assert.deepEqual([$$('.product-image').length, $('.product-initials')!.textContent], [0, 'L']);
    // Unlike the refresh by the clock, a full paint tries the picture again although nothing in
    // the row has changed.
    show('all');
    assert.deepEqual([$$('.product-image').length, $$('.product-initials').length], [1, 0]);
  });

  test('come as they are needed, and never into a list that has changed', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    // The saved places keep the rows in number order; by name, 'Item 10' would come before 'Item
    // 2'. One row more than a page of 60 makes the button necessary.
    const rows = Array.from({ length: 61 }, (_, index) =>
      item(index + 1, `Item ${index}`, { sort_order: index } as object),
    );
    state.posData = catalogOf(rows);
    show('all');
    // The first portion has 12 cards. The next ends at 20 to fill the screen, and from there each
    // adds 20 until the page is full.
    for (const shown of [12, 20, 40]) {
      assert.equal(names().length, shown);
      t.mock.timers.tick(300);
    }
    const more = () => $<HTMLButtonElement>('[data-pos-catalog-more]')!;
    assert.deepEqual([names().length, more().textContent!.replace(/\s+/g, ' ').trim()], [60, 'Show more items60 / 61']);
    assert.deepEqual(
      names(),
      rows.slice(0, 60).map(({ name }) => name),
    );

    // The button is tied to the state in which it was mounted. Another query refuses it, and so
    // does a new `cache` object, even an empty one; mounting again ties the same button to the
    // present state.
    const stale = more();
    $<HTMLInputElement>('#pos-search')!.value = 'x';
    assert.equal(appendPosProductPage(stale), false);
    $<HTMLInputElement>('#pos-search')!.value = '';
    state.cache = {};
    assert.equal(appendPosProductPage(stale), false);
    mountPosProductPaging();
    assert.equal(appendPosProductPage(stale), true);
    assert.deepEqual([names().length, more()], [61, null]);
    // The last row is drawn and no button is left, so nothing is waiting for this one any more.
    assert.equal(appendPosProductPage(stale), false);

    assert.equal(show('all').length, 61, 'drawn anew, the list is as long as it was');
    // Fifteen names contain a '1': Item 1, Items 10 to 19, then 21, 31, 41 and 51. The first 12
    // are drawn at once and the remaining three wait for the timer.
    show('all', '1');
    assert.equal(names()[1], 'Item 10');
    assert.equal(names().length, 61, 'the list before stays below until the rest follows');
    // The field changes without a paint, so the waiting portion no longer fits the query and must
    // not be added.
    $<HTMLInputElement>('#pos-search')!.value = 'typed';
    t.mock.timers.tick(300);
    assert.equal(names().length, 61, 'the rest belongs to another list');
    show('all', '1');
    t.mock.timers.tick(300);
    assert.deepEqual([names().length, names().at(-1)], [15, 'Item 51']);
  });

  test('are drawn once a frame while somebody types, and not in the place of others', async () => {
    state.posData = catalogOf([item(1, 'Latte'), item(2, 'Tea')]);
    show('all');
    const frame = () => new Promise(done => requestAnimationFrame(done));
    const type = (text: string) => {
      $<HTMLInputElement>('#pos-search')!.value = text;
      queuePosProductSearch();
    };
    // The second call finds a frame already asked for and adds none. The field is read when the
    // frame runs, so the latest text counts.
    type('t');
    type('tea');
    assert.equal(names().length, 2);
    await frame();
    assert.deepEqual(names(), ['Tea']);
    type('');
    // Another store takes over before the frame comes, and the repaint that was asked for under
    // the former one is dropped.
    state.storeId = 99;
    await frame();
    assert.deepEqual(names(), ['Tea']);
    state.storeId = null;
  });

  test('stay under a finger until its press has done its work', async () => {
    state.posData = catalogOf([item(1, 'Latte'), item(2, 'Tea')]);
    show('all');
    const tea = $$('.product-card')[1]!;
    const pressed: unknown[] = [];
    // Had the repaint come before the click, the card would be out of the document and the press
    // lost.
    tea.addEventListener('click', () => pressed.push(tea.isConnected));
    tea.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    show('all', 'latte');
    assert.equal(names().length, 2);
    tea.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
    tea.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    // The held paint comes shortly after the click and not within it, hence the short real wait.
    await new Promise(done => setTimeout(done, 5));
    assert.deepEqual([pressed, names()], [[true], ['Latte']]);

    $('.product-card')!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    show('all');
    // A cancelled press brings no click, so the held paint is expected at once.
    document.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
    assert.equal(names().length, 2, 'scrolling is no press');

    state.posData = catalogOf([item(1, 'Latte', { category_id: 2 }), item(2, 'Toast', { category_id: 3 })]);
    show('1');
    $('.product-card')!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    // Choosing a category paints even though the finger is still down, unlike a repaint that
    // nobody asked for.
    await showPosCategory('3');
    assert.deepEqual(names(), ['Toast'], 'who is quick already means the products of the next category');
    document.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
  });
});
