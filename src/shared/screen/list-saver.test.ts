/*
 * Runs a list saver against an in-memory list whose first write is stored and then throws, as when
 * its answer gets lost.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { listSaver } from './list-saver';

test('what others have added to a list stays, also when the answer to a first attempt got lost', async () => {
  let stored = [1];
  let isLost = true;
  const save = listSaver<number>({
    stored,
    nameOf: Number,
    readNow: async () => stored,
    async write(ids) {
      stored = ids;
      if (isLost) throw new TypeError('Failed to fetch');
    },
  });
  stored = [1, 3];
  await assert.rejects(save([1, 2]));
  assert.deepEqual([...stored].sort(), [1, 2, 3]);
  isLost = false;
  // The list read now equals what was sent, so [1, 2] becomes the base: 2 counts as removed, and 3
  // stays.
  await save([1]);
  assert.deepEqual([...stored].sort(), [1, 3]);
});
