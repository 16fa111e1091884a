/*
 * Checks which stock units the bound form accepts for a weighed item and for one that is not
 * weighed, by typing into a small form and reading the field's validity.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html, raw } from '../../shared/page/html';
import type { Item } from './catalog-records';
import { bindSpecialItem, salesUnit, specialBar } from './item-special';

usePage();

test('a weighed item keeps the stock unit that it has, and takes no new one that nobody can convert', () => {
  const open = (record: Partial<Item>) => {
    draw(
      document.body,
      html`<form>${raw(specialBar(record))}${raw(salesUnit(record))}
        <input type="checkbox" name="stock_tracking_enabled"${!!record.stock_tracking_enabled && ' checked'}>
        <input name="stock_unit" value="${record.stock_unit}"></form>`,
    );
    const form = document.querySelector('form')!;
    bindSpecialItem(form, record);
    const unit = form.querySelector<HTMLInputElement>('[name="stock_unit"]')!;
    const accepts = (value: string) => {
      unit.value = value;
      // Setting value from code fires no event, and the unit is checked again on input.
      unit.dispatchEvent(new Event('input', { bubbles: true }));
      return unit.checkValidity();
    };
    return { unit, accepts };
  };
  const weighed: Partial<Item> = { is_weighing_item: true, quantity_multiplier: 100, stock_tracking_enabled: true };
  const { unit, accepts } = open({ ...weighed, stock_unit: 'karung' });
  assert.ok(unit.checkValidity());
  // With no selling unit stored the item sells in g: kg and ons convert to it, porsi does not, and
  // karung passes only as the stored unit.
  assert.deepEqual(['porsi', 'kg', 'ons', 'karung'].map(accepts), [false, true, true, true]);
  assert.equal(open({ ...weighed, is_weighing_item: false }).accepts('karung'), true);
});
