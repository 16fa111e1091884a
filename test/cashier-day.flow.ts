import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { BookkeepingLedger, Combo, Item } from '../src/shared/records';
import { useProgram } from './program';
import { openCatalogOf, openRegister, searchProducts, serviceRows } from './register';

describe("the rest of the cashier's day", () => {
  const program = useProgram();

  async function show(register: Page | Frame, view: string, selector: string): Promise<void> {
    await register.evaluate(address => {
      location.hash = address;
    }, `#pos/${view}`);
    await register.locator(selector).first().waitFor();
  }

  /** Orders one of an item, and answers what the register says when it is refused. */
  const orderOne = (register: Frame, id: number) =>
    register.evaluate(async item_id => {
      const { state, ticket } = globalThis.operations;
      state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
      const { name, sell_price } = state.posData!.items.find(item => item.id === item_id)!;
      state.cart.push({ item_id, name, quantity: 1, unitPrice: sell_price });
      ticket.refreshCart();
      await ticket.submitOrder();
    }, id);

  test('a dish with two left is sold twice, and then it is off everywhere until its limit is raised', async () => {
    const { register } = await openRegister(program, 'bagus');
    const coffee = (await serviceRows<Item>(program, '/api/resources/items')).find(
      ({ name }) => name === 'Es Kopi Susu Nusantara',
    )!;
    const combos = await serviceRows<Combo>(program, '/api/resources/combos');
    const combo = combos.find(({ name }) => name === 'Paket Ngopi Sore')!;
    const limit = (remaining: number) =>
      register.evaluate(
        async ([id, left]) => {
          const body = JSON.stringify({ remaining: left });
          await globalThis.operations.api(`/api/sale-quantity-limits/items/${id}`, { method: 'PUT', body });
        },
        [coffee.id, remaining] as const,
      );
    await limit(2);
    for (const _sale of [1, 2]) {
      await show(register, 'catalog', '.product-card');
      await orderOne(register, coffee.id);
    }

    await show(register, 'sold-out', '.sold-out-view');
    await register.locator('.sold-out-list').getByText(coffee.name).waitFor();
    const card = register.locator(`[data-add-item="${coffee.id}"]`);
    const comboCard = register.locator(`[data-add-combo="${combo.id}"]`);
    await show(register, 'catalog', '.product-card');
    await searchProducts(register, 'Nusantara');
    await card.and(register.locator('.sold-out')).waitFor();
    await searchProducts(register, combo.name);
    await comboCard.and(register.locator('.sold-out')).waitFor();

    await show(register, 'sold-out', '.sold-out-view');
    await register.locator('.sold-out-list').getByText(coffee.name).click();
    await register.fill('#availability-form [name="remaining"]', '12');
    await register.getByRole('button', { name: 'Confirm' }).click();
    await register.locator('.sold-out-list').getByText(coffee.name).waitFor({ state: 'detached' });
    await show(register, 'catalog', '.product-card');
    await searchProducts(register, combo.name);
    await comboCard.and(register.locator(':not(.sold-out)')).waitFor();
  });

  test('an expense whose reply gets lost stands in the book once, and the running shift expects less', async () => {
    const register = await openCatalogOf(program, 'sari');
    await show(register, 'shift', '[data-shift-cash-start]');
    for (const digit of '100000') await register.locator(`[data-shift-cash-key="${digit}"]`).click();
    await register.locator('[data-shift-cash-start]').click();
    const expected = register.locator('.drawer-cash > div', { hasText: 'Estimated cash' }).locator('dd').first();
    await expected.getByText('Rp100.000').waitFor();

    await show(register, 'bookkeeping', '.ledger-form');
    const form = register.locator('.ledger-form');
    const record = async (digits: string, method: string, memo: string) => {
      for (const digit of digits) await form.locator(`[data-rupiah-key="${digit}"]`).click();
      await form.locator('[name="payment_method_key"]').selectOption(method);
      await form.locator('[name="account"]').selectOption('miscellaneous');
      await form.locator('[name="payer_name"]').fill('Toko Gas');
      await form.locator('[name="memo"]').fill(memo);
      await form.getByRole('button', { name: 'Confirm' }).click();
      await register.locator('.ledger-entry', { hasText: memo }).waitFor();
    };
    program.sandbox.addFault({ match: '^POST /api/pos/bookkeeping/entries$', cut: 'after', times: 1 });
    await record('25000', 'cash', 'Gas darurat');
    await record('40000', 'transfer', 'Air galon');

    const ledger = (await serviceRows(program, '/api/pos/bookkeeping')) as unknown as BookkeepingLedger;
    assert.equal(ledger.entries.filter(({ memo }) => memo === 'Gas darurat').length, 1);
    await show(register, 'shift', '[data-shift-cash-end]');
    await expected.getByText('Rp75.000').waitFor();
  });
});
