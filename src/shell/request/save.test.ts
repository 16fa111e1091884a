import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData } from '../../../tools/testing/register-data';
import * as offline from '../../offline';
import { draw, html } from '../../shared/page/html';
import { connectDoubles } from '../../subsystems';
import { $$ } from '../dom';
import { state } from '../state';
import { save, toldSender } from './save';

describe('a saved change', () => {
  usePage();
  const sent: unknown[] = [];
  let reply: () => Response;
  before(() => mock.timers.enable({ apis: ['setTimeout'] }));
  beforeEach(() => {
    sent.length = 0;
    draw(document.body, html`<div id="toast-stack"></div>`);
    connectDoubles({ offline });
    mock.method(globalThis, 'fetch', async (_url: string, { method, body }: RequestInit) => {
      sent.push(method, body);
      return reply();
    });
  });
  after(() => {
    mock.restoreAll();
    mock.timers.reset();
  });

  const told = () => $$('.toast span').map(({ textContent }) => textContent);
  const rename = () => save('/api/items/5', { method: 'PATCH', fields: { name: 'Kopi' }, done: 'Item saved.' });

  test('begins a new cache generation, is told, and answers its record', async () => {
    const { cache } = state;
    reply = () => Response.json({ data: { id: 5 } });
    assert.deepEqual(await rename(), { id: 5 });
    assert.deepEqual(sent, ['PATCH', '{"name":"Kopi"}']);
    assert.notEqual(state.cache, cache);
    assert.deepEqual(told(), ['Item saved.']);
    reply = () => new Response(null, { status: 204 });
    assert.equal(await save('/api/items/5', { method: 'DELETE', done: 'Item deleted.' }), undefined);
  });

  test('leaves a refusal to the caller', async () => {
    const { cache } = state;
    reply = () => Response.json({ error: { message: 'The name is taken.' } }, { status: 409 });
    await assert.rejects(rename(), { message: 'The name is taken.' });
    assert.equal(state.cache, cache);
    assert.deepEqual(told(), []);
  });
});

describe('a new record whose answer was lost on a tablet', () => {
  usePage();
  const device = useOfflineDevice();

  test('does not wait there as well: it would be made twice', async t => {
    connectDoubles({ offline: { ...offline, activateOfflineMode: async () => true } });
    state.posData = registerData();
    t.mock.method(globalThis, 'fetch', async () => {
      throw new TypeError('Failed to fetch');
    });
    const list = async () => Promise.reject(new TypeError('Failed to fetch'));
    const make = toldSender<{ id: number }, object>({ known: [], url: '/api/promotions', list, done: 'Saved.' });
    await assert.rejects(make({ name: 'Happy hour' }), /may have been saved all the same/);
    assert.equal(device.mutations.length, 0);
    state.posData = null;
  });
});
