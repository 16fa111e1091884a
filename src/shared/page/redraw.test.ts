/*
 * Draws into one host several times with `redraw` and checks which nodes, states and texts are
 * left. The tests hold on to elements from an earlier drawing and compare them by identity, or
 * change them as a user would before drawing again. Each starts with a new host, so nothing is
 * carried over from another test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html, raw } from './html';
import { redraw } from './redraw';

describe('drawing anew where somebody works', () => {
  usePage();
  let host: HTMLElement;
  beforeEach(() => {
    document.body.replaceChildren();
    host = document.body.appendChild(document.createElement('div'));
  });
  // Rows and buttons both have a `data-key`, and the same action, such as "go", may stand in
  // several rows: a key tells apart only what stands side by side.
  const rows = (...runs: [id: string, ...actions: string[]][]) => {
    const row = ([id, ...actions]: [string, ...string[]]) =>
      html`<tr data-key="${id}"><td data-items="of ${id}">${raw(
        actions.map(action => html`<button data-key="${action}">${id} ${action}</button>`),
      )}</td></tr>`;
    return html`<table><tbody data-items="runs">${raw(runs.map(row))}</tbody></table>`;
  };
  const texts = () => [...host.querySelectorAll('button')].map(button => button.textContent);

  test('a button never becomes another one under the finger', () => {
    redraw(host, rows(['a', 'pause', 'go'], ['b', 'cancel']));
    const [, go, cancel] = host.querySelectorAll('button');
    go!.focus();
    // A row comes in above and "resync" takes the place of "pause", yet "go" has to be the same
    // node, with its focus, and "cancel" too, now fourth.
    redraw(host, rows(['new', 'clean'], ['a', 'resync', 'go'], ['b', 'cancel']));
    assert.deepEqual(texts(), ['new clean', 'a resync', 'a go', 'b cancel']);
    assert.equal(document.activeElement, go);
    assert.equal(host.querySelectorAll('button')[3], cancel);
    redraw(host, rows(['b', 'cancel', 'go'], ['a', 'go']));
    assert.deepEqual(texts(), ['b cancel', 'b go', 'a go']);
  });

  test('sections stay as they were left, and a large part that is the same is not read again', () => {
    let parsed = 0;
    const content =
      (state: string) => (named: (name: string, part: ReturnType<typeof rows>) => ReturnType<typeof rows>) => {
        const large = named('tables', html`<ul><li>1</li></ul>`);
        // Counts how often the list itself is handed on. For a part that is the same, `named` may
        // give something short in its place, which has no "li" in it.
        if (large.includes('li')) parsed++;
        return html`<details data-section="log" open><summary>${state}</summary></details>${raw(large)}`;
      };
    redraw(host, content('running'));
    // The markup says `open` each time, so what was closed by hand must win over it.
    host.querySelector('details')!.open = false;
    redraw(host, content('completed'));
    assert.equal(host.querySelector('details')!.open, false);
    assert.equal(host.textContent, 'completed1');
    assert.equal(parsed, 1);
    redraw(host, html`<p>No plan</p>`);
    // The list went with the drawing before, so it has to come in full again, though its markup is
    // the same as ever.
    redraw(host, content('ready'));
    assert.equal(host.textContent, 'ready1');
    draw(host, html``);
  });

  test('a field shows what it shall, whatever was ticked or typed before', () => {
    const fields = (isTicked: boolean) =>
      html`<input type="checkbox"${raw(isTicked && html` checked`)}><input name="name"><select><option>a</option><option>b</option></select>`;
    redraw(host, fields(false));
    const [box, name] = host.querySelectorAll('input');
    const select = host.querySelector('select')!;
    // Sets properties, as a user's click or typing does, while the attributes stay as drawn.
    Object.assign(box!, { checked: true });
    Object.assign(name!, { value: 'Tari' });
    select.value = 'b';
    // The markup equals the one before, and still the fields must go back to it: equal markup is
    // no reason to skip them.
    redraw(host, fields(false));
    assert.deepEqual([box!.checked, name!.value, select.value], [false, '', 'a']);
    redraw(host, fields(true));
    assert.equal(box!.checked, true);
  });
});
