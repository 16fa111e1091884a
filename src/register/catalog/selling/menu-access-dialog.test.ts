/*
 * Runs the menu access dialog against a test page and a replaced fetch: lists are answered from
 * fixed rows, with the item's rules taken from `stored`, and PUT bodies are collected in `sent`. A
 * typical test sets `stored`, opens the dialog, looks at the ticked boxes, submits and compares
 * what was sent. `stored` has to be set before openMenuAccess, which reads the item.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import * as offline from '../../../offline';
import { draw, html } from '../../../shared/page/html';
import { modal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import { openMenuAccess } from './menu-access-dialog';

describe('who may order an item', () => {
  usePage();
  const sent: [string, unknown][] = [];
  let stored: string;
  let refuses = false;
  before(() => mock.timers.enable({ apis: ['setTimeout'] }));
  beforeEach(() => {
    sent.length = 0;
    draw(document.body, html`<div id="modal-root"></div><div id="toast-stack"></div><main id="main-content"></main>`);
    connectDoubles({ offline });
    mock.method(globalThis, 'fetch', async (url: string, { method, body }: RequestInit) => {
      if (method === 'PUT') {
        // Noted before the answer, so that a refused save counts as sent too.
        sent.push([String(url), JSON.parse(String(body))]);
        return refuses ? Response.json({ error: { message: 'Not now.' } }, { status: 409 }) : Response.json({});
      }
      const rows = {
        items: [{ id: 5, store_id: 7, name: 'Kopi', menu_access_json: stored }],
        'sales-types': [
          { id: 1, name: 'Dine In' },
          { id: 2, name: 'GrabFood' },
        ],
        'member-card-levels': [{ id: 3, name: 'Emas' }],
      };
      // The list is found by the end of the path, without the query: /api/sales-types?store_id=7
      // gives the two sales types.
      const list = Object.entries(rows).find(([name]) => new URL(String(url), 'http://x').pathname.endsWith(name));
      return Response.json({ data: list![1] });
    });
    state.boot = { user: { id: 1 }, stores: [], permissions: { member_levels: { read: true } } } as never;
  });
  after(() => {
    mock.restoreAll();
    mock.timers.reset();
    Object.assign(state, { boot: null, cache: {} });
  });

  const ticked = () =>
    $$<HTMLInputElement>('.modal input')
      .filter(({ checked }) => checked)
      .map(({ name, value }) => `${name} ${value}`);
  async function save(): Promise<void> {
    $('#menu-access-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    // The submit handler hands out no promise to wait for, so a few real turns let the request and
    // its follow-up finish; setImmediate is not among the mocked timers.
    for (let turn = 0; turn < 5; turn++) await new Promise(done => setImmediate(done));
  }

  test('an item that is only picked up stays so, also by the older name', async () => {
    stored = '{"channels":["takeaway"],"sales_type_ids":[2],"members_only":true,"member_level_ids":[3]}';
    await openMenuAccess(5);
    // The stored "takeaway" ticks the pickup box, and is sent below as "pickup".
    assert.deepEqual(ticked(), ['channel pickup', 'sales_type 2', 'members_only 1', 'member_level 3']);
    refuses = true;
    await save();
    assert.deepEqual(
      [$$('.toast span').pop()!.textContent, $<HTMLButtonElement>('#menu-access-save')!.disabled],
      ['Not now.', false],
    );
    refuses = false;
    const rules = { channels: ['pickup'], sales_type_ids: [2], members_only: true, member_level_ids: [3] };
    assert.deepEqual(sent, [['/api/items/5/menu-access', rules]]);
  });

  test('what was deleted since still keeps the item from all others, and can be taken away', async () => {
    // Neither 9 nor 8 is among the fetched rows, yet both get a ticked box.
    stored = '{"sales_type_ids":[9],"member_level_ids":[8]}';
    await openMenuAccess(5);
    assert.deepEqual(ticked(), ['sales_type 9', 'member_level 8']);
    for (const box of $$('.modal input:checked')) box.click();
    await save();
    const rules = { channels: [], sales_type_ids: [], members_only: false, member_level_ids: [] };
    assert.deepEqual(sent, [['/api/items/5/menu-access', rules]]);
  });

  test('member rules stay with those who may change them', async () => {
    stored = '';
    // Without this right the card levels aren't read, no member box is drawn and the request
    // leaves both member fields out, rather than sending them empty.
    state.boot!.permissions = {};
    await openMenuAccess(5);
    assert.deepEqual([ticked(), $$('[name="members_only"]')], [[], []]);
    await save();
    assert.deepEqual(sent, [['/api/items/5/menu-access', { channels: [], sales_type_ids: [] }]]);
  });

  test('saved late, it closes no dialog that was opened meanwhile', async () => {
    stored = '';
    await openMenuAccess(5);
    // Not awaited yet: the next dialog opens while this save is under way, and must still stand
    // once it is done.
    const saved = save();
    modal({ title: 'Roti', body: html`` });
    await saved;
    assert.deepEqual([sent.length, $('.modal h2')?.textContent], [1, 'Roti']);
  });

  test('rules that cannot be read are never overwritten', async () => {
    // Parsing fails before the dialog is drawn, so there is a toast and no form to save.
    stored = '{broken';
    await openMenuAccess(5);
    assert.deepEqual([$('.modal'), $$('.toast').length], [null, 1]);
    await openMenuAccess(99);
    assert.equal($$('.toast span').pop()!.textContent, 'Item not found.');
  });
});
