/*
 * Draws the business card: sales over time as an svg line, and below it a ring whose content
 * depends on the chosen tab. The line is computed from the reply's trend through the shared
 * geometry, and the ring comes from the breakdown. The ring's host is marked so that a click on a
 * tab can replace its content without drawing the card again.
 */
import { idr as rupiah } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import { chartGeometry } from './chart-geometry';
import type { ChartKind, DashboardData, DashboardOptions } from './dashboard-options';
import { breakdown } from './summary-ring';
import { copyFor } from './summary-texts';

const LABELS = 8;

/**
 * Passed as a pair: the plain versions are drawn only when neither is supplied.
 */
export interface ChartParts {
  line: Markup;
  ring: Markup;
}

/** The sales as a line, and beside it what came in for them. Others may draw the two in their own way. */
export function chart(
  reply: DashboardData,
  options: DashboardOptions = {},
  kind: ChartKind = 'receipts',
  { line, ring }: ChartParts = { line: plainLine(reply, options), ring: breakdown(reply, options, kind) },
): Markup {
  const texts = copyFor(options.lang);
  return html`<section class="card business">
    ${raw(chartHead(texts.business, [texts.labels[3], texts.labels[4], texts.types], kind))}
    ${raw(line)}
    <p class="chart-note quiet">${texts.salesNote}</p>
    <div class="ring-host" data-dashboard-ring>${raw(ring)}</div>
  </section>`;
}

function plainLine({ trend = [] }: DashboardData, { lang, idr = rupiah }: DashboardOptions): Markup {
  const { points, zeroY } = chartGeometry(trend, { top: 25, bottom: 181 });
  const line = points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ');
  // With 24 points the step is 3, which labels 0, 3 and so on to 21. The last point is labelled as
  // well, so there can be one more than LABELS.
  const step = Math.max(1, Math.ceil(points.length / LABELS));
  const marks = points.map(
    ({ x }, index) =>
      (index % step === 0 || index === points.length - 1) &&
      html`<text x="${x.toFixed(1)}" y="205">${trend[index]!.label}</text>`,
  );
  // The area is closed along the zero line that the geometry returns, not along the lowest grid
  // line.
  const drawn = html`<polygon class="chart-area" points="10,${zeroY.toFixed(1)} ${line} 990,${zeroY.toFixed(1)}"/><polyline class="chart-line" points="${line}"/>`;
  // An image role hides the drawing's own text from screen readers, so the label spells out each
  // point with its amount.
  const spoken = trend.map(({ label, revenue }) => `${label} ${idr(revenue)}`).join(', ');
  return html`<svg class="plain-chart" viewBox="0 0 1000 210" role="img" aria-label="${copyFor(lang).labels[0]}: ${spoken}">
    <path class="chart-grid" d="M20 25H980M20 77H980M20 129H980M20 181H980"/>
    ${raw(points.length > 0 && drawn)}${raw(marks)}
  </svg>`;
}

/**
 * The order must match the names handed to the chart head, which are paired with these by index.
 */
const KINDS: readonly ChartKind[] = ['receipts', 'excluded', 'types'];

function chartHead(title: string, names: readonly string[], kind: ChartKind): Markup {
  const tabs = KINDS.map(
    (own, index) =>
      html`<button type="button" role="tab" data-dashboard-chart="${own}" aria-selected="${String(own === kind)}" class="${own === kind && 'active'}">${names[index]}</button>`,
  );
  return html`<header class="card-head"><h2>${title}</h2><div class="tabs" role="tablist" aria-label="${title}">${raw(tabs)}</div></header>`;
}
