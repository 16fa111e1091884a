/*
 * Tests how width, preference and kind of field decide the keyboard's layout, and which keys the
 * digit layout offers. The layout functions take the width as an argument, so no window has to be
 * resized.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { keyboardLayout, layoutFor, numericKeyRows, splitRow } from './keyboard-layouts';
import type { TextField } from './text-fields';

describe('keyboard layouts', () => {
  usePage();

  function field(attributes: string): TextField {
    document.body.innerHTML = `<input ${attributes}>`;
    return document.querySelector('input')!;
  }

  test('the keyboard is split on wide screens, unless the person joined it', () => {
    assert.deepEqual(
      [759, 760, 899, 900].map(width => keyboardLayout(width, null, false)),
      ['full', 'full', 'full', 'split'],
    );
    // A preference counts only from 760 pixels on: there "split" wins over the default, at 759 it
    // is ignored, and for number fields it is ignored at any width.
    assert.equal(keyboardLayout(760, 'split', false), 'split');
    assert.equal(keyboardLayout(1200, 'full', false), 'full');
    assert.equal(keyboardLayout(759, 'split', false), 'full');
    assert.equal(keyboardLayout(1200, 'split', true), 'full');
    assert.deepEqual(splitRow('asdfghjkl'), ['asdfg', 'hjkl']);
  });

  test('number fields get the keys that they can use', () => {
    const cases: [attributes: string, keys: string][] = [
      ['type="number"', 'next 00 000'],
      ['type="number" min="0"', 'next 00 000'],
      ['type="number" min="-10" step="0.01"', '- 00 .'],
      ['inputmode="decimal"', 'next 00 .'],
      ['type="tel"', '+ * #'],
      ['type="tel" data-digits-only="true"', 'next 00 000'],
    ];
    for (const [attributes, keys] of cases) {
      // The first two rows are the same for all fields. The three keys picked here vary: the end
      // of the third row and both corners beside the zero. A telephone field limited to digits
      // loses + * # again.
      const [, , third, last] = numericKeyRows(field(attributes));
      assert.equal([third![3], last![0], last![2]].join(' '), keys, attributes);
      assert.equal(layoutFor(field(attributes)), 'numeric', attributes);
    }
    for (const attributes of ['', 'type="search"', 'type="password" inputmode="text"'])
      assert.equal(layoutFor(field(attributes)), 'letters', attributes);
  });
});
