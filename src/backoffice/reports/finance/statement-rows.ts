import { moneyMarkup } from '../../../shared/money/money-markup';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { FinanceStatement } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';

type Row = readonly [label: string, of: keyof FinanceStatement, kind?: 'deduction' | 'subtotal' | 'total'];

const ROWS: readonly Row[] = [
  ['Gross item sales', 'gross_item_sales'],
  ['Sales discounts', 'sales_discounts', 'deduction'],
  ['Tax already included in item prices', 'included_tax', 'deduction'],
  ['Net item sales', 'net_item_sales', 'subtotal'],
  ['Service & other fees', 'service_fees'],
  ['POS operating revenue', 'operating_revenue', 'total'],
  ['COGS', 'cogs', 'deduction'],
  ['POS operating contribution', 'operating_contribution', 'total'],
  ['Other income', 'other_income'],
  ['Operating expenses', 'operating_expenses', 'deduction'],
  ['Net operating result', 'net_operating_result', 'total'],
];

/** Rounded the same whether it is added or taken off. */
export function amount(value: number): Markup {
  return moneyMarkup(value < 0 ? `-${idr(-value)}` : idr(value));
}

/** From what was sold down to what is left of it. */
export function financeStatementRows(statement: FinanceStatement): Markup {
  // Most outlets add their tax to the prices.
  const shown = ROWS.filter(([, of]) => of !== 'included_tax' || statement[of]);
  const rows = shown.map(([label, of, kind]) => {
    const value = kind === 'deduction' ? -statement[of] : statement[of];
    const result = of === 'net_operating_result' && resultClass(value);
    return html`<div class="${kind}"><dt>${tr(label)}</dt><dd class="${result}">${raw(amount(value))}</dd></div>`;
  });
  return html`${raw(rows)}`;
}

/** How the result follows from what was earned. */
export function resultFormula({
  operating_contribution: earned,
  other_income: income,
  operating_expenses: spent,
  net_operating_result: result,
}: FinanceStatement): Markup {
  return html`${raw(amount(earned))} + ${raw(amount(income))} − ${raw(amount(spent))} = <strong>${raw(amount(result))}</strong>`;
}

/** Nothing earned is no loss. */
export function resultClass(value: number): 'loss' | 'profit' {
  return value < 0 ? 'loss' : 'profit';
}

/** More rows than these fill their card, which then stays as high while somebody searches. */
const ROWS_IN_CARD = 12;

/** Room for rows that the screen lists. */
export function listRoom(rows: readonly unknown[]): Markup {
  return html`<div class="list-table ${rows.length > ROWS_IN_CARD && 'full'}"></div>`;
}

export interface ResultFigure {
  title: string;
  value: number;
  note: string;
  /** Green or red. */
  isResult?: boolean;
}

/** What people look for first, each with what it is made of. */
export function resultFigures(figures: readonly ResultFigure[]): Markup {
  const cards = figures.map(
    ({ title, value, note, isResult }) =>
      html`<div class="${isResult && `result ${resultClass(value)}`}"><dt>${tr(title)}</dt><dd>${raw(amount(value))}</dd><dd class="quiet">${note}</dd></div>`,
  );
  return html`<dl class="card result-figures">${raw(cards)}</dl>`;
}

/** A card with a heading and something at its right. */
export function statementCard(
  title: string,
  about: string,
  content: Markup,
  { aside, className }: { aside?: Markup; className?: string } = {},
): Markup {
  return html`<section class="card ${className}"><header class="card-head"><div><h2>${tr(title)}</h2><p class="quiet">${about}</p></div>${raw(aside)}</header>${raw(content)}</section>`;
}

/** Entries with a second line and an amount. */
export function entryList(
  rows: readonly { mark?: string; title: string; note: string; value: Markup; isName?: boolean }[],
): Markup {
  return html`<ul class="statement-entries">${raw(
    rows.map(
      ({ mark, title, note, value, isName }) =>
        html`<li>${raw(!!mark && html`<span class="thumb round" aria-hidden="true" data-no-translate>${mark}</span>`)}<span><strong${isName && ' data-no-translate'}>${title}</strong> <small>${note}</small></span><span class="figure">${raw(value)}</span></li>`,
    ),
  )}</ul>`;
}
