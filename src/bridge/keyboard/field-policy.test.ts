/*
 * Checks which fields the built-in keyboard may edit, which have a keypad on the page, which are
 * managed and which are visible, and that a held input mode is given back. Most tests walk a table
 * from markup to the expected answer, where the markup is also the failure message. Each row goes
 * through target, which rebuilds the body, while attributes on the body or the root element last
 * until a test resets them.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { hasDedicatedKeypad, isEligibleField, managesKeyboard, visibleField } from './field-policy';
import { holdInputMode, inputModeFor, restoreInputMode } from './input-modes';

describe('fields and their keyboards', () => {
  usePage();

  // Replacing the whole body matters: hasDedicatedKeypad searches the page for
  // data-reference-input, so a keypad left from an earlier row could match.
  function target(markup: string): HTMLElement {
    document.body.innerHTML = markup;
    return document.querySelector<HTMLElement>('[data-here]')!;
  }

  test('only text that can be typed now is edited', () => {
    const fields = {
      '<input data-here>': true,
      '<input data-here type="password">': true,
      '<textarea data-here></textarea>': true,
      '<input data-here type="checkbox">': false,
      '<input data-here type="date">': false,
      '<input data-here disabled>': false,
      '<input data-here readonly>': false,
      '<input data-here aria-readonly="true">': false,
      '<button data-here></button>': false,
    };
    for (const [markup, expected] of Object.entries(fields))
      assert.equal(isEligibleField(target(markup)), expected, markup);
  });

  test('a field with keys of its own on the page is left alone, as long as they are there', () => {
    // Several rows come in pairs, with and without the keys or the form. The id a"b must match as
    // plain text, quote included. For points the form alone is enough, because its keys selector
    // is * and the input itself matches that.
    const fields = {
      '<input data-here data-html-keyboard="off">': true,
      '<div class="pos-lock-card"><input data-here></div>': true,
      '<input data-here id="a&quot;b"><i data-reference-input="a&quot;b"></i>': true,
      '<input data-here id="a"><i data-reference-input="b"></i>': false,
      '<form id="member-point-gift-form"><input data-here name="points"></form>': true,
      '<form><input data-here name="points"></form>': false,
      '<form id="payment-form"><input data-here name="amount"><button data-checkout-key="1"></button></form>': true,
      '<form id="payment-form"><input data-here name="amount"></form>': false,
      '<div class="cashier-order-setup"><input data-here id="cashier-guests"><i data-pos-guest-key></i></div>': true,
      '<div class="cashier-order-setup"><input data-here id="cashier-guests"></div>': false,
    };
    for (const [markup, expected] of Object.entries(fields))
      assert.equal(hasDedicatedKeypad(target(markup)), expected, markup);

    const address = target('<div class="printer-ip-editor"><input data-here></div>');
    assert.equal(hasDedicatedKeypad(address), false);
    // The same element changes its answer, as the attribute on the root is read at every call.
    document.documentElement.setAttribute('data-html-keyboard', 'enabled');
    assert.equal(hasDedicatedKeypad(address), true);
    document.documentElement.removeAttribute('data-html-keyboard');
  });

  test('the register, its dialogs, the sign-in forms and marked fields are managed', () => {
    // The first input can be edited but stands in no managed place; the last stands in one, but
    // its inputmode of none rules it out.
    const fields = {
      '<input data-here>': false,
      '<input data-here data-pos-keyboard-on-tap="true">': true,
      '<form class="auth-form"><input data-here></form>': true,
      '<div class="pos-dialog-frame"><input data-here></div>': true,
      '<div class="register-shell"><input data-here inputmode="none"></div>': false,
    };
    for (const [markup, expected] of Object.entries(fields))
      assert.equal(managesKeyboard(target(markup)), expected, markup);
    // The class sits on the body itself, which closest reaches from any field and target doesn't
    // replace.
    document.body.className = 'register-mode';
    assert.ok(managesKeyboard(target('<input data-here>')));
    document.body.className = '';
  });

  test('nothing inside a hidden part is visible', () => {
    assert.ok(visibleField(target('<input data-here>')));
    for (const markup of ['<p hidden><input data-here></p>', '<p class="hidden"><input data-here></p>'])
      assert.ok(!visibleField(target(markup)), markup);
    assert.ok(!visibleField(target('<input data-here style="display: none">')));
  });

  test('a held field gets its own input mode back', () => {
    for (const markup of ['<input data-here>', '<input data-here inputmode="Decimal">']) {
      const field = target(markup);
      const own = field.getAttribute('inputmode');
      holdInputMode(field);
      // A second hold must not take the none set by the first for the field's own mode.
      holdInputMode(field);
      assert.equal(field.getAttribute('inputmode'), 'none');
      // Decimal is reported as decimal, yet comes back below with its capital; a missing attribute
      // is reported as an empty string and comes back as missing.
      assert.equal(inputModeFor(field), (own ?? '').toLowerCase());
      restoreInputMode(field);
      assert.equal(field.getAttribute('inputmode'), own);
    }
  });
});
