/*
 * Builds a real bundle with its source map in a temporary folder and checks that a place in it is
 * translated, while one without a map stays as it was.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { test } from 'node:test';
import { transformSync } from 'esbuild';
import { nameSourcePlaces } from './source-places';

test('a failure names the place in the source, and keeps what has no map', () => {
  const folder = mkdtempSync(join(tmpdir(), 'places-'));
  try {
    mkdirSync(join(folder, 'build'));
    const bundle = join(folder, 'build/cart.test.mjs');
    const source = 'interface Gone {\n  a: 1;\n}\n\nfail();';
    // The path counts from the bundle's folder, hence the step up out of build.
    const { code, map } = transformSync(source, { loader: 'ts', sourcemap: 'external', sourcefile: '../cart.test.ts' });
    writeFileSync(`${bundle}.map`, map);
    assert.match(code, /^fail/);
    const named = nameSourcePlaces(`at async (file://${bundle}:1:1)\nat ${folder}/build/other.mjs:7:3`);
    const expected = relative('.', join(folder, 'cart.test.ts'));
    assert.equal(named, `at async (${expected}:5:1)\nat ${folder}/build/other.mjs:7:3`);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
