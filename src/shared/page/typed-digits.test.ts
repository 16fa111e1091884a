/*
 * Types into a phone field and a plain one, and compares what each holds after its input event.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { takeAllDigits } from './typed-digits';

usePage('<input type="tel"><input>');

test('figures are the same from every keyboard, and words stay as they are typed', () => {
  takeAllDigits();
  const [phone, name] = document.querySelectorAll('input');
  const type = (field: HTMLInputElement, text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    return field.value;
  };
  // Thai ๘ is U+0E58, and its last four bits make 8.
  for (const text of ['0189', '٠١٨٩', '۰۱۸۹', '๐๑๘๙', '０１８９']) assert.equal(type(phone!, text), '0189');
  // No selector for figures matches this field.
  assert.equal(type(name!, '٧ نيل'), '٧ نيل');
});
