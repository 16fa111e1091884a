/*
 * Checks the field for a topping's category in a drawn page: which choices it offers, and what
 * happens when a new category is made. `drawField` draws the form with usual values that a test
 * can override, and `choices` reads the option texts back. The second test hands `mount` its own
 * services, which note what is sent and said.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { categoryBranchIds, categoryTreeRows } from '../../../shared/catalog/category-tree';
import { draw, html, raw } from '../../../shared/page/html';
import type { Services } from '../../../shared/screen/services';
import { markup, mount } from './topping-categories';

describe('the category of a topping', () => {
  usePage();
  const categories = [
    { id: 1, name: 'Milk', active: true },
    { id: 2, name: 'Plant milk', parent_category_id: 1, active: true },
    { id: 3, name: 'Old', active: false },
  ];
  // `field` is spread last, so that what a test passes wins over the usual values.
  const drawField = (field: Partial<Parameters<typeof markup>[0]>) =>
    draw(
      document.body,
      html`<form>${raw(
        markup({
          name: 'category_id',
          value: '',
          record: {},
          categories,
          tr: String,
          canCreate: true,
          tree: categoryTreeRows,
          branch: categoryBranchIds,
          ...field,
        }),
      )}</form>`,
    );
  const choices = () => [...document.querySelectorAll('option')].map(option => option.textContent);

  test('offers what is active, what was chosen, and no category below itself', () => {
    drawField({});
    // "Old" is inactive and so left out; "Plant milk" is at depth 1 and gets one dash.
    assert.deepEqual(choices(), ['Uncategorised', 'Milk', '— Plant milk']);
    drawField({ value: 3 });
    assert.deepEqual([choices().at(-1), document.querySelector('option[selected]')?.textContent], ['Old', 'Old']);
    // The branch of 1 holds 1 and 2, and 3 is inactive, so only the empty choice remains.
    drawField({ name: 'parent_category_id', parent: true, record: { id: 1 } });
    assert.deepEqual(choices(), ['No parent category']);
    // `canCreate` is still true here; the parent field alone rules out the button.
    assert.equal(document.querySelector('[data-create-category]'), null);
  });

  test('a new one is chosen, even when the list can’t be read again', async () => {
    drawField({});
    const sent: string[] = [];
    const toasts: unknown[] = [];
    mount(document.querySelector('form')!, {
      api: ((_path: string, { body }: { body: string }) => {
        sent.push(JSON.parse(body).name);
        return Promise.resolve({ data: { id: 8, name: 'Syrup' } });
      }) as unknown as Services['api'],
      tr: String,
      toast: (message: unknown) => void toasts.push(message),
      storeId: 7,
      // By then the category exists, so this failure must not reach the toasts or keep the option
      // from being added.
      reload: () => Promise.reject(new Error('Offline')),
    });
    const button = document.querySelector<HTMLButtonElement>('[data-create-category]')!;
    // The field is still empty: this click only brings the first toast and sends nothing.
    button.click();
    document.querySelector<HTMLInputElement>('[data-new-category]')!.value = ' Syrup ';
    button.click();
    // A timer runs after the promise callbacks that are waiting, so the creation is through by the
    // checks below.
    await new Promise(done => setTimeout(done));
    assert.deepEqual(sent, ['Syrup']);
    assert.deepEqual(toasts, ['Enter a topping category name.', 'Topping category created and selected.']);
    assert.deepEqual([document.querySelector('select')!.value, choices().at(-1)], ['8', 'Syrup']);
    assert.equal(button.disabled, false);
  });
});
