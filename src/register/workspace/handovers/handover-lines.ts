/*
 * Builds the paper version of a saved handover as a flat list of report lines: plain strings, left
 * and right pairs, centred titles and rules. `printLines` prepares the formatters once, writes the
 * header, then runs the builder of each chosen section and joins the results. The builders take
 * their figures from the record and summary and change neither. Totals are printed as saved, not
 * added up again from the rows.
 */
import type {
  CategoryStatsNode,
  HandoverBookkeeping,
  HandoverRecord,
  HandoverSummary,
  StatisticRow,
} from '../../../shared/records';
import { billedLabel } from '../../../shared/reports/billed-label';
import type { ReportLine } from '../shift-report/shift-report-lines';
import {
  counted,
  DEEPEST,
  type FigureTexts,
  figureTexts,
  type HandoverTexts,
  isReversed,
  optionOf,
  statisticsOf,
} from './handover-figures';

export interface HandoverPaperTexts extends HandoverTexts {
  storeName?: string;
  /** Now when missing. */
  printedAt?: number;
}

/** The chosen sections of a saved handover, for paper. */
export function printLines(
  record: HandoverRecord,
  summary: HandoverSummary,
  chosen: readonly string[],
  texts: HandoverPaperTexts,
): ReportLine[] {
  const say = figureTexts(texts);
  // Builders are stored as functions so that a section left out is never built. The order of the
  // keys is the order on paper, whatever the order of `chosen`.
  const printed: Record<string, () => ReportLine[]> = {
    sales: () => salesLines(summary, say),
    sales_details: () => detailLines(record, summary, say),
    payments: () => paymentLines(summary, texts, say),
    // Without saved bookkeeping even the heading is dropped, so the paper does not suggest that
    // nothing was booked.
    bookkeeping: () => (summary.bookkeeping ? bookLines(summary.bookkeeping, say) : []),
    items: () => [
      ...statisticBlock('Item sales', summary.details?.items, say),
      ...statisticBlock('Gift items', summary.details?.gifts, say),
    ],
    categories: () => categoryLines(record, summary, chosen.includes('items'), say),
  };
  // A chosen name with no builder here matches nothing and is passed over.
  const sections = Object.entries(printed).filter(([key]) => chosen.includes(key));
  return [...headerLines(record, texts, say), ...sections.flatMap(([, lines]) => lines())];
}

const centred = (text: string, bold = true): ReportLine => ({ text, align: 'center', bold });

/**
 * Takes an untranslated title, unlike `pair`, and puts a rule above it.
 */
const section = (title: string, { tr }: FigureTexts): ReportLine[] => [{ rule: true }, centred(tr(title))];

/**
 * Both sides must arrive translated and formatted.
 */
const pair = (left: string, right: string): ReportLine => ({ left, right });

function headerLines(record: HandoverRecord, texts: HandoverPaperTexts, { tr, time }: FigureTexts): ReportLine[] {
  const { storeName, printedAt = Date.now() } = texts;
  const { operator_id, operator_name } = record;
  // The saved name "All cashiers" is translated when no operator id goes with it. A cashier with
  // an id keeps the name exactly as saved, even if it reads the same.
  const isAll = !operator_name || (!operator_id && operator_name === 'All cashiers');
  // The header has nine lines whatever the record holds. The tests cut them off by that count and
  // find the cashier at index 4, so adding or moving a line affects them.
  return [
    centred(storeName || 'Kuvo POS'),
    centred(tr('Saved handover')),
    centred(tr('Historical report'), false),
    tr(isReversed(record) ? 'Reversed' : 'Completed'),
    `${tr('Cashier')}: ${isAll ? tr('All cashiers') : operator_name}`,
    `${tr('Start')}: ${time(record.start_time)}`,
    `${tr('End')}: ${time(record.end_time)}`,
    `${tr('Printed')}: ${time(printedAt)}`,
    tr('Drawer counts unavailable.'),
  ];
}

function salesLines(summary: HandoverSummary, say: FigureTexts): ReportLine[] {
  const { tr, money, count } = say;
  return [
    ...section('Sales totals', say),
    pair(tr('Closed orders'), count(summary.saved_order_count)),
    pair(tr('Tip'), money(summary.tip_total)),
    pair(tr('Total'), money(summary.saved_total)),
  ];
}

function detailLines(record: HandoverRecord, summary: HandoverSummary, say: FigureTexts): ReportLine[] {
  const { tr, money, count } = say;
  // Taxes come before fees, and their names are printed as saved, without a translation.
  const named = [...(summary.tax_rows ?? []), ...(summary.fee_rows ?? [])];
  // The order count appears twice: first from the record, then from the summary as the saved order
  // quantity. The two fields are independent and are not compared.
  return [
    ...section('Sales details', say),
    pair(tr('Order quantity'), count(record.order_count)),
    pair(tr('Order amount'), money(record.order_amount)),
    pair(tr('Saved sales section total'), money(summary.saved_total)),
    pair(tr('Note'), record.note || '—'),
    pair(tr('Saved order quantity'), count(summary.saved_order_count)),
    pair(tr('Cancelled orders'), count(summary.cancelled_order_count)),
    pair(tr('Subtotal'), money(summary.subtotal)),
    pair(tr('Item discounts'), money(summary.item_discount)),
    pair(tr('Order discounts'), money(summary.order_discount)),
    ...named.map(({ name, amount }) => pair(name, money(amount))),
    pair(tr('Tips'), money(summary.tip_total)),
    pair(billedLabel('Amount due', tr), money(summary.receivable)),
  ];
}

function paymentLines(summary: HandoverSummary, texts: HandoverTexts, say: FigureTexts): ReportLine[] {
  const { tr, money, count } = say;
  const { excluded_payments: excluded = [] } = summary;
  // The collected payments come from a global set by another script. If it is not loaded, the
  // section starts at the free orders. It receives the original `texts`, not the wrapped
  // formatters in `say`.
  return [
    ...(globalThis.NalvoShiftReport?.paymentLines(summary, texts) ?? []),
    pair(tr('Free orders'), count(summary.free_count)),
    pair(tr('Free amount'), money(summary.free_total)),
    ...(excluded.length
      ? [
          ...section('Payments excluded from collections', say),
          ...excluded.map(payment => pair(counted(payment.name, payment.count, say), money(payment.amount))),
          pair(tr('Excluded total'), money(summary.excluded_payment_total)),
        ]
      : []),
  ];
}

function bookLines(books: HandoverBookkeeping, say: FigureTexts): ReportLine[] {
  const { tr, money, count } = say;
  const { categories = [], payment_types = [] } = books;
  // The sums come first, then each category with its projects, then the payment types.
  return [
    ...section('Saved bookkeeping', say),
    pair(tr('Income'), money(books.income_amount)),
    pair(tr('Income entries'), count(books.income_count)),
    pair(tr('Expenses'), money(books.expense_amount)),
    pair(tr('Expense entries'), count(books.expense_count)),
    ...categories.flatMap(category => {
      // Anything other than 'income' is labelled as an expense.
      const kind = tr(category.type === 'income' ? 'Income' : 'Expense');
      const projects = (category.projects ?? []).map(project =>
        pair(counted(project.name, project.count, say), money(project.amount)),
      );
      // An expense category "Gas" with 2 entries reads "Expense / Gas (2)", and its projects
      // follow directly below it.
      return [pair(`${kind} / ${counted(category.name, category.count, say)}`, money(category.amount)), ...projects];
    }),
    ...payment_types.flatMap(({ type, income_amount, expense_amount, amount }) => [
      `${tr('Recorded payment type')} ${type || '—'}`,
      pair(tr('Income'), money(income_amount)),
      pair(tr('Expenses'), money(expense_amount)),
      pair(tr('Balance'), money(amount)),
    ]),
  ];
}

/** The trees belong to those who want the items as well. */
function categoryLines(
  { money_divisor }: HandoverRecord,
  { details, channel_categories = {}, category_totals = [] }: HandoverSummary,
  withItems: boolean,
  say: FigureTexts,
): ReportLine[] {
  // A divisor that is missing or 0 becomes 1, which avoids dividing by zero and leaves the amounts
  // as they are. It applies to the trees alone; the rows in `details` are printed undivided.
  const trees = (nodes: CategoryStatsNode[]) => nodes.flatMap(node => nodeLines(node, money_divisor || 1, say));
  const channels = Object.entries(channel_categories).flatMap(([name, nodes]) => [name, ...trees(nodes)]);
  // The flat category block is printed in either case, if need be with the line for no entries.
  return [
    ...statisticBlock('Category sales', details?.categories, say),
    ...(withItems ? [...channels, ...trees(category_totals)] : []),
  ];
}

/**
 * Writes a node's name, its sales, its gifts and then its children, depth first. Paper shows no
 * nesting: children start at the same margin as their parent.
 */
function nodeLines(node: CategoryStatsNode, divisor: number, say: FigureTexts, depth = 0): ReportLine[] {
  // Deeper levels are dropped without a line that says so.
  if (depth > DEEPEST) return [];
  const { name, giveInstStatisticsVo, childCategoryList = [] } = node;
  return [
    name || say.tr('Category'),
    ...statisticBlock('Item sales', statisticsOf(node, 'sold', divisor), say),
    ...(giveInstStatisticsVo ? statisticBlock('Gift items', statisticsOf(node, 'given', divisor), say) : []),
    ...childCategoryList.flatMap(child => nodeLines(child, divisor, say, depth + 1)),
  ];
}

/**
 * An item "Teh" with option "Large" and quantity 2 starts with "Teh / Large × 2"; without an
 * option the slash goes too, and a missing quantity shows as a dash. Weight gets a line when it
 * was saved, while amount and discount are printed even when missing.
 */
function statisticBlock(title: string, rows: StatisticRow[] = [], say: FigureTexts): ReportLine[] {
  const { tr, money, count } = say;
  const lines = rows.flatMap(row => [
    `${[row.name, optionOf(row)].filter(Boolean).join(' / ')} × ${count(row.quantity)}`,
    ...(row.weight_quantity == null ? [] : [pair(tr('Weight quantity'), count(row.weight_quantity))]),
    pair(tr('Amount'), money(row.amount)),
    pair(tr('Discount'), money(row.discount)),
  ]);
  return [...section(title, say), ...(lines.length ? lines : [tr('No entries.')])];
}
