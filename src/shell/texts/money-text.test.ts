/*
 * Checks how rupiah, plain numbers and stock amounts are rounded when they become text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { idr, number, stockNumber } from './money-text';

test('rupiah are whole, halves go up, and zero has no sign', () => {
  const cases: [number | string | null, string][] = [
    [999.5, 'Rp1.000'],
    ['12345', 'Rp12.345'],
    [-1500, '-Rp1.500'],
    [-0.4, 'Rp0'],
    [2.5, 'Rp3'],
    [-2.5, '-Rp2'],
    [null, 'Rp0'],
  ];
  for (const [value, text] of cases) assert.equal(idr(value), text);
});

test('stock keeps the decimals that money drops', () => {
  // Comparing two formatted texts keeps the test free of any locale's marks. Six decimals turn
  // 1.23456789 into 1.234568, two into 1.23.
  assert.equal(number(1.23456789), number(1.23));
  assert.equal(stockNumber(1.23456789), stockNumber(1.234568));
  assert.notEqual(stockNumber(1.234), number(1.234));
});
