/*
 * Compares the refusal codes that the source texts under src mention with those that codes.tsv,
 * the pages or the device code define, and fails with a list of the unknown ones.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { filesBelow } from '../../../tools/build/source-files';
import promised from './codes.tsv';

/**
 * Needs single quotes and at least one underscore: 'PAYMENT_AMOUNT' is found, 'CONFIRMATION' is
 * not.
 */
const CODE = "'([A-Z][A-Z\\d]+(?:_[A-Z\\d]+)+)'";

test('pages only know refusals by codes that the service promises, or that they or the device make', () => {
  const sources = (folder: string) =>
    filesBelow(folder)
      .filter(file => file.endsWith('.ts') && !file.endsWith('.test.ts'))
      .map(file => readFileSync(file, 'utf8'))
      .join('\n');
  const codesIn = (text: string, before = '') =>
    [...text.matchAll(new RegExp(before + CODE, 'g'))].map(([, code]) => code!);
  const pages = sources('src');
  // In the pages, a code counts as their own only right after `Error(` or `code: `.
  const known = new Set([
    ...promised.trim().split('\n'),
    ...codesIn(pages, '(?:Error\\(\\s*|code: )'),
    ...codesIn(sources('sandbox/device')),
  ]);
  const unknown = [...new Set(codesIn(pages))].filter(code => !known.has(code));
  assert.deepEqual(unknown, [], 'codes.tsv has those that the service or the app promises, and no others');
});
