/*
 * Takes one sheet through adding, removing and repricing lines, and checks that unreadable text
 * follows its line and not its position.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html } from '../page/html';
import { lineSheet, type StockLine } from './line-sheet';

usePage();

test('what is typed and no number stays as it was typed when lines come and go, until somebody mends it', () => {
  draw(document.body, html`<form></form>`);
  const page = { tr: String, idr: String, stockNumber: String };
  const sheet = lineSheet<StockLine>(document.querySelector('form')!, {
    page,
    name: () => html``,
    unit: () => 'kg',
    isReadOnly: false,
  });
  const field = (name: string) => document.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
  const line = (quantity: number): StockLine => ({ quantity, unit_cost: 5000 });
  const [first, second, third] = [line(1), line(2), line(3)];
  sheet.show([first, second]);
  // Read as a number this makes 0, so the text has to be kept beside the line to survive the next
  // drawing.
  field('quantity-1').value = '12 kg';
  field('cost-1').value = '';
  sheet.show([...sheet.lines(), third]);
  // The second line moves up to index 0 and takes its texts along; the third, with quantity 3, is
  // now at index 1.
  sheet.show(sheet.lines().filter(line => line !== first));
  assert.deepEqual([field('quantity-0').value, field('cost-0').value, field('quantity-1').value], ['12 kg', '', '3']);
  assert.ok(!field('quantity-0').validity.valid && !field('cost-0').validity.valid);

  // Another ingredient brings its own price.
  field('quantity-0').value = '12';
  const lines = sheet.lines();
  // The empty price is still remembered here, but a figure other than 0 wins over it.
  lines[0]!.unit_cost = 7000;
  sheet.show(lines);
  assert.deepEqual([field('quantity-0').value, field('cost-0').value], ['12', '7.000']);
});
