/*
 * Puts a caret into an amount and a plain text field by script, and compares what is selected in
 * each.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { typeOverNumbers } from './type-over';

usePage('<input data-number="money" value="192.300"><input value="Ani">');

test('an amount in which a dialog puts the caret is typed over, a name is not', () => {
  typeOverNumbers();
  const selected = [...document.querySelectorAll('input')].map(field => {
    // Collapsed first, so that text read back below was selected afterwards.
    field.setSelectionRange(0, 0);
    field.focus();
    return field.value.slice(field.selectionStart!, field.selectionEnd!);
  });
  assert.deepEqual(selected, ['192.300', '']);
});
