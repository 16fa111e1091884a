import { chromium } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { buildPackage } from '../build/build-package';
import { drawPictures } from '../pictures/draw-pictures';
import { takePictures } from '../pictures/take-pictures';
import { findChromium } from '../testing/chromium';

/** Takes the public pages' pictures of the program anew, and draws all that show them. */
export default async function sitePictures(): Promise<void> {
  await buildPackage();
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    await takePictures(browser, sandbox);
    await drawPictures(browser);
  } finally {
    await browser.close();
    await sandbox.close();
  }
}
