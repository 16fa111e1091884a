/*
 * Calls `printInFrame` with a storage whose `setItem` throws and a page that doesn't take the
 * frame in, then checks the message that comes back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { receiptData } from '../document/receipt.fixture';
import { printInFrame } from './print-frame';
import { newJob } from './print-job';

usePage();

test('without room to hand a ticket over, its page asks the service, where that has it', async t => {
  t.mock.method(Object.getPrototypeOf(localStorage), 'setItem', () => {
    throw new Error('QuotaExceededError');
  });
  // The frame is never attached, so it has no window and `canPrint` is false. Firing `load` by
  // hand brings the answer at once instead of after the two minutes of `REPLY_LIMIT`.
  const frames = t.mock.method(document.body, 'append', (frame: HTMLElement) => frame.dispatchEvent(new Event('load')));
  const data = receiptData('kitchen');
  for (const [offline, expected] of [
    [true, 'Offline print data could not be prepared on this device.'],
    [false, 'No response from the print window. Check the printer before retrying.'],
  ] as const) {
    const job = newJob('a', 5, 'kitchen', () => {}, { data, offline });
    assert.equal(await printInFrame(job), expected);
  }
  const [frame] = frames.mock.calls[0]!.arguments as unknown as [HTMLIFrameElement];
  assert.match(frame.src, /order=5&type=kitchen/);
  assert.doesNotMatch(frame.src, /offline_token/);
});
