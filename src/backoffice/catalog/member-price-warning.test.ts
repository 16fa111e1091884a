/*
 * Checks when a form warns about its member prices, with one row for the item's price and one for
 * an option's. The form is drawn once, so the checks depend on their order: each starts from the
 * values the earlier ones left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html, raw } from '../../shared/page/html';
import { warnOfMemberPrices } from './member-price-warning';

usePage();

test('the form says when members pay more than other guests, or nothing', () => {
  const money = (name: string, value = '') =>
    html`<input name="${name}" class="${name}" data-number="money" value="${value}">`;
  draw(
    document.body,
    html`<form><section class="prices">
      <div class="sheet-row">${raw(money('sell_price', '28.000'))}${raw(money('member_price', '25.000'))}</div>
      <div class="sheet-row">${raw(money('catalog-option-general', '30.000'))}${raw(money('catalog-option-member'))}</div>
    </section></form>`,
  );
  const form = document.querySelector('form')!;
  warnOfMemberPrices(form);
  const warns = (name: string, value: string) => {
    const field = form.querySelector<HTMLInputElement>(`.${name}`)!;
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    return !form.querySelector<HTMLElement>('[data-member-warning]')!.hidden;
  };
  assert.equal(warns('catalog-option-member', ''), false);
  // The item's member price is still 25.000, now above the 23.000 for others.
  assert.equal(warns('sell_price', '23.000'), true);
  assert.equal(warns('member_price', ''), false);
  // One more than the general price of 30.000 is enough.
  assert.equal(warns('catalog-option-member', '30.001'), true);
  // A typed 0 warns although it is lower, while an empty field does not.
  assert.equal(warns('catalog-option-member', '0'), true);
  assert.match(form.querySelector('[data-member-warning]')!.textContent!, /^Members pay nothing/);
});
