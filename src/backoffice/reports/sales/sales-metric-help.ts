/*
 * Turns the key of a sales figure into an explanation, with the formula worked out in the report's
 * own numbers, and into the markup of a "?" sign. The texts come from the language table and the
 * amounts from the summary handed in, through formatters the caller may replace. The markup builds
 * on the same details, so a key without an explanation gives null in one and empty markup in the
 * other. Its popover starts hidden and needs mounting afterwards.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { copy, type MetricKey, type MetricTexts } from './sales-metric-texts';

type Summary = Partial<Record<MetricKey | 'order_count' | 'gross_margin_percent', unknown>>;

export interface MetricOptions {
  /** The figures of the report that the help stands in. */
  summary?: Summary;
  /**
   * A key of the text table, matched exactly; an unknown one falls back to English.
   */
  lang?: string;
  formatMoney?: (value: unknown) => string;
  formatNumber?: (value: number) => string;
}

export interface MetricDetails {
  title: string;
  meaning: string;
  formula: string;
  example: string;
  note: string;
  /** The formula with the report's own figures. */
  current: string;
  /**
   * Empty for figures other than gross profit.
   */
  margin: string;
  labels: MetricTexts;
}

/**
 * Dots part the thousands: 50000 becomes "Rp50.000", and null or undefined becomes "Rp0".
 */
const rupiah = (value: unknown) => `Rp${Number(value ?? 0).toLocaleString('id-ID')}`;

/** What a figure of the sales means, in words; null for one that needs none. */
export function details(key: string, options: MetricOptions = {}): MetricDetails | null {
  const { summary = {}, lang = 'en', formatMoney = rupiah, formatNumber = String } = options;
  const labels = Object.hasOwn(copy, lang) ? copy[lang]! : copy['en']!;
  // Own keys only, so "constructor" finds nothing. Labels such as "explain" live in the same
  // object but are strings, which the array check below turns away.
  const texts = Object.hasOwn(labels, key) && labels[key as MetricKey];
  if (!Array.isArray(texts)) return null;
  const money = (name: keyof Summary) => formatMoney(summary[name] ?? 0);
  const count = (name: keyof Summary) => formatNumber(Number(summary[name] ?? 0));
  const [title, meaning, formula, example, note] = texts as string[] as [string, string, string, string, string];

  // Figures with a formula worth filling in; the others get an empty `current`. Functions, so that
  // just the one asked for is worked out.
  const worked: Partial<Record<string, () => string>> = {
    ordered_total: () => `${count('order_count')} ${labels.orders} = ${money('ordered_total')}`,
    average_order: () =>
      Number(summary.order_count) > 0
        ? `${money('ordered_total')} ÷ ${count('order_count')} = ${money('average_order')}`
        : `${labels.noOrders} → ${money('average_order')}`,
    gross_profit: () => `${money('net_sales')} − ${money('cogs_total')} = ${money('gross_profit')}`,
  };
  // The percentage is taken from the summary, not calculated here: 30.000 ÷ 40.000 is shown with
  // whatever `gross_margin_percent` says. Missing, zero or negative net sales give the fixed
  // sentence instead.
  const share = () =>
    Number(summary.net_sales) > 0
      ? `${labels.margin}: ${money('gross_profit')} ÷ ${money('net_sales')} × 100 = ${count('gross_margin_percent')}%`
      : labels.zeroMargin;
  return {
    title,
    meaning,
    formula,
    example,
    note,
    labels,
    current: worked[key]?.() ?? '',
    margin: key === 'gross_profit' ? share() : '',
  };
}

/** A "?" with what it explains; `mount` makes it work. */
export function markup(key: string, options?: MetricOptions): Markup {
  const shown = details(key, options);
  if (!shown) return html``;
  const { title, meaning, formula, current, example, margin, note, labels } = shown;
  // An empty text gives no section, so no heading stands over nothing.
  const section = (heading: string, text: string | undefined) =>
    text && html`<section><h5>${heading}</h5><p>${text}</p></section>`;
  // Links the button to its explanation for screen readers. It is built from the key alone, so a
  // page can hold one sign per figure.
  const id = `sales-metric-help-${key}`;
  return html`<span class="metric-help" data-metric-help data-no-translate><button type="button" aria-label="${labels.explain}: ${title}" aria-expanded="false" aria-describedby="${id}">?</button><span class="metric-definition" role="tooltip" id="${id}" hidden><strong>${title}</strong><p>${meaning}</p>${raw(section(labels.calculation, formula))}${raw(section(labels.report, current))}${raw(section(labels.example, example))}${raw(margin && html`<p class="metric-margin">${margin}</p>`)}${raw(section(labels.note, note))}</span></span>`;
}
