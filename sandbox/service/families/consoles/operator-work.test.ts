/*
 * Runs the real routes on a demo business in memory and checks what an operator's work leaves
 * behind. One operator signs in before the tests, and all requests share that cookie. The last
 * test ends this very session, so tests that need it have to stand before it.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { errorReply, serviceRoutes } from '../../create-service';
import { demoBusiness } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { type AuditEntry, PROVIDER_AUDIT } from '../../provider-audit';
import { type LoggedRequest, REQUEST_LOG, requestLog } from '../../request-log';
import { newRoutes, type Routes, type Service } from '../../service';

describe('what operators do at the console', () => {
  let service: Service;
  let routes: Routes;
  let close: () => void;
  // Empty for the sign-in itself; send() reads it at each call, so later requests carry the cookie
  // that the sign-in brought.
  let Cookie = '';

  before(async () => {
    ({ service, close } = await openService(':memory:', demoBusiness()));
    // The log is added before the routes so that it wraps them; otherwise no request would be
    // recorded and the check for the operator's name would find nothing.
    routes = newRoutes().use(requestLog(service)).route('/', serviceRoutes(service));
    routes.onError(errorReply);
    const reply = await send('/login', { username: 'putri@kuvo.example', password: 'kopi-nusantara' });
    // Keeps only name=value, the part before the first semicolon; the attributes after it don't
    // belong in a request.
    Cookie = reply.headers.get('Set-Cookie')!.split(';')[0]!;
  });
  after(() => close());
  const send = (path: string, body: object) =>
    routes.request(`/api/zorim${path}`, { method: 'POST', headers: { Cookie }, body: JSON.stringify(body) });

  test('stands in the audit and in the request log with their name', async () => {
    const { id } = service.accounts.find('sari@kopinusantara.example')!;
    // One after the other, as the audit is compared in this order below.
    for (const kind of ['temporary-password', 'support-login'])
      assert.equal((await send(`/passwords/users/${id}/${kind}`, { company_id: 1 })).status, 200);
    // Only the last two entries are compared, so entries from before don't matter.
    const audit = service.records.list<AuditEntry>(PROVIDER_AUDIT);
    assert.deepEqual(
      audit.slice(-2).map(entry => [entry.action, entry.entity_id, entry.user_name, entry.company_name]),
      [
        ['temporary_password_issued', id, 'Putri Awan', 'Kopi Nusantara'],
        ['support_login_issued', id, 'Putri Awan', 'Kopi Nusantara'],
      ],
    );
    // Sorted by falling id, the first entry is the latest request, here the support login.
    assert.equal(service.records.first<LoggedRequest>(REQUEST_LOG, { sort: '-id' })!.user_name, 'Putri Awan');
  });

  test('ends with a temporary password of their own', async () => {
    const issue = () =>
      send(`/passwords/users/${service.accounts.find('putri@kuvo.example')!.id}/temporary-password`, {
        company_id: 'platform',
      });
    const { data } = await (await issue()).json();
    // The one session is the sign-in from before the tests.
    assert.equal(data.revoked_session_count, 1);
    // The same cookie again, but its session is gone, so the second try is refused before it can
    // issue anything.
    assert.equal((await issue()).status, 401);
  });
});
