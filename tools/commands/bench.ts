/*
 * Builds the package and bundles the measurements, then runs them one after another against one
 * sandbox and one browser. Each gets both of these and a function that opens slowed pages, and
 * returns rows to print. A measurement that fails is noted and the rest still run; the command
 * itself fails at the end.
 */
import { cpus } from 'node:os';
import { basename, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chromium } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { type Bench, type Measure, type Measurement, provideFrameDrawn } from '../../test/bench/measurement';
import { filesBelow } from '../build/source-files';
import { buildPackageWithOperations, MAIN_PAGE_WITH_OPERATIONS } from '../testing/app-with-operations';
import { bundleTests } from '../testing/bundle-tests';
import { findChromium } from '../testing/chromium';

/** Measures the built program in a slowed browser and prints the figures, which it doesn't judge. */
export default async function bench([filter = '']: string[]): Promise<void> {
  await buildPackageWithOperations();
  // Without a word, the filter is the empty string, which every path includes, so all measurements
  // run.
  const files = filesBelow('test/bench').filter(file => file.endsWith('.bench.ts') && file.includes(filter));
  if (!files.length) throw new Error(`There is no measurement named "${filter}" in test/bench.`);
  const measures = await Promise.all(
    (await bundleTests(files, 'build/bench')).toSorted().map(async file => {
      // Node would take a path such as "build/bench/x.mjs" for the name of a package, so it
      // becomes a file URL.
      const module = (await import(pathToFileURL(resolve(file)).href)) as { default: Measure };
      return { name: basename(file, '.bench.mjs'), measure: module.default };
    }),
  );
  const sandbox = await startSandbox({
    port: 0,
    dataFile: ':memory:',
    quiet: true,
    otherMainPage: MAIN_PAGE_WITH_OPERATIONS,
  });
  const browser = await chromium.launch({ executablePath: findChromium() });
  const slowPage: Bench['slowPage'] = async options => {
    const page = await (await browser.newContext({ viewport: { width: 1440, height: 900 }, ...options })).newPage();
    // Such a script runs before the page's own at every navigation, so it has to be added before
    // the measurement opens an address.
    await page.addInitScript(provideFrameDrawn);
    await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
    return page;
  };
  const failed: string[] = [];
  try {
    console.log(`${machine()}, Chromium ${browser.version()} slowed four times\n`);
    for (const { name, measure } of measures) {
      try {
        for (const row of await measure({ sandbox, browser, slowPage })) print(row);
      } catch (error) {
        // Kept until the browser and the sandbox are closed, so that one failure doesn't hide the
        // other figures.
        failed.push(name);
        console.error(`${name} failed: ${(error as Error).message}`);
      }
      // A slowed window keeps a processor busy even while nothing happens in it.
      await Promise.all(browser.contexts().map(context => context.close()));
    }
  } finally {
    await browser.close();
    await sandbox.close();
  }
  if (failed.length) throw new Error(`\nNot measured: ${failed.join(', ')}`);
}

/** Figures say little without it. */
function machine(): string {
  const cores = cpus();
  return `${cores[0]?.model.trim()}, ${cores.length} cores`;
}

function print({ what, figure, target }: Measurement): void {
  console.log(`${what.padEnd(56)}${figure.padStart(8)}${target ? `  (target ${target})` : ''}`);
}
