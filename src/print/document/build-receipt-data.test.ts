import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { CashierProfile, KitchenRevision, Order, PrinterDevice } from '../../shared/records';
import { buildReceiptData, type DocumentRequest, type ReceiptSource } from './build-receipt-data';

const KITCHEN: PrinterDevice = {
  id: 'kitchen',
  name: 'Dapur',
  type: 'lan',
  host: '10.0.0.21',
  paper_width: '58',
  sound_after_print: true,
};
const LABELS: PrinterDevice = {
  id: 'labels',
  name: 'Label',
  type: 'usb',
  printer_language: 'tspl',
  label_size: '60x40',
};

const PROFILE = {
  behavior: { priority_order_memo: true },
  print_rules: { paper_footer_mm: 20 },
  printers: {
    devices: [KITCHEN, LABELS],
    lobby: [{ id: 'p1', printer_id: 'counter', name: 'Kasir', type: 'builtin' }],
    kitchen: [{ id: 'p2', printer_id: 'kitchen', plan_name: 'Makanan', copies: 2, print_separately: true }],
    label: [{ id: 'p3', printer_id: 'labels' }],
    kitchen_option_routes: [{ id: 'p4', printer_id: 'kitchen', option_ids: [5] }],
  },
} as unknown as CashierProfile;

const OPEN = {
  id: 9,
  store_id: 7,
  order_number: 'S-9',
  status: 'open',
  channel: 'dine_in',
  grand_total: 50_000,
  paid_total: 20_000,
  lines: [
    { id: 1, item_id: 11, kitchen_hold: true, option_id: 5 },
    { id: 2, item_id: 11, option_id: 5 },
    { id: 3, combo_id: 12 },
  ],
  payments: [
    { id: 1, method: 'card', amount: 10_000, card_last6: '123456' },
    { id: 2, status: 'refunded', amount: 1 },
    { id: 3, amount: 5_000, exclude_receipt: true },
    { id: 4, amount: 5_000, exclude_receipt: true, receivable_account_id: 8 },
  ],
} as unknown as Order;
const PAID = { ...OPEN, status: 'completed', paid_total: 50_000 } as Order;
const CANCELLED = {
  ...OPEN,
  status: 'cancelled',
  cancellation: { reason: 'Guest left', changes: [{ line_id: 2, option_id: 5 }, { line_id: 3 }] },
} as unknown as Order;

function build(order: Order, request: DocumentRequest, more: Partial<ReceiptSource> = {}) {
  return buildReceiptData(
    {
      order,
      store: { id: 7, name: 'Senja' },
      company: { name: 'PT Senja' },
      user: { id: 3, name: 'Sari' },
      cashierProfile: PROFILE,
      items: [{ id: 11, bilingual_name: '炒饭' }],
      combos: [{ id: 12, bilingual_name: '套餐' }],
      ...more,
    },
    request,
  );
}

describe('print data made on the register', () => {
  test('lines name their category, and the one below it', () => {
    const categories = [
      { id: 1, name: 'Minuman' },
      { id: 2, name: 'Kopi', parent_category_id: 1 },
    ];
    const lines = [{ category_id: 2 }, { category_id: 1 }, { category_id: 9 }, { category_name: 'Lain' }];
    const { order } = build({ ...OPEN, lines } as unknown as Order, { type: 'bill' }, { categories } as never);
    assert.deepEqual(
      order.lines!.map(line => [line.category_name, line.subcategory_name]),
      [
        ['Minuman', 'Kopi'],
        ['Minuman', undefined],
        [undefined, undefined],
        ['Lain', undefined],
      ],
    );
  });

  test('each document needs an order that may have it', () => {
    const refusals: [string, Order, string][] = [
      ['menu', OPEN, 'Print document type is invalid.'],
      ['toString', OPEN, 'Print document type is invalid.'],
      ['receipt', CANCELLED, 'Cancelled orders cannot be printed.'],
      ['kitchen-cancellation', OPEN, 'A recorded cancellation is required for this ticket.'],
      ['void', OPEN, 'Only cancelled orders have void tickets.'],
      [' Receipt ', OPEN, 'Complete payment first.'],
      ['finance', OPEN, 'Complete payment first.'],
      ['', PAID, 'Order is already fully paid.'],
      ['kitchen', { ...OPEN, kitchen_payment_required: 1 }, 'Complete payment first.'],
      ['delivery', OPEN, 'Delivery tickets are only available for delivery orders.'],
      ['pickup', OPEN, 'Pickup tickets are only available for pickup orders.'],
    ];
    for (const [type, order, message] of refusals) assert.throws(() => build(order, { type }), { message }, type);
    for (const [type, order] of [
      ['void', CANCELLED],
      ['checker', OPEN],
      ['receipt', PAID],
    ] as const)
      assert.equal(build(order, { type }).document.type, type);
  });

  test('the kitchen reads the number of its first ticket, guests that of the service', () => {
    const numbers = { order_number: 'SO-7', local_order_number: 'OFF-4F13' };
    const cases: [Order, type: string, number: string][] = [
      [OPEN, 'kitchen', 'OFF-4F13'],
      [CANCELLED, 'kitchen-cancellation', 'OFF-4F13'],
      [OPEN, 'bill', 'SO-7'],
    ];
    for (const [order, type, number] of cases)
      assert.equal(build({ ...order, ...numbers }, { type }).order.order_number, number, type);
  });

  test('a ticket takes the lines that it is asked for, and the kitchen none that is held', () => {
    const linesOf = (type: string, lineIds: number[] = []) =>
      build(OPEN, { type, lineIds }).order.lines!.map(({ id }) => id);
    assert.deepEqual(linesOf('kitchen'), [2, 3]);
    assert.deepEqual(linesOf('kitchen', [1, 2]), [2]);
    assert.deepEqual(linesOf('checker', [1, 2]), [1, 2]);
    assert.equal(build(OPEN, { type: 'kitchen', lineIds: [2] }).document.kitchen_segmented, true);
    const cancelled = build(CANCELLED, { type: 'kitchen-cancellation', lineIds: [3] });
    assert.deepEqual(cancelled.order.cancellation!.changes, [{ line_id: 3 }]);
    assert.deepEqual([cancelled.document.type, cancelled.document.payment_state], ['kitchen', 'cancelled']);
  });

  test('names come in both languages, payments without secrets, and the saved order stays as it was', () => {
    const before = JSON.stringify(OPEN);
    const { order, document, company } = build(OPEN, { type: 'bill' });
    assert.deepEqual(
      order.lines!.map(line => line.item_bilingual_name),
      ['炒饭', '炒饭', '套餐'],
    );
    // An empty one would keep the line's own Chinese name off the paper.
    assert.equal(build(OPEN, { type: 'bill' }, { items: [] }).order.lines![0]!.item_bilingual_name, undefined);
    assert.deepEqual(
      order.payments!.map(({ id }) => id),
      [1, 4],
    );
    assert.doesNotMatch(JSON.stringify(order), /123456/);
    assert.deepEqual([document.payment_state, document.due_total], ['partially_paid', 30_000]);
    assert.deepEqual([company!.legal_name, company!.brand_name], ['PT Senja', 'Senja']);
    assert.equal(JSON.stringify(OPEN), before);
  });

  test('a document goes to the printer of its plan', () => {
    const kitchen = build(OPEN, { type: 'kitchen' }).profile!;
    assert.deepEqual(
      [kitchen.printer_device!.host, kitchen.printer!.mode, kitchen.printer!.copies, kitchen.layout!.paper_width],
      ['10.0.0.21', 'lan', 2, '58'],
    );
    assert.equal(kitchen.printer_device!.sound_after_print, true);
    assert.deepEqual(kitchen.printer_route, {
      id: 'p2',
      name: 'Makanan',
      print_separately: true,
      print_total_order: false,
    });
    const bill = build(OPEN, { type: 'bill' }, { receiptProfile: { printer: { copies: 3 } } }).profile!;
    assert.deepEqual([bill.printer_device!.type, bill.printer!.copies, bill.layout!.paper_width], ['builtin', 3, '80']);
    assert.equal(bill.priority_order_memo, true);
    const small = { ...PROFILE, printers: { ...PROFILE.printers, lobby: [{ ...KITCHEN, id: 'p1' }] } };
    assert.equal(build(OPEN, { type: 'bill' }, { cashierProfile: small }).profile!.layout!.paper_width, '58');
    // Without its language, a label printer would print the commands of another one.
    assert.equal(build(OPEN, { type: 'label' }).profile!.printer_device!.printer_language, 'tspl');
    assert.throws(() => build(OPEN, { type: 'kitchen', routeId: 'gone' }), /no longer available/);
  });

  test('a plan by option narrows the ticket to what it takes', () => {
    const narrowed = build(OPEN, { type: 'kitchen', routeId: 'p4' });
    assert.deepEqual(
      narrowed.order.lines!.map(({ id }) => id),
      [2],
    );
    const selection: KitchenRevision = { type: 'change', changes: [{ line_id: 2, option_id: 5 }, { line_id: 3 }] };
    const changed = build({ ...OPEN, lines: [] }, { type: 'kitchen', routeId: 'p4', selection });
    assert.deepEqual(changed.document.kitchen_revision_line_ids, [2]);
    const none = /No kitchen print plan matches these items/;
    assert.throws(() => build(OPEN, { type: 'kitchen', routeId: 'p4', lineIds: [3] }), none);
  });

  test('checker copies are one to three', () => {
    const copies = (wanted?: number) =>
      build(OPEN, { type: 'checker' }, { receiptProfile: { layout: { templates: { checker: { copies: wanted! } } } } })
        .profile!.printer!.copies;
    assert.deepEqual([copies(7), copies(0), copies(undefined)], [3, 1, 1]);
  });
});
