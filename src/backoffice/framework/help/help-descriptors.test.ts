/*
 * Checks the help texts, labels and keys that are worked out from a control's markup. One small
 * page holds a link, a store switcher and a form with buttons and fields of different kinds, and
 * the three tests look their controls up in it by selector. The last one also sets the hash, since
 * a key begins with the screen.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { $ } from '../../../shell/dom';
import { helpDescriptor, helpKey, helpLabel } from './help-descriptors';

/**
 * Starts with a space because it follows straight on the sentence before it.
 */
const MUST = ' This field must be completed before the form can be saved.';

describe('what is said of a control', () => {
  // Made for the edge cases: the heading ends in an exclamation mark that the expected texts drop,
  // one input has neither id nor name, and one textarea has no length limit.
  usePage(`<nav><a id="" href="#dashboard" data-route="dashboard" data-menu-key="dashboard">Home</a></nav>
    <select id="store-switcher"></select>
    <main><h2>Prices!</h2><form data-resource-type="items">
      <button id="save" aria-label="Save changes">Save</button><button id="payments">Payments</button>
      <button id="add">+ Add item</button><button id="import">Import from Excel</button><button id="plain">Look</button>
      <label><span>Price</span><input id="price" name="price" type="number" min="0" step="0.01" required><small>Rp</small></label>
      <textarea id="note" maxlength="200"></textarea><textarea id="long"></textarea>
      <label>Type <select id="type"><option>Tax</option></select></label>
      <input data-bare><input id="start" name="sale_start_time">
    </form></main>`);

  test('its label, or what comes closest', () => {
    // The aria-label goes before the button's own text, the price's label leaves out its Rp, and
    // the input with nothing to go by falls back to its tag name.
    const labels = ['#save', '#price', '#type', '[data-bare]'].map(selector => helpLabel($(selector)!));
    assert.deepEqual(labels, ['Save changes', 'Price', 'Type', 'input']);
  });

  test('follows from its wording and its kind', () => {
    const cases: [selector: string, part: 'purpose' | 'how' | 'effect' | 'tip', text: string][] = [
      [
        'a',
        'purpose',
        'See today’s sales, orders, payments, costs and low stock in short. Open the reports when you need every single payment.',
      ],
      ['#store-switcher', 'purpose', 'Chooses which outlet owns the data you are viewing or changing.'],
      ['#save', 'purpose', 'Validates and commits the current Prices information.'],
      ['#payments', 'purpose', 'Validates and commits the current Prices information.'],
      ['#add', 'effect', 'Opening the editor alone does not save or create anything.'],
      ['#import', 'effect', 'The selected file is validated before any supported records or media are created.'],
      ['#plain', 'purpose', 'Use this control in Prices.'],
      ['#price', 'how', `Enter a numeric value (minimum 0, increments of 0.01).${MUST}`],
      ['#note', 'tip', 'Maximum accepted length is controlled by the form (200 characters here).'],
      ['#long', 'tip', 'Maximum accepted length is controlled by the form.'],
      ['#start', 'purpose', 'Choose when customers can start buying this item.'],
    ];
    // The selector is the message, so a failure names its control.
    for (const [selector, part, text] of cases) assert.equal(helpDescriptor($(selector)!)[part], text, selector);
  });

  test('is the same for everybody who dismisses it', () => {
    location.hash = '#catalog';
    const keys = ['#price', 'a', '[data-bare]'].map(selector => helpKey($(selector)!));
    // Screen, form type and the control's own name make up the key; the link stands outside the
    // form and has its route instead.
    assert.deepEqual(keys, ['catalog:items:price', 'catalog:route_dashboard', 'catalog:items:input_input']);
    location.hash = '#classic/member-management';
    assert.equal(helpKey($('#store-switcher')!), 'classic_member-management:store-switcher');
    // A key set by hand is cut as well: 200 letters come out as a key of 160.
    $('#plain')!.dataset['helpKey'] = 'x'.repeat(200);
    assert.equal(helpKey($('#plain')!).length, 160);
  });
});
