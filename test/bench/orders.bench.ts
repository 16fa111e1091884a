/*
 * Times the opening of the orders list on a day of 5,000 orders. The sandbox's own orders are
 * copied up to that number, and a route answers the history requests of the page from the copies,
 * with the sandbox's orderHistory. openOnce then goes from the catalog to the orders once a round,
 * each time to another page of the list, and the median of seven rounds is the figure.
 */
import type { Page } from 'playwright-core';
import { orderHistory } from '../../sandbox/replies/order-history';
import type { Order } from '../../src/shared/records';
import { exposeOperations } from '../register';
import { type Measure, milliseconds, percentile } from './measurement';

const ORDERS = 5000;
const ROUNDS = 7;

/** From the press on "Orders" until the list is on the screen, on a day with more orders than any outlet has. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
  await exposeOperations(page);
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.goto(`${sandbox.browserUrl}/app#pos/catalog`);
  await page.locator('.product-card').first().waitFor();
  const orders = await dayOfOrders(page);
  // Other requests still reach the sandbox, including /api/orders without this view. The filters
  // and the page come from the address of the request, so the reply fits what was asked.
  await page.route(
    ({ pathname, searchParams }) => pathname === '/api/orders' && searchParams.get('view') === 'pos-history',
    (route, request) =>
      route.fulfill({ json: orderHistory(orders, Object.fromEntries(new URL(request.url()).searchParams)) }),
  );
  const samples: number[] = [];
  // The rounds open pages 1 to 7.
  for (let round = 0; round < ROUNDS; round++) samples.push(await page.evaluate(openOnce, round + 1));
  await page.context().close();
  const figure = milliseconds(percentile(samples, 0.5));
  return [{ what: `Open the orders view on a day of ${ORDERS} orders`, figure, target: '300 ms' }];
};

/** Copies of the orders that the demo outlet has. */
async function dayOfOrders(page: Page): Promise<Order[]> {
  const reply = await page.request.get(`${new URL(page.url()).origin}/api/orders?store_id=1`);
  const { data } = (await reply.json()) as { data: Order[] };
  const now = Date.now();
  return Array.from({ length: ORDERS }, (_, index) => {
    const id = 1_000_000 + index;
    // Copies are a millisecond apart, newest first. Index 4999 has the id 1004999 and lies about
    // five seconds before now, so the orders stay on one day unless midnight has just passed.
    return { ...data[index % data.length]!, id, order_number: `M-${id}`, create_time: now - index };
  });
}

/** Each time another page of the list, which the register doesn't remember. */
async function openOnce(number: number): Promise<number> {
  const go = (view: string) => document.querySelector<HTMLElement>(`.rail-tool[href="#pos/${view}"]`)!.click();
  const shown = async (selector: string) => {
    // Looks once a frame, so the time is that of the first look that finds the element.
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
    return performance.now();
  };
  location.hash = 'pos/catalog';
  await shown('.product-card');
  await new Promise(done => setTimeout(done, 1000));
  // The page number is set before the clock starts and before the press, for the list to open on
  // it.
  globalThis.operations.state.cashierOrderPage = number;
  const pressed = performance.now();
  go('orders');
  const took = (await shown('.orders-row')) - pressed;
  const pages = document.querySelector('.orders-pages')!.textContent.replace(/\s/g, '');
  // 5,000 orders at eight a page make 625 pages. A wrong page, or a list from other data than the
  // copies, stops the benchmark; a change of ORDERS or of the page size needs a new number here.
  if (pages !== `${number}/625`) throw new Error(`The list shows page ${pages}.`);
  return took;
}

export default measure;
