import { chromium } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { outlets } from '../../sandbox/service/demo/outlets';
import { buildPackage } from '../build/build-package';
import { drawPictures } from '../pictures/draw-pictures';
import { takePictures } from '../pictures/take-pictures';
import { findChromium } from '../testing/chromium';

/** The drawings keep the last ones. */
const LANGUAGES = ['zh', 'id', 'en'] as const;

/** Takes the public pages' pictures of the program anew, in each language, and draws all that show them. */
export default async function sitePictures(): Promise<void> {
  await buildPackage();
  for (const outlet of outlets) outlet.timezone = zoneAtNoon();
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    for (const language of LANGUAGES) {
      const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true });
      try {
        await takePictures(browser, sandbox, language);
      } finally {
        await sandbox.close();
      }
      await drawPictures(browser, language);
    }
  } finally {
    await browser.close();
  }
}

/** At night the café would be closed. The names of these zones count to the west. */
function zoneAtNoon(): string {
  const west = new Date().getUTCHours() - 12;
  return `Etc/GMT${west < 0 ? west : `+${west}`}`;
}
