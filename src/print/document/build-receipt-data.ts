import { deepCopy } from '../../shared/deep-copy';
import { isPaidOrder } from '../../shared/printing/paid-order';
import type {
  CashierProfile,
  Category,
  Company,
  KitchenRevision,
  Order,
  PrintPlan,
  Store,
  User,
} from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';
import { tr } from '../../shell/texts/language';
import { kitchenPrinterMatches, type RoutedLine } from '../kitchen/kitchen-route-rule';
import { KITCHEN_CANCELLATION, requireDocument } from './document-checks';
import { destinationOf, documentProfile, planOf } from './document-profile';
import { offlinePrintTitles } from './document-titles';
import type {
  DocumentHead,
  PrintedLine,
  PrintedOrder,
  PrintedPayment,
  ReceiptData,
  ReceiptProfile,
} from './receipt-data';

/** What is known of the outlet and of the person who prints. */
export interface ReceiptSource {
  order: Order;
  store: Partial<Store>;
  company: Partial<Company>;
  user: Partial<User>;
  cashierProfile: CashierProfile;
  receiptProfile?: ReceiptProfile | null | undefined;
  branding?: ReceiptData['logos'] | null | undefined;
  /** For names in a second language, and for the categories of kitchen plans. */
  items?: readonly { id: number; bilingual_name?: string }[] | undefined;
  combos?: readonly { id: number; bilingual_name?: string }[] | undefined;
  categories?: readonly Category[] | undefined;
}

/** Which document, and how much of the order it takes. */
export interface DocumentRequest {
  type?: string | undefined;
  /** Empty for all. */
  lineIds?: readonly (number | string)[] | undefined;
  /** The print plan; without it the first that fits. */
  routeId?: string | null | undefined;
  selection?: KitchenRevision | null | undefined;
}

/** Everything about one document of an order; fails with the reason when the order may not have it. */
export function buildReceiptData(source: ReceiptSource, request: DocumentRequest): ReceiptData {
  const type =
    String(request.type ?? '')
      .trim()
      .toLowerCase() || 'bill';
  requireDocument(type, source.order);
  const selected = new Set(request.lineIds?.map(Number));
  const order = printedOrder(type, source, selected);
  const plan = planOf(source.cashierProfile.printers, type, String(request.routeId ?? ''));
  const revisionLines = plan && 'option_ids' in plan ? narrow(type, order, plan, source, selected, request) : undefined;
  return {
    company: companyOf(source),
    store: storeOf(source.store),
    cashier: cashierOf(source),
    order,
    document: headOf(type, source.order, selected.size > 0, revisionLines),
    profile: documentProfile(type, source.receiptProfile, source.cashierProfile, plan),
    logos: source.branding ?? { company: null, store: source.store.logo_url ? { url: source.store.logo_url } : null },
  };
}

/** A copy of the order with the lines and payments that the document shows. */
function printedOrder(type: string, source: ReceiptSource, selected: Set<number>): PrintedOrder {
  const order: PrintedOrder = deepCopy(source.order);
  const isChosen = (id: unknown) => !selected.size || selected.has(Number(id));
  order.lines = (order.lines ?? [])
    .filter(line => isChosen(line.id) && !(type === 'kitchen' && line.kitchen_hold))
    .map(line => {
      const sold = line.combo_id
        ? source.combos?.find(({ id }) => sameId(id, line.combo_id))
        : source.items?.find(({ id }) => sameId(id, line.item_id));
      const item_bilingual_name = line.item_bilingual_name ?? sold?.bilingual_name;
      return { ...line, ...categoryNames(line, source.categories), item_bilingual_name };
    });
  if (type === KITCHEN_CANCELLATION)
    order.cancellation!.changes = order.cancellation!.changes.filter(({ line_id }) => isChosen(line_id));
  // The kitchen knows the order by the number on its first ticket.
  if (order.local_order_number && destinationOf(type) !== 'lobby') order.order_number = order.local_order_number;
  order.payments = (order.payments ?? []).filter(isShown).map(({ card_last6: _secret, ...payment }) => payment);
  return order;
}

/** Orders keep no more than the category's id. One below another counts as a subcategory of that. */
function categoryNames(
  { category_id, category_name, subcategory_name }: PrintedLine,
  categories: readonly Category[] = [],
): Pick<PrintedLine, 'category_name' | 'subcategory_name'> {
  const own = categories.find(({ id }) => sameId(id, category_id));
  const above = own && categories.find(({ id }) => sameId(id, own.parent_category_id));
  const names = {
    category_name: category_name || (above ?? own)?.name,
    subcategory_name: subcategory_name || (above && own?.name),
  };
  return Object.fromEntries(Object.entries(names).filter(([, name]) => name));
}

/** A sale on credit shows even when its method is left out of receipts: it is the customer's debt. */
function isShown(payment: PrintedPayment): boolean {
  const onCredit = payment.receivable_account_id || payment.receivable_account_name;
  return (!payment.status || payment.status === 'paid') && (!payment.exclude_receipt || !!onCredit);
}

/** Leaves what an option plan takes. For kitchen changes it answers their lines, as the order may have lost them. */
function narrow(
  type: string,
  order: PrintedOrder,
  plan: PrintPlan,
  { categories }: ReceiptSource,
  selected: Set<number>,
  { selection }: DocumentRequest,
): number[] | undefined {
  const isTaken = (line: RoutedLine) => kitchenPrinterMatches(plan, line, categories);
  order.lines = order.lines!.filter(isTaken);
  let left: readonly unknown[] = order.lines;
  if (type === KITCHEN_CANCELLATION) {
    order.cancellation!.changes = order.cancellation!.changes.filter(isTaken);
    left = order.cancellation!.changes;
  }
  let changed: number[] | undefined;
  if (selection?.type === 'change') {
    const isChosen = (id: number) => !selected.size || selected.has(id);
    changed = selection.changes
      .filter(isTaken)
      .map(({ line_id }) => Number(line_id))
      .filter(isChosen);
    left = changed;
  }
  if (!left.length)
    throw new Error(tr('No kitchen print plan matches these items. Check the kitchen printer settings.'));
  return changed;
}

function headOf(type: string, order: Order, isPartial: boolean, revisionLines: number[] | undefined): DocumentHead {
  const cancellation = type === KITCHEN_CANCELLATION;
  const printedType = cancellation ? 'kitchen' : type;
  const paid = Number(order.paid_total || 0);
  const state = isPaidOrder(order) ? 'paid' : paid > 0 ? 'partially_paid' : 'unpaid';
  return {
    type: printedType,
    cancellation,
    kitchen_segmented: printedType === 'kitchen' && isPartial,
    ...(revisionLines && { kitchen_revision_line_ids: revisionLines }),
    ...(offlinePrintTitles[printedType] ?? offlinePrintTitles['receipt']),
    payment_state: cancellation ? 'cancelled' : state,
    due_total: cancellation ? 0 : Math.max(0, Number(order.grand_total || 0) - paid),
  };
}

function companyOf({ company, store }: ReceiptSource): ReceiptData['company'] {
  const { id, legal_name, brand_name, phone = '', email = '', npwp_number = '' } = company;
  return {
    id: id ?? store.company_id,
    legal_name: legal_name || company.name || '',
    brand_name: brand_name || store.name || '',
    phone,
    email,
    npwp_number,
  };
}

function storeOf(store: Partial<Store>): ReceiptData['store'] {
  const { id, name, name_zh, name_ko, name_ja, address = '', phone = '', email = '', timezone, currency } = store;
  return {
    id: Number(id),
    name: name || 'Store',
    ...(name_zh && { name_zh }),
    ...(name_ko && { name_ko }),
    ...(name_ja && { name_ja }),
    address,
    phone,
    email,
    timezone: timezone || DEFAULT_TIME_ZONE,
    currency: currency || 'IDR',
  };
}

function cashierOf({ order, user }: ReceiptSource): ReceiptData['cashier'] {
  const name = order.staff_name || user.name || 'Cashier';
  return { id: user.id, name, employee_number: user.employee_number ?? '' };
}
