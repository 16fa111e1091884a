import assert from 'node:assert/strict';
import { test } from 'node:test';
import { listSaver } from './list-saver';

test('two people who save a list at the same time both keep what they have added', async () => {
  let stored = [1];
  let refusals = 0;
  const open = () =>
    listSaver<number>({
      stored: [...stored],
      nameOf: Number,
      readNow: async () => [...stored],
      async write(ids, known) {
        // Both have read the list by now.
        await new Promise(done => setTimeout(done, 5));
        if (String(known) !== String(stored)) {
          refusals += 1;
          throw Object.assign(new Error('Changed'), { status: 409 });
        }
        stored = ids;
      },
    });
  const [mine, theirs] = [open(), open()];
  await Promise.all([mine([1, 2]), theirs([1, 3])]);
  assert.deepEqual([stored.sort(), refusals], [[1, 2, 3], 1]);

  const refused = listSaver<number>({
    stored,
    nameOf: Number,
    readNow: async () => stored,
    write: async () => {
      refusals += 1;
      throw Object.assign(new Error('Not like this'), { status: 409 });
    },
  });
  await assert.rejects(refused([4]), /Not like this/);
  assert.equal(refusals, 2, 'what is refused for another reason is not sent again');
});
