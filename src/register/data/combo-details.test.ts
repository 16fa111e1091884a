import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { refused } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { useRegisterService } from '../../../tools/testing/register-service';
import type { Combo } from '../../shared/records';
import { beginCacheGenerationKeeping } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { posComboCatalog } from './combo-details';

describe("the combos' details", () => {
  usePage();
  const service = useRegisterService();
  const combos = (count: number) => Array.from({ length: count }, (_, id) => ({ id: id + 1, name: 'Paket' }) as Combo);
  const rows = (ids: string) => ids.split(',').map(id => ({ id: Number(id), items: [], barcodes: [], fee_ids: [5] }));
  // Turns each noted path into the number of ids in its first query value; a path without a query
  // stays as it is.
  const asked = () => service.asked.map(path => path.split('=')[1]?.split(',').length ?? path);

  beforeEach(() => {
    connectAllBut({});
    service.answers['/api/catalog/combo-details'] = (query: URLSearchParams) => ({ data: rows(query.get('ids')!) });
  });

  test('come forty at a time, and only for those that nobody has asked about', async () => {
    await posComboCatalog(combos(40), false);
    assert.deepEqual(asked(), [40]);
    // The first 40 are kept from the call before, so 41 to 80 and 81 alone are asked for, once for
    // both callers.
    const both = await Promise.all([posComboCatalog(combos(81), false), posComboCatalog(combos(81), false)]);
    assert.deepEqual(asked(), [40, 40, 1]);
    assert.ok(both.flat().every(combo => !combo.details_pending && combo.fee_ids![0] === 5));
    assert.equal((await posComboCatalog(combos(82), false, false)).filter(combo => combo.details_pending).length, 1);
  });

  test('are there though another register orders meanwhile', async () => {
    const reading = posComboCatalog(combos(121), false);
    // Keeps no key, so the details must come from what the read itself collected.
    beginCacheGenerationKeeping([]);
    assert.ok((await reading).every(combo => !combo.details_pending));
  });

  test('are all there or none', async () => {
    service.answers['/api/catalog/combo-details'] = { data: rows('1') };
    await assert.rejects(posComboCatalog(combos(2), false), { message: 'Incomplete combo details.' });
  });

  test('come one by one from an older service, without the fees that the person may not see', async () => {
    state.boot = { ...service.boot, permissions: { items: { read: true } } };
    service.answers['/api/catalog/combo-details'] = () => new Response('{}', { status: 404 });
    for (const id of [1, 2]) {
      service.answers[`/api/combos/${id}/items`] = { data: [{ id: 10 * id }] };
      service.answers[`/api/combos/${id}/barcodes`] = {};
    }
    const [first, second] = await posComboCatalog(combos(2), false);
    assert.deepEqual([first!.items, second!.items, second!.fee_ids], [[{ id: 10 }], [{ id: 20 }], []]);
    // Even a forced read skips the batch path now, because the mark in the cache says that it
    // isn't there.
    await posComboCatalog(combos(2), true);
    assert.equal(service.asked.filter(path => path.startsWith('/api/catalog')).length, 1);

    // An empty cache has lost that mark, so the batch path is tried again; a 404 with a code is a
    // real refusal and is passed on.
    state.cache = {};
    service.answers['/api/catalog/combo-details'] = () => refused(404, 'STORE_GONE');
    await assert.rejects(posComboCatalog(combos(2), false), { code: 'STORE_GONE' });
  });
});
