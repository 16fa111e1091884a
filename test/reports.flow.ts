/*
 * Opens the office's reports one by one from their menus, and searches the list of orders while it
 * is still loading. Both tests go in through `openReport`, which returns only when the menu marks
 * the report and its table is no longer busy. The second test makes its own orders through the
 * service first.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Item, Order } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { eventually, useProgram } from './program';
import { askService, serviceRows } from './register';

describe('the reports of the office', () => {
  const program = useProgram();

  async function openReport(office: Page, address: string): Promise<void> {
    await goTo(office, address);
    // `^=` accepts a longer address too, as a section such as `#reports` may open on one of its
    // reports. This wait comes before the one for the table, which the previous report could
    // already satisfy.
    await office.locator(`.report-kinds [aria-current][href^="${address}"]`).waitFor();
    await office.locator('.report-results[aria-busy="false"] .figure-table').waitFor();
  }

  test('each opens from its menu with figures that can be taken along', async () => {
    const office = await openOffice(program, 'ratna');
    const sections = ['#reports', '#orders', '#reports/transaction', '#reports/handover', '#reports/materials'];
    const opened: string[] = [];
    for (const section of [...sections, '#reports/multi-outlet']) {
      await openReport(office, section);
      const links = await office.locator('.report-kinds a').all();
      // The addresses are read before the loop, because opening a report may redraw the menu that
      // the links point into.
      const addresses = await Promise.all(links.map(link => link.getAttribute('href')));
      for (const address of addresses) {
        await openReport(office, address!);
        opened.push(address!);
      }
    }
    // Only the sum, 31, is compared. It catches a menu that lost a link, which the loop would
    // simply pass over.
    assert.equal(opened.length, 12 + 2 + 8 + 2 + 4 + 3);
    const download = office.waitForEvent('download');
    await office.click('[data-report-export]');
    assert.match((await download).suggestedFilename(), /\.xlsx$/);
  });

  test('what is typed finds an order while the list is still being read', async () => {
    const office = await openOffice(program, 'ratna');
    // Soon after midnight there would be none of today.
    const [dish] = await serviceRows<Item>(program, '/api/resources/items');
    // Different quantities give the orders different totals to sort by, and the search more than
    // one order to narrow down.
    for (const quantity of [1, 2, 3]) {
      const lines = [{ item_id: dish!.id, quantity }];
      const order = await askService<Order>(program, 'POST', '/api/orders', { store_id: 1, channel: 'pickup', lines });
      const payment = { method_key: 'qris', amount: order.grand_total };
      await askService(program, 'POST', `/api/orders/${order.id}/payments`, payment);
    }
    await openReport(office, '#orders');
    const button = office.locator('[data-view-order]').last();
    const code = await button.innerText();
    // Holds back the next read of the history for 1.5 seconds, once. Added any earlier, it would
    // be used up by `openReport`. Here it meets the read that the sorting starts, so the code is
    // typed during the delay.
    program.sandbox.addFault({ match: '^GET /api/reports/operations/order/history', delay: 1500, times: 1 });
    await office.click('[data-report-sort="grand_total"]');
    await office.locator('[name="search"]').pressSequentially(code);
    await office.locator('[data-report-count]', { hasText: /^Total 1$/ }).waitFor();
    await eventually(() => office.locator('[data-view-order]').allInnerTexts(), [code]);
  });
});
