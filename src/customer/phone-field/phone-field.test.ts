/*
 * Checks the number rules on their own, then the field that applies them while a guest types or
 * pastes. The second part draws and mounts a new field for each test and sends it the events a
 * browser would send. It then compares three controls: the country, the visible number and the
 * hidden stored form.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw } from '../../shared/page/html';
import { markup, mount } from './phone-field';
import { format, split, validateStored } from './phone-numbers';

/**
 * Turns a thrown complaint into its code, so that good and bad input fit in one table.
 */
const outcome = (work: () => unknown) => {
  try {
    return work();
  } catch (failure) {
    return (failure as { code: string }).code;
  }
};

describe('phone numbers', () => {
  test('have one form, however they are written', () => {
    // The 0 after +61 is dropped, but Singapore has no such 0, so there it makes the number
    // invalid. Australia needs 9 digits and 41234567 has 8. A space before the plus fails the text
    // check, which allows a plus only at the very start.
    const typed: [text: string, stored: string][] = [
      ['0812 3456 7890', '+6281234567890'],
      ['+65 8123-4567', '+6581234567'],
      ['0065 81234567', '+6581234567'],
      ['+61 0412 345 678', '+61412345678'],
      ['+1 212 555 0100', 'unsupported'],
      ['+65 01234567', 'invalid'],
      ['+61 41234567', 'invalid'],
      ['', 'digits'],
      [' +62 812345678', 'digits'],
      ['0812x', 'digits'],
    ];
    for (const [text, stored] of typed) {
      const formatted = outcome(() => {
        // Empty text passes `split` as an Indonesian number without digits; it is `format` that
        // complains.
        const { country, number } = split(text);
        return format(number, country);
      });
      assert.equal(formatted, stored, text);
    }
  });

  // A number without a calling code is only trimmed and keeps its hyphen, however short it is.
  // "+62" has digits, but none are left after the calling code.
  test('at home are stored as short as they are', () => {
    assert.deepEqual(
      ['021-555 ', '+1 5550100', '  ', '+62'].map(text => outcome(() => validateStored(text))),
      ['021-555', 'unsupported', 'digits', 'digits'],
    );
  });
});

describe('the field for them', () => {
  usePage();
  const control = (name: string) => document.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
  const help = () => document.querySelector('small')!.textContent;
  const show = (value: string) => {
    draw(document.body, markup({ value }));
    mount(document);
  };
  const type = (text: string) => {
    control('_phone_number').value = text;
    control('_phone_number').dispatchEvent(new Event('input', { bubbles: true }));
  };
  const paste = (text: string) => {
    // A plain event with just the `getData` that a paste handler reads.
    const event = Object.assign(new Event('paste', { cancelable: true }), { clipboardData: { getData: () => text } });
    control('_phone_number').dispatchEvent(event);
  };
  const values = () => ['_phone_country', '_phone_number', 'phone'].map(name => control(name).value);
  beforeEach(() => show(''));

  test('keeps only digits, and the stored form beside them', () => {
    type('0812-3456é7890');
    assert.deepEqual(values(), ['ID', '081234567890', '+6281234567890']);
    type('12');
    // Two digits are too few, so the stored form is emptied and the field itself becomes invalid.
    assert.deepEqual([values()[2], control('_phone_number').validity.customError], ['', true]);
    type('');
    // An empty field gets no complaint of this kind.
    assert.deepEqual([help(), control('_phone_number').validity.customError], ['', false]);
    // The calling code is typed without a plus. It is recognised at once in the stored form, but
    // the visible digits are shortened only on leaving the field.
    type('6281234567899');
    assert.equal(control('phone').value, '+6281234567899', 'with the calling code');
    control('_phone_number').dispatchEvent(new Event('blur'));
    assert.deepEqual(values(), ['ID', '81234567899', '+6281234567899']);
  });

  test('takes the country from a pasted number, and nothing from one that it does not know', () => {
    // So it comes from a chat.
    paste('\u202a+65 8123\u20114567\u202c');
    const singapore = ['SG', '81234567', '+6581234567'];
    assert.deepEqual(values(), singapore);
    // An unknown country changes the help text alone; the number from before stays.
    paste('+1 212 555 0100');
    assert.deepEqual(
      [...values(), help()],
      [...singapore, 'Choose Indonesia, China, Singapore, Malaysia, or Australia.'],
    );
    // Without a calling code the paste does not switch the country back to Indonesia, and
    // Singapore has no number like this.
    paste('0123456789');
    assert.deepEqual(values(), singapore);
  });

  test('takes a copied number that a keyboard types in one go', () => {
    // The whole number arrives as one insertion. It is handled like a paste, and the default is
    // prevented so that the text does not go in twice.
    const typed = { data: '0812 4100 2000', inputType: 'insertText' };
    const event = Object.assign(new Event('beforeinput', { cancelable: true }), typed);
    control('_phone_number').dispatchEvent(event);
    assert.deepEqual([event.defaultPrevented, ...values()], [true, 'ID', '081241002000', '+6281241002000']);
  });

  test('lets the digits of every keyboard in, and no letters', () => {
    // `dispatchEvent` returns false for a prevented event, so a character is taken only if both
    // the key and the input pass.
    const isTaken = (data: string) =>
      [new KeyboardEvent('keydown', { key: data, cancelable: true }), new Event('beforeinput', { cancelable: true })]
        .map(event => control('_phone_number').dispatchEvent(Object.assign(event, { data })))
        .every(Boolean);
    assert.deepEqual(['8', '٨', '８', 'e'].map(isTaken), [true, true, true, false]);
  });

  test('shows a stored number that must be corrected, until somebody types', () => {
    // Letters make this unreadable as a phone, so the field starts empty and the help text quotes
    // the stored value.
    show('ext. 12');
    assert.match(help()!, /needs correction.*\(ext\. 12\)/);
    type('0');
    assert.match(help()!, /valid phone number/);
  });
});
