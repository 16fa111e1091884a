/*
 * Checks the category list from its pure model up to its behaviour in a page. The first tests turn
 * categories into short strings of depth, name, open mark and count, and need no document. The
 * later ones mount the list or the editor in a simulated page, act through real events and read
 * the result from the elements. The global that handles ordering is set by the one test that needs
 * it and cleared after each.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html } from '../../../shared/page/html';
import { bind } from '../order/row-ordering';
import { mergeVisibleOrder } from '../order/visible-order';
import { type CategoryReorder, mount } from './category-catalog';
import { mountEditor } from './category-editor';
import { type CountedCategory, model } from './category-rows';

const category = (id: number, name: string, parent: number | null, more: Partial<CountedCategory> = {}) => ({
  id,
  name,
  parent_category_id: parent,
  sort_order: id,
  item_count: 1,
  ...more,
});
/**
 * Holds the odd cases on purpose: a negative count, a parent that does not exist, and a sort order
 * of 0 that puts Food before Drinks although its id is higher.
 */
const menu = [
  category(1, 'Drinks', null, { item_count: 3 }),
  category(2, 'Coffee', 1, { item_count: 2, bilingual_name: 'Kopi' }),
  category(3, 'Tea', 1, { item_count: 5 }),
  category(4, 'Iced', 2, { item_count: -4 }),
  category(5, 'Food', null, { sort_order: 0 }),
  category(6, 'Lost', 99, { sort_order: 2 }),
];

const seen = (categories: CountedCategory[], view?: Parameters<typeof model>[1]) =>
  model(categories, view).rows.map(
    ({ name, _depth, _expanded, total_count }) => `${_depth} ${name}${_expanded ? ' ▾' : ''} ${total_count}`,
  );

test('the tree shows what is open, and counts what lies below', () => {
  // Drinks counts 3 of its own, 2 for Coffee and 5 for Tea, which makes 10. The -4 of Iced counts
  // as 0, and Lost stands at the top level because its parent 99 is not there.
  assert.deepEqual(seen(menu), ['0 Food 1', '0 Drinks 10', '0 Lost 1']);
  assert.deepEqual(seen(menu, { expanded: [1] }), ['0 Food 1', '0 Drinks ▾ 10', '1 Coffee 2', '1 Tea 5', '0 Lost 1']);
});

test('a search opens the way to what it finds, by either name', () => {
  // Coffee is found by its second name, whatever the case and the blanks around the query. It is
  // asked to be open but carries no mark, since its child Iced does not match. Drinks still counts
  // 10, so a search does not change totals.
  assert.deepEqual(seen(menu, { query: ' KOPI ', expanded: [2] }), ['0 Drinks ▾ 10', '1 Coffee 2']);
  assert.deepEqual(seen(menu, { query: 'iced' }), ['0 Drinks ▾ 10', '1 Coffee ▾ 2', '2 Iced 0']);
  assert.deepEqual(seen(menu, { query: 'pizza' }), []);
});

test('categories that name each other as parents are shown once', () => {
  const ring = [category(1, 'Hen', 2, { item_count: 3 }), category(2, 'Egg', 1, { item_count: 4 })];
  // Neither category has a way up to the top level, yet one must be shown. Hen becomes the root
  // with 3 and 4 added once, and Egg, seen from below, counts only its own 4.
  assert.deepEqual(seen(ring), ['0 Hen 7']);
  assert.deepEqual(seen(ring, { expanded: [1] }), ['0 Hen ▾ 7', '1 Egg 4']);
});

describe('the list of categories', () => {
  usePage('<main></main><div id="modal-root"></div>');
  const host = () => document.querySelector('main')!;
  // A timer fires after the waiting promise handlers have run, so the page has dealt with the
  // outcome by then.
  const settle = () => new Promise(done => setTimeout(done));
  afterEach(() => {
    globalThis.NalvoCatalogOrder = undefined;
  });

  test('a move among siblings leaves hidden ones where they are', () => {
    globalThis.NalvoCatalogOrder = { bind, mergeVisibleOrder };
    const orders: [CategoryReorder, number][] = [];
    const siblings = ['Milk', 'Oat milk', 'Syrup', 'Soy milk'].map((name, index) => category(index + 1, name, null));
    const count = mount(host(), siblings, {
      query: 'milk',
      canUpdate: true,
      onReorder: (order, moved) => orders.push([order, moved]),
    });
    // Syrup does not match the query, which leaves three rows on show.
    assert.equal(count, 3);
    // The event has to bubble to reach a listener that sits on an element above the handle.
    const down = new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true });
    document.querySelector('[data-item-drag="2"]')!.dispatchEvent(down);
    // On show are 1, 2 and 4, and moving 2 down makes them 1, 4, 2. Syrup keeps its third place
    // among all siblings, hence 1, 4, 3, 2. The expected ids are the full order before the move.
    const order = {
      parent_category_id: null,
      category_ids: [1, 4, 3, 2],
      expected_category_ids: [1, 2, 3, 4],
    };
    assert.deepEqual(orders, [[order, 2]]);
  });

  test('rights decide what a name does', () => {
    const labels = (rights: object) => {
      mount(host(), menu.slice(4, 5), rights);
      return [...host().querySelectorAll('tbody button')].map(button => button.getAttribute('aria-label'));
    };
    // With no rights the name is no button. The right to delete makes it one that only views, and
    // the right to update makes it one that edits and adds the handle for ordering.
    assert.deepEqual(labels({}), []);
    assert.deepEqual(labels({ canDelete: true }), ['View category: Food']);
    assert.deepEqual(labels({ canUpdate: true }), ['Edit category: Food', 'Reorder category: Food']);
  });

  test('a refused deletion is told in its question, and can be tried again', async () => {
    const root = document.querySelector('#modal-root')!;
    draw(
      root,
      html`<div class="modal-backdrop"><section class="modal"><form><input></form><footer class="modal-foot"><button type="submit">Save</button></footer></section></div>`,
    );
    // The first deletion is refused and the second succeeds. The rejected promise exists before
    // anything handles it, so no await may come before the first confirming click, or Node reports
    // an unhandled rejection.
    const fates = [Promise.reject(new Error('It has promotions.')), Promise.resolve()];
    const deleted: number[] = [];
    mountEditor(root.querySelector('form')!, {
      record: { id: 5, name: 'Food' },
      tr: String,
      canUpdate: false,
      canDelete: true,
      onDelete(id) {
        deleted.push(id);
        return fates.shift()!;
      },
    });
    // Without the right to update, the field is locked and the save button hidden, while deleting
    // stays possible.
    assert.equal(root.querySelector('input')!.disabled, true);
    assert.equal(root.querySelector<HTMLElement>('[type="submit"]')!.hidden, true);
    const remove = root.querySelector<HTMLButtonElement>('.category-delete')!;
    remove.click();
    // The delete button is locked while its question is open, so the question cannot be asked
    // twice.
    assert.equal(remove.disabled, true);
    const confirm = root.querySelector<HTMLElement>('[data-delete]')!;
    confirm.click();
    await settle();
    assert.equal(root.querySelector('.question .form-failure')!.textContent, 'It has promotions.');
    // The same button is clicked again, so the question must have stayed in place after the
    // refusal with its button usable.
    confirm.click();
    await settle();
    // Both tries passed id 5. After the success the question is gone and the delete button is free
    // again.
    assert.deepEqual([deleted, root.querySelector('.question'), remove.disabled], [[5, 5], null, false]);
  });
});
