/*
 * Draws the cards with the key figures, each with an icon, a value and an explanation behind a
 * "?". The order comes from the shared list of keys, and a key's position there also picks its
 * label and definition from the texts, so these lists have to be kept in the same order. Values
 * are taken from the reply, and the options decide whether costs and members are shown.
 */
import { Banknote, Clipboard, ClipboardList, ClipboardX, type IconNode, Package, UserPlus, Wallet } from 'lucide';
import { moneyMarkup } from '../../../shared/money/money-markup';
import { idr as rupiah } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { DashboardMetrics } from '../../../shared/records';
import type { DashboardData, DashboardOptions } from './dashboard-options';
import { copyFor, keys, type MetricKey, type SummaryCopy } from './summary-texts';

/**
 * Adds a path to a library icon by copying its nodes; the shared icon itself stays unchanged.
 */
const ClipboardMoney: IconNode = [
  ...Clipboard,
  ['path', { d: 'M12 9.5v8.5M14 11.5h-3a1.2 1.2 0 0 0 0 2.4h2a1.2 1.2 0 0 1 0 2.4h-3' }],
];
const WalletOff: IconNode = [...Wallet, ['path', { d: 'm3 3 18 18' }]];

/**
 * Without isCount a figure is shown as money.
 */
interface Metric {
  sign: IconNode;
  isCount?: boolean;
  /** Shown only while this isn't switched off. */
  if?: 'showCosts' | 'showMembers';
}

/**
 * The record type demands an entry for each key, so a new figure doesn't compile until it has an
 * icon. The order here has no effect on the page.
 */
const METRICS: Record<MetricKey, Metric> = {
  sales: { sign: ClipboardMoney },
  order_count: { sign: ClipboardList, isCount: true },
  cancelled_count: { sign: ClipboardX, isCount: true },
  receipts: { sign: Wallet },
  excluded_receipts: { sign: WalletOff },
  new_members: { sign: UserPlus, isCount: true, if: 'showMembers' },
  cost_of_sales: { sign: Banknote, if: 'showCosts' },
  profit_loss_cost: { sign: Package, if: 'showCosts' },
};

/** Keeps its place in the two rows of five. */
const GAP = html`<div class="metric metric-gap" aria-hidden="true"></div>`;

/** The figures that a day is judged by, each with what it means. */
export function summary(reply: DashboardData, options: DashboardOptions = {}): Markup {
  const texts = copyFor(options.lang);
  const values = valuesOf(reply);
  const cells = keys.map((key, place) => {
    const condition = METRICS[key].if;
    // Only an explicit false hides a figure; an option left out shows it. The gap takes the card's
    // place, so the cards after it don't move up.
    return condition && options[condition] === false ? GAP : cell(key, place, values, texts, options);
  });
  // The eight figures and these two gaps fill the ten places.
  return html`<section class="card metrics">${raw([...cells, GAP, GAP])}</section>`;
}

/**
 * A reply without metrics still gives sales, order count and cost from its sales part. The other
 * figures are then missing and are shown as 0.
 */
function valuesOf({ metrics, sales = {} }: DashboardData): Partial<DashboardMetrics> {
  const { revenue, orders, cogs_total } = sales;
  return metrics ?? { sales: revenue ?? 0, order_count: orders ?? 0, cost_of_sales: cogs_total ?? 0 };
}

function cell(
  key: MetricKey,
  place: number,
  values: Partial<DashboardMetrics>,
  texts: SummaryCopy,
  { idr = rupiah, number = String }: DashboardOptions,
): Markup {
  const { sign, isCount } = METRICS[key];
  const value = Number(values[key] ?? 0);
  const shown = isCount ? html`${number(value)}` : moneyMarkup(idr(value));
  const short = texts.shortDefinitions[key];
  // Debt belongs to one card only. It is left out when null or undefined, but a debt of 0 is still
  // shown, because the check isn't for falsy values.
  const owed = key === 'excluded_receipts' ? values.outstanding_debt : null;
  const debt = owed === null || owed === undefined ? null : idr(owed);
  return html`<article class="metric${!!short && ' explained'}">
    <header><div class="metric-name"><h3>${texts.labels[place]}</h3>${raw(definition(key, place, texts, debt))}</div>${raw(icon(sign))}</header>
    <strong class="${value < 0 && 'negative'}">${raw(shown)}</strong>
    ${raw(short && html`<p>${short}</p>`)}${raw(debt && html`<p class="metric-debt">${texts.debt}<b>${raw(moneyMarkup(debt))}</b></p>`)}
  </article>`;
}

/**
 * The tooltip starts hidden; the code that binds definitions finds it by its role inside the
 * data-definition element.
 */
function definition(key: MetricKey, place: number, texts: SummaryCopy, debt: string | null): Markup {
  const label = texts.labels[place];
  // Ties the button to its tooltip for assistive technology. It is unique as long as each key is
  // drawn once on the page.
  const id = `dashboard-definition-${key}`;
  const more = [texts.examples[key], debt && `${texts.debt}: ${debt}. ${texts.debtNote}`];
  // A figure without an example or debt leaves an empty entry, which gets no paragraph.
  const lines = [texts.definitions[place], ...more].map(line => line && html`<p>${line}</p>`);
  return html`<div class="metric-help" data-definition><button type="button" aria-label="${texts.definition}: ${label}" aria-expanded="false" aria-controls="${id}" aria-describedby="${id}">?</button><div class="metric-definition" role="tooltip" id="${id}" hidden><strong>${label}</strong>${raw(lines)}</div></div>`;
}
