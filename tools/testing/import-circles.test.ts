/*
 * Tests the search for import circles on a small graph made by hand, and the reading of imports on
 * a source held in a string.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { importsIn, largeCircles } from './import-circles';

it('names the import that ties a large circle together, and leaves small ones alone', () => {
  const imports = new Map([
    ['start', ['view', 'frame']],
    ['view', ['frame', 'button']],
    ['frame', ['view']],
    ['button', ['reader', 'price']],
    ['price', ['button']],
    ['reader', ['rows', 'view']],
    ['rows', []],
  ]);
  const [breach, ...more] = largeCircles(imports, 3);
  // Without view → button only the pairs view, frame and button, price still form circles. Nothing
  // leads back to start, and rows leads nowhere, so neither is among the 5.
  assert.match(breach!, /^5 files .* no more than 3 .*: view → button → reader → view$/);
  assert.deepEqual(more, []);
  // A circle of 5 is within a limit of 5.
  assert.deepEqual(largeCircles(imports, 5), []);
  assert.deepEqual(largeCircles(imports.set('reader', ['rows']), 3), []);
});

it('counts what a file takes and hands on, but no types', () => {
  const source = `
import './a';
import { b, type B } from './b';
import {
  c,
} from '../c';
import * as d from './d';
export { e } from './e';
export * from './f';
import type { G } from './g';
export type { H } from './h';
import { i } from 'i';
export const j = lazy(() => k) + ' from ';
type L = typeof import('./l');`;
  assert.deepEqual(importsIn(source), ['./a', './b', '../c', './d', './e', './f']);
});
