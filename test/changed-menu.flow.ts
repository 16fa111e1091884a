/*
 * A combo is put on a ticket in the browser, and then its price and its dishes are changed at the
 * service while the page stays open. The test follows how the ticket takes up each change: a new
 * price is announced and applied, the loss of a dish nobody chose passes unnoticed, and the loss
 * of the chosen one makes the cashier choose again. The steps build on each other and on the one
 * ticket line.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Combo, ComboItem } from '../src/shared/records';
import { useProgram } from './program';
import { askService, openCatalogOf, searchProducts, serviceRows } from './register';

describe('a menu that the office changes while something of it is on a ticket', () => {
  const program = useProgram();

  test('the cashier is told, chooses again, and what the ticket shows is what is sold', async () => {
    const page = await openCatalogOf(program, 'sari');
    await searchProducts(page, 'paket makan siang');
    await page.locator('.product-card', { hasText: 'Paket Makan Siang' }).tap();
    const builder = page.getByRole('dialog', { name: 'Paket Makan Siang' });
    const tile = (name: string) => builder.locator('.combo-tile', { hasText: name });
    const confirm = builder.getByRole('button', { name: 'Confirm' });
    await tile('Nasi Rendang').tap();
    await confirm.tap();
    const component = (name: string) => page.locator('.ticket-component', { hasText: name });
    const price = (amount: string) => page.locator('.ticket-line-price', { hasText: amount }).waitFor();
    await price('Rp67.000');

    const combo = (await serviceRows<Combo>(program, '/api/resources/combos')).find(
      ({ name }) => name === 'Paket Makan Siang',
    )!;
    const parts = await askService<ComboItem[]>(program, 'GET', `/api/combos/${combo.id}/items`);
    const costs = (sell_price: number) =>
      askService(program, 'PATCH', `/api/resources/combos/${combo.id}`, { sell_price });
    // The price goes up by 1.000 and back again, so the ticket has to follow in both directions
    // and the later amounts start from 67.000.
    await costs(Number(combo.sell_price) + 1000);
    await page.locator('.toast', { hasText: 'New price on this ticket: Paket Makan Siang' }).waitFor();
    await price('Rp68.000');
    await costs(Number(combo.sell_price));
    await price('Rp67.000');
    // Each call starts from the combo's first list of parts. The second call therefore takes out
    // the rendang and brings the fried rice back. The name must fit exactly one part, which the
    // assertion ensures.
    const without = async (dish: string) => {
      const items = parts.filter(({ item_name }) => !item_name!.startsWith(dish));
      assert.equal(items.length, parts.length - 1);
      const sent = items.map(
        ({ item_id, variant_id, quantity, price_delta, group_name, group_mode, required_quantity }) => ({
          ...{ item_id, variant_id, quantity, price_delta },
          ...{ group_name, group_mode, required_quantity },
        }),
      );
      await askService(program, 'PATCH', `/api/resources/combos/${combo.id}`, { items: sent });
      // The register has to have the shorter list in its own data before the ticket is looked at;
      // otherwise the checks could pass on the old menu.
      await page.waitForFunction(
        ([id, count]) => {
          const { state } = globalThis.operations;
          return state.posData!.combos.find(row => row.id === id)!.items.length === count;
        },
        [combo.id, items.length] as const,
      );
    };
    await without('Nasi Goreng Kampung');
    await component('Nasi Rendang').waitFor();
    await price('Rp67.000');

    await without('Nasi Rendang');
    // The line is marked but keeps its price of 67.000 until something else is chosen.
    await page.locator('.ticket-line-gone').waitFor();
    await price('Rp67.000');
    const order = page.locator('#review-order');
    // With a dish missing, this tap brings the combo's builder back instead of letting the order
    // go on.
    await order.tap();
    await page.locator('.toast', { hasText: 'Choose again' }).waitFor();
    await tile('Mie Goreng Jawa').tap();
    await confirm.tap();
    await component('Mie Goreng Jawa').waitFor();
    // The new choice brings the price from 67.000 to 58.000, and the mark has to go with it.
    await price('Rp58.000');
    assert.equal(await page.locator('.ticket-line-gone').count(), 0);
  });
});
