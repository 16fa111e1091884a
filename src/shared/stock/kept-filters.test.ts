/*
 * Checks that filters noted before a redraw return only under the same heading, and a chosen
 * category only while it still exists.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html } from '../page/html';
import { keepFilters } from './kept-filters';

usePage();

test('a list of stock that is drawn again stays narrowed down; another page and a category that is gone do not', () => {
  const show = (title: string, rail = '7') =>
    draw(
      document.body,
      html`<h1>${title}</h1><div class="stock-toolbar"><input name="name"><select name="reason"><option value=""></option><option value="loss"></option></select></div><button data-rail="${rail}" aria-pressed="true"></button>`,
    );
  const typed = () => [...document.querySelectorAll<HTMLInputElement>('.stock-toolbar > *')].map(({ value }) => value);
  const drawAgain = (title: string) => {
    // Has to come before show, which replaces the fields being noted; putBack then needs the new
    // ones.
    const kept = keepFilters(document.body, title);
    show(title);
    kept.putBack();
    return kept;
  };
  show('Ingredients');
  for (const [name, value] of Object.entries({ name: 'susu', reason: 'loss' }))
    document.querySelector<HTMLInputElement>(`[name="${name}"]`)!.value = value;
  const kept = drawAgain('Ingredients');
  assert.deepEqual(typed(), ['susu', 'loss']);
  // The pressed button says 7, so a list that holds only category 8 falls back to everything.
  assert.deepEqual([kept.chosen([{ id: 7 }]), kept.chosen([{ id: 8 }])], ['7', 'all']);
  // Under another title nothing is noted, so even category 7, which exists, is not chosen.
  assert.equal(drawAgain('Ratio').chosen([{ id: 7 }]), 'all');
  assert.deepEqual(typed(), ['', '']);
});
