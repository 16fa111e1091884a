/*
 * Turns the SVG drawings into WebP files for the public pages. For each drawing and width, the
 * page's viewport is fitted to the picture, the SVG becomes its content, and a screenshot through
 * the DevTools protocol is written to the language's folder. Pictures of the program are put into
 * the drawings as data, so those must have been taken before. The helpers for the folder and for
 * writing also serve the module that takes them.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Browser } from 'playwright-core';
import type { HomeLanguage } from '../../src/site/home-texts';

const DRAWINGS = 'src/site/drawings';

/** Where pictures of the program stand that show it in this language. */
export function shippedIn(language: HomeLanguage): string {
  // An empty part vanishes in join: "en" gives src/site/marketing-assets itself, "id" the folder
  // "id" in it.
  return join('src/site/marketing-assets', language === 'en' ? '' : language);
}

/** Each drawing with what it ships as, by the width in pixels; "*" stands for that. Some show words that can be read. */
const PICTURES: Record<string, { as: string; widths: number[]; speaks?: boolean }> = {
  'cafe-hero': { as: 'kuvo-cafe-hero-v1-*', widths: [800, 1600], speaks: true },
  'stockroom-hero': { as: 'kuvo-stockroom-hero-v1-*', widths: [800, 1600] },
  'delivery-hero': { as: 'kuvo-delivery-hero-v1-*', widths: [800, 1504] },
  'warehouse-hero': { as: 'kuvo-warehouse-hero-v1-*', widths: [800, 1600] },
  'kuvo-counter-sprite': { as: 'kuvo-counter-sprite', widths: [1200] },
  'support-team': { as: 'support-team', widths: [1200] },
  terminals: { as: 'devices/terminals', widths: [1240] },
  printers: { as: 'devices/printers', widths: [1240] },
  mobile: { as: 'devices/mobile', widths: [820] },
  operations: { as: 'devices/operations', widths: [820] },
  stands: { as: 'devices/stands', widths: [820] },
  bundle: { as: 'bundle', widths: [1240], speaks: true },
  'dapur-bu-ratri': { as: 'customers/dapur-bu-ratri-*', widths: [600, 1200] },
  'kedai-tiga-pagi': { as: 'customers/kedai-tiga-pagi-*', widths: [600, 1200] },
  'roti-melati-pagi': { as: 'customers/roti-melati-pagi-*', widths: [600, 1200] },
  'binatu-embun': { as: 'customers/binatu-embun-*', widths: [600, 1200] },
  'pangkas-dua-saudara': { as: 'customers/pangkas-dua-saudara-*', widths: [600, 1200] },
  'toko-aksara-kecil': { as: 'customers/toko-aksara-kecil-*', widths: [600, 1200] },
  'bakmi-om-bintoro': { as: 'customers/bakmi-om-bintoro-*', widths: [600, 960] },
};

/** Draws the public pages' pictures, with what the program shows set into them. The English ones serve every language. */
export async function drawPictures(browser: Browser, language: HomeLanguage): Promise<void> {
  const page = await browser.newPage();
  const screen = await page.context().newCDPSession(page);
  // Without this the screenshot would have a white ground; alpha 0 keeps what the drawing leaves
  // empty transparent.
  await screen.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: 0, g: 0, b: 0, a: 0 } });
  for (const [drawing, { as, widths, speaks }] of Object.entries(PICTURES)) {
    // With "zh", only cafe-hero and bundle get past this.
    if (!speaks && language !== 'en') continue;
    const source = withProgram(readFileSync(join(DRAWINGS, `${drawing}.svg`), 'utf8'));
    // Takes the proportions from the viewBox: "0 0 1200 800" at a width of 600 gives a height of
    // 400. The first entry, the whole match turned into NaN, is skipped; without such a viewBox
    // the picture comes out square.
    const [, across = 1, down = 1] = /viewBox="0 0 (\d+) (\d+)"/.exec(source)?.map(Number) ?? [];
    for (const width of widths) {
      const height = Math.round((width * down) / across);
      await page.setViewportSize({ width, height });
      await page.setContent(
        `<style>body { margin: 0 } svg { display: block; width: ${width}px; height: ${height}px }</style>${source}`,
      );
      const { data } = await screen.send('Page.captureScreenshot', { format: 'webp', quality: 84 });
      writePicture(join(shippedIn(language), as.replace('*', String(width))), data);
    }
  }
  await page.close();
}

export function writePicture(name: string, data: string): void {
  // The name may hold folders, as "devices/terminals" does.
  mkdirSync(dirname(name), { recursive: true });
  writeFileSync(`${name}.webp`, Buffer.from(data, 'base64'));
}

/** A page made of text can't reach files beside the drawing. */
function withProgram(drawing: string): string {
  // Matches only WebP files directly in the program folder; other references stay as they are.
  return drawing.replace(/href="(program\/[\w-]+\.webp)"/g, (_all, file: string) => {
    return `href="data:image/webp;base64,${readFileSync(join(DRAWINGS, file), 'base64')}"`;
  });
}
