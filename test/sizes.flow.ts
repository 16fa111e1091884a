/*
 * Follows one dish with two sizes from its creation until both are marked as sold out, and checks
 * what the register, a combo and a guest's phone make of it. The records are made and changed
 * through the service, while the register and the phone look on in pages of their own. The order
 * matters: the guest has to put a size in the tray before the sizes are marked, because the test
 * is about a tray that is out of date.
 */
import { describe, test } from 'node:test';
import type { Combo, Item, Option } from '../src/shared/records';
import { choose, newOrders, openMenuAsGuest, openTray } from './guests';
import { goTo } from './office';
import { eventually, useProgram } from './program';
import { askService, openCatalogOf, searchProducts } from './register';

describe('a dish in sizes', () => {
  const program = useProgram();

  test('is sold out with the last of them: at the register, in a combo and on phones, and on no bill', async () => {
    const owner = { company_id: 1, store_id: 1, is_for_sale: true };
    // Adds company, outlet and the sale flag to each record, so the calls below name just what
    // differs.
    const make = <Row>(type: string, row: object) =>
      askService<Row>(program, 'POST', `/api/resources/${type}`, { ...owner, ...row });
    // The price from before it had sizes.
    const { id: item_id } = await make<Item>('items', { name: 'Puding Mangga', sell_price: 5000 });
    const cup = await make<Option>('options', { item_id, name: 'Cup', general_price: 15_000, min_order: 1 });
    const tray = await make<Option>('options', { item_id, name: 'Loyang', general_price: 120_000, min_order: 1 });
    const mark = ({ id }: Option) =>
      askService(program, 'PATCH', `/api/resources/options/${id}`, { is_for_sale: false });
    // The combo needs one piece of the dish, so it can no longer be sold once the dish is gone.
    const items = [{ item_id, quantity: 1, group_name: '', group_mode: 'required', required_quantity: 1 }];
    await make<Combo>('combos', { name: 'Paket Puding', sell_price: 25_000, items });

    const register = await openCatalogOf(program, 'sari');
    await searchProducts(register, 'Puding');
    // The card has to show the cheaper size, Rp15.000, and not the 5000 that the item itself still
    // carries.
    await register.locator('.product-card:enabled', { hasText: 'Rp15.000' }).waitFor();
    const phone = await openMenuAsGuest(program, 'kopi-nusantara-menteng');
    await choose(phone, 'Puding Mangga');
    await phone.locator('[name="option_id"]').selectOption({ index: 1 });
    await phone.locator('#guest-item-form .primary').click();

    // Both sizes have to go. The dish counts as sold out with the last of them and not with the
    // first.
    await mark(cup);
    await mark(tray);
    // The register loads the change, but the phone is not reloaded and still offers what its tray
    // holds.
    await register.reload();
    await register.locator('.cashier-order-setup').waitFor();
    await goTo(register, 'pos/catalog');
    await register.locator('.product-card').first().waitFor();
    await searchProducts(register, 'Puding');
    // The first title is that of the dish's own card, the second names the dish that the combo
    // lacks.
    for (const verdict of ['Sold out', 'Puding Mangga unavailable'])
      await register.locator(`.product-card:disabled[title="${verdict}"]`).waitFor();

    await openTray(phone);
    await phone.fill('[name="guest_name"]', 'Ibu Sri');
    await phone.click('[data-tray="send"]');
    // Sending is what tells the phone. The badge also shows that the answer has arrived, so the
    // count of orders at the end is not taken too early.
    await phone.locator('.tray-lines .badge', { hasText: 'Sold out' }).first().waitFor();
    await phone.keyboard.press('Escape');
    await phone.fill('#guest-search', 'Puding Mangga');
    await phone.locator('.dish', { hasText: 'Sold out' }).locator('[data-add]:disabled').waitFor();
    await eventually(async () => (await newOrders(program)).length, 0);
  });
});
