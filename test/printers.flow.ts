/*
 * Sets up printers in the register's settings the way a person would, by USB, network and
 * Bluetooth, and checks which papers come out of the tablet. All cases share one tablet, opened
 * once, and run in order on what the earlier ones left: the first clears the list and adds a USB
 * printer, the last removes it again. Settings are changed through helpers that wait for the
 * redraw, while orders are placed and prints begun by calls inside the page. The proof is the tray
 * of papers, whose newest piece comes first.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Item } from '../src/shared/records';
import { PATIENCE } from '../tools/testing/until';
import { type Tablet, useProgram } from './program';
import { allPapers, openRegister, setPrinter } from './register';

describe("the outlet's printers", () => {
  const program = useProgram();
  let tablet: Tablet;
  before(async () => {
    tablet = await openRegister(program, 'hendra');
    // Android's alerts of guests' orders would lie above the buttons.
    await tablet.device.addStyleTag({ content: '#alerts { display: none }' });
    // Playwright dismisses a dialog that has no listener, which answers a confirm with no. Here
    // each one is accepted.
    tablet.device.on('dialog', question => void question.accept());
  });

  const press = (action: string, at = '') =>
    tablet.register.locator(`${at} [data-printer-action="${action}"]`).first().click();
  const said = (text: string) => tablet.register.getByText(text).first().waitFor();
  const papers = () => tablet.device.locator('.paper header > span').allTextContents();

  /** Waits until the settings have been drawn anew: a press in that moment would hit what goes. */
  async function redrawn(change: () => Promise<void>, timeout = PATIENCE): Promise<void> {
    // The mark sits on the present panel element and goes only with that element. A panel without
    // it therefore proves a new drawing; one that merely changed its contents would keep the mark
    // and run into the timeout.
    await tablet.register.locator('#settings-panel').evaluate(panel => panel.setAttribute('data-old', ''));
    await change();
    await tablet.register.locator('#settings-panel:not([data-old])').waitFor({ timeout });
  }

  /** A drawing that ends in the moment of a press takes the pressed tab away; people then press again. */
  async function choose(tab: string): Promise<void> {
    const press = (timeout?: number) => redrawn(() => tablet.register.locator(tab).click(), timeout);
    // The first try gives the redraw five seconds. The second passes no timeout, so redrawn falls
    // back to PATIENCE, and its failure is the one that counts.
    await press(5000).catch(() => press());
  }

  async function openPrinters(destination = 'lobby'): Promise<void> {
    const { register } = tablet;
    await register.evaluate(() => {
      location.hash = '#pos/settings';
    });
    await register.locator('#settings-panel').waitFor();
    await choose('[data-cashier-settings-tab="printers"]');
    await choose(`[data-printer-destination="${destination}"]`);
  }

  async function testAndSave(): Promise<void> {
    const { register } = tablet;
    await register.locator('#printer-test').click();
    await said('Test page sent. Check the printed paper.');
    // After saving, the button of the same id reads "Done", and a second click on it closes the
    // form. Waiting until the form has gone keeps the next step from acting on it.
    await redrawn(() => register.locator('#printer-save').click());
    await register.locator('#printer-save', { hasText: 'Done' }).click();
    await register.locator('#printer-form').waitFor({ state: 'detached' });
  }

  /** Places an order of so many of each product, and answers its id. */
  function order(products: Record<string, number>): Promise<number> {
    return tablet.register.evaluate(async wanted => {
      const { api, state } = globalThis.operations;
      const { data: items } = await api<{ data: Item[] }>(`/api/resources/items?store_id=${state.storeId}`);
      const lines = Object.entries(wanted).map(([name, quantity]) => {
        // The end of the name is compared and the first hit wins, so "Espresso" also finds a name
        // with something in front of it. A product that isn't found throws here, before anything
        // is ordered.
        const item_id = items.find(item => item.name.endsWith(name))!.id;
        return { item_id, quantity, variant_ids: [], toppings: [], combo_selections: [] };
      });
      const body = JSON.stringify({ store_id: state.storeId, channel: 'takeaway', lines });
      return (await api<{ data: { id: number } }>('/api/orders', { method: 'POST', body })).data.id;
    }, products);
  }
  // The void keeps evaluate from waiting for the print, so callers have to wait for the paper or a
  // message themselves.
  const print = (id: number, type: string) =>
    tablet.register.evaluate(([order, kind]) => void globalThis.operations.print.openReceipt(order, kind, true), [
      id,
      type,
    ] as const);

  test('a USB printer that was just unpacked prints a test page, and then the receipts', async () => {
    const { device, register } = tablet;
    await openPrinters();
    // Each press removes the first printer on the list. With 3 to begin with, the loop waits for
    // nth(2) to go, then nth(1), then nth(0), so no press comes before the last removal shows.
    for (let left = await register.locator('[data-printer-action="remove"]').count(); left > 0; left--) {
      await press('remove');
      await register
        .locator('[data-printer-action="remove"]')
        .nth(left - 1)
        .waitFor({ state: 'detached' });
    }
    await said('No printer devices yet');
    await press('add-usb');
    await register.getByText('Authorize & use').first().click();
    await said('USB access granted');
    await testAndSave();
    await said('Active for cashier receipts · This register');
    await print(await order({ Espresso: 1 }), 'bill');
    await device.locator('.paper').nth(1).waitFor();
    // One paper is the test page, the other the bill. The comparison covers the whole tray, so
    // nothing may be printed on this tablet before this case.
    assert.deepEqual(await papers(), ['USB thermal printer', 'USB thermal printer']);
  });

  test('each kitchen gets its dishes: one a ticket and the total, as many copies as it wants', async () => {
    const { register } = tablet;
    for (const [printer, category, job] of [
      ['Kitchen printer', 'Makanan', 'Grill'],
      ['Bar printer', 'Teh', 'Drinks'],
    ] as const) {
      await openPrinters('kitchen');
      await press('add-lan');
      await register.locator('[data-lan-find]:enabled').click();
      await register.locator('.found-devices li', { hasText: printer }).getByRole('button').click();
      await register.locator('[name="plan_name"]').fill(job);
      await register.locator('.ticket-categories label', { hasText: category }).locator('input').check();
      if (job === 'Grill') {
        await register.locator('[data-step="1"]').click();
        await register.locator('#printer-form [name="print_separately"]').check();
        await register.locator('#printer-form [name="print_total_order"]').check();
      }
      await testAndSave();
    }
    await said('+ total order copy');
    const before = (await papers()).length;
    // Quantities don't multiply tickets: the three Nasi Goreng share one, Mie Goreng gets another,
    // and the total makes three for the kitchen. The tea adds one at the bar, hence before + 4.
    const id = await order({ 'Nasi Goreng Kampung': 3, 'Mie Goreng Jawa': 1, 'Es Teh Manis': 2 });
    await register.evaluate(order => globalThis.operations.print.openPrintMenu(order), id);
    await register.click('[data-print-order-copy=kitchen]');
    await register.click('#reprint-all');
    const all = await allPapers(tablet, before + 4);
    // The new papers lie in front of the old ones. They are sorted because the two printers may
    // finish in either order.
    assert.deepEqual(all.slice(0, all.length - before).sort(), [
      'Bar printer',
      ...Array(3).fill('Kitchen printer · 2 copies'),
    ]);
  });

  test('a Bluetooth printer that another tablet took prints the receipt once it is back', async () => {
    const { device, register } = tablet;
    const address = '66:32:8B:10:4A:02';
    await openPrinters();
    // Narrows the press to the printers of this register alone, so that the kitchen's printers
    // from the case before stay.
    await press('remove', '[data-register-only]');
    await press('add-bluetooth');
    await said('Paired printers loaded');
    await register.locator('#bluetooth-search').click();
    await register.locator('.found-devices li', { hasText: 'Mobile printer' }).getByRole('button').click();
    await testAndSave();
    await said('Connected on this POS');

    await setPrinter(device, address, 'held');
    await said('Disconnected · connect before printing');
    // Counted after the test page, so that only the receipt can be new. Since nth counts from
    // zero, nth(before) is the first paper beyond these: with 8 in the tray, the ninth.
    const before = (await papers()).length;
    await print(await order({ Espresso: 1 }), 'bill');
    await said('Mobile printer is in use by another tablet. Disconnect it there, then connect it here.');

    await setPrinter(device, address, '');
    await press('bluetooth-connect', '[data-register-only]');
    await said('Connected on this POS');
    // Connecting again is followed by a retry by hand from the list of failed tasks, which asks
    // for a tick that the paper was checked.
    await register.evaluate(() => {
      location.hash = 'pos/print-tasks/failed';
    });
    await register.locator('.print-task', { hasText: 'This POS' }).getByText('Retry').click();
    await register.check('#print-paper-checked');
    await register.click('#confirm-print-retry');
    await device.locator('.paper').nth(before).waitFor();
    assert.equal((await papers())[0], 'Mobile printer');
  });
});
