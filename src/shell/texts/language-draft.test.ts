/*
 * Types a decimal in one language, draws the form again in another and checks that both the text
 * and the amount survive.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html, raw } from '../../shared/page/html';
import { amountIn, decimalField, fieldIn } from '../../shared/screen/fields';
import { captureLanguageDraft, restoreLanguageDraft } from './language-draft';

describe('what is typed while the language changes', () => {
  usePage('<main id="main-content"></main>');

  test('a quantity stays the same where lists write the comma for thousands', () => {
    // The locale is set before the field is built. Each call replaces the form, so a field from an
    // earlier call is no longer on the page.
    const speak = (locale: string) => {
      Object.assign(globalThis, { VezERIR18a: { locale } });
      const quantity = decimalField({ name: 'quantity', label: 'Quantity', value: 1.5 });
      draw(document.getElementById('main-content')!, html`<form>${raw(quantity)}</form>`);
      return fieldIn(document.querySelector('form')!, 'quantity');
    };
    // Here the comma begins the fraction; read as a thousands mark it would make 12125.
    speak('id-ID').value = '12,125';
    const draft = captureLanguageDraft();
    const field = speak('zh-CN');
    // The new field starts from its own value, so what follows is the work of the restore.
    assert.equal(field.value, '1.5');
    restoreLanguageDraft(draft);
    assert.deepEqual([field.value, amountIn(field)], ['12,125', '12.125']);
    Reflect.deleteProperty(globalThis, 'VezERIR18a');
  });
});
