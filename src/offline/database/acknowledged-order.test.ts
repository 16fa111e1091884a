/*
 * Joins an order made on the device with the service's copy of it, and holds the id mappings from
 * `acknowledgements` and the record from `acknowledgedOrder` to the same pairs of lines. The
 * fixtures are shared, so variants are spread into new objects instead of changing them.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order } from '../../shared/records';
import { acknowledgedOrder, acknowledgements } from './acknowledged-order';

describe("the service's copy of an order that the device made", () => {
  const line = (id: number, more = {}) => ({ id, item_id: 3, quantity: 2, ...more });
  const orderOf = (fields: object) => ({ store_id: 7, update_time: 1, ...fields }) as unknown as Order;
  const local = orderOf({
    id: -12,
    order_number: 'A-1',
    offline_client_id: 'c',
    offline_pending: true,
    local_lan_host: 'main',
    lines: [line(-1), line(-2, { combo_id: 8 })],
  });
  const service = orderOf({
    id: 812,
    order_number: 'S-9',
    update_time: 9000,
    grand_total: 50,
    offline_client_id: 'c',
    lines: [line(11), line(22, { combo_id: 8, item_id: 4 })],
  });

  test('tells its ids and stands under those of the device', () => {
    assert.deepEqual(acknowledgements(local, service), {
      orders: { '-12': 812 },
      order_lines: { '-1': 11, '-2': 22 },
      order_versions: { '-12': 9000 },
    });
    const [change] = acknowledgedOrder(local, service);
    // Strict equality tells an absent key from an undefined one, so no `offline_mutation_id` may
    // appear here: the local order has none.
    assert.deepEqual(change, {
      section: 'data.orders',
      key: '-12',
      value: {
        ...service,
        id: -12,
        server_id: 812,
        order_number: 'A-1',
        server_order_number: 'S-9',
        offline_pending: false,
        local_lan_host: 'main',
        lines: [
          line(-1, { server_id: 11, order_id: -12 }),
          line(-2, { combo_id: 8, item_id: 4, server_id: 22, order_id: -12 }),
        ],
      },
    });
    assert.deepEqual(acknowledgedOrder(local, null), []);
    assert.deepEqual(acknowledgements(null, service), { orders: {}, order_lines: {}, order_versions: {} });
  });

  test('has its lines whatever other registers did to the bill meanwhile', () => {
    // No line of the bill below has the id -7, so 15 can get it back only through this map.
    const known = { '-1': 11, '-7': 15 };
    const bill = { ...local, lines: [line(-1), line(9), line(-2), line(-3, { notes: 'hot' })] } as Order;
    const idsFor = (...lines: object[]) => {
      const order = { ...service, lines } as Order;
      const value = acknowledgedOrder(bill, order, known)[0]!.value as Order;
      const { order_lines } = acknowledgements(bill, order, known);
      // -7 is left out because it comes from `known` and not from a pair, so `order_lines` has no
      // entry for it.
      for (const { id, server_id } of value.lines) if (id < 0 && id > -7) assert.equal(order_lines![id], server_id);
      return value.lines.map(({ id }) => id);
    };
    // In the second case -2 takes 13 as an exact match. -3 finds no line with its note and takes
    // 14 by product alone, while 12 is another item and keeps its id.
    const cases: [what: string, lines: object[], ids: number[]][] = [
      ['added a dish', [line(11), line(9), line(12), line(13, { notes: 'hot' }), line(14)], [-1, 9, -2, -3, 14]],
      ['added one first', [line(11), line(9), line(12, { item_id: 4 }), line(13), line(14)], [-1, 9, 12, -2, -3]],
      ['took one off', [line(9), line(12), line(13, { notes: 'hot' })], [9, -2, -3]],
      ['changed a quantity', [line(11, { quantity: 5 }), line(12, { quantity: 1 })], [-1, -2]],
      ['added one that is known here', [line(11), line(15), line(12)], [-1, -7, -2]],
    ];
    for (const [what, lines, ids] of cases) assert.deepEqual(idsFor(...lines), ids, what);
  });

  test('is refused when it is another one', () => {
    const code = 'LOCAL_ORDER_IDENTITY_CONFLICT';
    for (const fields of [{ id: -5 }, { offline_client_id: 'other' }, { store_id: 8 }])
      assert.throws(() => acknowledgedOrder(local, { ...service, ...fields }), { code }, JSON.stringify(fields));
    // A positive local id counts as the service's own, so it must be equal: 811 is not 812.
    assert.throws(() => acknowledgedOrder({ ...local, id: 811 }, service), { code: 'LOCAL_ORDER_IDENTITY_CONFLICT' });
  });
});
