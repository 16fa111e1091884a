import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { takePlainText } from './plain-text';

usePage('<input>');

test('what is copied from a chat comes without the marks that nobody sees', () => {
  takePlainText();
  const field = document.querySelector('input')!;
  field.value = '\u202adewi@uji.example\u202c\u00a0\u200b';
  field.dispatchEvent(new Event('input', { bubbles: true }));
  assert.equal(field.value, 'dewi@uji.example ');

  field.value = 'Toko\u00a0Kue Roti';
  field.setSelectionRange(8, 8);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  assert.deepEqual(
    [field.value, field.selectionStart],
    ['Toko Kue Roti', 8],
    'the next key goes where the last one went',
  );
});
