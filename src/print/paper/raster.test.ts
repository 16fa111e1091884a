/*
 * Pins the size limits of a raster, the length of its commands and the darkness from which a dot
 * prints.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { escPosRasterBands, isBlack } from './raster';

const picture = (width: number, height: number) => ({
  width,
  height,
  bytes: new Uint8Array((width / 8) * height),
});

test('a picture that no printer takes is refused', () => {
  // 904 dots are 113 bytes a row, one more than allowed.
  for (const [width, height] of [
    [904, 1],
    [8, 7001],
    [0, 5],
  ] as const)
    assert.throws(() => escPosRasterBands(picture(width, height)), {
      message: 'Receipt raster dimensions are invalid.',
    });
  assert.throws(() => escPosRasterBands({ ...picture(576, 5), height: 6 }));
  // 7000 rows in bands of 192 make 37 bands, each with 8 bytes in front.
  assert.equal(escPosRasterBands(picture(896, 7000)).length, 2 + 112 * 7000 + 8 * 37);
});

test('a grey dot prints from a certain darkness on, a transparent one never', () => {
  assert.deepEqual(
    [isBlack(184, 184, 184, 255), isBlack(185, 185, 185, 255), isBlack(0, 0, 0, 20)],
    [true, false, false],
  );
});
