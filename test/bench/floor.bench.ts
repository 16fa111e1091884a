/*
 * Measures how long the cashier's floor takes to repaint with 80 tables, half of them with an open
 * bill. The page is opened as usual, then repaint runs inside it, swaps made-up tables and bills
 * into the register's state and times the redraw 15 times. The median of these samples is the
 * figure.
 */
import type { Page } from 'playwright-core';
import { exposeOperations } from '../register';
import { type Measure, milliseconds, percentile } from './measurement';

const TABLES = 80;
const ROUNDS = 15;

/** Drawing the floor anew in its place, laid out, as after every change on it. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page: Page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
  await exposeOperations(page);
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.goto(`${sandbox.browserUrl}/app#pos/tables`);
  await page.locator('.floor-table').first().waitFor();
  // Playwright sends the function to the page as text, so repaint can use only its argument and
  // the page's globals, not TABLES or ROUNDS.
  const samples = await page.evaluate(repaint, { tables: TABLES, rounds: ROUNDS });
  await page.context().close();
  const figure = milliseconds(percentile(samples, 0.5));
  return [{ what: `Repaint a floor of ${TABLES} tables`, figure, target: '50 ms' }];
};

/** Every second table has a bill. */
async function repaint({ tables, rounds }: { tables: number; rounds: number }): Promise<number[]> {
  const { state, ticket } = globalThis.operations;
  const data = state.posData!;
  // One real table and one unpaid order serve as patterns, so the register's data must already
  // hold both.
  const [table, bill] = [data.tables[0]!, data.orders.find(order => ticket.cashierUnpaidOrder(order))!];
  const floor = Array.from({ length: tables }, (_, id) => ({ ...table, id: id + 1, name: `M${id + 1}` }));
  const orders = floor
    .filter(({ id }) => id % 2)
    .map(({ id }) => ({ ...bill, id: 9000 + id, channel: 'dine_in' as const, table_id: id, table_ids: [id] }));
  const samples: number[] = [];
  for (let round = 0; round < rounds; round++) {
    await new Promise(requestAnimationFrame);
    // The register may have read its data anew meanwhile.
    Object.assign(state.posData!, { tables: floor, orders });
    const begun = performance.now();
    ticket.repaintCashierFloor();
    // Reading a position makes the browser finish the layout at once, so its cost falls inside the
    // sample.
    document.querySelector<HTMLElement>('.cashier-table-board')!.getBoundingClientRect();
    samples.push(performance.now() - begun);
    // Checked after the sample is taken, so counting the tables costs no measured time. A partial
    // floor ends the bench instead of giving a flattering figure.
    if (document.querySelectorAll('.floor-table').length !== tables) throw new Error('The floor was not drawn.');
  }
  return samples;
}

export default measure;
