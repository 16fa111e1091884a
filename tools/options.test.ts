/*
 * Checks readOptions against one set of options: the fallbacks, both ways of giving a value, and
 * the messages of two refusals.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readOptions } from './options';

/**
 * Without "as const", takes would widen to string and no longer fit the kinds that readOptions
 * accepts.
 */
const options = { port: { takes: 'number', fallback: 4100 }, fresh: { takes: 'nothing', fallback: false } } as const;

test('options are read, and wrong ones are refused in a sentence', () => {
  assert.deepEqual(readOptions([], options), { port: 4100, fresh: false });
  assert.deepEqual(readOptions(['--fresh', '--port', '80'], options), { port: 80, fresh: true });
  assert.deepEqual(readOptions(['--port=81'], options), { port: 81, fresh: false });
  assert.throws(() => readOptions(['--prot', '80'], options), /no option "--prot".*--port N, --fresh/);
  assert.throws(() => readOptions(['--port', 'x'], options), /takes a whole number/);
});
