/*
 * Checks that the late reply to a saved or deleted menu leaves a newer dialog alone. Each way
 * opens the menu's editor and sends its request; the canned reply opens a second dialog before it
 * answers, and the text in that dialog must survive.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import { draw, html } from '../../shared/page/html';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { modal } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import '../catalog/multi-menus/multi-menu-editor.script';
import { renderMultiMenus } from './multi-menus';

const LISTS = ['items', 'combos', 'categories', 'options', 'variants'];

describe('the menus of an outlet', () => {
  usePage(MAIN_PAGE);

  // Each way pairs the method that the service should receive with the presses that lead to it.
  const ways = {
    saved: [
      'PATCH',
      () => $('#multi-menu-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true })),
    ],
    deleted: [
      'DELETE',
      () => {
        $('[data-menu-delete]')!.click();
        // Deleting asks first, so the request goes out only after this answer.
        $('[data-answer="yes"]')!.click();
      },
    ],
  } as const;
  for (const [way, [method, press]] of Object.entries(ways))
    test(`one that is ${way} late closes no dialog that was opened meanwhile`, async t => {
      connectSubsystems();
      draw($('#app-shell')!, html`<main id="main-content"></main>`);
      const all = { create: true, read: true, update: true, delete: true };
      const boot = sessionOf({ permissions: { features: all, orders: all } });
      Object.assign(state, { boot, storeId: 7, cache: {} });
      // Changes the address without a hashchange event. The page that is routed to after the save
      // is then the one under test.
      history.replaceState(null, '', '#classic/multi-menus');
      const base = { id: 1, name: 'Dine in', category: 'dine_in', channel: 'dine_in', active: 1 };
      // A menu of its own that builds on the first sales type, which has no menu and serves as its
      // parent.
      const lunch = {
        ...base,
        id: 2,
        name: 'Lunch',
        multi_menu: { parent_sales_type_id: 1, all_items: false, items: [] },
      };
      let isSaved = false;
      const next = html`<input value="half typed">`;
      answerRequests(
        t,
        {
          [`${method} /api/sales-types/2`]: () => {
            // Opened while the request is still waiting for its answer, which is the moment the
            // test is about.
            modal({ title: 'Dinner', body: next });
            isSaved = true;
            return { data: lunch };
          },
        },
        {
          'GET /api/sales-types': { data: [base, lunch] },
          ...Object.fromEntries(LISTS.map(name => [`GET /api/resources/${name}`, { data: [] }])),
        },
      );
      await renderMultiMenus();
      $('[data-menu="2"]')!.click();
      press();
      await until(() => isSaved);
      // The flag is set before the reply reaches the page. Without this pause the check could pass
      // before anything had a chance to close the dialog.
      await new Promise(done => setTimeout(done, 5));
      assert.ok($('[value="half typed"]'));
    });
});
