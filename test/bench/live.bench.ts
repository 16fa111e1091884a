/*
 * Measures what a burst of 200 order events does to a register that shows the floor: how often it
 * reads the floor again, and how long a press would have to wait meanwhile. The page first settles
 * with its live connection up. Then longestWait watches inside the page while the events are sent
 * from outside.
 */
import { type Measure, milliseconds } from './measurement';

const EVENTS = 200;

/** Other registers have a busy second while a cashier looks at the floor. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.goto(`${sandbox.browserUrl}/app#pos/tables`);
  await page.locator('.floor-table').first().waitFor();
  await page.waitForFunction(() => globalThis.NalvoOrderPushStatus?.status === 'live');
  await page.waitForTimeout(2000);
  let readings = 0;
  // Counting starts after the page has settled, so the readings of its own start are left out.
  page.on('request', request => {
    if (request.url().includes('view=pos-floor')) readings++;
  });
  // Not awaited here, so the watch is under way while the burst is sent. Its three seconds leave
  // room for what follows the events.
  const watching = page.evaluate(longestWait);
  const data = { burst: EVENTS, within: 900 };
  await page.request.post(`${sandbox.browserUrl}/sandbox/order-events`, { data });
  const longest = await watching;
  await page.context().close();
  return [
    { what: `Floors read after ${EVENTS} events within a second`, figure: String(readings), target: '1' },
    { what: 'Longest wait for a press meanwhile', figure: milliseconds(longest), target: '50 ms' },
  ];
};

/** A press waits as long as something else runs: a timer that comes late tells for how long. */
async function longestWait(): Promise<number> {
  let longest = 0;
  let last = performance.now();
  // A quiet page shows a few milliseconds, since browsers hold repeated timers apart. A task of 80
  // ms delays the next tick and shows as 80 ms or a little more.
  const watch = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  }, 0);
  await new Promise(done => setTimeout(done, 3000));
  clearInterval(watch);
  return longest;
}

export default measure;
