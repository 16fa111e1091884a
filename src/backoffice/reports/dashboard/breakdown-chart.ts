import { idr as rupiah } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { ChartKind, DashboardData, DashboardOptions } from './dashboard-options';
import { wordsFor } from './dashboard-texts';
import { base, sharedCopy } from './summary-base';

type Point = DashboardData['trend'][number];

const LABELS = 7;
/** Heights of the grid's lines, and of their values as shares of the drawing. */
const GRID = ['5%', '27%', '49%', '71.3%', '93.3%'];

export const chartGeometry = (points: readonly Point[]) => base().chartGeometry(points);

/** The sales as a line with its values and times, and what came in for them. */
export function chart(reply: DashboardData, options: DashboardOptions = {}, kind: ChartKind = 'receipts'): Markup {
  return base().chart(reply, options, kind, { line: line(reply, options), ring: breakdown(reply, options, kind) });
}

function line({ trend = [], metrics, sales }: DashboardData, options: DashboardOptions): Markup {
  const { lang, idr = rupiah, number = String } = options;
  const { points, zeroY, ticks, empty } = chartGeometry(trend);
  const path = points.map(({ x, y }) => `${x.toFixed(2)},${y.toFixed(2)}`).join(' ');
  const drawn = html`<polygon class="chart-area" points="10,${zeroY.toFixed(2)} ${path} 990,${zeroY.toFixed(2)}"/><polyline class="chart-line" points="${path}"/>`;
  const total = metrics ? metrics.sales : sales?.revenue;
  const spoken = trend.map(point => `${pointLabel(point)} ${idr(point.revenue)}`).join(', ');
  const values = ticks.map(
    // Without amounts there is no scale, only the line of zero.
    (tick, index) => html`<text x="100%" y="${GRID[index]}">${(!empty || tick === 0) && number(tick)}</text>`,
  );
  const marks = labelled(points.length).map(
    index => html`<text x="${(points[index]!.x / 10).toFixed(2)}%" y="14">${pointLabel(trend[index]!)}</text>`,
  );
  return html`<div class="line-chart">
    <svg class="chart-values" aria-hidden="true">${raw(values)}</svg>
    <svg class="chart-plot" viewBox="0 0 1000 300" preserveAspectRatio="none" role="img" aria-label="${sharedCopy(lang).labels[0]}: ${idr(total ?? 0)}; ${spoken}">
      <path class="chart-grid" d="M10 15H990M10 81H990M10 147H990M10 214H990M10 280H990"/>${raw(trend.length > 0 && drawn)}
    </svg>
    <svg class="chart-marks" aria-hidden="true">${raw(marks)}</svg>
  </div>`;
}

/** Days as day and month. */
function pointLabel({ key, label }: Point): string {
  const [, month, day] = /^\d{4}-(\d\d)-(\d\d)$/.exec(key ?? '') ?? [];
  return day ? `${day}-${month}` : label;
}

/** Which of so many points are named: some at equal distances, and the last, unless that comes too close. */
export function labelled(count: number): number[] {
  const step = Math.max(1, Math.ceil(count / LABELS));
  const shown = Array.from({ length: count }, (_, index) => index).filter(
    index => index % step === 0 || index === count - 1,
  );
  const [before = 0, last = 0] = shown.slice(-2);
  return shown.length > 2 && last - before < step ? shown.filter(index => index !== before) : shown;
}

/** The ring with each part's share of what came in. */
export function breakdown(reply: DashboardData, options: DashboardOptions = {}, kind: ChartKind = 'receipts'): Markup {
  const amounts =
    kind === 'types'
      ? (reply.channel_breakdown ?? []).map(({ value }) => value)
      : (reply.payment_breakdown ?? []).map(row => row[kind]);
  const total = amounts.reduce((sum, amount) => sum + Math.max(0, Number(amount ?? 0)), 0);
  const share = (value: number) => (value > 0 && total > 0 ? `${((value / total) * 100).toFixed(2)}%` : '—');
  const ring = base().breakdown(reply, options, kind, ({ value }) => html`<small>${share(value)}</small>`);
  return html`${raw(ring)}<span class="unseen">${wordsFor(options.lang).share}</span>`;
}
