/*
 * Turns a shift and its summary into lines for paper, still without a width. The model supplies
 * groups of rows, paperGroups rearranges them for print, and rowTexts translates labels and
 * formats values at the very end. Until then rows are recognised by their untranslated labels, so
 * a label renamed in the model has to be renamed here as well. Payments take their own way,
 * through paymentLines.
 */
import { money } from '../../../shared/money/money';
import type { RegisterShift } from '../../../shared/records';
import { type AmountTexts, type ReportTexts, rowTexts } from './report-texts';
import { endOf } from './shift-report-markup';
import {
  type AnySummary,
  model,
  type PaymentFigures,
  paymentGroup,
  type ReportEntry,
  type ReportGroup,
  type ReportModel,
  type ReportRow,
  type SectionKey,
  sections,
} from './shift-report-model';

/** A line on paper, before it is broken into rows. */
export type ReportLine =
  | string
  | { text: string; align?: 'center'; bold?: boolean }
  | { left: string; right: string; bold?: boolean }
  | { rule: true };

export interface PaperTexts extends ReportTexts {
  canProfit?: boolean;
  storeName?: string;
  operatorName?: string;
  /** Now when missing. */
  printedAt?: number;
}

export const heading = (text: string): ReportLine => ({ text, align: 'center', bold: true });

/** The chosen sections of the report, for paper. */
export function printLines(
  record: RegisterShift,
  summary: AnySummary | null | undefined,
  chosen: readonly string[],
  texts: PaperTexts,
): ReportLine[] {
  const report = model(record, summary);
  const { tr = String, canProfit } = texts;
  const groups = paperGroups(report);
  // The order on paper is that of sections, whatever the order of the chosen keys. Profit needs
  // the right to see it as well as being chosen.
  const printed = sections.filter(([key]) => chosen.includes(key) && (key !== 'profit' || canProfit));
  return [
    ...headerLines(report, texts),
    ...printed.flatMap(([key]) =>
      key === 'payments' ? paymentLines(report.summary, texts) : groupLines(groups[key], { ...texts, tr }),
    ),
  ];
}

/**
 * The cashier's name comes from the shift itself if it has one, since somebody else may be
 * printing it. A shift without an end time says how far its figures reach instead.
 */
function headerLines({ record, summary }: ReportModel, texts: PaperTexts): ReportLine[] {
  const { tr = String, dateTime, storeName, operatorName, printedAt = Date.now() } = texts;
  return [
    heading(storeName || 'Kuvo POS'),
    heading(tr('Shift report')),
    `${tr('Start')}: ${dateTime(record.start_time)}`,
    `${tr(record.end_time ? 'End' : 'Live through')}: ${dateTime(endOf(record, summary))}`,
    `${tr('Cashier')}: ${record.operator_name || operatorName || '—'}`,
    `${tr('Printed')}: ${dateTime(printedAt)}`,
  ];
}

/** On paper the totals stand apart from their details, and the drawer has a section of its own. */
function paperGroups({ groups }: ReportModel): Record<SectionKey, ReportGroup> {
  const { sales, cash } = groups;
  const isMain = ({ label }: ReportRow) => ['Closed orders', 'Tip', 'Total'].includes(label);
  // Taken by position: the model must keep opening cash first and cash revenue second.
  const [opening, revenue] = cash.rows;
  const expected = cash.rows.find(({ label }) => /^(Expected|Estimated) cash$/.test(label));
  // What the two rows above don't explain. With 700,000 expected, 200,000 at the opening and
  // 450,000 of revenue, the row of other cash shows 50,000; at 0 it is left out.
  const others = money(Number(expected!.value) - Number(opening!.value) - Number(revenue!.value));
  // The spread comes first, so the groups below replace those of the model.
  return {
    ...groups,
    sales: { ...sales, rows: sales.rows.filter(isMain) },
    sales_details: { title: 'Sales details', rows: sales.rows.filter(row => !isMain(row)) },
    cashbox: {
      title: 'Cashbox confirmation',
      rows: [
        { ...opening!, label: 'Cashier opening cash' },
        { ...revenue!, label: 'Cash income' },
        // Top-ups and what was booked: without them the total doesn't follow from the rows above it.
        ...(others ? [{ ...revenue!, label: 'Other cash in and out', value: others }] : []),
        { ...expected!, label: 'Estimated total' },
        // Whoever gets the paper of a shift that has ended looks for these first.
        ...cash.rows.filter(({ label }) => label === 'Counted cash' || label === 'Variance'),
      ],
    },
  };
}

function groupLines(group: ReportGroup, texts: AmountTexts & { tr(text: string): string }): ReportLine[] {
  // A group without an entries list prints just its rows, while an empty list says that there are
  // no entries. When the detail wasn't stored, that is said instead, as an empty list would then
  // prove nothing.
  const { title, rows, entries, unavailable } = group;
  const { tr } = texts;
  return [
    { rule: true },
    heading(tr(title)),
    ...(entries ?? []).flatMap(entry => entryLines(entry, texts)),
    ...(unavailable ? [tr('Detail not stored for this older shift.')] : []),
    ...(!unavailable && entries?.length === 0 ? [tr('No entries.')] : []),
    ...rows.map(row => rowLine(row, texts)),
  ];
}

/** What was sold fits on one line. */
function entryLines({ name, rows }: ReportEntry, texts: AmountTexts): ReportLine[] {
  const quantity = rows.find(({ label }) => label === 'Quantity');
  const sales = rows.find(({ label }) => label === 'Sales');
  // Without both a quantity and sales the short form can't be made, so the name gets its own line
  // and the rows follow. With them, two glasses print as "Jus mangga × 2" with the sales at the
  // right, and any other rows below.
  if (!quantity || !sales) return [name, ...rows.map(row => rowLine(row, texts))];
  const others = rows.filter(row => row !== quantity && row !== sales);
  const left = `${name} × ${rowTexts(quantity, texts).value}`;
  return [{ left, right: rowTexts(sales, texts).value }, ...others.map(row => rowLine(row, texts))];
}

function rowLine(row: ReportRow, texts: AmountTexts): ReportLine {
  const { name, value } = rowTexts(row, texts);
  // Totals are set in bold.
  return { left: name, right: value, bold: !!row.total };
}

/**
 * Also used apart from the full report, so it brings its own rule and heading. A message of the
 * group, if there is one, follows the rows.
 */
export function paymentLines(summary: PaymentFigures, texts: AmountTexts): ReportLine[] {
  const { tr = String } = texts;
  const { title, rows, message } = paymentGroup(summary);
  const lines = rows.map(row => rowLine(row, texts));
  return [{ rule: true }, heading(tr(title)), ...lines, ...(message ? [tr(message)] : [])];
}
