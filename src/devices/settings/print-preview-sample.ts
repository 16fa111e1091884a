/*
 * Makes a sample receipt, bill, kitchen ticket or checker from fixed order data, and hands such
 * documents to a receipt page in a frame. Names and address come from the given company and the
 * current outlet, with plain fallbacks, so a preview works before they are filled in. Delivery
 * depends on a per-frame record: until the frame has loaded, the newest document waits there, and
 * afterwards documents are posted at once.
 */
import type { PrintedLine, PrintedOrder, PrintProfile, ReceiptData } from '../../print';
import { deepCopy } from '../../shared/deep-copy';
import { PREVIEW_DATA } from '../../shared/printing/print-hand-off';
import { currentStore } from '../../shell/current-outlet';
import { state } from '../../shell/state';
import { print } from '../../subsystems';

/** A document to try a receipt design on: one member, two plates, every kind of note. */
export function sharedPrintPreviewData(
  profile: PrintProfile,
  branding: ReceiptData['logos'] | null,
  company: ReceiptData['company'] | null,
  type = 'receipt',
): ReceiptData {
  const { boot, storeId } = state;
  const store = currentStore();
  const isBill = type === 'bill';
  const now = Date.now();
  // Kitchen and bill have titles of their own; other types, such as checker, take the receipt's.
  const title = print.offlinePrintTitles[type === 'kitchen' || isBill ? type : 'receipt']!;
  // Names use `||`, so an empty one falls through to the next source, while `??` lets an empty
  // legal name stay empty. For a bill the last spread in the order has to come after the payments
  // it replaces: nothing is paid and 55,000 is due.
  return {
    profile: deepCopy(profile),
    logos: branding ?? {},
    company: {
      id: company?.id ?? boot?.company?.id ?? 1,
      brand_name: company?.brand_name || boot?.company?.brand_name || store?.name || 'Outlet',
      legal_name: company?.legal_name ?? '',
    },
    store: {
      ...store,
      id: store?.id ?? storeId ?? 0,
      name: store?.name || 'Outlet',
      address: store?.address || 'Outlet address',
      timezone: store?.timezone || 'Asia/Jakarta',
      currency: store?.currency || 'IDR',
    },
    cashier: { id: boot?.user.id ?? 1, name: boot?.user.name || 'Cashier' },
    document: { type, ...title, payment_state: isBill ? 'unpaid' : 'paid', due_total: isBill ? ORDER.grand_total : 0 },
    order: {
      ...ORDER,
      create_time: now,
      payments: ORDER.payments.map(payment => ({ ...payment, paid_time: now })),
      ...(isBill && { payments: [], paid_total: 0, status: 'open' }),
    },
  };
}

/**
 * The sums agree: 2 × 25,000 is the line total of 50,000, and with 5,000 tax the order below comes
 * to the 55,000 paid in cash.
 */
const LINE: PrintedLine = {
  id: 1,
  quantity: 2,
  unit_price: 25_000,
  line_total: 50_000,
  discount_amount: 0,
  item_name: 'Sample food',
  item_name_zh: '示例餐点',
  item_name_ko: '샘플 음식',
  item_name_ja: 'サンプル料理',
  option_name: 'Regular',
  variant_name: 'Spicy',
  variant_name_zh: '辣',
  variant_name_ko: '매운맛',
  variant_name_ja: '辛口',
  category_name: 'Food',
  toppings: [{ name: 'Extra vegetables', name_zh: '加蔬菜', name_ko: '야채 추가', name_ja: '野菜追加' }] as NonNullable<
    PrintedLine['toppings']
  >,
  notes: 'No onion',
};

/**
 * Each document gets its own top level of this order, but the spread is shallow and `lines` stays
 * shared, so callers may replace fields such as `channel` but must not edit a line.
 */
const ORDER = {
  id: 0,
  order_number: 'SO-20260929-0001',
  channel: 'dine_in',
  table_name: 'A-08',
  guest_count: 2,
  member_name: 'Sample Member',
  guests: [{ name: 'Sample Member' }],
  notes: 'Less sugar · No peanuts',
  lines: [LINE],
  payments: [{ method: 'cash', payment_method_name: 'Cash', amount: 55_000, points_used: 0 }],
  subtotal: 50_000,
  discount_total: 0,
  tax_total: 5000,
  fee_total: 0,
  tip_total: 0,
  grand_total: 55_000,
  paid_total: 55_000,
  status: 'paid',
} satisfies PrintedOrder;

/** What a frame shows next; nothing is left once it has loaded. */
const waiting = new WeakMap<HTMLIFrameElement, ReceiptData | null>();

/** Shows a document in the receipt page of a frame, which may still be loading. */
export function updateSharedPrintPreview(frame: HTMLIFrameElement | null, data: ReceiptData): void {
  if (!frame) return;
  // A frame has three states here: no entry means not seen yet, a document means still loading,
  // and null means loaded and ready for posting.
  if (waiting.get(frame) === null) {
    send(frame, data);
    return;
  }
  // Has to be asked before `set`, which makes the entry exist. Later calls during loading just
  // replace the document, so one listener sends the newest.
  const isFirst = !waiting.has(frame);
  waiting.set(frame, data);
  if (!isFirst) return;
  const onLoad = () => {
    send(frame, waiting.get(frame)!);
    waiting.set(frame, null);
  };
  frame.addEventListener('load', onLoad, { once: true });
}

function send(frame: HTMLIFrameElement, data: ReceiptData): void {
  // With this target origin the browser delivers the message only while the frame shows a page of
  // the same origin.
  frame.contentWindow?.postMessage({ type: PREVIEW_DATA, data }, location.origin);
}
