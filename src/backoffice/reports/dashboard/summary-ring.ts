/*
 * Draws a ring chart with its total in the middle and a legend below. `breakdown` turns the
 * reply's rows into parts without zeros, then gives the same list to `arcs` and to the legend, so
 * a part's index picks the same colour in both. Negative parts count in the total and the legend,
 * but take no room in the ring.
 */
import { moneyMarkup } from '../../../shared/money/money-markup';
import { idr as rupiah } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import { givenName, isOwnName } from '../../../shared/texts/given-names';
import type { ChartKind, DashboardData, DashboardOptions } from './dashboard-options';
import { copyFor } from './summary-texts';

interface Part {
  label: string;
  value: number;
}

/**
 * By language, then by the label that a `channel_breakdown` row carries. A label without an entry
 * is shown as it came.
 */
const SALES_TYPES: Record<string, Record<string, string>> = {
  en: { dine_in: 'Dine in', pickup: 'Takeaway', delivery: 'Delivery' },
  id: { dine_in: 'Makan di tempat', pickup: 'Bawa pulang', delivery: 'Pengiriman' },
  zh: { dine_in: '堂食', pickup: '外带', delivery: '配送' },
};

/**
 * The seventh part and all after it get `share-7`.
 */
const COLOURS = 7;
/** Percent left open between two parts. */
const GAP = 0.6;

/** What receipts, other settlements or sales consist of, as a ring. `beside` says more of a part. */
export function breakdown(
  reply: DashboardData,
  options: DashboardOptions = {},
  kind: ChartKind = 'receipts',
  beside?: (part: Part) => Markup,
): Markup {
  const { lang, idr = rupiah } = options;
  const parts = partsOf(reply, kind, lang).filter(({ value }) => value !== 0);
  const { none } = copyFor(lang);
  // Joining no parts gives an empty text, so the ring is then announced with the words for no
  // activity.
  const spoken = parts.map(({ label, value }) => `${spokenName(label)}: ${idr(value)}`).join(', ') || none;
  // Values of 80, 30 and -10 give 100 here, while the ring is shared out over 110.
  const total = idr(parts.reduce((sum, { value }) => sum + value, 0));
  const legend = parts.map(
    (part, index) =>
      html`<li><i class="${shareClass(index)}"></i>${raw(kind === 'types' ? html`<span>${part.label}</span>` : givenName(part.label))}<b>${raw(moneyMarkup(idr(part.value)))}</b>${raw(beside?.(part))}</li>`,
  );
  return html`<div class="share-ring" role="img" aria-label="${spoken}">
      <svg viewBox="0 0 100 100" aria-hidden="true"><circle r="45" cx="50" cy="50"/>${raw(arcs(parts))}</svg>
      <strong class="${total.length > 14 && 'long'}">${raw(moneyMarkup(total))}</strong>
    </div>
    <ul>${raw(parts.length ? legend : html`<li class="quiet">${none}</li>`)}</ul>`;
}

/** Read out as the legend shows it. */
function spokenName(label: string): string {
  return isOwnName(label) ? label : (globalThis.VezERIR18a?.t(label) ?? label);
}

function partsOf({ payment_breakdown, channel_breakdown }: DashboardData, kind: ChartKind, lang = 'en'): Part[] {
  // Except for `types`, the kind is also the name of the column to read from each payment row.
  if (kind !== 'types')
    return (payment_breakdown ?? []).map(row => ({ label: row.label, value: Number(row[kind] ?? 0) }));
  const names = SALES_TYPES[lang === 'zh-CN' ? 'zh' : lang] ?? SALES_TYPES['en']!;
  return (channel_breakdown ?? []).map(({ label, value }) => ({
    label: names[label] ?? label,
    value: Number(value ?? 0),
  }));
}

/** The smallest ones share the last colour: the first ones are the largest parts'. */
function shareClass(index: number): string {
  return `share-${Math.min(index + 1, COLOURS)}`;
}

/** Positive parts share the ring; what is below zero only stands in the list. */
function arcs(parts: readonly Part[]): Markup[] {
  // Zero only if no part is positive, and then each part returns before the division below.
  const whole = parts.reduce((sum, { value }) => sum + Math.max(0, value), 0);
  let before = 0;
  return parts.flatMap(({ value }, index) => {
    if (value <= 0) return [];
    const share = (value / whole) * 100;
    // Small parts give up no gap, as little or nothing would be left of them, and a part of 100
    // stays a closed ring. A share of 25 is drawn as 24.4.
    const shown = share > 2 * GAP && share < 100 ? share - GAP : share;
    // With a `pathLength` of 100, percentages serve as dash lengths. The negative offset moves the
    // dash past the parts before it: after a part of 75, one of 25 gets `24.40 100` and `-75.00`.
    const arc = html`<circle class="${shareClass(index)}" r="45" cx="50" cy="50" pathLength="100" stroke-dasharray="${shown.toFixed(2)} 100" stroke-dashoffset="${(0 - before).toFixed(2)}"/>`;
    // The full share is added, not the shortened one; this is what leaves the gap open.
    before += share;
    return [arc];
  });
}
