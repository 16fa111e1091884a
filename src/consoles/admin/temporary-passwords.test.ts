/*
 * Tests the temporary password panel with a replaced `fetch` whose reply to the issuing request is
 * held back until a test settles it. That leaves room to press something while the request is
 * under way, or to let it fail. The company and user are chosen once beforehand, and both tests
 * rely on that choice.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { passwords as panel } from '../../../sandbox/console/panels/passwords';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { bindPersonChoice } from './person-choice';
import { supportSignIns } from './support-sign-ins';
import { temporaryPasswords } from './temporary-passwords';

describe('a temporary password', () => {
  usePage(String(panel));
  const realFetch = globalThis.fetch;
  const field = (id: string) => document.getElementById(id) as HTMLInputElement;
  const told = () => document.getElementById('password-message')!.textContent!;
  const account = { id: 4, name: 'Sari', login_identifier: 'sari', role: 'staff', active: true, outlets: [] };
  // Settle the request that is waiting. They are set when it is sent, so a test has to await
  // `issue` before using them.
  let answer: ((reply: Response) => void) | undefined;
  let lose: ((failure: Error) => void) | undefined;
  const choose = (id: string, value: string) => {
    field(id).value = value;
    // Setting a value by script fires no event, so the change has to be announced by hand.
    field(id).dispatchEvent(new Event('change'));
  };
  const refresh = () => document.dispatchEvent(new CustomEvent('nalvo-passwords-load'));
  const issue = async () => {
    // Forgets the previous request; otherwise the wait below would end at once with an old
    // resolver.
    answer = undefined;
    field('password-generate').click();
    await until(() => answer);
  };

  before(async () => {
    globalThis.fetch = async url => {
      const path = String(url);
      if (path.endsWith('/companies'))
        return Response.json({ data: [{ id: 1, name: 'Kopi Nusantara', status: 'active', outlets: [] }] });
      if (path.includes('/users?')) return Response.json({ data: [{ ...account, can_issue_password: true }] });
      // Whatever isn't one of the two lists above stays pending until a test calls `answer` or
      // `lose`.
      return new Promise((done, fail) => {
        answer = done;
        lose = fail;
      });
    };
    document.body.dataset['migrationTransferAllowed'] = 'true';
    bindPersonChoice([temporaryPasswords, supportSignIns]);
    refresh();
    // The lists load one after the other, and each must be usable before something is chosen in
    // it.
    await until(() => !field('password-company').disabled);
    choose('password-company', '1');
    await until(() => !field('password-user').disabled);
    choose('password-user', '4');
  });
  after(() => {
    globalThis.fetch = realFetch;
  });

  test('is shown, whatever is pressed while it is on its way', async () => {
    await issue();
    // Reloads the lists while the password is still on its way; the reply must find its place all
    // the same.
    refresh();
    answer!(Response.json({ data: { temporary_password: 'kopi-123', account, revoked_session_count: 1 } }));
    await until(() => field('password-value').value === 'kopi-123');
  });

  test('may have ended the old one though its reply was lost', async () => {
    await issue();
    // The kind of error that `fetch` gives when the connection breaks, which leaves open whether
    // the server had already acted.
    lose!(new TypeError('Failed to fetch'));
    await until(() => told().startsWith('The connection was lost. The old password may have ended'));
    // The button has to be usable again, since another password is the way out of that doubt.
    assert.equal(field('password-generate').disabled, false);
  });
});
