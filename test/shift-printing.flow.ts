/*
 * Prints a shift report on both paper widths and compares each paper with the preview shown before
 * it. Both drawings are turned into pixels by `writtenRows`, which finds the left and right edge
 * of the ink in each written row, so an SVG and an image can be compared.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Locator } from 'playwright-core';
import { useProgram } from './program';
import { openRegister } from './register';

describe('a shift report on paper', () => {
  const program = useProgram();

  test('comes out as its preview shows it, on 58 and on 80 mm', async () => {
    const { device, register } = await openRegister(program, 'hendra');
    const papers = device.locator('.paper img');
    await register.evaluate(() => {
      location.hash = '#pos/shift';
    });
    await register.locator('[data-cashier-shift-view="history"]').click();
    for (const [index, width] of (['58', '80'] as const).entries()) {
      await register.evaluate(paper => {
        for (const plan of globalThis.operations.state.cashierProfile!.printers.lobby) plan.paper_width = paper;
      }, width);
      await register.locator('[data-shift-print]:not([disabled])').click();
      await register.locator('[name="route_id"]').selectOption({ index: 1 });
      // Measured before printing, because the dialog that holds the preview goes away afterwards.
      const preview = await writtenRows(register.locator('[data-shift-preview] svg'));
      await register.getByRole('button', { name: 'Print report' }).click();
      await register.locator('#pos-shift-print').waitFor({ state: 'detached' });
      // On the second pass this waits for two papers, and the first in the list is read: the
      // newest has to stand in front.
      await papers.nth(index).waitFor();
      const paper = await writtenRows(papers.first());
      // Two blank drawings would agree as well.
      assert.ok(preview.rows.length > 20);
      assert.deepEqual([paper.width, paper.rows.length], [preview.width, preview.rows.length]);
      // Each edge may be 8 pixels off: [24, 360] against [30, 371] is missed, as the right edges
      // differ by 11.
      const missed = paper.rows.filter((row, place) =>
        row.some((edge, side) => Math.abs(edge - preview.rows[place]![side]!) > 8),
      );
      assert.deepEqual(missed, []);
    }
  });

  /** From where to where each row of a report is written. */
  const writtenRows = (drawing: Locator) =>
    drawing.evaluate(async shown => {
      const picture = new Image();
      if (shown instanceof HTMLImageElement) picture.src = shown.src;
      else {
        const copy = shown.cloneNode(true) as Element;
        const [, , width, height] = shown.getAttribute('viewBox')!.split(' ');
        // As a picture of its own the SVG needs its namespace, and a size taken from the view box,
        // so that one unit becomes one pixel.
        copy.setAttribute('xmlns', 'http://www.w3.org/2000/svg');
        copy.setAttribute('width', width!);
        copy.setAttribute('height', height!);
        picture.src = `data:image/svg+xml,${encodeURIComponent(copy.outerHTML)}`;
      }
      await picture.decode();
      const { naturalWidth: width, naturalHeight: height } = picture;
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      const pen = canvas.getContext('2d')!;
      pen.drawImage(picture, 0, 0);
      const { data } = pen.getImageData(0, 0, width, height);
      const rows: number[][] = [];
      // Above the baseline, where every letter and figure has ink.
      for (let y = 20; y < height; y += 30) {
        // Looks at a band 8 pixels high, by the red byte of each pixel. At a width of 384, dot 800
        // is column 32 of the band's third line. A transparent pixel reads 0 and counts as dark,
        // so the drawing needs an opaque ground.
        const dark = [...Array(width * 8).keys()].filter(dot => data[(y * width + dot) * 4]! < 128);
        const columns = dark.map(dot => dot % width);
        if (columns.length) rows.push([Math.min(...columns), Math.max(...columns)]);
      }
      return { width, rows };
    });
});
