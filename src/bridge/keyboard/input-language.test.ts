/*
 * Checks which fields takesPinyin accepts, by drawing one input after another into a test page.
 * Plain text and search fields pass; fields for passwords, addresses, user names and digits don't.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { createPosMenuLanguage } from '../menu-language/pos-menu-language';
import { takesPinyin } from './input-language';

describe('typing Chinese', () => {
  usePage();

  test('is for texts, not for names, addresses and numbers that are typed letter by letter', t => {
    // takesPinyin is false for any field while this global is absent, so the two expected `true`
    // cases depend on it. It is deleted afterwards to keep other tests unaffected.
    globalThis.NalvoPosMenuLanguage = createPosMenuLanguage({ converter: undefined, characters: () => undefined });
    t.after(() => Reflect.deleteProperty(globalThis, 'NalvoPosMenuLanguage'));
    const fields = {
      '': true,
      'type="search" inputmode="search"': true,
      'type="password"': false,
      'type="email"': false,
      'type="url"': false,
      'autocomplete="username"': false,
      'inputmode="numeric"': false,
      'data-digits-only="true"': false,
    };
    for (const [attributes, expected] of Object.entries(fields)) {
      document.body.innerHTML = `<input ${attributes}>`;
      assert.equal(takesPinyin(document.querySelector('input')), expected, attributes);
    }
  });
});
