/*
 * Checks when a change from elsewhere may redraw the register or an office list, and when it has
 * to wait for the person at work. Doubles stand in for the subsystems: renderPOS notes its
 * arguments and renderOrders counts its calls. show draws a view and puts the focus in it; the
 * tests then look at posLiveInputFocused or move mocked timers forward. Route and view are shared
 * state, so the tests rely on the register being open when they begin.
 */
import assert from 'node:assert/strict';
import { after, before, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { followFingers } from '../../shared/page/steady-list';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { posLiveInputFocused, refreshOfficeFromLiveEvent, refreshPosFromLiveEvent } from './live-refresh';

describe('a live change', () => {
  const drawings: unknown[] = [];
  let read = 0;
  usePage();
  before(() => {
    connectDoubles({
      registerCatalog: { renderPOS: async (...how) => void drawings.push(how) },
      orders: { renderOrders: async () => void read++, renderLibraryOrders: async () => {} },
      reports: { renderReceivables: async () => {} },
    });
    Object.assign(state, { route: 'pos', posView: 'catalog' });
  });
  after(() => Object.assign(state, { route: '', posView: 'sale' }));

  const show = (content: Markup) => {
    draw(document.body, html`<main id="main-content"></main><input id="outside">`);
    draw($('#main-content')!, content);
    // autofocus only marks the field here; the focus is given by hand after drawing.
    $<HTMLElement>('[autofocus]')?.focus();
  };

  test('waits for who is in the middle of something', () => {
    // Focus on a button disturbs nobody, but focus on a select does. On the table layout focus
    // alone does not count, only what was typed. The search field is busy once it has text or is
    // marked as being edited.
    const cases: [Markup, busy: boolean][] = [
      [html`<button autofocus></button>`, false],
      [html`<section id="cashier-product-editor"><button autofocus></button></section>`, true],
      [html`<div class="modal-backdrop"></div>`, true],
      [html`<select autofocus></select>`, true],
      [html`<div class="cashier-table-layout"><select autofocus></select></div>`, false],
      [html`<input id="pos-search" autofocus>`, false],
      [html`<input id="pos-search" autofocus value="kopi">`, true],
      [html`<input id="pos-search" autofocus data-pos-search-editing="true">`, true],
    ];
    for (const [content, busy] of cases) {
      show(content);
      assert.equal(posLiveInputFocused(), busy, content);
    }
    // A keypad on the screen types without the focus.
    const typed = html`<form><input value="0"><input type="checkbox"><select><option>a<option>b</select></form>`;
    // None of these fields has the focus: what counts is that a value differs from the one drawn,
    // and putting it back ends the wait.
    const changes: [field: string, change: object, back: object][] = [
      ['input', { value: '300' }, { value: '0' }],
      ['[type="checkbox"]', { checked: true }, { checked: false }],
      ['select', { value: 'b' }, { value: 'a' }],
    ];
    show(typed);
    for (const [field, change, back] of changes) {
      assert.equal(posLiveInputFocused(), false, field);
      Object.assign($(field)!, change);
      assert.equal(posLiveInputFocused(), true, field);
      Object.assign($(field)!, back);
    }
    // Words in a search form without the focus are no unfinished work, unlike those in other
    // forms.
    show(html`<form role="search"><input></form>`);
    $<HTMLInputElement>('form input')!.value = 'kopi';
    assert.equal(posLiveInputFocused(), false);
    show(html``);
    // A field outside the main content does not hold up the view.
    $('#outside')!.focus();
    assert.equal(posLiveInputFocused(), false);
  });

  test('reaches a report of the office while somebody is in its filter, and no form', async (t: TestContext) => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    state.route = 'orders';
    const filter = html`<form role="search"><input type="search" value="SO-" autofocus></form>`;
    // The same filter in both cases: inside a report screen the list is read anew, elsewhere the
    // focus in it makes the refresh wait.
    const cases: [Markup, reads: number][] = [
      [html`<div data-report-screen>${raw(filter)}</div>`, 1],
      [filter, 0],
    ];
    for (const [content, reads] of cases) {
      read = 0;
      show(content);
      refreshOfficeFromLiveEvent();
      // Lets the drawing end before the next case; a call during it would only be marked as due.
      // The waiting retry never runs, as the mocked clock stands still.
      await new Promise(setImmediate);
      assert.equal(read, reads);
    }
    state.route = 'pos';
  });

  test('is drawn soon after, once, and only in the view that it came to', async (t: TestContext) => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    show(html`<input autofocus>`);
    refreshPosFromLiveEvent();
    refreshPosFromLiveEvent();
    // The first wait is over, but the field has the focus, so the refresh puts itself off by
    // another 250 ms.
    t.mock.timers.tick(120);
    assert.deepEqual(drawings, []);
    $('input')!.blur();
    t.mock.timers.tick(250);
    // Two calls led to one drawing: more time brings no second one.
    t.mock.timers.tick(1000);
    assert.deepEqual(drawings, [[false, false, true]]);

    followFingers();
    // The first drawing has to end here, or the next refresh would not draw at once.
    await new Promise(setImmediate);
    show(html`<button></button>`);
    const finger = (type: string) => $('button')!.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    finger('pointerdown');
    refreshPosFromLiveEvent();
    t.mock.timers.tick(1000);
    assert.equal(drawings.length, 1, 'a row never moves under a finger');
    finger('pointerup');
    // The retry finds the finger lifted and draws.
    t.mock.timers.tick(1000);
    assert.equal(drawings.length, 2);

    refreshPosFromLiveEvent();
    // The refresh remembers the view it was asked for, "catalog", and ends without drawing when it
    // finds another.
    state.posView = 'orders';
    t.mock.timers.tick(1000);
    assert.equal(drawings.length, 2);
  });
});
