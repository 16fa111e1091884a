/*
 * Measures what it costs to reach the sign-in screen, in time and in script size. Seven pages are
 * opened one after another, and each gives the whole time by the clock of this process and the
 * script time by the browser's own metrics. The sizes come from the built files on disk, whose
 * names are read out of the HTML pages. The UI folder is a relative path, so the benchmark has to
 * run from the directory that holds it.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { type Measure, type Measurement, milliseconds, percentile } from './measurement';

const UI = 'ui-bootstrap/ui';
const STARTS = 7;

const measure: Measure = async ({ sandbox, slowPage }) => {
  const starts: { whole: number; script: number }[] = [];
  for (let count = 0; count < STARTS; count++) {
    const page = await slowPage();
    starts.push(await start(page, `${sandbox.browserUrl}/login`));
    await page.context().close();
  }
  const median = (samples: number[]) => milliseconds(percentile(samples, 0.5));
  const [ofMainPage, ofMenu] = ['app.html', 'customer-menu.html'].map(scriptsOf) as [string[], string[]];
  return [
    { what: 'Start to sign-in screen', figure: median(starts.map(({ whole }) => whole)) },
    // A busy machine only ever adds to it.
    { what: '  of which scripts, at best', figure: milliseconds(Math.min(...starts.map(({ script }) => script))) },
    ...sizes(`Scripts of the main page (${ofMainPage.length})`, ofMainPage),
    ...sizes('app.js alone', ['app.js']),
    ...sizes(`Scripts of the customers' menu (${ofMenu.length})`, ofMenu),
  ];
};

async function start(page: Page, address: string): Promise<{ whole: number; script: number }> {
  // The session has to be there and counting before the page is opened, or the first scripts would
  // be missed.
  const devtools = await page.context().newCDPSession(page);
  // The processor's own time: what else the machine does is no part of it.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const started = performance.now();
  await page.goto(address);
  await page.locator('#login-form').waitFor();
  const whole = performance.now() - started;
  const { metrics } = await devtools.send('Performance.getMetrics');
  // The browser gives this metric in seconds: 0.25 becomes 250 ms.
  return { whole, script: 1000 * metrics.find(({ name }) => name === 'ScriptDuration')!.value };
}

function scriptsOf(page: string): string[] {
  // Finds sources that begin with a slash and stops at the first character that can't be in the
  // name, so "/app.js?v=3" gives "app.js".
  const scripts = readFileSync(join(UI, page), 'utf8').matchAll(/<script[^>]+src="\/([\w.-]+)/g);
  return [...scripts].map(([, name]) => name!);
}

function sizes(what: string, names: string[]): Measurement[] {
  const scripts = names.map(name => readFileSync(join(UI, name)));
  // Adds up first and rounds once: two files of 700 bytes make 1 kB, not 2.
  const kilobytes = (lengths: number[]) => `${Math.round(lengths.reduce((sum, length) => sum + length, 0) / 1024)} kB`;
  return [
    { what, figure: kilobytes(scripts.map(script => script.length)) },
    { what: '  packed', figure: kilobytes(scripts.map(script => gzipSync(script).length)) },
  ];
}

export default measure;
