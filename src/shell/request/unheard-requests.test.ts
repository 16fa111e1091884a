/*
 * Checks which failure `underRequestId` passes on when a coded error without a status comes while
 * offline mode is on or off, and whether the request keeps its id for the next press.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { usePage } from '../../../tools/testing/page-globals';
import { CodedError } from '../../shared/requests/coded-error';
import { state } from '../state';
import { underRequestId } from './unheard-requests';

describe('what the service counts once', () => {
  usePage();
  afterEach(() => {
    state.offlineMode.active = false;
  });

  test('may be there, whatever the saved copy thinks of it', async () => {
    connectAllBut({});
    const ids = new Set<string>();
    const topUp = (offline: boolean) =>
      underRequestId('/api/members/5/topups', 'cash', async id => {
        ids.add(id);
        state.offlineMode.active = offline;
        throw new CodedError('MEMBER_CARD_REQUIRED', 'Choose the member card to top up.');
      });
    // Offline mode starts only inside the first send, so that one may have gone out. The second
    // begins offline, but the kept request of the same subject still makes it doubtful.
    for (let times = 0; times < 2; times++) await assert.rejects(topUp(true), /may have been recorded/);
    await assert.rejects(topUp(false), /Choose the member card/);
    assert.equal(ids.size, 1);

    // Without a network from the start, nothing has gone out.
    const gift = () =>
      underRequestId('/api/members/5/gifts', 'points', async () => {
        throw new CodedError('FORBIDDEN', 'No gifts here.');
      });
    state.offlineMode.active = true;
    // The second turn proves that the first dropped its request: a kept one would change the
    // message to `pressAgainText`.
    for (let times = 0; times < 2; times++) await assert.rejects(gift(), /No gifts here/);
  });
});
