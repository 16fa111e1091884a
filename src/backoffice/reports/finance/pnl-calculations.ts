/*
 * Turns a finance report into a card that explains, line by line, how its profit and loss figures
 * follow from each other. The figures are first reduced to plain numbers, then laid out as two
 * sums, sales down to revenue and revenue down to the net result, with the cost of goods between
 * them. The totals are shown as the statement gives them; just the adjustment to net sales is
 * worked out here. Texts come from the copies of the chosen language, and money is formatted by a
 * function the caller may pass in.
 */
import { ChevronRight } from 'lucide';
import { moneyMarkup } from '../../../shared/money/money-markup';
import { idr } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { FinanceReport, FinanceStatement } from '../../../shared/records';
import { copies } from './pnl-calculations-texts';

/**
 * The names read from the statement. PnlFigures takes its keys from this list, so a name added
 * here is read and typed at once, and satisfies rejects a name that FinanceStatement lacks.
 */
const FIGURES = [
  ...(['gross_item_sales', 'sales_discounts', 'included_tax', 'net_item_sales', 'service_fees'] as const),
  ...(['operating_revenue', 'cogs', 'operating_contribution'] as const),
  ...(['other_income', 'operating_expenses', 'net_operating_result'] as const),
] satisfies (keyof FinanceStatement)[];

export type PnlFigures = Record<(typeof FIGURES)[number] | 'net_sales_adjustment', number>;

/** A report as the service sent it; an older one can lack parts. */
type Report = Partial<Pick<FinanceReport, 'scope' | 'store' | 'company' | 'range' | 'timezone'>> & {
  statement?: Partial<Record<string, unknown>> | FinanceStatement;
};

/** The statement's figures as numbers, and by what the bills' own rounding moved the net sales. */
export function values({ statement }: Report): PnlFigures {
  const given = (statement ?? {}) as Record<string, unknown>;
  // Numeric text is accepted, so '12.5' becomes 12.5. A missing, unreadable or infinite figure
  // becomes 0, which keeps NaN out of the sums and off the card.
  const figures = Object.fromEntries(
    FIGURES.map(name => [name, Number.isFinite(Number(given[name])) ? Number(given[name]) : 0]),
  ) as PnlFigures;
  const { gross_item_sales: gross, sales_discounts: discounts, included_tax: tax, net_item_sales: net } = figures;
  // Gross 100000 less discounts 10000 and tax 0 is 90000; with a net of 90000.4 the adjustment is
  // 0.4. Rounding to hundredths also drops the floating-point remainder of the subtraction.
  return { ...figures, net_sales_adjustment: Math.round((net - (gross - discounts - tax)) * 100) / 100 };
}

interface CardOptions {
  language?: string;
  money?: (value: number) => string;
}

/**
 * The sign is shown before the amount and takes no part in any sum. An empty one leaves out the
 * operator, as on the first line of a sum.
 */
type Line = [label: string, sign: string, amount: number, isTotal?: boolean];

/** Explains how a statement's figures are made, with the figures themselves. */
export function markup(report: Report, { language = 'en', money = idr }: CardOptions = {}): Markup {
  // The own-property check keeps a language such as 'toString' from picking up something
  // inherited. A language without copies gets English.
  const copy = (Object.hasOwn(copies, language) && copies[language]) || copies['en']!;
  const figures = values(report);
  // Being rounded to hundredths, it is either 0 or at least 0.01 in size, so the 0.005 test below
  // hides just the zero. A value of −0.4 is shown as the sign − and the amount 0.4.
  const adjustment = figures.net_sales_adjustment;
  const amount = (value: number) => moneyMarkup(money(value));
  const lines = (rows: readonly (Line | false)[]) =>
    html`<dl class="sum-list">${raw(
      rows.map(
        row =>
          row &&
          html`<div class="${row[3] && 'total'}"><dt>${row[0]}</dt><dd>${raw(!!row[1] && html`<span class="operator">${row[1]}</span> `)}${raw(amount(row[2]))}</dd></div>`,
      ),
    )}</dl>`;
  // An outlet without a name, or with an empty one, falls back to the company's brand name.
  const place = report.scope === 'company' ? copy.company : report.store?.name || report.company?.brand_name;
  const frame = [
    [copy.scope, place],
    [copy.period, report.range?.label],
    [copy.timezone, report.timezone],
  ].map(([label, value]) => html`${label}: <strong>${value}</strong>`);

  return html`<section class="card explanation" aria-labelledby="pnl-explanation" data-no-translate>
    <header><h2 id="pnl-explanation">${copy.title}</h2><p class="quiet">${copy.intro}</p></header>
    <p>${raw(frame[0])} · ${raw(frame[1])} · ${raw(frame[2])}</p>
    <div class="explanation-cards">
      <section><h3>${copy.sales}</h3>
        ${raw(
          lines([
            [copy.gross, '', figures.gross_item_sales],
            [copy.discount, '−', figures.sales_discounts],
            [copy.tax, '−', figures.included_tax],
            Math.abs(adjustment) >= 0.005 && [copy.adjustment, adjustment < 0 ? '−' : '+', Math.abs(adjustment)],
            [copy.netSales, '=', figures.net_item_sales, true],
            [copy.fees, '+', figures.service_fees],
            [copy.revenue, '=', figures.operating_revenue, true],
          ]),
        )}</section>
      <section><h3>${copy.hpp}</h3>
        <p class="quiet">${copy.hppFormula}</p>
        <strong class="large-figure">${raw(amount(figures.cogs))}</strong>
        <p>${copy.hppBasis}</p><p>${copy.hppNote}</p></section>
      <section><h3>${copy.profit}</h3>
        <p class="quiet">${copy.profitFormula}</p>
        ${raw(
          lines([
            [copy.revenue, '', figures.operating_revenue],
            [copy.cost, '−', figures.cogs],
            [copy.contribution, '=', figures.operating_contribution, true],
            [copy.income, '+', figures.other_income],
            [copy.expense, '−', figures.operating_expenses],
            [copy.result, '=', figures.net_operating_result, true],
          ]),
        )}</section>
    </div>
    <p>${copy.profitNote}</p>
    <details><summary>${raw(icon(ChevronRight))}${copy.details}</summary>
      <p>${copy.netRule}</p>
      <dl class="rules">${raw(copy.rules.map(([title, text]) => html`<div><dt>${title}</dt><dd>${text}</dd></div>`))}</dl>
    </details>
  </section>`;
}
