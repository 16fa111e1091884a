import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import * as offline from '../../offline';
import { draw, html } from '../../shared/page/html';
import { connectDoubles } from '../../subsystems';
import { $$ } from '../dom';
import { state } from '../state';
import { save } from './save';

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
