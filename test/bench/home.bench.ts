/*
 * Measures the public home page on a computer and on a phone, both over a poor network: when
 * something is first painted, and how many bytes the first screen needs. noteSizes collects the
 * bytes of each address from the browser's network events while the page loads. Pictures that lie
 * below the screen are then taken off the sum, which is why the page must not be scrolled before.
 */
import type { CDPSession, Page } from 'playwright-core';
import { type Measure, type Measurement, milliseconds } from './measurement';

/** A phone on a poor network: 1.6 Mbit/s, 150 ms. */
const NETWORK = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 95_000 };
/** The four pictures at its top have followed each other once. */
const ALL_SLIDES = 12_000;

const measure: Measure = async ({ sandbox, slowPage }) => {
  const rows: Measurement[] = [];
  for (const [device, options] of Object.entries({
    computer: {},
    phone: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
  })) {
    // A service has packed its files long before.
    const earlier = await slowPage(options);
    await earlier.goto(sandbox.browserUrl, { waitUntil: 'networkidle' });
    await earlier.context().close();
    const page = await slowPage(options);
    const client = await page.context().newCDPSession(page);
    // The events that noteSizes listens to come only after the network domain has been enabled.
    await client.send('Network.enable');
    await client.send('Network.emulateNetworkConditions', NETWORK);
    // Listening starts before the visit, so the document itself and its first files are counted.
    const sizes = noteSizes(client);
    await page.goto(sandbox.browserUrl);
    const painted = await page.evaluate(() => performance.getEntriesByName('first-contentful-paint')[0]!.startTime);
    await page.waitForTimeout(ALL_SLIDES);
    const below = await picturesFurtherDown(page);
    // With 250,000 bytes loaded, 60,000 of them for a picture further down, 190,000 remain and
    // print as 190 kB.
    const bytes = [...sizes].reduce((sum, [address, size]) => sum + (below.includes(address) ? 0 : size), 0);
    rows.push(
      { what: `First paint of the home page on a ${device}`, figure: milliseconds(painted), target: '1000 ms' },
      { what: 'What it loads for its first screen', figure: `${Math.round(bytes / 1000)} kB`, target: '300 kB' },
    );
    await page.context().close();
  }
  return rows;
};

/** What came over the network, by its address. */
function noteSizes(client: CDPSession): Map<string, number> {
  // The finishing event carries a size but no address, so the address is kept by request id from
  // the first event. After a redirect, which keeps the id, the last address stands.
  const addresses = new Map<string, string>();
  const sizes = new Map<string, number>();
  client.on('Network.requestWillBeSent', ({ requestId, request }) => addresses.set(requestId, request.url));
  client.on('Network.loadingFinished', ({ requestId, encodedDataLength }) =>
    sizes.set(addresses.get(requestId)!, encodedDataLength),
  );
  return sizes;
}

/** Browsers load a picture before it comes into view. */
function picturesFurtherDown(page: Page): Promise<string[]> {
  return page.evaluate(() =>
    [...document.images]
      .filter(picture => picture.getBoundingClientRect().top > innerHeight)
      .map(({ currentSrc }) => currentSrc),
  );
}

export default measure;
