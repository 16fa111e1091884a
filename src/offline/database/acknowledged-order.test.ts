import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order } from '../../shared/records';
import { acknowledgedOrder, acknowledgements } from './acknowledged-order';

describe("the service's copy of an order that the device made", () => {
  const line = (id: number, more = {}) => ({ id, item_id: 3, quantity: 2, ...more });
  const orderOf = (fields: object) => ({ store_id: 7, update_time: 1, ...fields }) as unknown as Order;
  const local = orderOf({
    ...{ id: -12, order_number: 'A-1', offline_client_id: 'c', offline_pending: true, local_lan_host: 'main' },
    lines: [line(-1), line(-2, { combo_id: 8 })],
  });
  const service = orderOf({
    ...{ id: 812, order_number: 'S-9', update_time: 9000, grand_total: 50, offline_client_id: 'c' },
    lines: [line(11), line(22, { combo_id: 8, item_id: 4 })],
  });

  test('tells its ids and stands under those of the device', () => {
    assert.deepEqual(acknowledgements(local, service), {
      orders: { '-12': 812 },
      order_lines: { '-1': 11, '-2': 22 },
      order_versions: { '-12': 9000 },
    });
    const [change] = acknowledgedOrder(local, service);
    assert.deepEqual(change, {
      section: 'data.orders',
      key: '-12',
      value: {
        ...service,
        ...{ id: -12, server_id: 812, order_number: 'A-1', server_order_number: 'S-9' },
        ...{ offline_pending: false, local_lan_host: 'main' },
        lines: [
          line(-1, { server_id: 11, order_id: -12 }),
          line(-2, { combo_id: 8, item_id: 4, server_id: 22, order_id: -12 }),
        ],
      },
    });
    assert.deepEqual(acknowledgedOrder(local, null), []);
    assert.deepEqual(acknowledgements(null, service), { orders: {}, order_lines: {}, order_versions: {} });
  });

  test('is refused when it is another one', () => {
    const others: [fields: object, code: string][] = [
      [{ lines: [line(11)] }, 'LOCAL_LINE_IDENTITY_CONFLICT'],
      [{ lines: [line(11, { quantity: 1 }), service.lines[1]] }, 'LOCAL_LINE_IDENTITY_CONFLICT'],
      [{ lines: [line(11, { item_id: 4 }), service.lines[1]] }, 'LOCAL_LINE_IDENTITY_CONFLICT'],
      [{ lines: [line(0), service.lines[1]] }, 'LOCAL_LINE_IDENTITY_CONFLICT'],
      [{ id: -5 }, 'LOCAL_ORDER_IDENTITY_CONFLICT'],
      [{ offline_client_id: 'other' }, 'LOCAL_ORDER_IDENTITY_CONFLICT'],
      [{ store_id: 8 }, 'LOCAL_ORDER_IDENTITY_CONFLICT'],
    ];
    for (const [fields, code] of others)
      assert.throws(() => acknowledgedOrder(local, { ...service, ...fields }), { code }, JSON.stringify(fields));
    assert.throws(() => acknowledgedOrder({ ...local, id: 811 }, service), { code: 'LOCAL_ORDER_IDENTITY_CONFLICT' });
  });
});
