/*
 * Measures how much memory the browser's page processes gain while a package of 1 GB is uploaded.
 * An empty file of that size is made in a temporary folder, chosen in the sandbox's migration view
 * and sent. Memory is read before the upload and again and again during it, and the highest
 * reading less the first is the figure. The folder is also set as the process's temporary
 * directory for that time, and both are put back at the end.
 */
import { execFileSync } from 'node:child_process';
import { closeSync, ftruncateSync, mkdtempSync, openSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import type { Measure } from './measurement';

const MIB = 1024 ** 2;
const PACKAGE = 1024 * MIB;

/** A package of 1 GB goes up from a page that also has to live on a small laptop. */
const measure: Measure = async ({ sandbox, browser }) => {
  const usual = tmpdir();
  const folder = mkdtempSync(join(usual, 'kuvo-bench-'));
  // The sandbox keeps what was uploaded for a day, but not here.
  Object.assign(process.env, { TMPDIR: folder, NALVO_MIGRATION_TRANSFER_SECRET: 'for this measurement' });
  try {
    const file = join(folder, 'empty.nalvo-migration');
    const handle = openSync(file, 'w');
    // Sets the length to 1,073,741,824 bytes without writing any content, so the file is there at
    // once.
    ftruncateSync(handle, PACKAGE);
    closeSync(handle);
    const page = await (await browser.newContext({ viewport: { width: 1440, height: 900 } })).newPage();
    await page.goto(`${sandbox.browserUrl}/zorim#migration`);
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', 'kopi-nusantara');
    await page.click('#login-button');
    await page.click('[data-view="migration"]');
    await page.locator('#transfer-key-status', { hasText: 'configured' }).waitFor();
    await page.setInputFiles('#transfer-file', file);
    // Lets the page come to rest, since what it still takes up after this would count as memory of
    // the upload.
    await page.waitForTimeout(3000);
    const before = await pageMemory(browser);
    let most = before;
    await page.click('#transfer-upload');
    while (await page.locator('#transfer-stop').isVisible()) {
      // Keeps the highest of readings about 200 ms apart; a shorter peak can slip between two of
      // them.
      most = Math.max(most, await pageMemory(browser));
      await page.waitForTimeout(200);
    }
    return [
      {
        what: 'Memory that a page takes to upload a package of 1 GB',
        figure: `${Math.round((most - before) / MIB)} MB`,
        target: '30 MB',
      },
    ];
  } finally {
    process.env['TMPDIR'] = usual;
    rmSync(folder, { recursive: true });
  }
};

/** Of all pages of the browser, in bytes; there is only one. */
async function pageMemory(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  const ids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => String(id));
  // The equals sign leaves out the heading, so that each line of the output is one number, in
  // units of 1,024 bytes.
  const sizes = execFileSync('ps', ['-o', 'rss=', '-p', ids.join()]).toString().trim().split('\n');
  return sizes.reduce((sum, kilobytes) => sum + Number(kilobytes) * 1024, 0);
}

export default measure;
