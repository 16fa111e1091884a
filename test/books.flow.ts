/*
 * Checks the money side of the office: what customers owe, expenses, profit and loss, and the
 * printed statement. Entries are made partly through the service and partly in the office's own
 * forms, and the amounts are then read from the page. Several tests leave their entries in the one
 * program they share, so profit and loss is compared by difference and not by total.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { BookkeepingLedger, Item, Order } from '../src/shared/records';
import type { ReceivableList } from '../src/shared/requests/service/books';
import { goTo, openOffice } from './office';
import { eventually, useProgram } from './program';
import { askService, serviceRows } from './register';

describe("the shop's small books", () => {
  const program = useProgram();
  const ask = <Data>(path: string, body: object) => askService<Data>(program, 'POST', path, body);

  test('a customer owes what two bills say, and repays a part of it once, though the reply gets lost', async () => {
    const customer = { store_id: 1, name: 'Toko Melati', account_type: 'business' };
    await ask('/api/receivables', customer);
    // The reply to the new account isn't used. Its id is found by name in the list, and both bills
    // are then charged to it: 90.000 + 60.000 = 150.000.
    const { accounts } = await askService<ReceivableList>(program, 'GET', '/api/receivables?store_id=1');
    const receivable_account_id = accounts.find(({ name }) => name === customer.name)!.id;
    const [dish] = await serviceRows<Item>(program, '/api/resources/items');
    for (const amount of [90_000, 60_000]) {
      const lines = [{ item_id: dish!.id, quantity: 10 }];
      const order = await ask<Order>('/api/orders', { store_id: 1, channel: 'pickup', lines });
      await ask(`/api/orders/${order.id}/payments`, { method_key: 'credit', amount, receivable_account_id });
    }

    const office = await openOffice(program, 'ratna');
    await goTo(office, '#receivables');
    await office.getByRole('button', { name: customer.name }).click();
    // The 'Rp' belongs to the match: '50.000' alone would also be found in '150.000', and the
    // check after the repayment would pass too early.
    const owed = (amount: string) => office.locator('.credit-account strong', { hasText: amount }).waitFor();
    await owed('Rp150.000');
    assert.equal(await office.locator('[data-entries] [data-order]').count(), 2);

    await office.locator('[data-repay]').click();
    await office.locator('.modal [name="amount"]').fill('100.000');
    const save = office.getByRole('button', { name: 'Save repayment' });
    // The request gets through and only the reply is lost. The form shows a failure and the same
    // form is saved again. Booked once, 150.000 - 100.000 leaves 50.000, with a single repayment
    // row.
    program.sandbox.addFault({ match: '^POST /api/receivables/\\d+/repayments$', cut: 'after', times: 1 });
    await save.click();
    await office.locator('.form-failure:not([hidden])').waitFor();
    await save.click();
    await owed('Rp50.000');
    const rows = office.locator('[data-entries] tr[data-row]');
    assert.equal(await rows.count(), 1);

    await office.locator('[data-reverse]').click();
    await office.locator('.modal [name="reason"]').fill('Salah akun');
    await office.getByRole('button', { name: 'Confirm reversal' }).click();
    await owed('Rp150.000');
    // A reversal adds a row of its own and keeps the repayment, so there are two rows and the full
    // debt is back.
    assert.equal(await rows.count(), 2);
    await office.locator('[data-entries]').getByText('Reversed').waitFor();
  });

  const gas = { store_id: 1, entry_type: 'expenditure', account_key: 'miscellaneous', payment_method_key: 'cash' };
  // Shifts the clock by seven hours before the UTC date is cut off. At 18:30 UTC it is already
  // 01:30 of the next day at the outlet, and that day is the answer.
  const today = () => new Date(Date.now() + 7 * 3_600_000).toISOString().slice(0, 10);

  test("an expense of the late evening stands in the outlet's day, and a corrected memo leaves its time alone", async () => {
    const occurred_at = Date.parse(`${today()}T23:30:42+07:00`);
    await ask('/api/bookkeeping/entries', { ...gas, occurred_at, amount: 25_000, payer_name: 'Toko', memo: 'Gass' });

    const office = await openOffice(program, 'ratna');
    await goTo(office, '#bookkeeping/expenditure');
    // The seconds make this row easy to tell apart. The locator is looked up anew on each use, so
    // it also finds the row after saving has redrawn the table.
    const entry = office.locator('.bookkeeping-table tr', { hasText: '23:30:42' });
    await entry.locator('[data-open]').first().click();
    await office.locator('.modal [name="memo"]').fill('Gas malam');
    await office.getByRole('button', { name: 'Save' }).click();
    await entry.getByText('Gas malam').waitFor();
    const { entries } = (await serviceRows(program, '/api/bookkeeping')) as unknown as BookkeepingLedger;
    // Expects exactly one entry with the new memo, with its time unchanged to the millisecond.
    // This fails both if saving made a copy and if the form dropped the seconds.
    assert.deepEqual(
      entries.filter(({ memo }) => memo === 'Gas malam').map(({ occurred_at: time }) => time),
      [occurred_at],
    );
  });

  test('what the books say changes profit and loss, which can be taken along', async () => {
    const office = await openOffice(program, 'ratna');
    const shown = async () => {
      const row = office.locator('.statement .sum-list > div', { hasText: 'Operating expenses' });
      // Drops everything but digits, so 'Rp1.250.000' becomes 1250000.
      return Number((await row.locator('dd').innerText()).replace(/\D/g, ''));
    };
    const spent = async () => {
      await goTo(office, '#pnl');
      // Until the outlet closes, after midnight, its sales are still those of the month before.
      await office.locator('[data-statement-anchor]').fill(today().slice(0, 7));
      // While the page is busy it may still show the figures of another month.
      await office.locator('.statement-page:not([aria-busy])').waitFor();
      return shown();
    };
    const before = await spent();
    await goTo(office, '#bookkeeping/expenditure');
    await office.locator('.bookkeeping-table [data-open]').first().click();
    const field = office.locator('.modal [name="amount"]');
    const amount = Number((await field.inputValue()).replace(/\D/g, ''));
    // Raises an existing expense by a million, so the statement must rise by just that, whatever
    // else was booked this month.
    await field.fill(String(amount + 1_000_000));
    await office.getByRole('button', { name: 'Save' }).click();
    await field.waitFor({ state: 'detached' });
    assert.equal((await spent()) - before, 1_000_000);

    // Somebody books at a register, of which nobody tells the office.
    await goTo(office, '#dashboard');
    const occurred_at = Date.parse(`${today()}T12:00+07:00`);
    await ask('/api/bookkeeping/entries', { ...gas, occurred_at, amount: 20_000, payer_name: 'Toko', memo: 'Gas' });
    await goTo(office, '#pnl');
    // The statement was open before, so it may show the old figure at first. The difference must
    // reach 1.000.000 from the edit + 20.000 from the register.
    await eventually(async () => (await shown()) - before, 1_020_000);

    // Listening starts before the click, or a quick download could be missed.
    const download = office.waitForEvent('download');
    await office.getByRole('button', { name: 'Download PDF' }).click();
    assert.match((await download).suggestedFilename(), /^kuvo-pos-finance-.*\.pdf$/);
  });

  test('a printed statement goes on for as many pages as it has orders', async () => {
    const office = await openOffice(program, 'ratna');
    await goTo(office, '#finance');
    await office.locator('.recognized-orders [data-row]').first().waitFor();
    // Latin-1 turns each byte into one character, so the binary file can be searched as text. The
    // word boundary in the pattern keeps '/Pages', the node above the pages, out of the count.
    const paper = (await office.pdf({ format: 'A4' })).toString('latin1');
    assert.ok(paper.match(/\/Type \/Page\b/g)!.length > 9);
  });
});
