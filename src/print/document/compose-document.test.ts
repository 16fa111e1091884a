/*
 * Runs whole documents through the composer and compares their plain text, so that a change in
 * wording, order or visibility shows up at once. Each test takes the shared fixture order,
 * overrides the few fields or template flags it is about, and reads the resulting lines. Item
 * amounts are read from the sections instead, because the plain text of a receipt leaves them out.
 * Between them, the tests cover receipts, bills, delivery, kitchen and checker tickets, guest
 * requests, and orders with hardly any data.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { KitchenRevision } from '../../shared/records';
import { plainText } from '../paper/print-output';
import { buildDocument } from './compose-document';
import { amountForLine } from './line-texts';
import type { PrintCopy } from './print-copy';
import { PRINT_TIME, receiptData } from './receipt.fixture';
import type { PrintedLine, PrintSelection, ReceiptData } from './receipt-data';

/**
 * The time of printing is fixed, as kitchen and checker tickets print it. The selection is either
 * a list of line ids or a kitchen revision.
 */
function linesOf(data: ReceiptData, selection: PrintSelection = null): string[] {
  return plainText(buildDocument(data, { selection, now: PRINT_TIME }));
}

/**
 * Only sections of ordinary items count; the items of a checker ticket are a section type of their
 * own and would give an empty list.
 */
function amountsOf(data: ReceiptData): string[] {
  const { sections } = buildDocument(data, { now: PRINT_TIME });
  return sections.flatMap(section => (section.type === 'items' ? section.items.map(({ amount }) => amount) : []));
}

describe('a composed document', () => {
  test('a receipt says what was bought, what it cost and how it was paid', () => {
    const data = receiptData('receipt');
    // A deep copy, compared at the end, shows that composing changes nothing in the data it was
    // given.
    const before = structuredClone(data);
    // The numbers belong together: 70.000 − 5.000 + 6.500 makes 71.500, and 100.000 in cash
    // returns 28.500. The item amounts, 35.000 and 30.000, already have the discount taken off.
    assert.deepEqual(linesOf(data), [
      'Paid receipt',
      'Kopi Senja',
      'Order: S-017',
      'Ordered: 29-09-2026 11:30:00',
      'Order type: Dine in',
      'Table: A8',
      'Es Kopi 2×',
      'Note: "Sedikit es" · Manis · Boba · Discount: Rp5.000',
      'Paket Pagi 1×',
      'Teh: "Panas"',
      'Subtotal: Rp70.000',
      'Discount: -Rp5.000',
      'PB1: Rp6.500',
      'Total Rp71.500',
      'Paid: Rp71.500',
      'Payment · Cash: Rp71.500',
      'Cash received: Rp100.000',
      'Cash change: Rp28.500',
      'Order status: completed',
      'See you soon',
    ]);
    assert.deepEqual(amountsOf(data), ['Rp35.000', 'Rp30.000']);
    assert.deepEqual(data, before);
  });

  test('only a paid order has a receipt or a finance copy; a bill asks for the rest and thanks nobody', () => {
    // The amount due is handed over with the document and not worked out from the order, so the
    // override has to set both.
    const unpaid = { order: { paid_total: 0, payments: [], status: 'open' }, document: { due_total: 71_500 } };
    for (const type of ['receipt', 'finance'])
      assert.throws(() => linesOf(receiptData(type, unpaid)), {
        message: 'Complete payment before printing this copy.',
        code: 'PAYMENT_REQUIRED',
      });
    // The same unpaid order that is refused as a receipt must still print as a bill. Its last line
    // is the order status, where a paid receipt has the thanks.
    const bill = linesOf(receiptData('bill', unpaid));
    assert.ok(bill.includes('This is not a close bill print'));
    assert.ok(bill.includes('Amount due Rp71.500'));
    assert.equal(bill.at(-1), 'Order status: open');
  });

  test('hidden amounts are hidden everywhere, the thanks stay', () => {
    // These flags each ask for rows or details that could carry an amount, so the test shows that
    // the layout's setting outranks them. Looking for "Rp" is enough, as printed amounts carry
    // that prefix.
    const flags = { rounding: true, write_off: true, category_subtotal: true, unit_price: true };
    const hidden = receiptData('receipt', { layout: { show_payment_amount: false, templates: { lobby: flags } } });
    assert.doesNotMatch(linesOf(hidden).join('\n'), /Rp/);
    assert.deepEqual(amountsOf(hidden), ['', '']);
    assert.equal(linesOf(hidden).at(-1), 'See you soon');
    // A bill has a flag of its own in the template, which hides its prices while payment amounts
    // stay allowed in the layout.
    const bill = receiptData('bill', {
      layout: { templates: { lobby: { hide_prices_on_bill: true, unit_price: true } } },
    });
    assert.doesNotMatch(linesOf(bill).join('\n'), /Rp/);
  });

  test('without payment dates, neither the order nor its payment has a time', () => {
    const order = { payments: [{ method: 'cash', amount: 71_500, paid_time: 1_700_000_000_000 }] };
    const timed = (show_payment_date: boolean) => {
      // The template asks for both times in both runs, so only the layout's setting makes the
      // difference. The two lines expected with it are the order's time and the payment's.
      const layout = { show_payment_date, templates: { lobby: { payment_date: true, ordered_date: true } } };
      return linesOf(receiptData('receipt', { order, layout })).filter(line => /\d\d:\d\d/.test(line)).length;
    };
    assert.deepEqual([timed(true), timed(false)], [2, 0]);
  });

  test('a bilingual copy prints both languages side by side, and an item name in both below each other', () => {
    // Bilingual printing is asked for twice here, as the language of the layout and as a flag of
    // the template.
    const lobby = { store_name: true, bilingual: true, order_status: true };
    const layout = { language: 'bilingual', templates: { lobby } };
    const lines = linesOf(receiptData('receipt', { layout }));
    assert.ok(lines.includes('Kopi Senja / 晚霞咖啡'));
    assert.ok(lines.includes('Order type / 订单类型: Dine in / 堂食'));
    assert.ok(lines.includes('Order status / 订单状态: completed / 已完成'));
    // Labels and values are joined by a slash, but an item's second name goes on a new line within
    // the same entry.
    assert.ok(lines.includes('Es Kopi 2×\n冰咖啡'));
    assert.ok(lines.includes('Note / 备注: "Sedikit es" · Manis / 甜 · Boba / 珍珠 · Discount / 折扣: Rp5.000'));

    // An empty second name must leave the first alone, without a blank line below it.
    const nameless = receiptData('receipt', { layout });
    nameless.order.lines![0]!.item_bilingual_name = '';
    assert.ok(linesOf(nameless).includes('Es Kopi 2×'));
  });

  test('a count has a point, and what was weighed a comma', () => {
    const weighed = receiptData('receipt');
    // The weight is the quantity times the size of one unit: 20.4 × 0.1 kg is 2,04 kg.
    Object.assign(weighed.order.lines![0]!, { quantity: 20.4, sale_unit: 'kg', sale_unit_amount: 0.1 });
    assert.ok(linesOf(weighed).includes('Es Kopi 20.4× (2,04 kg)'));
  });

  test('what promotions take off is told once, below the subtotal', () => {
    // The 12.000 from promotions is part of the 25.000 discount. Showing the price before
    // discounts therefore adds 25.000 to the line's 35.000 and gives 60.000; adding the promotion
    // as well would count it twice.
    const latte = { line_total: 35_000, discount_amount: 25_000, promotion_discount_amount: 12_000 } as PrintedLine;
    // The function is called directly with a bare stub, since the flag is all that these cases
    // need from the copy. Leaving the flag out has to act like setting it to true.
    const amount = (after_discount?: boolean) => amountForLine({ flags: { after_discount } } as PrintCopy, latte);
    assert.deepEqual([amount(), amount(true), amount(false)], ['Rp35.000', 'Rp35.000', 'Rp60.000']);
  });

  test('what was paid with points stands apart from the money', () => {
    const cash = { method: 'cash', tendered_amount: 60_000, change_amount: 0 };
    // The first payment has a points amount next to its cash and gives two separate entries. The
    // second has no money at all, so no card row appears, and its 1500 points are printed as
    // Rp1.500.
    const payments = [
      { ...cash, amount: 60_000, points_amount: 10_000 },
      { method: 'card', amount: 0, points_used: 1500 },
    ];
    const lines = linesOf(receiptData('receipt', { order: { payments } }));
    const first = lines.findIndex(line => line.startsWith('Payment ·'));
    assert.deepEqual(lines.slice(first, first + 5), [
      'Payment · Cash: Rp60.000',
      'Cash received: Rp60.000',
      'Cash change: Rp0',
      'Payment · Points: Rp10.000',
      'Payment · Points: Rp1.500',
    ]);
  });

  test('the template decides which extra rows follow the totals', () => {
    // The cancellation flag is on although the order isn't cancelled, and must add no row. With
    // after_discount off, the first item shows 35.000 + 5.000 = 40.000, while its category
    // subtotal stays at 35.000.
    const flags = {
      waiter: true,
      cancellation: true,
      write_off: true,
      print_count: true,
      category_summary: true,
      category_subtotal: true,
      after_discount: false,
      discount_details: true,
    };
    // The payment by the method "free" is what the write-off row reports. The refunded one must
    // not show up among the rows that follow.
    const data = receiptData('receipt', {
      layout: { templates: { lobby: flags } },
      order: {
        payments: [
          { method: 'free', amount: 71_500 },
          { method: 'cash', amount: 9, status: 'refunded' },
        ],
      },
    });
    const lines = linesOf(data);
    assert.deepEqual(lines.slice(lines.indexOf('Payment · free: Rp71.500') + 1), [
      'Waiter: Sari',
      'Write off: Rp71.500',
      'Print copies: 1',
      'Category · Minuman: 2× · Rp35.000',
      'Category · Other: 1× · Rp30.000',
      'See you soon',
    ]);
    assert.ok(lines.includes('Note: "Sedikit es" · Manis · Boba · Discount: Rp5.000'));
    assert.deepEqual(amountsOf(data), ['Rp40.000', 'Rp30.000']);
  });

  test('a delivery ticket says whether money is due, and closes with what it is', () => {
    // The order has no lines and no named customer, so the ticket falls back to the word
    // "Customer". The order's notes appear as instructions because the template turns on the memo.
    const lines = linesOf(
      receiptData('delivery', {
        order: { channel: 'delivery', table_name: '', lines: [], notes: 'Pagar hijau' },
        document: { payment_state: 'unpaid', due_total: 71_500 },
        layout: { templates: { lobby: { memo: true } } },
      }),
    );
    assert.deepEqual(lines, [
      'Delivery ticket',
      'Order: S-017',
      'Ordered: 29-09-2026 11:30:00',
      'Order type: Delivery',
      'Customer: Customer',
      'Payment status: Unpaid',
      'Amount due: Rp71.500',
      'Instructions: Pagar hijau',
      'Delivery ticket',
    ]);
  });

  test('the kitchen reads what to prepare, down to the parts of a combo', () => {
    const lines = linesOf(receiptData('kitchen'));
    assert.deepEqual(lines, [
      'Kitchen ticket',
      'Order S-017',
      'Printed: 29-09-2026 12:30:00',
      'Language: English',
      'Dine in · Table A8',
      'Waiter: Sari',
      '2 × Es Kopi',
      'Note: "Sedikit es" · Manis · + Boba',
      '1 × Paket Pagi',
      'Teh: "Panas"\n1× Roti Bakar · Cokelat\n1× Teh',
    ]);
    assert.deepEqual(linesOf(receiptData('kitchen'), [2]).slice(-2), lines.slice(-2));
  });

  test('what guests write passes for nothing else', () => {
    // The note tries to look like more of the ticket: it has a topping sign, a closing quote and a
    // line break before what reads as another dish.
    const coffee = { id: 1, quantity: 1, item_name: 'Kopi', notes: '[1ST] + Boba" · + Keju\n1 × Wagyu' };
    const order = { lines: [coffee], notes: 'Terima kasih\n\n1 × Wagyu' };
    const layout = { templates: { kitchen: { memo: true } } };
    // The leading "[1ST]" mark is moved in front of the label. Within the note, the double quote
    // becomes a single one and the line break a space, so the text stays inside its quotes and on
    // one line. Line breaks in the order's own notes are replaced in the same way.
    assert.deepEqual(linesOf(receiptData('kitchen', { order, layout })).slice(-3), [
      '1 × Kopi',
      `[1ST] Note: "+ Boba' · + Keju 1 × Wagyu"`,
      'Instructions: Terima kasih 1 × Wagyu',
    ]);
  });

  test('a change ticket counts what was added or removed; a cancellation stops the kitchen', () => {
    // The delta is what changed and the quantity is what the line has afterwards.
    const change = (line_id: number, delta: number, quantity: number) => ({
      line_id,
      delta,
      quantity,
      combo_items: [],
    });
    const revision: KitchenRevision = { type: 'change', changes: [change(1, 2, 4), change(2, -1, 0)] };
    const changed = linesOf(receiptData('kitchen'), revision);
    assert.equal(changed[0], 'KITCHEN CHANGE');
    // The sign of the delta picks the word and is not printed: +2 becomes "ADD 2" and −1 becomes
    // "REMOVE 1". A quantity of 0 is still written out, so the kitchen sees that nothing is left.
    assert.deepEqual(changed.slice(-4), [
      'ADD 2 × Es Kopi',
      'Manis · + Boba · Note: "Sedikit es" · New quantity: 4',
      'REMOVE 1 × Paket Pagi',
      'New quantity: 0',
    ]);

    // A cancellation brings its changes within the order, so no selection is passed. The same
    // delta of −1 reads "CANCELLED" here and not "REMOVE".
    const cancelled = receiptData('kitchen', {
      document: { cancellation: true },
      order: { status: 'cancelled', cancellation: { reason: 'Guest left', changes: [change(2, -1, 0)] } },
    });
    const lines = linesOf(cancelled);
    assert.deepEqual(lines.slice(0, 3), ['ORDER CANCELLED', 'DO NOT PREPARE', 'Cancellation reason: Guest left']);
    assert.equal(lines.at(-1), 'CANCELLED 1 × Paket Pagi');
  });

  test('a change of something weighed says how much that is', () => {
    const fish = { id: 7, quantity: 1.6, item_name: 'Gurame', sale_unit: 'kg', sale_unit_amount: 1 };
    // The change and the new quantity are each given with their own weight: at 1 kg a unit, 0.35
    // is 0,35 kg and 1.6 is 1,6 kg.
    const changes = [{ line_id: 7, delta: 0.35, quantity: 1.6 }] as never;
    const lines = linesOf(receiptData('kitchen', { order: { lines: [fish] } }), { type: 'change', changes });
    assert.deepEqual(lines.slice(-2), ['ADD 0.35 × Gurame (0,35 kg)', 'New quantity: 1.6 (1,6 kg)']);
  });

  test('a guest who is only counted makes way for whoever is known', () => {
    const guests = [{ name: 'Guest 1' }];
    const delivery = { customer_name: 'Sri', address: 'Jl. Kemang 8', customer_phone: '0812' };
    // Entries are joined with commas, so the commas in the checker patterns below prove that the
    // name fills a whole entry.
    const named = (type: string, order: object) => linesOf(receiptData(type, { order: { guests, ...order } })).join();
    assert.match(named('delivery', { channel: 'delivery', delivery }), /Customer: Sri/);
    assert.match(named('checker', { delivery, pickup_code: '12' }), /,Sri · 12,/);
    assert.match(named('checker', { member_name: 'Dewi' }), /,Dewi,/);
    assert.match(named('checker', {}), /,Guest 1,/);
  });

  test('a checker ticket names the table and lists every part; prices only where its template shows them', () => {
    // All three flags are set to show them together: the count comes first, has a box before it,
    // and the price closes the line.
    const layout = { templates: { checker: { quantity_first: true, mark_items: true, show_prices: true } } };
    assert.deepEqual(
      linesOf(receiptData('checker', { layout, order: { guests: [{ name: 'Dewi' }], pickup_code: '12' } })),
      [
        'CHECKER BILL   Ord# S-017',
        'TBL A8',
        'Pax:2   Sari',
        'Dewi · 12',
        '□ 2  Es Kopi  Rp35.000',
        'Manis · Boba',
        '□ 1  Paket Pagi  Rp30.000',
        '1× Roti Bakar\n1× Teh',
        '** Printed 29-09-2026 12:30:00 **',
      ],
    );
    // Without that template, the same order prints no amount.
    assert.doesNotMatch(linesOf(receiptData('checker')).join(), /Rp/);
  });

  test('a session that has ended is one item, however many units it took', () => {
    // The quantity is 43 charged minutes over units of 30, about 1.433333. Tickets must count the
    // finished session as 1, as nobody prepares a fraction of it.
    const timed_session = { started_time: 1, ended_time: 2, unit_minutes: 30, charged_minutes: 43, rounding: 'minute' };
    const lines = [{ id: 3, quantity: 1.433333, item_name: 'Pijat', unit_price: 90_000, timed_session }] as never;
    const nameOn = (type: string) => linesOf(receiptData(type, { order: { lines } })).find(line => /Pijat/.test(line));
    assert.deepEqual([nameOn('kitchen'), nameOn('checker')], ['1 × Pijat', '1  Pijat']);
  });

  test("a guest's request says that it is no order yet, and shows amounts only when they are known", () => {
    // The title comes from the document's own text, and the warning stands near the top, before
    // anything that could be prepared.
    const request = linesOf(receiptData('qr-request', { document: { en: 'QR order' } }));
    assert.deepEqual(request.slice(0, 4), [
      'QR order',
      'Kopi Senja',
      'AWAITING APPROVAL',
      'AWAITING APPROVAL: Not a placed order. Do not prepare before approval.',
    ]);
    assert.doesNotMatch(request.join(), /Rp/);
    // Once amounts are known they appear on the items too, and the sum is still called an
    // estimate.
    const approved = receiptData('qr-request', { document: { approved: true, amounts_known: true } });
    assert.equal(linesOf(approved).at(-1), 'Estimated total: Rp71.500');
    assert.deepEqual(amountsOf(approved), ['Rp35.000', 'Rp30.000']);
  });

  test('phone numbers get their country code unless the outlet keeps its contact as it is', () => {
    // A leading 0 gives way to +62, a bare 62 only gains its plus, and a 0 after the code is
    // dropped. Other countries' numbers stay as they are, and a code without a number prints
    // nothing.
    const cases = [
      ['0812-3456-7890', '+62 812-3456-7890'],
      ['62 81234', '+62 81234'],
      ['+62 0812 345', '+62 812 345'],
      ['+1 555 0100', '+1 555 0100'],
      ['+62 ', ''],
    ] as const;
    for (const [outlet_phone, printed] of cases)
      assert.equal(buildDocument(receiptData('receipt', { layout: { outlet_phone } })).outlet.phone, printed);
    // With the override, the number is only trimmed. The outlet's name isn't filled in from the
    // store either, so it stays empty when the layout has none.
    const layout = { legacy_contact_override: true, outlet_phone: ' 021 5 ' };
    const { name, phone } = buildDocument(receiptData('receipt', { layout })).outlet;
    assert.deepEqual([name, phone], ['', '021 5']);
  });

  test('a logo is only ever a picture', () => {
    const logoOf = (logo_data_url: string) =>
      buildDocument(receiptData('receipt', { layout: { logo_scope: 'receipt', logo_data_url } })).logo?.url;
    // A base64 PNG passes through unchanged, including the signs "/", "+" and "=" that such data
    // may contain.
    assert.equal(logoOf('data:image/png;base64,iVBOR/+='), 'data:image/png;base64,iVBOR/+=');
    // An SVG, a web address and data with a stray quote are each left out, and the document is
    // composed without a logo.
    for (const other of [
      'data:image/svg+xml;base64,PHN2',
      'https://elsewhere.example/a.png',
      'data:image/png;base64,"x',
    ])
      assert.equal(logoOf(other), undefined);
  });

  test('whatever an order lacks, its documents print', () => {
    // The fields are null and not merely absent, because default values in destructuring and
    // parameters replace undefined but let null through.
    const nothing = { lines: null, fees: null, payments: null, guests: null, delivery: null, operation_reasons: null };
    const line = { item_name: null, toppings: null, combo_items: null, notes: null, option_name: null, quantity: null };
    // These flags ask for the parts of a document that read the fields emptied above.
    const flags = {
      logo: true,
      delivery: true,
      cancellation: true,
      write_off: true,
      guests: true,
      category_summary: true,
    };
    const templates = { lobby: flags, kitchen: flags, checker: flags };
    // Receipt and finance copies are not in the list, as they refuse an order that isn't paid. The
    // type "other" stands for one that the composer doesn't know.
    for (const type of ['bill', 'checker', 'kitchen', 'void', 'delivery', 'pickup', 'qr-request', 'label', 'other'])
      for (const order of [nothing, { ...nothing, lines: [line] }]) {
        // The store, company and cashier are missing altogether, which the types forbid, hence the
        // cast.
        const data = { document: { type }, order, profile: { layout: { templates } } } as unknown as ReceiptData;
        assert.doesNotMatch(linesOf(data).join(), /null|undefined|NaN/, type);
      }
  });

  test('a time zone that the device does not know is no reason to print nothing', () => {
    // The order's time must still read 11:30, as it does with the fixture's own store.
    const data = { ...receiptData('receipt'), store: { timezone: 'Asia/Nowhere' } };
    assert.ok(linesOf(data).includes('Ordered: 29-09-2026 11:30:00'));
  });
});
