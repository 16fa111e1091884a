/*
 * Checks that a late answer about an earlier press doesn't release a deed that was pressed again
 * meanwhile.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { connectDeeds, forgetSent, isInHand, isLatest, leaveSent, noteSent } from './sent-deeds';

usePage();

test('a deed that is pressed again stays in the hand of that press, whatever is found of the first one', async () => {
  for (const isFound of [false, true]) {
    let tell = (_found: boolean) => {};
    // leaveSent starts this search, which stays open until `tell` is called, after the second
    // press.
    connectDeeds({ release: () => new Promise(found => (tell = found)) });
    const first = noteSent('release', 5, {});
    leaveSent(first);
    // isLatest compares times in milliseconds, so the second press needs a later one.
    await setTimeout(5);
    const second = noteSent('release', 5, {});
    tell(isFound);
    await setTimeout(5);
    assert.deepEqual([isLatest(first), isLatest(second), isInHand(second)], [false, true, true]);
    forgetSent(second);
  }
});
