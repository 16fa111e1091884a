import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { mount } from './outlets-view';

describe('a new outlet', () => {
  usePage('<div id="host"></div>');
  const realFetch = globalThis.fetch;
  after(() => {
    globalThis.fetch = realFetch;
  });

  test('a lost reply and a changed form: the person hears which outlet there is, and where', async () => {
    const ids: string[] = [];
    let made: object | null = null;
    globalThis.fetch = async (url, options) => {
      const companies = [
        { id: 1, brand_name: 'Kopi Nusantara', legal_name: '', status: 'active' },
        { id: 2, brand_name: 'Studio Kirana', legal_name: '', status: 'active' },
      ];
      if (String(url).endsWith('/catalog')) return Response.json({ data: { companies } });
      const { request_id, name, company_id } = JSON.parse(String(options!.body));
      // A repeated id makes nothing new, which is what the view relies on when it retries.
      const isKnown = ids.includes(request_id);
      ids.push(request_id);
      // The first creation takes effect and then fails like a broken connection.
      const isLost = !made;
      if (!isKnown) made = { name, company_id };
      if (isLost) throw new TypeError('Failed to fetch');
      return Response.json({ data: { outlet: made, reused: isKnown } });
    };
    const host = document.querySelector<HTMLElement>('#host')!;
    mount(host);
    const field = (name: string) => host.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
    const told = () => host.querySelector('[data-status]')!.textContent!;
    const create = async (company: string, name: string) => {
      field('company_id').value = company;
      field('name').value = name;
      host.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }));
      // The controls are locked while a request runs; an enabled name field means that it has
      // ended.
      await until(() => !field('name').disabled);
    };
    // A select takes a value only if it has that option, so the companies must be there first.
    await until(() => field('company_id').children.length > 1);
    await create('1', 'Cikini');
    assert.match(told(), /^The connection was lost\. Your form is retained/);
    // Goes out under the first id and gets "Cikini" back, so the changed form has not been carried
    // out.
    await create('2', 'Cikini 2');
    assert.match(
      told(),
      /made this outlet already: Cikini · Kopi Nusantara\. What you changed since then has not been/,
    );
    // Now under a new id, which makes the second outlet.
    await create('2', 'Cikini 2');
    assert.equal(host.querySelector('[data-outlet]')!.textContent, 'Cikini 2 · Studio Kirana');
    // Three requests, two ids: the first two shared one.
    assert.equal(new Set(ids).size, 2);
  });
});
