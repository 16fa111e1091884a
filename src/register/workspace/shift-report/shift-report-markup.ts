/*
 * Builds the HTML of a shift report for the shift view. `render` has `model` work out the groups
 * once, then shows some open in a grid and the rest as folded details; both kinds end in
 * `rowMarkup`, where `rowTexts` puts a row into words. Payments go their own way: `renderPayments`
 * takes bare payment figures and builds its group itself, so it also works without a whole report.
 * No state is kept, and an unavailable summary makes `model` throw before any markup exists.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { RegisterShift, ShiftSummary } from '../../../shared/records';
import { type AmountTexts, countText, keepsName, type ReportTexts, rowTexts, valueText } from './report-texts';
import {
  type AnySummary,
  type GroupKey,
  model,
  type PaymentFigures,
  paymentGroup,
  type ReportEntry,
  type ReportGroup,
  type ReportRow,
} from './shift-report-model';

export interface ScreenTexts extends ReportTexts {
  /** Profit is not for everybody. */
  canProfit?: boolean;
  /** Of the snapshot that prints would take. */
  token?: string;
}

/**
 * In the order of the screen, which is not that of paper. Together with FOLDED it names each group
 * once; the types don't check this, so a new group stays off the screen until it is added to one
 * of the two.
 */
const OPEN: readonly GroupKey[] = ['open_orders', 'sales', 'profit', 'payments', 'cash'];
const FOLDED: readonly GroupKey[] = ['items', 'categories', 'toppings', 'topups', 'bookkeeping'];

/** The report as the shift view shows it. */
export function render(record: RegisterShift, summary: AnySummary | null | undefined, texts: ScreenTexts): Markup {
  const { groups, summary: known } = model(record, summary);
  const { tr = String, dateTime, canProfit, token } = texts;
  // The model holds the profit figures either way; without `canProfit` they are kept out of the
  // markup here.
  const shown = OPEN.filter(key => key !== 'profit' || canProfit);
  const section = (key: GroupKey) =>
    key === 'payments' ? renderPayments(known, texts) : groupSection(key, groups[key], texts);
  // It is in the person's language already: looking through hundreds of texts again takes time.
  return html`<section class="cashier-shift-report" data-shift-snapshot="${token ?? ''}" data-no-translate>
    <header class="shift-times">
      <span>${tr('Shift started')} <b>${dateTime(record.start_time)}</b></span>
      <span>${tr(endLabel(record))} <b>${dateTime(endOf(record, known))}</b></span>
    </header>
    <div class="shift-report-grid">${raw(shown.map(section))}</div>
    ${raw(FOLDED.map(key => foldedSection(key, groups[key], texts)))}
  </section>`;
}

function endLabel({ end_time }: RegisterShift): string {
  return end_time ? 'Shift ended' : 'Live through';
}

/**
 * An end time of 0 counts as missing, like null. While the shift runs, this is the time up to
 * which the summary counts, or undefined when the summary has none either.
 */
export function endOf(record: RegisterShift, summary: ShiftSummary): number | undefined {
  return record.end_time || summary.end_time || summary.generated_time;
}

/**
 * Shows the rows alone. The unfinished orders also have entries, one for each order, but on the
 * screen only their totals appear.
 */
function groupSection(key: string, { title, rows }: ReportGroup, texts: AmountTexts): Markup {
  return html`<section data-shift-section="${key}">
    <h3>${(texts.tr ?? String)(title)}</h3>
    ${raw(rowList(rows, texts))}
  </section>`;
}

function rowList(rows: ReportRow[], texts: AmountTexts): Markup {
  return html`<dl class="report-rows">${raw(rows.map(row => rowMarkup(row, texts)))}</dl>`;
}

function rowMarkup(row: ReportRow, texts: AmountTexts): Markup {
  const { name, value } = rowTexts(row, texts);
  const look = row.total && html` class="total"`;
  const own = row.type === 'text' && html` data-no-translate`;
  return html`<div${raw(look)}><dt${raw(look)}>${name}</dt><dd${raw(look)}${raw(own)}>${value}</dd></div>`;
}

function foldedSection(key: string, group: ReportGroup, texts: AmountTexts): Markup {
  const { tr = String } = texts;
  const { title, entries = [], rows, unavailable } = group;
  const count = entries.length ? ` (${entries.length})` : '';
  // A list that was never stored must not read as an empty one, so this is asked before the
  // entries are counted. Groups without totals have no rows, and then no empty list is drawn.
  const body = unavailable
    ? html`<p class="quiet">${tr('Detail not stored for this older shift.')}</p>`
    : html`${raw(entries.length ? entries.map(entry => entryMarkup(entry, texts)) : html`<p class="quiet">${tr('No entries.')}</p>`)}
        ${raw(rows.length > 0 && rowList(rows, texts))}`;
  return html`<details class="report-fold" data-shift-section="${key}" data-section="${key}">
    <summary>${tr(title)}${count}</summary>
    <div class="report-entries">${raw(body)}</div>
  </details>`;
}

function entryMarkup({ name, rows }: ReportEntry, texts: AmountTexts): Markup {
  return html`<section class="report-entry"><h4 data-no-translate>${name}</h4>${raw(rowList(rows, texts))}</section>`;
}

/** What came in by each method, as a table. */
export function renderPayments(summary: PaymentFigures, texts: AmountTexts): Markup {
  const { tr = String } = texts;
  const { title, rows, message } = paymentGroup(summary);
  // The name cell comes ready-made, because a method may keep its own name while the total is
  // always translated.
  const cells = (row: ReportRow, name: Markup) =>
    html`<tr>${raw(name)}<td>${countText(row.count, texts)}</td><td>${valueText(row, texts)}</td></tr>`;
  const methods = rows
    .filter(({ method }) => method)
    .map(row =>
      cells(
        row,
        html`<th scope="row"${keepsName(row) && ' data-no-translate'}>${keepsName(row) ? row.label : tr(row.label)}</th>`,
      ),
    );
  // `paymentGroup` puts the total last even when there are no payments, so this row exists.
  const total = rows.at(-1)!;
  return html`<section data-shift-section="payments">
    <h3>${tr(title)}</h3>
    <table class="report-payments">
      <thead><tr><th scope="col">${tr('Payment Method')}</th><th scope="col">${tr('Payment entries')}</th><th scope="col">${tr('Amount')}</th></tr></thead>
      <tbody>${raw(methods)}</tbody>
      <tfoot>${raw(cells(total, html`<th scope="row">${tr(total.label)}</th>`))}</tfoot>
    </table>
    ${raw(message && html`<p class="quiet">${tr(message)}</p>`)}
  </section>`;
}
