/*
 * Checks when two records count as one bill and which service id a bill has. A table of pairs runs
 * through isSameBill in both directions and through withBills, so matching and merging have to
 * agree. The records hold only the fields that a case needs.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { isSameBill, serviceIdOf, withBills } from './bills';
import type { Order } from './records';

const bill = (fields: Partial<Order>) => fields as Order;

describe('a bill', () => {
  it('is the same under the ids of the register and of the service, but not beside a part that was split off', () => {
    // In the fifth row -5 resolves to 812 through server_id. With both service ids known, 812
    // against 813 decides, and the shared offline_client_id isn't compared.
    const cases: [Partial<Order>, Partial<Order>, boolean][] = [
      [{ id: 812 }, { id: 812 }, true],
      [{ id: -5, server_id: 812 }, { id: 812 }, true],
      [{ id: 812, offline_client_id: 'AB' }, { id: -5, offline_client_id: 'ab' }, true],
      [{ id: 812, offline_client_id: 'ab' }, { id: 813, offline_client_id: 'ab' }, false],
      [{ id: -5, server_id: 812, offline_client_id: 'ab' }, { id: 813, offline_client_id: 'ab' }, false],
      [{ id: -5, offline_client_id: '' }, { id: -6, offline_client_id: '' }, false],
      [{ id: -5 }, { id: -5, server_id: 812 }, true],
      [{ id: -5 }, { id: 812 }, false],
    ];
    for (const [one, other, isSame] of cases) {
      const name = JSON.stringify([one, other]);
      assert.equal(isSameBill(bill(one), bill(other)), isSame, name);
      assert.equal(isSameBill(bill(other), bill(one)), isSame, name);
      assert.equal(withBills([bill(one)], [bill(other)]).length, isSame ? 1 : 2, name);
    }
  });

  it('has no id at the service while that is unknown, or in doubt', () => {
    assert.equal(serviceIdOf({ id: -5 }), undefined);
    assert.equal(serviceIdOf({ id: -5 }, { [-5]: 812 }), 812);
    assert.equal(serviceIdOf({ id: -5, server_id: 812 }, { [-5]: 812 }), 812);
    // Strict equal compares as Object.is does, so NaN matches NaN here; with === it never would.
    assert.equal(serviceIdOf({ id: -5, server_id: 812 }, { [-5]: 900 }), Number.NaN);
  });
});
