import { chromium } from 'playwright-core';
import { drawPictures } from '../pictures/draw-pictures';
import { findChromium } from '../testing/chromium';

/** Takes the public pages' pictures of the program anew and draws all that show them. */
export default async function sitePictures(): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    await drawPictures(browser);
  } finally {
    await browser.close();
  }
}
