/*
 * Runs feature scripts against a page that offers them only stubs, to show that they still draw,
 * open a dialog and hand over what was entered. The imports are there for their side effects: the
 * tests reach the scripts through `globalThis`. Each test starts from a freshly drawn body, passes
 * its stubs in with `as never`, which silences the type check on what is missing, and then reads
 * the result from the DOM.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import '../../backoffice/catalog/multi-menus/multi-menu-editor.script';
import '../../backoffice/inventory/goods/tracking-documents.script';
import '../../backoffice/inventory/ingredients/ingredient-workspace.script';
import '../../backoffice/settings/online/online-service-settings.script';
import '../../customer/membership/customer-membership.script';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html } from '../page/html';

/** Scripts of their own, on a page that lends them no more than they were promised at first. */
describe('a script of its own, on a page that lends the least', () => {
  usePage();
  const asked: string[] = [];
  // Answers each request with an empty list, so pages are drawn without any data.
  const api = async (url: string, { method = 'GET' } = {}) => {
    asked.push(`${method} ${url.split('?')[0]}`);
    return { data: [] };
  };
  const host = () => document.querySelector<HTMLElement>('main')!;
  // Gives work that a script started without handing back a promise 20 ms to finish.
  const settled = () => new Promise(done => setTimeout(done, 20));
  // Lacks `showAnew`, `languageText`, `titleCase` and `withBackofficeLoading` of `Services`; a
  // script that calls one of them unguarded throws here.
  const least = {
    api,
    tr: String,
    can: () => true,
    toast() {},
    modal() {},
    closeModal() {},
    resource: async () => [],
    cachedPosRequest: async () => [],
    state: { storeId: 1, cache: { known: 1 } },
    idr: String,
    number: String,
    stockNumber: String,
    dateTime: String,
    storeDateTimeInput: String,
    epochFromStoreDateTime: Number,
    categoryPathLabel: String,
    directStockItems: async () => [],
    refresh: async () => {},
  };
  beforeEach(() => {
    draw(document.body, html`<main id="main-content"></main><div id="modal-root"></div>`);
    asked.length = 0;
  });

  test('draws its pages', async () => {
    const pages: Record<string, () => unknown> = {
      ingredients: () => globalThis.NalvoIngredientWorkspace!.create(least as never).render('ingredient-library'),
      documents: () => globalThis.NalvoTrackingDocuments!.create(least as never).render('in'),
      // Gets neither `modal` nor `closeModal`, although `least` has both.
      blacklist() {
        const page = { kind: 'blacklist', host: host(), store: { id: 1, timezone: 'Asia/Jakarta' }, head: html`` };
        const { can, toast } = least;
        return globalThis.NalvoOnlineServiceSettings!.render({ ...page, api, tr: String, can, toast } as never);
      },
      membership() {
        // Each request fails, so the text found afterwards is what the page shows without an
        // answer. Nothing is returned from `mount`, which leaves the waiting to `settled`.
        const request = async () => Promise.reject(new Error('Not now.'));
        globalThis.NalvoCustomerMembership!.mount({ host: host(), storePublicId: 'a', request });
      },
    };
    for (const [name, show] of Object.entries(pages)) {
      // Emptied first, or the text of the page before could satisfy the check below.
      draw(host(), html``);
      await show();
      await settled();
      assert.ok(host().textContent!.trim(), name);
    }
  });

  test('opens a dialog of its own where the page has none', async () => {
    const store = { id: 1, timezone: 'Asia/Jakarta' };
    globalThis.NalvoMemberPhone = { markup: () => html`<input name="phone">`, mount() {} } as never;
    const page = { kind: 'blacklist', host: host(), store, head: html``, api, tr: String, can: () => true, toast() {} };
    await globalThis.NalvoOnlineServiceSettings!.render(page as never);
    host().querySelector<HTMLElement>('[data-add-contact]')!.click();
    // The page passed no `modal`, so this one was opened by the script itself.
    assert.equal(document.querySelector('.modal h2')!.textContent, 'Blacklist');
    document.querySelector<HTMLElement>('[data-form-cancel]')!.click();
    assert.equal(document.querySelector('.modal'), null);
  });

  test('hands a menu to whoever saves it', async () => {
    const saved: unknown[] = [];
    const modal = ({ body, footer }: { body: string; footer: string }) =>
      draw(
        document.querySelector('#modal-root')!,
        `<div class="modal">${body}${footer}</div>` as ReturnType<typeof html>,
      );
    const type = { id: 1, name: 'Dine In', category: 'dine_in', channel: 'dine_in', active: true };
    globalThis.NalvoMultiMenuEditor!.editor({
      row: { name: 'Malam' },
      types: [type],
      products: [],
      categories: [],
      timezone: 'Asia/Jakarta',
      tr: String,
      modal,
      save: (menu: object) => saved.push(menu),
    } as never);
    // A select takes only a value it has an option for, so '1' relies on the type with id 1 above.
    document.querySelector<HTMLSelectElement>('[name="parent_sales_type_id"]')!.value = '1';
    // Dispatched by hand, the event skips the browser's own validation of the form.
    document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await settled();
    // With nothing saved this compares undefined and fails as an assertion, not as a TypeError.
    assert.equal((saved[0] as { name?: string } | undefined)?.name, 'Malam');
  });
});
