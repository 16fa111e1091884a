/*
 * Runs the ingredient pages in a test document with a main area and a place for dialogs, through
 * create and a small fake page. The first test holds back the server's reply to see what a late
 * answer does to the screen. The second walks through the picker and the ratio form and checks
 * what is sent. Page functions that a fake leaves out are filled in by create.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { until } from '../../../../tools/testing/until';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { StockPage } from '../../framework/stock-workspaces';
import { create } from './ingredient-workspace';

describe('the pages of ingredients', () => {
  usePage('<main id="main-content"></main><div id="modal-root"></div>');
  const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;

  test('leave the page and the dialog alone that somebody has opened while a change was on its way', async () => {
    // Each api call puts its own resolver here, so the test decides when the reply to the last
    // request arrives.
    let answer = () => {};
    const told: string[] = [];
    const show = (dialog: Markup) => draw(find('#modal-root'), html`<div class="modal">${raw(dialog)}</div>`);
    const { render } = create({
      state: { storeId: 1, cache: {} },
      can: () => true,
      tr: String,
      // Each resource gives this same row, so Milk also turns up as a category and a unit; the
      // test doesn't depend on those.
      resource: async () => [{ id: 7, name: 'Milk', unit_id: 1 }],
      api: () => new Promise(done => (answer = () => done({ data: { id: 8 } }))),
      toast: (message: string) => told.push(message),
      modal: ({ body, footer }: { body: Markup; footer: Markup }) => show(html`${raw(body)}${raw(footer)}`),
      closeModal: () => find('#modal-root').replaceChildren(),
      idr: String,
      stockNumber: String,
    } as unknown as StockPage);
    // Set before render, because render remembers the address and a finished save compares the
    // current one with it.
    location.hash = '#classic/ingredient-library';
    await render('ingredient-library');
    const press = (selector: string) => find(selector).click();
    press('.tick-box');
    press('[data-adjust="initial"]');
    press('[type="submit"]');

    // The save is still waiting for its reply. The address, the page and the dialog now change as
    // if somebody had moved on.
    location.hash = '#dashboard';
    find('#main-content').textContent = 'Sales of today';
    show(html`<input value="half typed">`);
    answer();
    await until(() => told.length > 0);
    // The message is shown before the code decides whether to refresh. One more timer round gives
    // an unwanted redraw the chance to happen before the checks look.
    await new Promise(done => setTimeout(done));
    assert.equal(find('#main-content').textContent, 'Sales of today');
    assert.ok(find('[value="half typed"]'));

    // The second half is the opposite case: the address stays the same, so the list has to be
    // drawn again after the save.
    location.hash = '#classic/ingredient-library';
    await render('ingredient-library');
    press('.tick-box');
    press('[data-adjust="initial"]');
    press('[type="submit"]');
    // Emptied so that a tick box found afterwards can only come from the new drawing.
    find('#main-content').textContent = '';
    answer();
    await until(() => !!find('#main-content .tick-box'));
  });

  test('an item that gets more ingredients keeps the recipes of its sizes', async () => {
    // The default recipe is empty, while size 5 uses 0.2 of ingredient 7. That group must come out
    // of the save unchanged.
    const ratio = {
      base: [],
      groups: [{ choice_kind: 'option', choice_id: 5, ingredients: [{ ingredient_id: 7, quantity: 0.2 }] }],
    };
    const sent: unknown[] = [];
    const rows: Record<string, object[]> = {
      items: [{ id: 1, name: 'Latte', sell_price: 25_000 }],
      options: [{ id: 5, item_id: 1, name: 'Large', general_price: 30_000 }],
      ingredients: [{ id: 7, name: 'Milk', unit_id: 1 }],
    };
    const { render } = create({
      state: { storeId: 1, cache: {} },
      can: () => true,
      tr: String,
      notePage: () => () => true,
      noteOpening: () => () => true,
      resource: async (type: string) => rows[type] ?? [],
      // A path with a question mark asks for the summary of all recipes; the others concern one
      // item. The reply is a clone because the dialog changes the recipe it has read, and the last
      // check still needs the original. Only bodies sent with PUT are recorded.
      async api(path: string, options?: RequestInit) {
        if (options?.method === 'PUT') sent.push(JSON.parse(String(options.body)));
        return path.includes('?') ? { data: [], base: [] } : { data: structuredClone(ratio) };
      },
      toast: () => {},
      modal: ({ body, footer }: { body: Markup; footer: Markup }) =>
        draw(
          find('#modal-root'),
          html`<div class="modal-backdrop"><div class="modal">${raw(body)}${raw(footer)}</div></div>`,
        ),
      closeModal: () => find('#modal-root').replaceChildren(),
      idr: String,
      stockNumber: String,
    } as unknown as StockPage);
    location.hash = '#classic/ingredient-ratio';
    await render('ingredient-ratio');
    const press = (selector: string) => find(selector).click();
    press('[data-add]');
    await until(() => !!find('[data-choose]'));
    press('[data-choose]');
    press('[data-tick="1"]');
    [...document.querySelectorAll<HTMLElement>('button')].find(({ textContent }) => textContent === 'Yes')!.click();
    await until(() => !!find('[data-add-line="base"]'));
    press('[data-add-line="base"]');
    const line = find('[data-lines="base"] .sheet-row');
    // Setting the value in code fires no change event. It still counts, because the form reads its
    // rows from the fields on saving.
    line.querySelector('select')!.value = '7';
    press('[type="submit"]');
    await until(() => sent.length > 0);
    // Quantity 1 is what a new line starts with, as the test types none. The group comes back as
    // it was read, although its size was never ticked in the picker.
    assert.deepEqual(sent, [{ base: [{ ingredient_id: 7, quantity: 1 }], groups: ratio.groups }]);
  });
});
