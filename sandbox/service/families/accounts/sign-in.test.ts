/*
 * Drives the account routes over a service in memory, with requests as a browser would send them.
 * Mails land in an array, from which the tests read their codes, and cookies are passed on by
 * hand. All tests share one service and run in order, so what one changes stays for the next: the
 * register test signs in as Eko, whose address an earlier test confirmed.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type { Mail } from '../../../sandbox';
import { errorReply, serviceRoutes } from '../../create-service';
import { openService } from '../../open-service';
import { newRoutes, type Routes } from '../../service';

describe('accounts of the sandbox', () => {
  const mails: Mail[] = [];
  let routes: Routes;
  let close: () => void;

  before(async () => {
    // What both users share. Only Sari has a PIN, and only Eko starts with an unconfirmed address.
    const user = { company_id: 1, role: 'admin_store', active: true, password: 'first-password' };
    const business = {
      companies: [{ id: 1, brand_name: 'Kopi' }],
      stores: [{ id: 1, company_id: 1, name: 'Menteng' }],
      users: [
        { ...user, id: 1, name: 'Sari', email: 'sari@kopi.example', pos_pin: '2468' },
        { ...user, id: 2, name: 'Eko', email: 'eko@kopi.example', email_unverified: true },
      ],
      roles: [],
      resources: {},
      tables: {},
    };
    const opened = await openService(':memory:', business, true, mail => mails.push(mail));
    close = opened.close;
    routes = newRoutes().route('/', serviceRoutes(opened.service));
    // Turns thrown errors into the replies whose error.code the tests compare.
    routes.onError(errorReply);
  });
  after(() => close());

  // Puts the fields of the reply beside its status and cookie. From 'name=value; Path=/' only
  // 'name=value' is kept, the form in which a Cookie header sends it back. An empty body is not
  // parsed, since JSON.parse would throw on it.
  async function post(path: string, body: object, headers = {}) {
    const reply = await routes.request(path, { method: 'POST', body: JSON.stringify(body), headers });
    const Cookie = reply.headers.get('Set-Cookie')?.split(';')[0] ?? '';
    const text = await reply.text();
    return { status: reply.status, code: undefined, ...(text ? JSON.parse(text) : {}), Cookie };
  }
  // The newest mail counts, because one address gets several codes in the course of the tests.
  const codeFor = (email: string) => /\d{6}/.exec(mails.findLast(({ to }) => to === email)!.text)![0];
  const login = (email: string, password: string, more = {}, headers = {}) =>
    post('/auth/login', { email, password, ...more }, headers);

  test('a code works once, and only for its purpose', async () => {
    const email = 'sari@kopi.example';
    await post('/auth/request-otp', { email });
    const otp = codeFor(email);
    const passwords = { password: 'second-password', confirm_password: 'second-password' };
    // The code was made for signing in, so a reset refuses it. The next line shows that this
    // failed attempt did not use it up.
    assert.equal((await post('/auth/reset-password', { email, otp, ...passwords })).error.code, 'INVALID_OTP');
    assert.equal((await post('/auth/verify-otp', { email, otp })).status, 200);
    const again = await post('/auth/verify-otp', { email, otp }, { 'Accept-Language': 'id' });
    assert.equal(again.error.message, 'Kode ini salah atau sudah tidak berlaku. Minta kode baru.');

    await post('/auth/forgot-password', { email });
    // Opened before the reset, to show below that the reset ends it.
    const { Cookie } = await login(email, 'first-password');
    assert.equal((await post('/auth/reset-password', { email, otp: codeFor(email), ...passwords })).status, 200);
    // The PIN is the right one, so the refusal is about the session.
    assert.equal((await post('/auth/unlock-pos', { pin: '2468' }, { Cookie })).error.code, 'AUTH_REQUIRED');
    assert.equal((await login(email, 'first-password')).status, 401);
    assert.equal((await login(email, 'second-password')).status, 200);
  });

  test('an unconfirmed address gets a code that confirms it', async () => {
    const refused = await login('eko@kopi.example', 'first-password');
    assert.deepEqual([refused.error.code, refused.email], ['EMAIL_NOT_VERIFIED', 'eko@kopi.example']);
    // No code was asked for: the refused sign-in mailed it.
    await post('/auth/verify-otp', { email: refused.email, otp: codeFor(refused.email) });
    assert.equal((await login('eko@kopi.example', 'first-password')).status, 200);
  });

  test('who mistyped their address signs up anew, with the same telephone number', async () => {
    const fields = { name: 'Dewi', company_name: 'Uji', phone: '081234500077', password: 'first-password' };
    const signUp = async (email: string) => (await post('/auth/signup', { ...fields, email })).status;
    // The first account was never confirmed, so it does not hold the telephone number against the
    // second.
    assert.deepEqual([await signUp('dewi@uji.exmple'), await signUp('dewi@uji.example')], [201, 201]);
    // Two accounts have this number now; the refusal names the address of the later one.
    assert.equal((await login(fields.phone, fields.password)).email, 'dewi@uji.example');
    await post('/auth/verify-email', { email: 'dewi@uji.example', otp: codeFor('dewi@uji.example') });
    assert.equal((await login(fields.phone, fields.password)).status, 200);
    // Once the address is confirmed, the number is taken.
    assert.equal(await signUp('eva@uji.example'), 409);
  });

  test('an account sells on one register at a time, and the one that lost it is told why', async () => {
    const on = (device: string) => ({ 'X-POS-Device-Id': device });
    const first = await login('eko@kopi.example', 'first-password', {}, on('a'));
    const refused = await login('eko@kopi.example', 'first-password', {}, on('b'));
    const [recovery] = refused.error.details;
    assert.deepEqual([refused.error.code, recovery.store_name], ['POS_ACCOUNT_IN_USE', 'Menteng']);
    assert.ok(Number.isSafeInteger(recovery.session_id));
    // Sent as text, as a form would; the service makes it a number.
    const release = { replace_pos_session_id: String(recovery.session_id) };
    assert.equal((await login('eko@kopi.example', 'first-password', release, on('b'))).status, 200);
    const told = await routes.request('/api/bootstrap', { headers: { Cookie: first.Cookie } });
    // The lost session gets this code and not the plain AUTH_REQUIRED, so the register can say
    // what happened.
    assert.deepEqual([told.status, (await told.json()).error.code], [401, 'POS_ACCOUNT_IN_USE']);
  });
});
