/*
 * Measures how long a kitchen board takes to repaint after a refresh, on a slowed page. The page
 * signs in and shows its real board; then repaintOften runs inside the browser, feeds it made-up
 * orders and clicks the refresh button round after round. The median of those times is the figure.
 */
import { type Measure, milliseconds, percentile } from './measurement';

const ORDERS = 60;
const LINES = 8;
const ROUNDS = 20;

/** A kitchen's busiest hour: each read finds every order a minute older, and some of them a step further. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage({ viewport: { width: 1920, height: 1080 }, hasTouch: true });
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('agus@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.goto(`${sandbox.browserUrl}/kitchen.html`);
  await page.locator('.board-order').first().waitFor();
  const samples = await page.evaluate(repaintOften, { orders: ORDERS, lines: LINES, rounds: ROUNDS });
  await page.context().close();
  return [
    {
      what: `Repaint a kitchen board of ${ORDERS} orders with ${LINES} lines`,
      figure: milliseconds(percentile(samples, 0.5)),
      target: '50 ms',
    },
  ];
};

/**
 * Playwright sends this function to the browser as text, so it can use only its argument and what
 * the page has globally, not this module's constants.
 */
async function repaintOften(size: { orders: number; lines: number; rounds: number }): Promise<number[]> {
  const steps = ['confirmed', 'preparing', 'ready'];
  const line = { quantity: 2, variant_name: 'Besar', toppings: [{ quantity: 1, name: 'Extra shot' }], notes: '' };
  const lines = Array.from({ length: size.lines }, (_, index) => ({ ...line, item_name: `Es Kopi Susu ${index}` }));
  // Every tenth order moves a step each round, the others stay confirmed. In round 4 that is 4 % 3
  // = 1, so 6 of the 60 orders are preparing.
  const listOf = (round: number) =>
    Array.from({ length: size.orders }, (_, index) => ({
      id: index + 1,
      order_number: `SO-20261227-${1100 + index}`,
      channel: 'dine_in',
      table_name: 'A3',
      lines,
      status: steps[(index % 10 ? 0 : round) % 3],
      create_time: opened,
    }));
  const opened = Date.now();
  const samples: number[] = [];
  const caption = document.getElementById('board-caption')!;
  for (let round = 0; round <= size.rounds; round++) {
    // A response's body can be read only once, so every round needs a new one.
    const reply = new Response(JSON.stringify({ data: listOf(round) }));
    globalThis.fetch = async () => reply;
    // The orders keep their creation time while the clock gains a minute a round, so all of them
    // age. The measuring uses performance.now, which this does not touch.
    Date.now = () => opened + round * 60_000;
    // The observer must be in place before the click. A change in the caption is taken as the sign
    // that the board was repainted.
    const painted = new Promise<void>(done => {
      new MutationObserver((_changes, observer) => {
        observer.disconnect();
        done();
      }).observe(caption, { childList: true });
    });
    const from = performance.now();
    document.getElementById('board-refresh')!.click();
    await painted;
    await frameDrawn();
    // The first round draws them all.
    if (round) samples.push(performance.now() - from);
    await new Promise(done => setTimeout(done, 100));
  }
  return samples;
}

export default measure;
