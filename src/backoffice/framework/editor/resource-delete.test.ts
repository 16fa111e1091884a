import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { state } from '../../../shell/state';
import { deletionLosses } from './deletion-question';
import { deleteResource } from './resource-delete';

describe('the question before a deletion', () => {
  usePage(MAIN_PAGE);
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  test('names the record, and what is lost with it', async t => {
    connectSubsystems();
    const combo = (name: string, more: object) => ({ id: 1, name, items: [{ item_id: 5, ...more }] });
    const choice = { group_name: 'Minuman', group_mode: 'choice' };
    const sent = answerRequests(
      t,
      {},
      {
        'GET /api/resources/members': { data: [{ id: 5, name: 'Bima Telaga', points_balance: 586 }] },
        'GET /api/resources/suppliers': { data: [{ id: 5, name: 'CV Kopi' }] },
        'GET /api/resources/vouchers': { data: [{ id: 5, code: 'HEMAT' }] },
        'GET /api/resources/shifts': { data: [{ id: 5 }] },
        'GET /api/resources/items': { data: [{ id: 5, name: 'Teh' }] },
        'GET /api/resources/combos': { data: [combo('Paket Siang', {}), combo('Paket Pagi', choice)] },
      },
    );
    Object.assign(state, { boot: sessionOf({}), storeId: 7, cache: {} });
    const asked: string[] = [];
    globalThis.confirm = (text = '') => asked.push(text) < 0;
    for (const type of ['members', 'suppliers', 'vouchers', 'shifts']) await deleteResource(type, 5);
    assert.deepEqual(asked, [
      'Bima Telaga\n\nDelete this member? It will be retained in the audit trail.\n\n586 points will be lost.',
      'CV Kopi\n\nDelete this supplier? It will be retained in the audit trail.',
      'HEMAT\n\nDelete this voucher? It will be retained in the audit trail.',
      'Delete this shift? It will be retained in the audit trail.',
    ]);
    assert.equal(await deletionLosses('items', [5]), 'These combos can then no longer be sold:\nPaket Siang');
    assert.deepEqual(sent, []);
  });
});
