/*
 * Runs `every` on mocked timers through three states of its part: free, with the focus in its
 * field, and gone from the page.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { every } from './every';
import { draw, html } from './html';

usePage();

test('what is drawn again and again waits for who types there, and then comes at once', t => {
  t.mock.timers.enable({ apis: ['setInterval', 'setTimeout'] });
  let drawn = 0;
  draw(document.body, html`<main><input></main>`);
  const stop = every(10_000, document.querySelector('main'), () => void drawn++);
  t.mock.timers.tick(10_000);
  const field = document.querySelector('input')!;
  field.focus();
  // The run due at 20 s finds the field in use and tries again each second, so a blur at 35 s
  // draws at 36 s.
  t.mock.timers.tick(25_000);
  assert.equal(drawn, 1);
  field.blur();
  t.mock.timers.tick(1000);
  assert.equal(drawn, 2);
  document.querySelector('main')!.remove();
  t.mock.timers.tick(20_000);
  assert.equal(drawn, 2);
  stop();
});
