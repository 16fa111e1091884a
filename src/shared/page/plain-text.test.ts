/*
 * Sends input events to four kinds of field and compares the text that each would end up with,
 * either the browser's own or what is typed in its place.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { takePlainText } from './plain-text';

usePage('<input><input type="tel"><input type="password"><textarea></textarea>');

test('fields take what is typed and pasted as it was meant, and leave passwords, notes and words alone', () => {
  takePlainText();
  const typed: string[] = [];
  // Gives true, as `push` returns the new length: the listener prevents the browser's input only
  // then.
  document.execCommand = (_name, _shown, text) => !!typed.push(text!);
  const [line, phone, password, notes] = document.querySelectorAll<HTMLElement>('input, textarea');
  const take = (field: HTMLElement | undefined, data: string, more?: InputEventInit) => {
    const event = new InputEvent('beforeinput', { data, bubbles: true, cancelable: true, ...more });
    // Not prevented means the data goes in as it is; else the replacement is taken off the list,
    // which leaves it empty for the last check.
    return field!.dispatchEvent(event) ? data : typed.pop();
  };
  assert.equal(take(line, '\u202adewi@uji.example\u202c\u00a0\u200b'), 'dewi@uji.example ');
  assert.equal(take(phone, '0812\u2011\u0665\u0665'), '0812-55');
  for (const digits of ['٠١٨٩', '۰۱۸۹', '๐๑๘๙', '０１８９']) assert.equal(take(phone, digits), '0189');
  // A line break becomes a tab only where more text follows, so the last one stays.
  assert.equal(take(phone, '28\r\n300\r\n'), '28\t300\r\n', 'two cells are no number together');
  for (const [field, text] of [
    [line, '٧ نيل'],
    [line, '👩‍🍳'],
    [password, 'a\u00a0b'],
    [notes, 'a\u00a0b'],
  ] as const)
    assert.equal(take(field, text), text);

  assert.equal(take(phone, '０', { isComposing: true }), '０', 'an input method would write its digits once more');
  const word = new Event('compositionend', { bubbles: true });
  phone!.dispatchEvent(Object.assign(word, { data: '０８' }));
  assert.deepEqual(typed, ['08']);
});
