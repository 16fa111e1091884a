/*
 * Tests how a change made in the office is sent and told, with `fetch` mocked and the offline
 * module real. `save` is checked for its answer, the toast, the exchange of `state.cache` and the
 * redrawing of a list after a record turns out to be gone. The last suite has `toldSender` lose
 * the answer to a new record on a tablet that could go offline. The suites share `state`, so what
 * a test puts there it takes back at its end.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import * as offline from '../../offline';
import { draw, html } from '../../shared/page/html';
import { connectDoubles } from '../../subsystems';
import { closeModal, modal } from '../dialogs/dialogs';
import { $$ } from '../dom';
import { state } from '../state';
import { save, toldSender } from './save';

describe('a saved change', () => {
  usePage();
  const sent: unknown[] = [];
  let reply: () => Response;
  // Nothing moves this clock, so no timer removes a toast before `told` reads it.
  before(() => mock.timers.enable({ apis: ['setTimeout'] }));
  beforeEach(() => {
    sent.length = 0;
    draw(document.body, html`<div id="toast-stack"></div>`);
    connectDoubles({ offline });
    mock.method(globalThis, 'fetch', async (_url: string, { method, body }: RequestInit) => {
      // Two entries for each request, the method and then the body.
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
    // The comparison below is by identity: a successful change must put a new object in place of
    // this one, a refused one must leave it.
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

  // A 404 on deletion means that the list on screen is out of date, so the view is drawn again.
  // Other refusals, here 422 and 503, say nothing of the kind and leave it alone.
  test('what somebody else has deleted leaves its list, once no dialog lies over it', async () => {
    draw(document.body, html`<div id="toast-stack"></div><div id="modal-root"></div><main id="main-content"></main>`);
    let reads = 0;
    const renderDashboard = async () => void reads++;
    connectDoubles({ offline, reports: { renderDashboard }, framework: { recordUsage: () => undefined } });
    Object.assign(state, { boot: sessionOf({ permissions: { dashboard: { read: true } } }), storeId: 7 });
    const remove = () => assert.rejects(save('/api/coupons/5', { method: 'DELETE', done: 'Coupon deleted.' }));
    const cases: [status: number, opens: boolean, reads: number][] = [
      [404, false, 1],
      [422, false, 0],
      [404, true, 1],
      [503, false, 0],
    ];
    for (const [status, opens, expected] of cases) {
      reads = 0;
      reply = () => Response.json({ error: { message: 'No.' } }, { status });
      if (opens) modal({ title: 'Coupon', body: html`` });
      await remove();
      // Two deletions fail while the dialog is open and neither redraws what lies beneath. Closing
      // it then draws once, not twice, before `closeModal` returns.
      if (opens) {
        await remove();
        assert.equal(reads, 0);
        closeModal();
      }
      assert.equal(reads, expected, `${status}`);
    }
    Object.assign(state, { boot: null, storeId: null });
  });
});

describe('a new record whose answer was lost on a tablet', () => {
  usePage();
  const device = useOfflineDevice();

  test('does not wait there as well: it would be made twice', async t => {
    // The device is ready to take over, so an empty queue at the end shows that the sender itself
    // kept the record from waiting there.
    connectDoubles({ offline: { ...offline, activateOfflineMode: async () => true } });
    state.posData = registerData();
    t.mock.method(globalThis, 'fetch', async () => {
      throw new TypeError('Failed to fetch');
    });
    // The list cannot be read either, so there is no way to look whether the record was made, and
    // the message has to leave that open.
    const list = async () => Promise.reject(new TypeError('Failed to fetch'));
    const make = toldSender<{ id: number }, object>({ known: [], url: '/api/promotions', list, done: 'Saved.' });
    await assert.rejects(make({ name: 'Happy hour' }), /may have been saved all the same/);
    assert.equal(device.mutations.length, 0);
    state.posData = null;
  });
});
