import { html, type Markup, raw } from '../../shared/page/html';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { framework } from '../../subsystems';
import type { ChartEntry, SeriesRow } from '../framework';

type Amount = number | string | null | undefined;
type ValueText = (value: number) => string;

/** The sum of each kind of rows, the largest first. Amounts below zero count as none. */
export function sumEntries<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => string | number | null | undefined,
  amountOf: (row: Row) => Amount,
  labelOf: (key: string) => string = key => titleCase(key || 'Unassigned'),
): ChartEntry[] {
  const sums = new Map<string, number>();
  for (const row of rows) {
    const key = String(keyOf(row) ?? 'unassigned');
    sums.set(key, (sums.get(key) ?? 0) + Math.max(0, Number(amountOf(row)) || 0));
  }
  return [...sums]
    .map(([key, value]) => ({ label: labelOf(key), value }))
    .sort((one, other) => other.value - one.value);
}

/** Shares of a whole as a ring, with their total in the middle. Texts are given as they are, and escaped here. */
export function donutChart(title: string, subtitle: string, entries: readonly ChartEntry[], centre = 'Total'): Markup {
  const rows = framework.chartSeries(entries);
  const total = rows.reduce((sum, { value }) => sum + value, 0);
  const legend = rows.map(
    row => html`<li>${raw(swatch(row.color))}<span>${tr(row.label)}</span><b>${textFor(row, number)}</b></li>`,
  );
  return card(
    title,
    subtitle,
    html`<div class="donut">
      <svg viewBox="0 0 120 120" role="img" aria-label="${summary(rows, number)}">
        <circle cx="60" cy="60" r="50"/>${raw(arcs(rows, total))}
        <text x="60" y="62">${number(total)}</text>
        <text x="60" y="79" class="unit">${tr(centre)}</text>
      </svg>
      <ul>${raw(rows.length ? legend : [html`<li class="quiet">${tr(NOTHING)}</li>`])}</ul>
    </div>`,
  );
}

const BARS = 7;
/** Percent; less could not be seen. */
const SHORTEST = 4;

/** The first seven entries as bars, in the order given. Texts are given as they are, and escaped here. */
export function barChart(
  title: string,
  subtitle: string,
  entries: readonly ChartEntry[],
  textOf: ValueText = number,
): Markup {
  const rows = framework.chartSeries(entries).slice(0, BARS);
  const longest = Math.max(1, ...rows.map(({ value }) => value));
  const bars = rows.map(row => {
    const width = row.value && Math.max(SHORTEST, (row.value / longest) * 100);
    const bar = width > 0 && html`<rect width="${width}%" height="8" rx="4" fill="${row.color}"/>`;
    return html`<li><span>${tr(row.label)}</span><b>${textFor(row, textOf)}</b><svg aria-hidden="true"><rect width="100%" height="8" rx="4"/>${raw(bar)}</svg></li>`;
  });
  return card(
    title,
    subtitle,
    rows.length
      ? html`<ul class="bars" role="img" aria-label="${summary(rows, textOf)}">${raw(bars)}</ul>`
      : html`<p class="quiet" role="img" aria-label="${summary(rows, textOf)}">${tr(NOTHING)}</p>`,
  );
}

const NOTHING = 'Data will appear as records are added.';

function card(title: string, subtitle: string, chart: Markup): Markup {
  return html`<article class="card chart-card"><h2>${tr(title)}</h2><p class="quiet">${tr(subtitle)}</p>${raw(chart)}</article>`;
}

function swatch(color: string): Markup {
  return html`<svg class="swatch" aria-hidden="true"><rect width="100%" height="100%" rx="3" fill="${color}"/></svg>`;
}

/** Each positive row's part of the ring, one after the other. */
function arcs(rows: readonly SeriesRow[], total: number): Markup[] {
  let before = 0;
  return rows
    .filter(({ value }) => value > 0)
    .map(({ value, color }) => {
      const share = (value / total) * 100;
      const arc = html`<circle cx="60" cy="60" r="50" stroke="${color}" pathLength="100" stroke-dasharray="${share} ${100 - share}" stroke-dashoffset="${-before}"/>`;
      before += share;
      return arc;
    });
}

const textFor = ({ display, value }: SeriesRow, textOf: ValueText) => display ?? textOf(value);

/** The chart for those who can't see it. */
function summary(rows: readonly SeriesRow[], textOf: ValueText): string {
  const texts = rows.map(row => `${tr(row.label)}: ${textFor(row, textOf)}`);
  return texts.join(', ') || tr('No chart data');
}
