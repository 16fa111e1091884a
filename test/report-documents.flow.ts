/*
 * Checks that the document opened from a report's row belongs to that row, even if the report has
 * changed since the page was drawn. The office stands on a later page of the item sales while an
 * order, placed and paid through the service, brings in a new first item. The name on the screen
 * is then compared with the one in the document.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order, OrderPayload } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { eventually, useProgram } from './program';
import { askService } from './register';

describe('the document of a row', () => {
  const program = useProgram();

  test("is that row's, although another register sells meanwhile", async () => {
    const office = await openOffice(program, 'ratna');
    await goTo(office, '#reports/item-sales');
    const results = office.locator('.report-results[aria-busy="false"]');
    await results.waitFor();
    await office.click('.range-trigger');
    await office.click('[data-range-preset="thirty"]');
    for (const page of [2, 3]) await office.click(`[data-report-page="${page}"]:not([aria-label])`);
    // Page 3 is there once this number is. The pattern is anchored, so 145 would not do.
    await results.locator('.row-number', { hasText: /^45$/ }).waitFor();

    const sold = { name: '=1+1', category_id: null };
    // One item at 9,000,000 comes first in the report, which moves the later rows on by one: what
    // the screen shows as 45 is now 46.
    const line = { custom_item: sold, unit_price_override: 9_000_000, quantity: 1, variant_ids: [], toppings: [] };
    const bill: Partial<OrderPayload> = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines: [line as never] };
    const { id, grand_total } = await askService<Order>(program, 'POST', '/api/orders', bill);
    await askService(program, 'POST', `/api/orders/${id}/payments`, { method_key: 'cash', amount: grand_total });

    const row = office.locator('[data-report-row]').nth(4);
    const name = await row.innerText();
    await row.click();
    const value = office.locator('.report-document dd').first();
    assert.equal(await value.innerText(), name);
    const download = office.waitForEvent('download');
    await office.click('[data-preview-pdf]');
    assert.match((await download).suggestedFilename(), /\.pdf$/);

    await office.click('.report-preview .modal-close');
    await office.click('[data-report-page="1"]');
    // Page 1 is read anew and must begin with the new item. Without this, the comparison above
    // could pass with nothing moved.
    await eventually(() => results.locator('[data-report-row]').first().innerText(), sold.name);
  });
});
