/*
 * Draws a saved handover as HTML, with the figures prepared by the same helpers as the paper
 * version. `render` wraps the formatters once and stacks a notice, the shift times, a grid of
 * label and value sections, and a series of folds. Label and value rows pass through `rowSection`
 * or `namedSection`, and item statistics through `statisticTable`. Plain text put into an `html`
 * template is escaped, so finished markup is wrapped in `raw` before it goes into another
 * template.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type {
  CategoryStatsNode,
  HandoverBookkeeping,
  HandoverRecord,
  HandoverSummary,
  LinkedOrder,
  StatisticRow,
} from '../../../shared/records';
import { billedLabel } from '../../../shared/reports/billed-label';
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

/**
 * With `ownName` set, the label is finished text, such as a saved name or an already translated
 * phrase, and is shown as it stands. Without it, the label is a text key that `namedSection`
 * translates.
 */
type Row = [label: string, value: string, ownName?: boolean];

/** A handover as it was saved, on screen. */
export function render(
  record: HandoverRecord,
  summary: HandoverSummary,
  texts: HandoverTexts & { token?: string },
): Markup {
  const say = figureTexts(texts);
  const { tr, time } = say;
  const { details = {}, warnings = [], category_totals = [], channel_categories = {} } = summary;
  // Used for the category trees alone, where 150000 with divisor 100 shows as 1500. Other amounts
  // go to `money` as saved. A divisor of 0 counts as 1.
  const divisor = record.money_divisor || 1;
  const trees = (nodes: CategoryStatsNode[]) => raw(nodes.map(node => treeNode(node, divisor, say)));
  // Each channel's name stands as a heading above its own trees, and all of them share one fold.
  const channels = Object.entries(channel_categories).map(
    ([name, nodes]) => html`<h4 data-no-translate>${name}</h4>${trees(nodes)}`,
  );
  return html`<section class="cashier-shift-report saved-handover" data-shift-snapshot="${texts.token}" data-no-translate>
    <aside class="notice">
      <strong>${tr(isReversed(record) ? 'Reversed handover' : 'Saved handover')}</strong>
      <p>${tr('These are the original saved figures. Drawer reconciliation and profit are unavailable for this historical report.')}</p>
      ${raw(warnings.map(warning => html`<p>${tr(warning)}</p>`))}
    </aside>
    <header class="shift-times">
      <span>${tr('Cashier')} <b data-no-translate>${record.operator_name || tr('All cashiers')}</b></span>
      <span>${tr('Handover by')} <b data-no-translate>${record.closing_operator_name || '—'}</b></span>
      <span>${tr('Shift started')} <b>${time(record.start_time)}</b></span>
      <span>${tr('Shift ended')} <b>${time(record.end_time)}</b></span>
      <span>${tr('Handover saved')} <b>${time(record.handover_time)}</b></span>
    </header>
    <div class="shift-report-grid">
      ${raw(rowSection('Handover totals', totalRows(record, summary, say), say))}
      ${raw(rowSection('Saved sales section', salesRows(summary, say), say))}
      ${raw(globalThis.NalvoShiftReport?.renderPayments(summary, texts))}
      ${raw(rowSection('Free orders', freeRows(summary, say), say))}
      ${raw(excludedSection(summary, say))}
    </div>
    ${raw(summary.bookkeeping && savedBooks(summary.bookkeeping, say))}
    ${raw(statisticTable('Item sales', details.items, say))}
    ${raw(statisticTable('Gift items', details.gifts, say))}
    ${raw(statisticTable('Category sales', details.categories, say))}
    ${raw(fold(tr('Channel and category sales'), html`${raw(channels)}`))}
    ${raw(fold(tr('Saved category details'), html`${trees(category_totals)}`))}
    ${raw(linkedOrders(details.orders ?? [], say))}
    ${raw(savedOrders(details.saved_orders ?? [], say))}
  </section>`;
}

function totalRows(
  { order_count, order_amount, note }: HandoverRecord,
  { saved_total }: HandoverSummary,
  say: FigureTexts,
): Row[] {
  // Opening and counted cash are fixed dashes, in line with the notice that drawer reconciliation
  // is unavailable for this report.
  return [
    ['Order quantity', say.count(order_count)],
    ['Order amount', say.money(order_amount)],
    ['Saved sales section total', say.money(saved_total)],
    ['Opening cash', '—'],
    ['Counted cash', '—'],
    ['Note', note || '—'],
  ];
}

function salesRows(summary: HandoverSummary, { tr, money, count }: FigureTexts): Row[] {
  // Tax rows come before fee rows. Their saved names take the `ownName` flag below, so they are
  // not looked up as text keys.
  const named = [...(summary.tax_rows ?? []), ...(summary.fee_rows ?? [])];
  return [
    ['Order quantity', count(summary.saved_order_count)],
    ['Cancelled orders', count(summary.cancelled_order_count)],
    ['Subtotal', money(summary.subtotal)],
    ['Item discounts', money(summary.item_discount)],
    ['Order discounts', money(summary.order_discount)],
    ...named.map(({ name, amount }): Row => [name, money(amount), true]),
    ['Tips', money(summary.tip_total)],
    [billedLabel('Amount due', tr), money(summary.receivable), true],
  ];
}

function freeRows({ free_count, free_total }: HandoverSummary, { money, count }: FigureTexts): Row[] {
  return [
    ['Quantity', count(free_count)],
    ['Amount', money(free_total)],
  ];
}

function excludedSection({ excluded_payments = [], excluded_payment_total }: HandoverSummary, say: FigureTexts) {
  // With nothing excluded the section is left out, instead of showing a total for an empty list.
  if (!excluded_payments.length) return null;
  // The label already holds name and count, as in "Tunai (3)", so it must not be translated again.
  const rows = excluded_payments.map(
    ({ name, count, amount }): Row => [counted(name, count, say), say.money(amount), true],
  );
  // The total is the figure saved in the summary, not a sum over the rows above it.
  return rowSection(
    'Payments excluded from collections',
    [...rows, ['Excluded total', say.money(excluded_payment_total)]],
    say,
  );
}

function savedBooks(books: HandoverBookkeeping, say: FigureTexts): Markup {
  const { money, count, tr } = say;
  const { categories = [], payment_types = [] } = books;
  const ofCategories = categories.map(category => {
    // Anything other than 'income' is headed as an expense.
    const kind = tr(category.type === 'income' ? 'Income' : 'Expense');
    const projects = (category.projects ?? []).map(
      (project): Row => [counted(project.name, project.count, say), money(project.amount), true],
    );
    const total: Row = [`${tr('Category total')} (${count(category.count)})`, money(category.amount)];
    // The category's total stands above its projects. The title mixes a translated kind with a
    // saved name, which is why it goes to `namedSection` as markup.
    return namedSection(html`${kind} · <span data-no-translate>${category.name}</span>`, [total, ...projects], say);
  });
  // Each payment type gets its own section. A type without a name keeps its figures under a dash.
  const ofTypes = payment_types.map(({ type, income_amount, expense_amount, amount }) =>
    namedSection(
      html`${tr('Recorded payment type')} <span data-no-translate>${type || '—'}</span>`,
      [
        ['Income', money(income_amount)],
        ['Expenses', money(expense_amount)],
        ['Balance', money(amount)],
      ],
      say,
    ),
  );
  const sums: Row[] = [
    ['Income', money(books.income_amount)],
    ['Income entries', count(books.income_count)],
    ['Expenses', money(books.expense_amount)],
    ['Expense entries', count(books.expense_count)],
  ];
  const content = html`<div class="shift-report-grid">
    ${raw(rowSection('Income and expenses', sums, say))}${raw(ofCategories)}${raw(ofTypes)}
  </div>`;
  return fold(tr('Saved bookkeeping'), content, true);
}

/**
 * For titles that are text keys; a title containing a saved name goes straight to `namedSection`.
 */
function rowSection(title: string, rows: Row[], say: FigureTexts): Markup {
  return namedSection(html`${say.tr(title)}`, rows, say);
}

function namedSection(title: Markup, rows: Row[], { tr }: FigureTexts): Markup {
  // Values are never translated, because they arrive as formatted figures or as text someone
  // entered, such as the note.
  const items = rows.map(([label, value, isName]) => {
    const name = isName ? html`<dt data-no-translate>${label}</dt>` : html`<dt>${tr(label)}</dt>`;
    return html`<div>${raw(name)}<dd data-no-translate>${value}</dd></div>`;
  });
  return html`<section><h3>${raw(title)}</h3><dl class="report-rows">${raw(items)}</dl></section>`;
}

/**
 * Starts closed unless `isOpen` is passed. The two groups of category trees and the saved order
 * amounts rely on that default, while statistics, bookkeeping and linked orders start open.
 * `title` must already be translated.
 */
function fold(title: string, content: Markup, isOpen = false): Markup {
  return html`<details class="report-fold"${isOpen && ' open'}><summary>${title}</summary><div class="report-entries">${raw(content)}</div></details>`;
}

/**
 * The number in the title counts rows, not pieces: two items sold five times each give "(2)".
 */
function statisticTable(title: string, rows: StatisticRow[] = [], say: FigureTexts): Markup {
  return fold(`${say.tr(title)} (${rows.length})`, statistics(rows, say), true);
}

function statistics(rows: StatisticRow[], { tr, money, count }: FigureTexts): Markup {
  // The order of these heads must match the cells of the rows below. Their count also sets the
  // width of the empty row.
  const heads = ['Item / category', 'Option', 'Quantity', 'Weight quantity', 'Amount', 'Discount'];
  const body = rows.map(
    row => html`<tr>
      <th scope="row" data-no-translate>${row.name}</th>
      <td data-no-translate>${optionOf(row) || '—'}</td>
      <td>${count(row.quantity)}</td>
      <td>${count(row.weight_quantity)}</td>
      <td>${money(row.amount)}</td>
      <td>${money(row.discount)}</td>
    </tr>`,
  );
  const none = html`<tr><td colspan="${heads.length}" class="empty">${tr('No entries.')}</td></tr>`;
  // An empty list still gets its table, with one row saying there are no entries.
  return table(heads.map(tr), body.length ? body : [none]);
}

function table(heads: string[], rows: Markup[]): Markup {
  return html`<div class="report-table"><table>
    <thead><tr>${raw(heads.map(head => html`<th scope="col">${head}</th>`))}</tr></thead>
    <tbody>${raw(rows)}</tbody>
  </table></div>`;
}

/**
 * Draws a node as a closed fold holding its sales, its gifts and its children, which are drawn the
 * same way one level deeper.
 */
function treeNode(node: CategoryStatsNode, divisor: number, say: FigureTexts, depth = 0): Markup | null {
  // The top node has depth 0, so a node at depth 17 is left out together with everything below it.
  if (depth > DEEPEST) return null;
  const { name, giveInstStatisticsVo, childCategoryList = [] } = node;
  const sold = statisticTable('Item sales', statisticsOf(node, 'sold', divisor), say);
  // A node without gift figures gets no gift table, whereas the sales table is drawn even when
  // empty.
  const given = !!giveInstStatisticsVo && statisticTable('Gift items', statisticsOf(node, 'given', divisor), say);
  const children = childCategoryList.map(child => treeNode(child, divisor, say, depth + 1));
  // A saved name is kept from translation; a node without one falls back to the translated word
  // for a category.
  const title = name ? html`<span data-no-translate>${name}</span>` : html`${say.tr('Category')}`;
  return html`<details class="report-fold">
    <summary>${raw(title)}</summary>
    <div class="report-entries">${raw(sold)}${raw(given)}${raw(children)}</div>
  </details>`;
}

function linkedOrders(orders: LinkedOrder[], { tr, money }: FigureTexts): Markup {
  // The button shows the order number but carries the order id, which identifies the order to
  // whoever handles the click. No listener is attached here.
  const rows = orders.map(
    order => html`<tr>
      <th scope="row"><button type="button" class="link" data-handover-order="${order.order_id}" data-no-translate>${order.order_number}</button></th>
      <td>${tr(order.status ?? '—')}</td>
      <td>${tr(order.order_status ?? '—')}</td>
      <td>${money(order.grand_total)}</td>
    </tr>`,
  );
  // `status` stands under "Handover link" and `order_status` under "Order status", so the two must
  // not be swapped.
  const heads = ['Order', 'Handover link', 'Order status', 'Amount'];
  return fold(`${tr('Linked orders')} (${orders.length})`, table(heads.map(tr), rows), true);
}

/**
 * Derived from the summary type, so it follows any change made there.
 */
type SavedOrders = NonNullable<NonNullable<HandoverSummary['details']>['saved_orders']>;

function savedOrders(orders: SavedOrders, say: FigureTexts): Markup {
  // Number and closing time form one label, each with its own dash when missing: order 12 without
  // a time reads "12 · —".
  const rows = orders.map(
    ({ order_number, end_time, amount }): Row => [
      `${order_number ?? '—'} · ${say.time(end_time)}`,
      say.money(amount),
      true,
    ],
  );
  return fold(say.tr('Saved order amounts'), rowSection('As recorded at handover', rows, say));
}
