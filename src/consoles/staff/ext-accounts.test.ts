/*
 * Drives the mounted view by clicks against a fake fetch, whose reads are answered at once and
 * whose changes wait until the test answers them.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { mount } from './ext-accounts';

describe('staff accounts', () => {
  usePage('<div id="host"></div>');

  test('neither a refresh nor opening the view again loses a password, or the list', async t => {
    const account = { username: 'rani', name: 'Rani', active: true, revision: 1 };
    // Resolves the change under way, so the view can be opened again while it is still busy.
    let answer: ((reply: Response) => void) | undefined;
    let reads = 0;
    t.mock.method(globalThis, 'fetch', (_url: string, { method = 'GET' }: RequestInit = {}) => {
      if (method !== 'GET') return new Promise<Response>(done => (answer = done));
      reads++;
      // The revision rises with each read, so the second list would make renewForm prepare the
      // form anew, and wipe the password, if it didn't ask tellsPassword first.
      return Promise.resolve(Response.json({ data: [{ ...account, revision: reads }] }));
    });
    document.body.dataset['migrationTransferAllowed'] = 'true';
    const host = document.getElementById('host')!;
    const part = <Found extends HTMLElement = HTMLInputElement>(name: string) =>
      host.querySelector<Found>(`[data-${name}]`)!;
    mount(host);
    await until(() => part('edit'));
    part('create-password').value = 'kopi-8080';
    globalThis.confirm = () => false;
    part('refresh').click();
    // A refused question leaves both the list and the typed password alone.
    assert.deepEqual([reads, part('create-password').value], [1, 'kopi-8080']);
    globalThis.confirm = () => true;
    part('edit').click();
    part('reset').click();
    await until(() => answer);
    mount(host);
    // Opening again during a change only notes that a list is owed.
    assert.equal(reads, 1);
    const data = { account, revoked_session_count: 2, one_time_password: 'kopi-7070' };
    answer!(Response.json({ data }));
    await until(() => reads === 2);
    await until(() => part('message').textContent!.includes('2 employee sessions'));
    assert.deepEqual([part('one-time').value, part('secret').hidden], ['kopi-7070', false]);
  });
});
