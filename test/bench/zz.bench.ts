/*
 * Profiles the page while it draws a made-up register screen and lists the 18 functions that took
 * the most time themselves. The profiler starts after the sign-in form has come, so loading the
 * page isn't part of it. The samples are then added up by function, and the sums are returned as
 * figures in milliseconds.
 */
import type { Measure } from './measurement';
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  await page.goto(`${sandbox.browserUrl}/app`);
  await page.locator('#login-form').waitFor();
  const cdp = await page.context().newCDPSession(page);
  // The interval is in microseconds, so a sample is taken about every 0.1 ms.
  await cdp.send('Profiler.enable'); await cdp.send('Profiler.setSamplingInterval', { interval: 100 });
  await cdp.send('Profiler.start');
  await page.evaluate(async () => {
    const product = (number: number) => `<button class="product-card" title="Add to order">
      <span class="product-image"><img alt=""></span><strong data-no-translate>Kopi ${number}</strong>
      <small>${number % 7} item(s)</small><b>Rp${number}.500</b><em>${number % 9 ? 'Available' : 'Sold out'}</em></button>`;
    const line = (number: number, quantity: number) => `<strong data-no-translate>Kopi ${number}</strong>
      <small>${quantity} items · Rp${number}.500</small><button aria-label="Decrease quantity">−</button>
      <span>${quantity}</span><button aria-label="Increase quantity">+</button><button>Edit</button>`;
    const list = (length: number, row: (number: number) => string) => Array.from({ length }, (_, i) => row(i)).join('');
    document.body.classList.add('register-mode');
    const screen = document.body.appendChild(document.createElement('div'));
    screen.innerHTML = `<div>${list(260, product)}</div><ol>${list(25, number => `<li>${line(number, 1)}</li>`)}</ol>`;
    // Lets microtasks queued by the drawing run while the profiler is still on.
    await Promise.resolve();
  });
  const { profile } = await cdp.send('Profiler.stop');
  // A function has a node for each path it was called by; the same name and column put them under
  // one key.
  const by = new Map<string, number>(); const names = new Map(profile.nodes.map(n => [n.id, n.callFrame.functionName + ':' + n.callFrame.columnNumber]));
  // Sample and time difference share an index, and the differences are in microseconds: 250 adds
  // 0.25 ms.
  profile.samples!.forEach((id, i) => by.set(names.get(id)!, (by.get(names.get(id)!) ?? 0) + profile.timeDeltas![i]! / 1000));
  return [...by].sort((a, b) => b[1] - a[1]).slice(0, 18).map(([what, ms]) => ({ what, figure: ms.toFixed(1) }));
};
export default measure;
