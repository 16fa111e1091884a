/*
 * Takes newer methods away from the built-in objects, has them supplied again and compares the
 * results with the native ones.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../tools/testing/page-globals';
import { supplyMissingFeatures } from './web-view-compat';

describe('an old web view', () => {
  usePage();

  test('gets what it lacks, with the results of a new one', () => {
    // A function, so that the same calls run with the native methods, without them and with the
    // supplied ones. The "$&" must stand for the match, giving "a.-b.-c", and an inherited
    // "toString" isn't an own property.
    const use = () => [
      'a.b.c'.replaceAll('.', '$&-'),
      'a1b2'.replaceAll(/\d/g, ''),
      [1, 2, 3].at(-1),
      [1, 2, 3].at(5),
      'abc'.at(-3),
      [1, 2, 3].findLast(n => n < 3),
      [1, 2, 3].findLastIndex(n => n > 3),
      [3, 1, 2].toSorted(),
      [3, 1, 2].toReversed(),
      Object.hasOwn({ a: 1 }, 'a'),
      Object.hasOwn({}, 'toString'),
    ];
    const expected = use();
    const lacking: [object, string[]][] = [
      [String.prototype, ['replaceAll', 'at']],
      [Array.prototype, ['at', 'findLast', 'findLastIndex', 'toSorted', 'toReversed']],
      [Object, ['hasOwn']],
    ];
    // Whole descriptors are kept, so the natives return with their attributes.
    const natives = lacking.map(([owner, names]) =>
      names.map(name => [owner, name, Object.getOwnPropertyDescriptor(owner, name)!] as const),
    );
    for (const [owner, name] of natives.flat()) Reflect.deleteProperty(owner, name);
    try {
      // Shows that the methods are really gone.
      assert.throws(use);
      supplyMissingFeatures();
      assert.deepEqual(use(), expected);
    } finally {
      // Runs after a failure too, because other code in the process uses these prototypes.
      for (const [owner, name, native] of natives.flat()) Object.defineProperty(owner, name, native);
    }
  });
});
