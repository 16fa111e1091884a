/*
 * Draws the markup for money that members put on their cards: headline figures, two tables, a
 * search form and a card for the statements. Nothing is fetched or added up here. Amounts come
 * ready in the report, while the caller hands in the translation, the number formats and, for
 * body, the drawing of the table itself. body turns entries into rows of cells whose order must
 * follow its headings, and finance reuses kpis, so both places show the same four figures.
 */
import { moneyMarkup } from '../../../shared/money/money-markup';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { TopupEntry, TopupReport, TopupSummary } from '../../../shared/records';
import type { Services } from '../../../shared/screen/services';

interface Words {
  tr: Services['tr'];
  money: Services['idr'];
}

/** Columns of figures stand at the right. */
export type Heading = string | { figure: string };
/**
 * Headings arrive already translated and cells are finished markup, one for each heading. The last
 * argument is the text to show when there are no rows.
 */
export type ReportTableDrawing = (headings: readonly Heading[], rows: readonly Markup[][], empty?: string) => Markup;

interface BodyWords extends Words, Pick<Services, 'number' | 'dateTime'> {
  table: ReportTableDrawing;
}

/**
 * Shown by both body and finance. Like the other texts here it stays in English until tr is
 * applied at drawing time.
 */
const DEPOSITS =
  'Top-ups are stored-value deposits, not sales revenue. Payment and credit are recorded separately. Reversals are reported on their own date.';
/**
 * The dash it speaks of is the one entryCells draws for amounts that are null or undefined.
 */
const OLDER =
  'Older entries without a card snapshot show the current card identity. Unrecorded received/change amounts are shown as a dash.';
const NONE = 'No member top-ups were recorded in this period.';
const LONGEST_SEARCH = 160;

export function kpis({ topup_summary }: Pick<TopupReport, 'topup_summary'>, { tr, money }: Words): Markup {
  const { received, count, refunded, refund_count, net_received, net_wallet_credit } = topup_summary;
  // The amount is already markup and goes through raw, while the note is put in as plain text.
  const figure = (title: string, value: number, note: string) =>
    html`<div><dt>${tr(title)}</dt><dd>${raw(moneyMarkup(money(value)))}</dd><dd class="quiet">${note}</dd></div>`;
  return html`<dl class="card sales-figures">
    ${raw(figure('Top-up received', received, `${count} ${tr('Top-ups')}`))}
    ${raw(figure('Top-up refunds', refunded, `${refund_count} ${tr('Reversals')}`))}
    ${raw(figure('Net top-up received', net_received, tr('Received less refunded')))}
    ${raw(figure('Net wallet credit', net_wallet_credit, tr('Credit issued less reversed credit')))}
  </dl>`;
}

export function body({ topup_summary, topups }: TopupReport, words: BodyWords): Markup {
  const { tr, table } = words;
  const methods = table(
    ['Payment method', ...figures('Top-ups', 'Top-up received', 'Top-up refunds', 'Net top-up received')].map(
      translated(tr),
    ),
    topup_summary.by_method.map(row => methodCells(row, words)),
    tr(NONE),
  );
  // Five texts, six figures and two texts make thirteen headings, as many as entryCells returns. A
  // new column needs its cell at the same place there.
  const entries = table(
    [
      ...['Transaction', 'Member / card', 'Time', 'Payment method', 'Cashier'],
      ...figures(
        'Paid / refunded',
        'Wallet credit',
        'Balance after',
        'Received / returned',
        'Change returned',
        'Bonus points',
      ),
      ...['Status', 'Reference'],
    ].map(translated(tr)),
    topups.map(entry => entryCells(entry, words)),
    tr(NONE),
  );
  return html`<p class="topup-note quiet">${tr(DEPOSITS)}</p>
    <h3>${tr('Top-ups by payment method')}</h3>${raw(methods)}
    <h3>${tr('Top-up transactions')}</h3>${raw(entries)}
    <p class="topup-note quiet">${tr(OLDER)}</p>`;
}

/**
 * This const has no value until the module has loaded. body can stand above it because it runs
 * only when called.
 */
const figures = (...names: string[]): Heading[] => names.map(figure => ({ figure }));

/**
 * Keeps the shape of a heading: a text stays a text, and { figure: 'Wallet credit' } becomes {
 * figure: tr('Wallet credit') }, so the table can still tell which columns hold figures.
 */
const translated =
  (tr: Words['tr']) =>
  (heading: Heading): Heading =>
    typeof heading === 'string' ? tr(heading) : { figure: tr(heading.figure) };

/**
 * Its five cells follow the five headings of the first table in body.
 */
function methodCells(row: TopupSummary['by_method'][number], { money, number }: BodyWords): Markup[] {
  const amount = (value: number) => moneyMarkup(money(value));
  return [
    html`<span data-no-translate>${row.name}</span>`,
    html`${number(row.count)}`,
    amount(row.received),
    amount(row.refunded),
    html`<b>${raw(amount(row.net_received))}</b>`,
  ];
}

function entryCells(entry: TopupEntry, { tr, money, number, dateTime }: BodyWords): Markup[] {
  // Only a missing amount becomes a dash. A recorded zero is a real figure and is drawn as money,
  // so a strict check is used and not a test for falsy values.
  const amount = (value: number | null | undefined) =>
    value === null || value === undefined ? html`—` : moneyMarkup(money(value));
  const { original_reference: original, member_name, card_name, card_number, plan_name } = entry;
  // The refund is asked about first: an entry that is both refunded and reversed reads "Refund /
  // reversal", and "Paid (reversed)" is left for a payment that was reversed later by another
  // entry.
  const status = entry.status === 'refunded' ? 'Refund / reversal' : entry.reversed ? 'Paid (reversed)' : 'Paid';
  return [
    html`<b data-no-translate>${entry.public_id}</b>${raw(!!original && html`<small>${tr('Original transaction')}: ${original}</small>`)}`,
    html`<span data-no-translate><b>${member_name}</b><small>${card_name} · ${card_number}</small><small>${plan_name && tr(plan_name)}</small></span>`,
    html`${dateTime(entry.time)}`,
    html`${tr(entry.payment_method_name)}`,
    html`<span data-no-translate>${entry.cashier_name}</span>`,
    html`<b>${raw(amount(entry.amount))}</b>`,
    amount(entry.stored_value),
    amount(entry.balance_after),
    amount(entry.tendered_amount),
    amount(entry.change_amount),
    html`${number(entry.points)}`,
    html`${tr(status)}`,
    html`<span data-no-translate>${entry.reference || '—'}</span>`,
  ];
}

/**
 * The class topup-search, the field name "search" and data-topup-clear are what the payment report
 * looks up to attach its handlers. Renaming one here means renaming it there.
 */
export function searchForm(search: string | null | undefined, { tr }: Pick<Words, 'tr'>): Markup {
  const placeholder = tr('Member, card number, cashier, or reference');
  return html`<form class="topup-search" role="search" aria-label="${tr('Search top-ups')}">
    <label class="field"><input type="search" name="search" value="${search}" maxlength="${LONGEST_SEARCH}" placeholder="${placeholder}" aria-label="${placeholder}" autocomplete="off" data-no-translate></label>
    <button type="submit" class="button primary">${tr('Search')}</button>
    <button type="button" class="button" data-topup-clear>${tr('Clear')}</button>
  </form>`;
}

type FinanceTopups = Pick<TopupReport, 'topup_summary'> & {
  position: { external_collections_including_topups: number };
};

/** A card for the statements. */
export function finance(report: FinanceTopups, words: Words): Markup {
  // The external collections are shown as the report gives them. The top-ups drawn above must not
  // be added again.
  const { tr, money } = words;
  return html`<section class="card topup-card">
    <header class="card-head"><h2>${tr('Member Top-ups')}</h2><a class="button" href="#reports/topups">${tr('Top-up transactions')}</a></header>
    ${raw(kpis(report, words))}
    <p class="quiet">${tr(DEPOSITS)}</p>
    <p><strong>${tr('External collections incl. top-ups')}: ${raw(moneyMarkup(money(report.position.external_collections_including_topups)))}</strong>
      <small class="quiet">${tr('Member-card spending is not counted again as new money received.')}</small></p>
  </section>`;
}
