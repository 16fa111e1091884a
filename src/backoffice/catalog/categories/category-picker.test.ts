/*
 * Tests where the popover is placed and how the picker behaves in a page: opening, choosing, going
 * back and adding a category. Before each picker test the body is drawn anew; open then mounts a
 * picker over a small tree and clicks its trigger. The tests press buttons by their data
 * attributes and compare labels, columns and the values handed to onChange. Replies are faked, so
 * no service is needed.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html } from '../../../shared/page/html';
import type { Category } from '../../../shared/records';
import type { Services } from '../../../shared/screen/services';
import { mount } from './category-picker';
import { placeAt } from './popover-place';

test('a popover opens below its button, or above when there is more room', () => {
  const place = (top: number, view: { width: number; height: number }, right = 1000) =>
    placeAt({ top, bottom: top + 40, right }, view);
  const office = { width: 1440, height: 900 };
  // The right edges align: 1000 - 640 = 360. The top is the button's lower edge and a gap: 140 + 8
  // = 148.
  assert.deepEqual(place(100, office), { width: 640, maxHeight: 520, left: 360, top: 148 });
  // Only 160 remain below the button's edge at 740, against 700 above, so the popover is held from
  // the bottom: 900 - 700 + 8 = 208.
  assert.deepEqual(place(700, office), { width: 640, maxHeight: 520, left: 360, bottom: 208 });
  // A narrow view leaves 16 at either side: 390 - 32 = 358 wide, starting at 374 - 358 = 16.
  assert.deepEqual(place(50, { width: 390, height: 220 }, 374), { width: 358, maxHeight: 160, left: 16, top: 98 });
});

describe('the category of an item', () => {
  usePage();
  const category = (id: number, name: string, parent_category_id: number | null = null, active = true): Category => ({
    id,
    name,
    parent_category_id,
    active,
    sort_order: id,
  });
  // Three levels deep, with an inactive category and a topmost one without children. As sort_order
  // equals the id, siblings appear in the order of this list.
  const all = [
    category(1, 'Drinks'),
    category(2, 'Coffee', 1),
    category(3, 'Iced', 2),
    category(4, 'Old', 1, false),
    category(5, 'Food'),
  ];
  const find = <Found extends HTMLElement = HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const names = (column: string) =>
    [...document.querySelectorAll(`[data-column="${column}"] .category-row [data-choose] span`)].map(
      name => name.textContent,
    );
  const label = () => find('.category-trigger').textContent;
  const press = (selector: string) => find(selector).click();
  // A timer runs after the promise callbacks already queued, so a faked reply has been dealt with
  // by then.
  const settle = () => new Promise(done => setTimeout(done));
  let changes: string[];

  // Here tr returns each text as it is, and api fails unless a test brings its own, so labels can
  // be compared directly.
  function open(value: string, options: Partial<Parameters<typeof mount>[1]> = {}) {
    find<HTMLInputElement>('input').value = value;
    const picker = mount(find('#host'), {
      input: find<HTMLInputElement>('input'),
      categories: all,
      storeId: 7,
      canCreate: true,
      tr: String,
      api: (() => Promise.reject(new Error('No request expected.'))) as Services['api'],
      onChange: changed => changes.push(changed),
      ...options,
    });
    press('.category-trigger');
    return picker;
  }

  beforeEach(() => {
    changes = [];
    draw(document.body, html`<div id="host"></div><input type="hidden"><p>Elsewhere</p>`);
  });

  test('opens where the chosen one lies, and shows its path', () => {
    const picker = open('3');
    assert.equal(label(), 'Drinks / Coffee / Iced');
    // Iced lies below Coffee, so the right column opens with Coffee's children, not with those of
    // Drinks.
    assert.deepEqual([names('topmost'), names('branch')], [['Drinks', 'Food'], ['Iced']]);
    assert.equal(document.activeElement, find('[data-choose="3"]'));
    press('[data-back]');
    assert.deepEqual(names('branch'), ['Coffee', 'Old']);
    assert.equal(find<HTMLButtonElement>('[data-choose="4"]').disabled, true);
    picker.destroy();
    assert.equal(document.querySelector('.category-popover, .category-trigger'), null);
  });

  test('a category with others below it stays open, a last one closes', () => {
    open('');
    // Choosing 1 and then 2 shows what lies below each; 3 has nothing below it and ends the
    // choice.
    press('[data-choose="1"]');
    press('[data-choose="2"]');
    assert.deepEqual(names('branch'), ['Iced']);
    press('[data-choose="3"]');
    assert.deepEqual([changes, label()], [['1', '2', '3'], 'Drinks / Coffee / Iced']);
    assert.equal(document.querySelector('.category-popover'), null);
    assert.equal(document.activeElement, find('.category-trigger'));
    press('.category-trigger');
    press('[data-choose=""]');
    assert.deepEqual([changes.at(-1), label()], ['', 'Category / sub-category']);
  });

  test('a new category is chosen at once, also when the list can’t be read again', async () => {
    const sent: unknown[] = [];
    const lists: (readonly Category[])[] = [];
    let answer = (_category: Category) => {};
    open('2', {
      api: ((_path: string, { body }: { body: string }) => {
        sent.push(JSON.parse(body));
        return new Promise(done => {
          // Holds the reply back until the test calls answer, so the time in between can be looked
          // at.
          answer = data => done({ data });
        });
      }) as unknown as Services['api'],
      reload: () => Promise.reject(new Error('Offline')),
      onCategoriesChange: categories => lists.push(categories),
    });
    press('[data-column="branch"] [data-add]');
    const save = () => find('form').dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    save();
    assert.equal(find('.form-failure').textContent, 'Enter a category name.');
    find<HTMLInputElement>('form input').value = ' Tea ';
    save();
    // The name is trimmed, and the order is one more than the larger of Coffee (2) and Old (4).
    assert.deepEqual(sent, [{ store_id: 7, parent_category_id: 1, name: 'Tea', sort_order: 5, active: true }]);
    document.dispatchEvent(new Event('pointerdown'));
    assert.ok(document.querySelector('.category-popover'), 'nothing closes it while the request runs');
    answer(category(9, 'Tea', 1));
    await settle();
    // The list could not be read again, so the new category was added to the five known ones: 6.
    assert.deepEqual([changes, label(), lists[0]!.length], [['9'], 'Drinks / Tea', 6]);
    assert.equal(document.querySelector('.category-popover'), null);
  });

  test('a refusal stays in the form with what was typed', async () => {
    open('', { api: (() => Promise.reject(new Error('This name is taken.'))) as Services['api'] });
    press('[data-add="topmost"]');
    find<HTMLInputElement>('form input').value = 'Food';
    find('form').dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settle();
    assert.equal(find('.form-failure').textContent, 'This name is taken.');
    assert.equal(find<HTMLInputElement>('form input').value, 'Food');
    find('form input').dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    assert.deepEqual(names('topmost'), ['Drinks', 'Food']);
  });
});
