/*
 * Checks the rules behind a print: when an order is paid, how sizes and languages are settled, how
 * a kitchen print splits into tickets, and how templates and layout combine. The simpler rules are
 * tables of input and expected result. The kitchen and template tests start from `receiptData` and
 * override just the parts that matter to them.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { phrase } from '../document/print-language';
import { receiptData } from '../document/receipt.fixture';
import type { PrintedOrder, PrintProfile } from '../document/receipt-data';
import { printRenderer } from './print-renderer';

const { effectiveLayout, isPaidOrder, kitchenPrintJobs, normalizeFontScale, printLanguages } = printRenderer;

test('whether an order counts as paid', () => {
  // Half a cent short still counts as paid, a whole cent doesn't. A cancelled order is unpaid even
  // with its money in, a total of 0 needs a completed or closed order, and the status "paid" alone
  // doesn't make up for a missing total.
  const cases: [PrintedOrder, boolean][] = [
    [{ grand_total: 100, paid_total: 99.995 }, true],
    [{ grand_total: 100, paid_total: 99.99 }, false],
    [{ grand_total: 100, paid_total: 100, status: 'cancelled' }, false],
    [{ grand_total: 0, status: 'open' }, false],
    [{ grand_total: 0, status: 'completed' }, true],
    [{ grand_total: 0, status: 'open', closed_time: 1 }, true],
    [{ paid_total: 100, status: 'paid' }, false],
  ];
  for (const [order, paid] of cases) assert.equal(isPaidOrder(order), paid, JSON.stringify(order));
});

test('text sizes of a template come in steps of 25 percent', () => {
  // Halfway values go up: 87.5 is 3.5 steps of 25 and becomes 100, 112.5 is 4.5 steps and becomes
  // 125. `Number()` alone would make 0 of a blank or null and 1 of true; they have to give 100
  // like any unreadable value, not a tiny size.
  const cases = [
    [87.5, 100],
    ['112.5', 125],
    [60, 75],
    [260, 200],
    [' ', 100],
    ['big', 100],
    [null, 100],
    [true, 100],
  ];
  for (const [value, scale] of cases) assert.equal(normalizeFontScale(value), scale, String(value));
});

test('terms stand side by side in the languages of the copy, each once', () => {
  // Indonesian and English share the word "Subtotal", so five languages give four terms. An
  // unknown language falls back to Indonesian, and "cancelled" comes back as the key itself.
  const cases: [string, string, string][] = [
    ['order', 'multilingual', 'Pesanan / Order / 订单 / 주문 / 注文'],
    ['subtotal', 'multilingual', 'Subtotal / 小计 / 소계 / 小計'],
    ['qris', 'bilingual', 'QRIS'],
    ['order', 'fr', 'Pesanan'],
    ['cancelled', 'id', 'cancelled'],
  ];
  for (const [key, language, text] of cases) assert.equal(phrase(key, language), text);
});

test('a document prints in one or two languages', () => {
  // The layout's language counts here once the primary language is set to "profile". The last case
  // still expects two copies although both are in the same language.
  const cases: [PrintProfile, string[]][] = [
    [{}, ['id']],
    [{ layout: { language: 'ko' }, print_rules: { print_language_primary: 'profile' } }, ['ko']],
    [
      {
        layout: { language: 'bilingual' },
        print_rules: {
          print_two_language_copies: true,
          print_language_primary: 'profile',
          print_language_secondary: 'ja',
        },
      },
      ['bilingual', 'ja'],
    ],
    [{ layout: { language: 'fr' }, print_rules: { print_two_language_copies: true } }, ['id', 'id']],
  ];
  for (const [profile, languages] of cases)
    assert.deepEqual(printLanguages({ document: {}, order: {}, profile }), languages);
});

describe('the tickets of a kitchen print', () => {
  const printer_route = { print_separately: true, print_total_order: true };
  const linesOf = (data: ReturnType<typeof receiptData>, selection?: number[]) =>
    kitchenPrintJobs(data, selection).map(job => job.data.order.lines!.map(({ id }) => id));

  test('a printer that takes each line by itself gets the whole order first', () => {
    const data = receiptData('kitchen', { profile: { printer_route } });
    assert.deepEqual(linesOf(data), [[1, 2], [1], [2]]);
    // Without lines there is no ticket at all, not even an empty one for the whole order.
    assert.deepEqual(linesOf(receiptData('kitchen', { profile: { printer_route }, order: { lines: [] } })), []);
    assert.deepEqual(linesOf(receiptData('kitchen', { profile: {} })), [[1, 2]]);
  });

  test('what is already a piece, a selection or a cancellation is never split', () => {
    // The same route gives three tickets in the test above, so what keeps it at one here is the
    // mark, the selection or the cancellation.
    const piece = receiptData('kitchen', { profile: { printer_route }, document: { kitchen_segmented: true } });
    assert.equal(linesOf(piece).length, 1);
    assert.equal(linesOf(receiptData('kitchen', { profile: { printer_route } }), [1]).length, 1);
    const cancelled = receiptData('kitchen', {
      profile: { printer_route },
      document: { cancellation: true },
      order: { cancellation: { reason: 'Guest left', changes: [{ line_id: 2 }] } },
    });
    const [job] = kitchenPrintJobs(cancelled);
    assert.deepEqual(job!.selection, { type: 'cancellation', reason: 'Guest left', changes: [{ line_id: 2 }] });
  });
});

test("the template decides over the layout's own switches", () => {
  const layout = { show_address: true, logo_scope: 'none', font_size: 'small', language: 'fr' } as const;
  // The lobby template doesn't name the address, which turns it off although the layout shows it.
  // Its `logo` lifts the layout's "none" to "store", while font size and language pass through.
  const lobby = effectiveLayout(receiptData('bill', { layout: { ...layout, templates: { lobby: { logo: true } } } }));
  assert.deepEqual(
    [lobby.show_address, lobby.logo_scope, lobby.font_size, lobby.language],
    [false, 'store', 'small', 'fr'],
  );
  // A void takes the kitchen template. The address stays as the layout has it, `store_name` has no
  // effect, `large_font` beats "small", and the language given as an argument beats the layout's.
  const kitchen = effectiveLayout(
    receiptData('void', { layout: { ...layout, templates: { kitchen: { store_name: true, large_font: true } } } }),
    'ja',
  );
  assert.deepEqual(
    [kitchen.show_address, kitchen.show_store_name, kitchen.logo_scope, kitchen.font_size, kitchen.language],
    [true, false, 'none', 'large', 'ja'],
  );
  const templates = { lobby: { bilingual: true }, checker: { show_prices: true } };
  const checker = printRenderer.buildDocument(receiptData('checker', { layout: { templates } }));
  // The comma in the pattern comes from `join()`, so the Chinese name has to start the line after
  // the price.
  assert.match(printRenderer.plainText(checker).join(), /Es Kopi.*Rp35\.000,冰咖啡/);
});
