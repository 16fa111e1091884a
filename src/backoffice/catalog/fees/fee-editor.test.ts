/*
 * Checks the fee form in a page and the charges calculated for a single unit. The form tests draw
 * the markup with `render`, bind it with `mount`, then type and click as a person would and read
 * the result back from the fields. The preview tests need no form, but they do need the checkout
 * script, imported for its side effect alone, because `preview` calculates through a global.
 * Expected texts and sums are written out, so a change in wording, number format or fee rules
 * shows up here.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import type { Fee } from '../../../shared/records';
import '../../../shared/prices/charges/checkout-charges.script';
import { mount, preview, render } from './fee-editor';
import { feeCopy } from './fee-editor-texts';

describe('the form of an extra fee', () => {
  usePage();
  // Looks the element up anew on each call, so it finds the form drawn last. The result is typed
  // as an input whatever it is, hence the cast where the form itself is passed on.
  const $ = (selector: string) => document.querySelector<HTMLInputElement>(selector)!;
  const example = () => $('.fee-example > span').textContent!;

  function open(record?: Partial<Fee>, language = 'en'): HTMLFormElement {
    // The markup has to be in the page before `mount`, which searches the form for it and binds
    // nothing when it is absent.
    draw(document.body, html`<form>${raw(render(record, language))}</form>`);
    mount($('form') as unknown as HTMLFormElement);
    return document.querySelector('form')!;
  }
  function type(value: string): void {
    $('[name="value"]').value = value;
    // Setting `value` from a script fires no event. This one must bubble, because the form listens
    // on the section around the field.
    $('[name="value"]').dispatchEvent(new Event('input', { bubbles: true }));
  }

  test('begins with a percentage of every bill', () => {
    const form = open();
    const sent = Object.fromEntries(new FormData(form));
    // The switch has no value of its own, so it is sent as 'on'; turned off, it would be absent
    // from the data.
    assert.deepEqual(sent, {
      enabled: 'on',
      name: '',
      value: '',
      is_global: '1',
      fee_type: 'other',
      calculation: 'percentage',
      apply_scope: 'order',
    });
    assert.equal(example(), feeCopy('en').percentageHint);
    assert.deepEqual(
      [...form.querySelectorAll<HTMLInputElement>('[name="fee_type"]')].map(choice => choice.value),
      ['other', 'service'],
    );
  });

  test('shows what the amount comes to, as people there write it', () => {
    // For 12.5 the sum is 100,000 × 12.5 / 100 = 12,500, written with a point in Indonesian and a
    // comma elsewhere. 101 and -5 are out of range and bring back the general hint. A saved fee
    // that is off gets the notice instead of a sum.
    const cases: [language: string, record: Partial<Fee>, typed: string, expected: RegExp][] = [
      ['id', {}, '12.5', /: 12,5% = Rp12\.500\.$/],
      ['ko', {}, '5', /^On an eligible .*: 5% = Rp5,000\.$/],
      ['en', {}, '101', /^For example, 5%/],
      ['id', { calculation: 'fixed', value: 150 }, '25.000', /^Rp25\.000\. Biaya tetap/],
      ['en', { calculation: 'fixed', value: 150 }, '-5', /^For example, Rp5,000/],
      ['en', { id: 1, enabled: false }, '5', /^Global charging is off/],
    ];
    for (const [language, record, typed, expected] of cases) {
      open(record, language);
      type(typed);
      assert.match(example(), expected);
    }
  });

  test('keeps the amount when its unit changes', () => {
    open({ id: 1, enabled: true, calculation: 'fixed', value: 25_000, fee_type: 'tip' });
    const field = $('[name="value"]');
    assert.deepEqual([field.value, field.dataset['number']], ['25.000', 'money']);
    // The figure is kept, not converted: 25.000 rupiah becomes 25000 percent, which the maximum of
    // 100 then marks as invalid.
    $('[value="percentage"]').click();
    assert.deepEqual([field.value, field.max, field.validity.valid], ['25000', '100', false]);
    $('[value="fixed"]').click();
    assert.deepEqual([field.value, field.dataset['stored'], field.validity.valid], ['25.000', '25000', true]);
    assert.ok($('[name="fee_type"][value="tip"]').checked);
  });

  test('reads an amount anew that was typed before its unit was chosen', () => {
    // All are typed while the form still stands on percentage. As money "5.000" means five
    // thousand, not five, and text that is no number stays put with nothing stored.
    const typed: [text: string, shown: string, stored: string | undefined][] = [
      ['5.000', '5.000', '5000'],
      ['2.500', '2.500', '2500'],
      ['12.5', '12,5', '12.5'],
      ['5 ribu', '5 ribu', undefined],
    ];
    for (const [text, shown, stored] of typed) {
      open();
      type(text);
      $('[value="fixed"]').click();
      const field = $('[name="value"]');
      assert.deepEqual([field.value, field.dataset['stored']], [shown, stored]);
    }
  });

  test('explains itself, one thing at a time', () => {
    open();
    const shown = () => [...document.querySelectorAll<HTMLElement>('[role="tooltip"]')].map(tip => !tip.hidden);
    const buttons = document.querySelectorAll<HTMLElement>('.help-tip > button');
    buttons[0]!.click();
    buttons[2]!.click();
    // The tips stand in the order switch, type, calculation, scope. Opening the third has closed
    // the first.
    assert.deepEqual(shown(), [false, false, true, false]);
    let outside = 0;
    const count = () => {
      outside += 1;
    };
    document.addEventListener('keydown', count);
    // The first Escape closes the open tip and goes no further. The second finds none open and
    // reaches the document.
    for (const expected of [0, 1]) {
      buttons[2]!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
      assert.deepEqual([shown().includes(true), outside], [false, expected]);
    }
    document.removeEventListener('keydown', count);
  });
});

describe('what one unit is charged', () => {
  const fee = (id: number, more: Partial<Fee>): Fee => ({
    id,
    name: `Fee ${id}`,
    fee_type: 'service',
    calculation: 'percentage',
    value: 10,
    enabled: true,
    is_global: false,
    apply_scope: 'order',
    ...more,
  });
  const fees = [
    fee(1, {}),
    fee(2, { fee_type: 'other', calculation: 'fixed', value: 1000, enabled: false }),
    fee(3, { fee_type: 'tax', is_global: true, value: 11, apply_scope: 'taxable_items' }),
  ];
  const rules = { tax_enabled: true, extra_fee_enabled: true, tax_on_item: false };

  test('is the fees of every bill, and those of the item on top', () => {
    // Fee 1 takes 10% of 20,000 = 2,000 without being selected, and as much again when it is. Fee
    // 2 is disabled, yet adds its fixed 1,000 once selected: 2,000 + 1,000 = 3,000. Excluding fee
    // 1 removes both its charges and leaves 1,000.
    const cases: [selectedIds: number[], excludedIds: number[], kind: 'item' | 'combo', fee: number][] = [
      [[], [], 'item', 2000],
      [[1], [], 'item', 4000],
      [[2], [], 'combo', 3000],
      [[1, 2], [1], 'item', 1000],
    ];
    for (const [selectedIds, excludedIds, kind, expected] of cases) {
      const result = preview({ fees, selectedIds, excludedIds, kind, price: 20_000, rules, taxable: false });
      assert.deepEqual([result.feeTotal, result.taxAddedTotal], [expected, 0]);
    }
    // Leaving out `taxable` counts the unit as taxed, so the 11% tax now applies.
    assert.ok(preview({ fees, selectedIds: [], price: 20_000, rules }).taxAddedTotal > 0);
    assert.equal(preview({ fees, selectedIds: [1], price: 0, rules }).feeTotal, 0);
  });
});
