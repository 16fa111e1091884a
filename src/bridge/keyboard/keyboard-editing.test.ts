/*
 * Tests the two halves of typing: editValue, a pure function of text, selection and key, and
 * fieldAccepts, which decides from a real field's attributes and value whether a key may type
 * there.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { editValue, fieldAccepts } from './keyboard-editing';
import type { TextField } from './text-fields';

describe('typing at the caret', () => {
  test('each key edits the value around its selection', () => {
    // In the results, "|" marks the caret. A selection outside the text is clamped: start 9 in
    // "abc" becomes 3, and end 1 is raised to 3, so "00" lands at the end. The emoji is two code
    // units long, yet one backspace removes it whole.
    const cases: [value: string, start: number | null, end: number | null, key: string, result: string][] = [
      ['abc', 1, 1, 'X', 'aX|bc'],
      ['abc', 1, 3, 'X', 'aX|'],
      ['abc', null, null, 'space', 'abc |'],
      ['abc', 9, 1, '00', 'abc00|'],
      ['abc', 1, 1, 'backspace', '|bc'],
      ['abc', 0, 0, 'backspace', '|abc'],
      ['abc', 0, 2, 'backspace', '|c'],
      ['a😀', 3, 3, 'backspace', 'a|'],
      ['abc', 1, 1, 'clear', '|'],
      ['abc', 3, 3, 'enter', 'abc\n|'],
    ];
    for (const [text, start, end, key, expected] of cases) {
      const { value, cursor } = editValue(text, start, end, key);
      assert.equal(`${value.slice(0, cursor)}|${value.slice(cursor)}`, expected, `${key} in ${text}`);
    }
  });

  test('a full field takes only what fits, and never half a character', () => {
    // Room is the limit less what stays: for "abc" with one character selected and a limit of 3,
    // that is 3 - 2 = 1, so "000" gives one zero. A limit of -1 means none, as the DOM reports it
    // for fields without `maxlength`.
    const cases: [value: string, start: number, end: number, key: string, maxLength: number, result: string][] = [
      ['abc', 3, 3, 'd', 3, 'abc'],
      ['ab', 2, 2, '000', 3, 'ab0'],
      ['abc', 1, 2, '000', 3, 'a0c'],
      ['ab', 2, 2, '😀', 3, 'ab'],
      ['abc', 3, 3, 'd', -1, 'abcd'],
    ];
    for (const [text, start, end, key, maxLength, expected] of cases)
      assert.equal(editValue(text, start, end, key, { maxLength }).value, expected, `${key} in ${text}`);
  });
});

describe('what a field accepts', () => {
  usePage(`
    <input id="below" type="number" min="-10"><input id="above" type="number" min="0">
    <input id="amount" inputmode="decimal" value="1.5"><input id="phone" type="tel" value="1.5">
    <input id="money" inputmode="decimal" data-number="money" value="150.000">
    <input id="member" type="tel" data-digits-only="true"><input id="name">`);

  test('keys that would spoil a number do nothing', () => {
    const refused = (id: string) => {
      const field = document.getElementById(id) as TextField;
      return ['-', '.', '+', 'a', '00', 'backspace', 'clear'].filter(key => !fieldAccepts(field, key)).join(' ');
    };
    const ids = ['below', 'above', 'amount', 'money', 'phone', 'member', 'name'];
    // Lists the refused keys in the order of `ids`. "amount" refuses a second point, while "money"
    // takes one because points part its thousands.
    assert.deepEqual(ids.map(refused), ['', '-', '- .', '-', '', '- . + a', '']);
  });
});
