/*
 * Runs the mounted page against a mocked `fetch` that keeps a version number, as the server would.
 * First a save is overtaken by another one and repeated, then a refresh is tried with and without
 * unsaved typing. The steps build on each other within one test, so their order matters.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { mount } from './site-setup';

describe('the set-up of the site', () => {
  usePage('<div id="host"></div>');

  test("after somebody else's save, what was typed stays and can be saved", async t => {
    let version = 1;
    const sent: { version: number; public_url: string }[] = [];
    // A function, so that each reply carries the version of that moment.
    const settings = () => ({ version, public_url: 'old.example', email: {}, email_source: 'not configured' });
    t.mock.method(globalThis, 'fetch', async (_url: string, { method = 'GET', body }: RequestInit = {}) => {
      if (method === 'GET') return Response.json({ data: settings() });
      const change = JSON.parse(String(body));
      sent.push(change);
      if (change.version === version) return Response.json({ data: { ...settings(), ...change } });
      return Response.json({ error: { code: 'VERSION_CONFLICT', message: 'Refresh.' } }, { status: 409 });
    });
    const host = document.getElementById('host')!;
    const input = (name: string) => host.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
    const save = () => {
      // Typed anew for each save, because the page empties its passwords after every attempt.
      input('admin_password').value = 'kopi';
      // Has to be cancelable, or `preventDefault` in the handler would do nothing.
      host.querySelector('form[data-domain]')!.dispatchEvent(new Event('submit', { cancelable: true }));
    };
    mount(host);
    await until(() => input('public_url').value === 'old.example');
    input('public_url').value = 'new.example';
    // Stands for the other person's save: the page still holds version 1.
    version = 2;
    save();
    // The message comes before the controls are unlocked, and a save in between would be ignored
    // as busy. Hence both are awaited.
    await until(() => host.textContent!.includes('Your form is still as you left it') && !input('public_url').disabled);
    assert.equal(input('public_url').value, 'new.example');
    save();
    await until(() => host.textContent!.includes('Domain draft saved.'));
    assert.deepEqual(
      sent.map(change => [change.version, change.public_url]),
      [
        [1, 'new.example'],
        [2, 'new.example'],
      ],
    );

    // Declines whenever it is asked, so a refresh that asks must leave the page as it is.
    const asked = t.mock.fn(() => false);
    globalThis.confirm = asked;
    const refresh = async () => {
      host.querySelector<HTMLElement>('[data-refresh]')!.click();
      await until(() => !input('public_url').disabled);
    };
    input('recipient').value = 'rani@kopi.example';
    await refresh();
    // The test recipient is nothing to save: no question, and the refresh leaves it in place.
    assert.deepEqual([asked.mock.callCount(), input('recipient').value], [0, 'rani@kopi.example']);
    input('sender_email').value = 'halo@kopi.example';
    await refresh();
    assert.deepEqual([asked.mock.callCount(), input('sender_email').value], [1, 'halo@kopi.example']);
  });
});
