/*
 * Declines every deletion it starts: confirm is a stub that notes the question and answers no,
 * while session and cache are filled by hand. What is left to check is the wording for a row with
 * a name, one with only a code and one that isn't loaded, and that no request went out.
 */
import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { state } from '../../../shell/state';
import { deleteResource } from './resource-delete';

describe('the question before a deletion', () => {
  usePage(MAIN_PAGE);
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  test('names the record, and reads nothing for it', async t => {
    connectSubsystems();
    const sent = answerRequests(t, {});
    const cache = {
      'suppliers:7:': [{ id: 5, name: 'CV Kopi' }],
      'vouchers:7:': [{ id: 5, code: 'HEMAT' }],
    };
    Object.assign(state, { boot: sessionOf({}), storeId: 7, cache });
    const asked: string[] = [];
    // push returns the new length, at least 1, so the comparison is false and each question counts
    // as refused.
    globalThis.confirm = (text = '') => asked.push(text) < 0;
    for (const type of ['suppliers', 'vouchers', 'shifts']) await deleteResource(type, 5);
    assert.deepEqual(asked, [
      'CV Kopi\n\nDelete this supplier? It will be retained in the audit trail.',
      'HEMAT\n\nDelete this voucher? It will be retained in the audit trail.',
      'Delete this shift? It will be retained in the audit trail.',
    ]);
    assert.deepEqual(sent, []);
  });
});
