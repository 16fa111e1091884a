/*
 * Times two presses at the till until the page has drawn the result: adding a product to a small
 * ticket, and raising a quantity on a ticket of 100 lines. Both go through the same function
 * inside the page, 40 presses each. The adding comes first because the ticket is then filled by
 * hand through the app's own state. Settings and product are chosen beforehand so that a press
 * doesn't stop to ask for anything.
 */
import type { Page } from 'playwright-core';
import { exposeOperations } from '../register';
import { type Measure, milliseconds, percentile } from './measurement';

const LINES = 100;
const PRESSES = 40;

/** Without printed labels, choices and rights to change prices, a press on a product adds it at once. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
  await exposeOperations(page);
  const data = { email: 'sari@kopinusantara.example', password: 'kopi-nusantara' };
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data });
  await page.goto(`${sandbox.browserUrl}/app#pos/catalog`);
  await page.locator('.product-card').first().waitFor();
  await page.waitForTimeout(2000);
  await page.evaluate(() => {
    globalThis.operations.state.cashierProfile!.behavior.print_label = false;
  });

  const product = await page.evaluate(() => {
    const { posData } = globalThis.operations.state;
    const hasChoices = (rows: { item_id: number }[], id: number) => rows.some(({ item_id }) => item_id === id);
    // Takes the first product that has no variants, options or toppings and is sold neither by
    // weight nor by time.
    return posData!.items.find(
      ({ id, is_weighing_item, is_time_item }) =>
        ![posData!.variants, posData!.options, posData!.toppings].some(rows => hasChoices(rows, id)) &&
        !is_weighing_item &&
        !is_time_item,
    )!.id;
  });
  const added = await pressTimes(page, `[data-add-item="${product}"]`);
  // The lines go straight into the state without a redraw; the presses that follow bring them to
  // the screen.
  await page.evaluate(lines => {
    const { posData, cart } = globalThis.operations.state;
    posData!.items.slice(0, lines).forEach(({ id, name, sell_price }, index) => {
      cart.push({ item_id: id, name, quantity: 2, unitPrice: sell_price, notes: `#${index}`, toppings: [] });
    });
    // Tops the ticket up with copies from 50 places back: at 60 lines it copies cart[10] and notes
    // "#60". It needs at least 50 lines to start from.
    while (cart.length < lines) cart.push({ ...cart[cart.length - lines / 2]!, notes: `#${cart.length}` });
  }, LINES);
  const changed = await pressTimes(page, '[data-cart-inc="0"]');
  const figure = (times: number[]) => milliseconds(percentile(times, 0.95));
  return [
    { what: 'Tap on a product to its painted line, 95 of 100', figure: figure(added), target: '50 ms' },
    { what: `Another quantity on a ticket of ${LINES} lines, painted`, figure: figure(changed), target: '50 ms' },
  ];
};

/** From each press until the page has drawn what came of it. */
async function pressTimes(page: Page, selector: string): Promise<number[]> {
  return page.evaluate(
    async ([selector, presses]) => {
      const times: number[] = [];
      for (let press = 0; press < presses; press++) {
        const started = performance.now();
        // Looked up anew for each press, since drawing may have replaced the button.
        document.querySelector<HTMLElement>(selector)!.click();
        await frameDrawn();
        // The first press is left out, which leaves 39 samples of 40 presses.
        if (press > 0) times.push(performance.now() - started);
        await new Promise(done => setTimeout(done, 150));
      }
      return times;
    },
    [selector, PRESSES] as const,
  );
}

export default measure;
