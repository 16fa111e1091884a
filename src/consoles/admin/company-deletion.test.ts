/*
 * Drives the deletion view on a page whose fetch is replaced by a queue, so each test decides when
 * a request is answered or lost, and in which order. The hook before the tests loads one company
 * with one outlet and chooses that company. The tests then share the page and lean on their order:
 * the first leaves an eligible preview, the second types into it and loses the reply, and the
 * third unloads the view and looks for leftovers.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { tenants as panel } from '../../../sandbox/console/panels/tenants';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { bindTenants } from './company-deletion';

describe('deleting a company', () => {
  usePage(String(panel));
  const realFetch = globalThis.fetch;
  const field = (id: string) => document.getElementById(id) as HTMLInputElement;
  const choose = (id: string, value: string) => {
    field(id).value = value;
    field(id).dispatchEvent(new Event('change'));
  };
  const type = (id: string, value: string) => {
    field(id).value = value;
    field(id).dispatchEvent(new Event('input'));
  };
  const told = () => document.getElementById('tenant-message')!.textContent!;
  /** What is asked for and not answered yet. */
  const asked: { path: string; answer: (data: object) => void; lose: () => void }[] = [];
  // Taking the request off the queue matters: a later wait for "/preview" must find the newer
  // request and not one that a test already holds.
  const request = async (path: string) => {
    await until(() => asked.some(one => one.path.endsWith(path)));
    return asked.splice(
      asked.findIndex(one => one.path.endsWith(path)),
      1,
    )[0]!;
  };
  // Without an outlet the key is absent, and the heading then ends in "ALL outlets".
  const counted = (outlet?: string) => ({
    company: { name: 'Kopi Nusantara' },
    ...(outlet && { outlet: { name: outlet } }),
    rows: 3,
    counts: [],
    ...{
      retained: [],
      blockers: [],
      detached: [],
      eligible: true,
      preview_token: 't',
      confirmation_phrase: 'DELETE IT',
    },
  });

  before(async () => {
    globalThis.fetch = url =>
      new Promise((done, fail) => {
        const answer = (data: object) => done(Response.json({ data }));
        asked.push({ path: String(url), answer, lose: () => fail(new TypeError('Failed to fetch')) });
      });
    document.body.dataset['migrationTransferAllowed'] = 'true';
    bindTenants();
    // The view loads on this event, and only while the flag set above is "true".
    document.dispatchEvent(new CustomEvent('nalvo-tenants-load'));
    const outlets = [{ id: 1, name: 'Menteng' }];
    (await request('/tenants/')).answer([{ id: 1, name: 'Kopi Nusantara', outlets }]);
    // One child is just the placeholder; more than one means the company is drawn and can be
    // chosen.
    await until(() => field('tenant-company').children.length > 1);
    choose('tenant-company', '1');
  });
  after(() => {
    globalThis.fetch = realFetch;
  });

  test('a count that comes for an earlier choice offers nothing to delete', async () => {
    field('tenant-company-preview').click();
    const late = await request('/preview');
    // This ends the first count while its reply is still open, so the outlet's preview button
    // works again.
    choose('tenant-outlet', '1');
    field('tenant-outlet-preview').click();
    const current = await request('/preview');
    current.answer(counted('Menteng'));
    await until(() => !document.getElementById('tenant-delete-form')!.hidden);
    late.answer(counted());
    // A dropped reply changes nothing that could be waited for, so it gets 20 ms to do its harm
    // before the heading is read.
    await new Promise(done => setTimeout(done, 20));
    assert.match(document.getElementById('tenant-preview')!.textContent!, /^Kopi Nusantara \/ Menteng/);
  });

  test('a deletion whose reply is lost may be running, and can be sent again', async () => {
    type('tenant-confirmation', 'DELETE IT');
    type('tenant-password', 'secret');
    field('tenant-delete').click();
    (await request('/delete')).lose();
    await until(() => told().startsWith('The connection was lost. The deletion may be running'));
    assert.equal(field('tenant-company').disabled, false);
    // Sending emptied the password but left the phrase, so the password alone is typed again.
    type('tenant-password', 'secret');
    assert.equal(field('tenant-delete').disabled, false);
  });

  test('nothing typed or counted outlives the view', () => {
    document.dispatchEvent(new CustomEvent('nalvo-tenants-unload'));
    assert.deepEqual(
      [field('tenant-password').value, field('tenant-confirmation').value, field('tenant-delete').disabled],
      ['', '', true],
    );
    assert.equal(document.getElementById('tenant-preview')!.textContent, '');
  });
});
