/*
 * Describes the tables of the finance pages as data: how a row is identified, what an empty list
 * says and how each column turns a row into markup. The small column makers carry the shared
 * patterns, and the two table functions put them together with columns of their own. Titles are
 * translated when a table is described, so a change of language needs a new description. Nothing
 * here keeps state or touches the page.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { OutletResult, RecognizedOrder } from '../../../shared/records';
import type { Column, TableOptions } from '../../../shared/screen/data-table';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import { amount, resultClass } from './statement-rows';

/** A column of money. */
export function moneyColumn<Row>(title: string, of: (row: Row) => number): Column<Row> {
  return { title: tr(title), figure: true, cell: row => amount(of(row)) };
}

/** One whose amounts are green or red; by what they are, if it isn't said. */
export function resultColumn<Row>(
  title: string,
  of: (row: Row) => number,
  tone?: ReturnType<typeof resultClass>,
): Column<Row> {
  // A given tone holds for the whole column; without one each row is coloured by its own amount.
  // The amount is then asked for twice per row, so `of` should be a plain read without side
  // effects.
  return {
    title: tr(title),
    figure: true,
    // The result of amount goes in through raw, so that the template takes it as markup and not as
    // text.
    cell: row => html`<span class="${tone ?? resultClass(of(row))}">${raw(amount(of(row)))}</span>`,
  };
}

/** The bills that a statement counts. */
export function financeOrderTable(): TableOptions<RecognizedOrder> {
  // Completed orders read as Paid, the same as those whose status is paid. Other statuses keep
  // their own word, with only its case changed.
  const status = (order: RecognizedOrder) => titleCase(order.status === 'completed' ? 'paid' : order.status);
  return {
    tr,
    // The order number stands for the row, so two orders in one table must not share it.
    id: ({ order_number }) => order_number,
    className: 'recognized-table',
    onlyInView: 0.7,
    empty: framework.empty(tr('No recognized orders'), tr('Choose another statement period or complete a sale.')),
    columns: [
      {
        title: tr('Order'),
        // Only the number is marked as not to be translated; the status under it is left open to
        // translation.
        cell: order => html`<strong data-no-translate>${order.order_number}</strong><small>${status(order)}</small>`,
      },
      { title: tr('Recognition time'), cell: ({ recognition_time }) => html`${dateTime(recognition_time)}` },
      { title: tr('Store'), isName: true, cell: ({ store_name }) => html`${store_name}` },
      { title: tr('Customer'), isName: true, cell: ({ member_name }) => html`${member_name || tr('Walk-in')}` },
      plainMoney('Gross item sales', ({ subtotal }) => subtotal),
      plainMoney('Discount', ({ discount_total }) => discount_total),
      {
        title: tr('Operating revenue'),
        figure: true,
        cell: ({ operating_revenue }) => html`<b>${idr(operating_revenue)}</b>`,
      },
      plainMoney('COGS', ({ cogs_total }) => cogs_total),
      {
        title: tr('Contribution'),
        figure: true,
        // Colour and figure come from the same value, so they can't disagree.
        cell: ({ operating_contribution: earned }) => html`<span class="${resultClass(earned)}">${idr(earned)}</span>`,
      },
      margin(),
      plainMoney('Billings', ({ grand_total }) => grand_total),
    ],
  };
}

/** In long lists, whose rows have to come with each key. */
function plainMoney(title: string, of: (order: RecognizedOrder) => number): Column<RecognizedOrder> {
  // Puts the text of idr straight into the cell, without the markup of amount that moneyColumn
  // uses.
  return { title: tr(title), figure: true, cell: order => html`${idr(of(order))}` };
}

/**
 * Asks only for the one field it reads, which lets orders and outlets share the column.
 */
function margin<Row extends { contribution_margin_percent: number }>(): Column<Row> {
  // The field already is a percentage: 40 is shown as 40%, while a fraction such as 0.4 would have
  // to be multiplied first.
  return { title: tr('Margin'), figure: true, cell: row => html`${number(row.contribution_margin_percent)}%` };
}

/** How each outlet did. */
export function outletTable(): TableOptions<OutletResult> {
  // Only a debt above zero gets the class: 5,000 is marked as due, 0 is not.
  const receivables = ({ receivables: due }: OutletResult): Markup =>
    html`<span class="${due > 0 && 'due'}">${raw(amount(due))}</span>`;
  return {
    tr,
    // Outlets are told apart by name here, so the names within one table have to differ.
    id: ({ name }) => name,
    empty: html``,
    columns: [
      { title: tr('Store'), isName: true, cell: ({ name }) => html`<strong>${name}</strong>` },
      { title: tr('Orders'), figure: true, cell: ({ order_count }) => html`${number(order_count)}` },
      moneyColumn('Operating revenue', ({ operating_revenue }) => operating_revenue),
      moneyColumn('COGS', ({ cogs }) => cogs),
      resultColumn('Operating contribution', ({ operating_contribution }) => operating_contribution),
      margin(),
      moneyColumn('Collections', ({ collections }) => collections),
      { title: tr('Receivables'), figure: true, cell: receivables },
      moneyColumn('Inventory', ({ inventory_value }) => inventory_value),
    ],
  };
}
