/*
 * Times how long the print renderer takes to build and lay out one receipt of 100 lines. The
 * fixture's first line is copied until the order is long enough, and five pages in turn load the
 * renderer script and time it by their own clock. The median of the five is the one figure
 * returned.
 */
import { receiptData } from '../../src/print/document/receipt.fixture';
import { type Measure, milliseconds, percentile } from './measurement';

const LINES = 100;

/** Each receipt is drawn in a page of its own, so the first one is the one that counts. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const data = receiptData('receipt');
  const [line] = data.order.lines!;
  data.order.lines = Array.from({ length: LINES }, (_, id) => ({
    ...line,
    id,
    item_name: `Nasi Goreng Kampung ${id}`,
  }));

  const samples: number[] = [];
  for (let round = 0; round < 5; round++) {
    const page = await slowPage();
    await page.goto(`${sandbox.browserUrl}/login`);
    await page.locator('#login-form').waitFor();
    await page.addScriptTag({ url: '/print-renderer.js' });
    const took = await page.evaluate(receipt => {
      const renderer = globalThis.NalvoPrintRenderer!;
      const started = performance.now();
      // Only these two calls are timed: the receipt was handed to the page before the clock
      // started.
      renderer.layoutCommands(renderer.buildDocument(receipt));
      return performance.now() - started;
    }, data);
    samples.push(took);
    await page.context().close();
  }
  const figure = milliseconds(percentile(samples, 0.5));
  return [{ what: `Receipt of ${LINES} lines composed and laid out`, figure, target: '30 ms' }];
};

export default measure;
