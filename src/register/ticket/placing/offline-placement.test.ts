/*
 * Checks what a device makes of a ticket without the service, first from a saved copy and then on
 * a register with its own database. The outer tests call the builder directly and look at the
 * record. The inner ones go through submitOrder, with a bridge that can refuse, report an order as
 * placed already, or answer that the table is taken. What was printed, queued and sent on is
 * collected in arrays that are emptied before a test, so the cases don't lean on one another.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { toasts } from '../../../../tools/testing/main-page';
import { useRegisterDatabase } from '../../../../tools/testing/offline-changes';
import { useOfflineDevice } from '../../../../tools/testing/offline-device';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { money, sum } from '../../../shared/money/money';
import type { LocalPricingRequest, LocalQuote, Order, QueuedOrder, TicketFee } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { buildOfflineLocalOrder } from './offline-order-build';
import { cartOrderPayload } from './order-payload';
import { submitOrder } from './order-placement';
import { finishUnheardOrders } from './unheard-orders';

/**
 * Its first six digits, 7B26AE, come back in the order number of the first test.
 */
const CLIENT = '7b26aec6-723d-4a2b-8f65-e71ac4c3c6cb';
/**
 * The bill that another register has on table 11. It has no member, which decides whether a ticket
 * may join it.
 */
const TABLE_BILL = {
  id: -77,
  offline_client_id: 'other',
  table_id: 11,
  status: 'open',
  member_id: null,
  notes: '',
} as const;

describe('an order that the device makes', () => {
  usePage('<div id="toast-stack"></div>');
  const device = useOfflineDevice();
  let printed: string[];
  let mutations: { url: string; tablePlacement?: unknown }[];
  /** The bills that the device knows. */
  let known: number[];
  // Makes the device say that the bill on the table has been left to a colleague.
  let isLeft: boolean;

  // Runs before the inner tests too, ahead of their own setup, so they start from this same ticket
  // of two lines.
  beforeEach(() => {
    mutations = [];
    known = [TABLE_BILL.id];
    isLeft = false;
    printed = [];
    connectAllBut({
      print: {
        openReceipt: (id, type) => {
          printed.push(`${type} ${id}`);
          return null;
        },
      },
      offline: {
        // Reading a bill from the main register makes it known here, so the bridge can hand it out
        // afterwards.
        readBillOfMain: async id => void known.push(id),
        isLeftToColleague: () => isLeft,
        queueOfflineApiMutation: async (url, { tablePlacement } = {}) => {
          mutations.push({ url, tablePlacement });
          return { data: savedOrder({ ...TABLE_BILL, kitchen_print: { mode: 'offline', line_ids: [] } }) };
        },
      },
    });
    state.boot!.permissions = { orders: { create: true } };
    // Its id is the sales type that the ticket carries below, so the order can be given this name.
    const salesTypes = [{ id: 9, name: 'Makan di sini', channel: 'dine_in', active: 1, status: 'active', fee_ids: [] }];
    const variants = [{ id: 2, item_id: 1, name: 'Besar', is_for_sale: 1 as const }];
    const posData = registerData({ salesTypes: salesTypes as never, variants });
    Object.assign(state, { posData, cashierProfile: posData.cashierProfile, cashierTableOrder: null });
    device.snapshot = { storeId: 7, boot: state.boot, posData } as never;
    // Comes to 66,000 at the ticket's prices: 2 × 18,000 for the coffee and 30,000 for the set.
    state.cart = [
      { item_id: 1, name: 'Kopi susu', quantity: 2, unitPrice: 18_000, variant_id: 2, optionName: 'Besar' },
      { combo_id: 3, name: 'Paket pagi', quantity: 1, unitPrice: 30_000, kitchen_hold: true },
    ];
    // Table and member are strings here, as form fields give them. The order must still find their
    // rows by number, which the names A1 and Laras show in the first test.
    state.cartMeta = { ...emptyCartMeta(), sales_type_id: 9, table_id: '11', member_id: '5' };
    $('#toast-stack')!.textContent = '';
  });
  // The state is shared by whatever else runs in this process, so the ticket and the offline mode
  // are cleared at the end.
  after(() => {
    Object.assign(state, {
      cart: [],
      cartMeta: emptyCartMeta(),
      posData: null,
      cashierProfile: null,
      cartPreview: null,
    });
    Object.assign(state.offlineMode, { active: false, localFirst: false, status: null, snapshot: null });
  });

  test('from a saved copy has the totals that the ticket showed', () => {
    // Five per cent of 66,000 is 3,300, which makes the total 69,300.
    const fee = { fee_type: 'service', calculation: 'percentage', value: 5, base_amount: 66_000, quantity: 1 } as const;
    const fees = [{ ...fee, fee_id: 31, fee_name: 'Servis', amount: 3300, item_bound: 0 }] as unknown as TicketFee[];
    state.cartMeta.promotion_disabled = true;
    // Made after the promotion switch is set, because the preview below is keyed by the payload's
    // exact text.
    const payload = cartOrderPayload();
    const totals = { subtotal: 66_000, fee_total: 3300, grand_total: 69_300, fees };
    state.cartPreview = { key: JSON.stringify(payload), data: totals as never };
    // Still the ninth in UTC.
    const capturedAt = Date.UTC(2026, 2, 9, 19);
    const order = buildOfflineLocalOrder(payload, CLIENT, capturedAt);
    assert.equal(order.order_number, 'OFF-0309-7B26AE');
    // The id is the time in thousandths with up to 999 added, made negative. Dividing by 1000 and
    // rounding up towards zero removes the random part.
    assert.equal(Math.ceil(order.id / 1000), -capturedAt);
    // The first column is the distance from the order's id to the line's, 1 and then 2.
    assert.deepEqual(
      order.lines.map(({ id, category_id, line_total, variant_ids, kitchen_hold }) => [
        ...[order.id - id, category_id, line_total, variant_ids, kitchen_hold],
      ]),
      [
        [1, 4, 36_000, [2], false],
        [2, null, 30_000, [], true],
      ],
    );
    assert.equal(order.promotion_disabled, true);
    const { table_name, sales_type_name, member_name, fee_total, grand_total, outstanding, status } = order;
    assert.deepEqual([table_name, sales_type_name, member_name], ['A1', 'Makan di sini', 'Laras']);
    assert.deepEqual([fee_total, grand_total, outstanding, status], [3300, 69_300, 69_300, 'open']);
    // This fee came with a fee_id and a fee_name but neither an id nor a name, so the fallbacks in
    // the builder are what is tested.
    assert.deepEqual([order.fees[0]!.fee_id, order.fees[0]!.fee_name], [31, 'Servis']);
  });

  test('names the parts of a combo once, for the kitchen, and knows what it costs', () => {
    // Two coffees at a cost of 4,000 give the 8,000 expected at the end.
    const parts = [{ item_id: 1, item_name: 'Kopi susu', quantity: 2 }];
    Object.assign(state.posData!.items[0]!, { cost_price: 4000 });
    globalThis.NalvoComboBuilder = { componentsForLine: () => parts } as never;
    // The ticket's own summary of the set names the same coffee, and the order has to drop it in
    // favour of the parts.
    state.cart = [{ combo_id: 3, name: 'Paket pagi', quantity: 1, unitPrice: 30_000, variantName: '1× Kopi susu' }];
    const [line] = buildOfflineLocalOrder(cartOrderPayload(), CLIENT, 0).lines;
    // Put back before the assertions, so that a failing one doesn't leave the builder in place for
    // later tests.
    globalThis.NalvoComboBuilder = undefined;
    assert.deepEqual([line!.variant_name, line!.combo_items!.map(({ item_name }) => item_name)], ['', ['Kopi susu']]);
    assert.equal(line!.unit_cogs, 8000);
  });

  describe('on a register with its own database', () => {
    useRegisterDatabase(device);
    // What the bridge answers when a ticket is left with it before queueing: whether the order is
    // there already.
    let placed: boolean;
    let tableConflict: object | undefined;
    let queued: QueuedOrder[];

    beforeEach(() => {
      queued = [];
      placed = false;
      tableConflict = undefined;
      // Without this flag a ticket is queued with no question about other bills on its table, and
      // no conflict could come up.
      device.status.sharedTablePlacement = 1;
      // Prices a line from the request's own unit price and adds no fees, so totals can be worked
      // out by hand.
      const quote = ({ lines }: LocalPricingRequest): LocalQuote => {
        const priced = lines.map(line => ({ ...line, line_total: line.unit_price * line.quantity }));
        return {
          grand_total: sum(priced.map(({ line_total }) => line_total)),
          lines: priced,
          promotions: [],
          fees: [],
        } as never;
      };
      globalThis.KuvoLocalPricing = { quote, money };
      Object.assign(globalThis.KuvoLocalPos!, { totals: ({ grand_total }: Order) => ({ grand_total, lines: [] }) });
      const bridge = globalThis.POSBridge! as unknown as Record<string, unknown>;
      const bill = savedOrder(TABLE_BILL);
      // Asked for an order, it gives the table's bill whatever the id, provided the bill is known.
      // Other actions, such as saving the draft, get the placed flag.
      bridge['localPosData'] = async ({ action }: { action: string }) =>
        action === 'order' ? { order: known.includes(bill.id) ? bill : null } : { placed };
      const enqueue = bridge['enqueueOfflineOrder'] as (entry: QueuedOrder) => Promise<object>;
      bridge['enqueueOfflineOrder'] = async (entry: QueuedOrder) => {
        // Copied at this moment and before the call goes on, so an attempt that fails is recorded
        // as well.
        queued.push(structuredClone(entry));
        // The conflict is answered just while the entry offers to share the table. The second try
        // without that offer goes through, which ends the recursion in enqueue.
        return tableConflict && entry.sharedTablePlacement ? { tableConflict } : enqueue(entry);
      };
    });

    test('is recognised when it is placed again, and told what it must come to', async () => {
      // The device may have stored the order although no answer came, so the second press must be
      // recognisable as the same one.
      device.before['enqueueOfflineOrder'] = () => Promise.reject(new Error('No answer.'));
      await submitOrder();
      assert.deepEqual([toasts(), state.cart.length], [['No answer.'], 2]);
      delete device.before['enqueueOfflineOrder'];
      await submitOrder();
      const [first, again] = queued;
      assert.deepEqual([again!.clientId, again!.capturedAt], [first!.clientId, first!.capturedAt]);
      const { localOrder, payload, sharedTablePlacement } = again!;
      const digits = again!.clientId.replaceAll('-', '');
      // Id and number both come from the client id, the id from 13 digits and the number from 12.
      assert.equal(localOrder.id, -Number.parseInt(digits.slice(0, 13), 16));
      assert.equal(localOrder.order_number, `OFF-${digits.slice(0, 12).toUpperCase()}`);
      // The cart's own prices add up to 66,000. The expected 70,000 shows that the quote goes by
      // the prices in the lines it is handed.
      assert.deepEqual([payload._offline!.local_first, payload._offline!.expected!.grand_total], [1, 70_000]);
      assert.deepEqual([sharedTablePlacement, state.cart, state.offlineMode.active], [true, [], false]);
      assert.equal(state.posData!.orders[0]!.id, localOrder.id);
    });

    test('is not made again when the device has it unheard, and what follows it is printed then', async () => {
      device.before['enqueueOfflineOrder'] = () => Promise.reject(new Error('No answer.'));
      state.cashierProfile!.print_rules.auto_item_label_after_place = true;
      await submitOrder();
      assert.deepEqual(printed, []);
      // From here the device says that it has the order, although its answer was lost the first
      // time.
      placed = true;
      await submitOrder();
      assert.deepEqual([queued.length, state.cart], [1, []]);
      assert.ok(toasts().includes('These items are already saved.'));
      // The label was held back until the order was known to be placed. It carries -77 because the
      // bridge hands out that bill for whatever order is asked.
      assert.deepEqual(printed, ['label -77']);
      // Once printed, the order is no longer waiting, so another round prints nothing.
      await finishUnheardOrders();
      assert.equal(printed.length, 1);
    });

    test('waits when something sold out on the ticket, unless the device has it already', async () => {
      const [coffee] = state.posData!.items;
      // Half a portion is left and the ticket wants two. The pattern below takes either decimal
      // sign.
      coffee!.sale_quantity_limit = { remaining: 0.5 };
      await submitOrder();
      assert.match(toasts()[0]!, /^Kopi susu: only 0[.,]5 left\.$/);
      coffee!.is_for_sale = false;
      await submitOrder();
      assert.deepEqual([toasts().at(-1), queued, state.cart.length], ['Kopi susu is sold out.', [], 2]);
      const { items } = state.posData!;
      Object.assign(items[0]!, { is_for_sale: true, sale_quantity_limit: null });
      state.cashierProfile!.behavior.allow_negative_inventory = false;
      Object.assign(items[0]!, { stock_tracking_enabled: true, stock_quantity: 1 });
      // With no earlier orders, the stock of 1 alone stands against the 2 on the ticket.
      state.posData!.orders = [];
      await submitOrder();
      assert.deepEqual([toasts().at(-1), queued], ['Kopi susu: only 1 left.', []], 'in stock');
      items[0]!.stock_quantity = 2;
      const sold = { id: 1, item_id: 1, quantity: 1 };
      // One coffee from a stock of 2 went out inside this set, which leaves 1. The order is still
      // pending, so the stock figure doesn't include it yet.
      const paid = { id: -5, status: 'paid', offline_pending: true, lines: [{ quantity: 1, combo_items: [sold] }] };
      // Neither of these may count: the first isn't pending, and the second has no lines at all,
      // which must not make the sum fail.
      const others = [
        { status: 'paid', lines: [sold] },
        { status: 'open', lines: undefined },
      ];
      state.posData!.orders = [paid, ...others].map(row => savedOrder(row as never));
      await submitOrder();
      assert.deepEqual([toasts().at(-1), queued], ['Kopi susu: only 1 left.', []], 'sold here without a network');
      // 300 g, of which 100 g are sold.
      const weighed = {
        is_weighing_item: true,
        selling_unit: 'g',
        quantity_multiplier: 100,
        stock_unit: 'kg',
      } as const;
      // The ticket's two portions of 100 g need exactly the 200 g that remain, so the coffee
      // passes and the set's part is what stops the order.
      Object.assign(items[0]!, { ...weighed, stock_quantity: 0.3 });
      items.push({ ...items[0]!, id: 50, name: 'Roti', is_for_sale: false });
      state.posData!.combos = [{ id: 3, name: 'Paket pagi', items: [{ id: 31, item_id: 50, quantity: 1 }] }] as never;
      state.cart[1]!.combo_selections = [{ combo_item_id: 31, quantity: 1 }];
      await submitOrder();
      assert.deepEqual([toasts().at(-1), queued], ['Roti is sold out.', []], 'a part of a set');
      // An order that the device already holds must not be refused for stock, so this question has
      // to come before the sold-out check.
      placed = true;
      await submitOrder();
      assert.deepEqual([queued, state.cart], [[], []]);
    });

    test('stays on the ticket once its outlet is closed', async () => {
      const outlet = state.boot!.stores.find(({ id }) => id === state.storeId)!;
      outlet.active = 0;
      await submitOrder();
      // Opened again before the assertions, so that a failure here doesn't close the outlet for
      // the tests after it.
      delete outlet.active;
      assert.match(toasts()[0]!, /^This outlet is closed\./);
      assert.deepEqual([queued, state.cart.length], [[], 2]);
    });

    test("joins the bill that another register opened on the table, if that has the ticket's conditions", async () => {
      tableConflict = { tableId: 11, order: { id: -77, offline_client_id: 'other' } };
      // A lite register hears of it from its main one.
      known = [];
      // The ticket has member 5 and the bill has none, so the items may not join it and the ticket
      // stays whole.
      await submitOrder();
      assert.match(toasts()[0]!, /cannot accept these items automatically/);
      assert.deepEqual([state.cart.length, mutations], [2, []]);
      state.cartMeta.member_id = '';
      await submitOrder();
      const [{ url, tablePlacement }] = mutations as [(typeof mutations)[0]];
      assert.equal(url, '/api/orders/-77/lines');
      // The second entry belongs to the second press, since the refused first press queued just
      // one.
      assert.deepEqual(tablePlacement, { clientId: queued[1]!.clientId, tableId: 11, orderId: -77 });
      assert.deepEqual([state.cart, state.posData!.orders[0]!.id], [[], -77]);
    });

    test('begins a bill of its own where the one on the table was refused to a colleague', async () => {
      tableConflict = { tableId: 11, order: { id: -77, offline_client_id: 'other' } };
      isLeft = true;
      await submitOrder();
      assert.deepEqual([state.cart, mutations], [[], []]);
      // Here one press makes both entries: the first offers to share the table, and the second,
      // without that offer, becomes a bill of its own.
      assert.equal(state.posData!.orders[0]!.id, queued[1]!.localOrder.id);
    });
  });
});
