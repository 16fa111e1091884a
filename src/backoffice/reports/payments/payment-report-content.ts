/*
 * Puts together the whole page of the payment report as markup, from a report that was already
 * read and the choice it was read for. Controls, search form, headline figures, tab buttons and
 * the chosen part are drawn in one go. No handlers are attached here: the buttons and fields carry
 * data attributes, names and values, by which the code that paints the page finds them afterwards.
 * A change to those marks has to be made on both sides.
 */
import { moneyMarkup } from '../../../shared/money/money-markup';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { PaymentReport } from '../../../shared/records';
import { givenOption } from '../../../shared/texts/given-names';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework, orders } from '../../../subsystems';
import { PAYMENT_TABS, paymentReportBody } from './payment-report-body';

/**
 * What the page is drawn for. All but the tab also go into the request, so a change of tab can be
 * drawn from the same report.
 */
export interface PaymentChoice {
  period: 'daily' | 'monthly';
  /**
   * A day such as 2026-01-05 for a daily report, or a month such as 2026-01 for a monthly one.
   */
  anchor: string;
  tab: string;
  /** Its key, or "all". */
  method: string;
  /**
   * Empty when nothing is searched for.
   */
  search: string;
}

export function paymentReportContent(report: PaymentReport, choice: PaymentChoice): Markup {
  const { tab, search } = choice;
  const isTopups = tab === 'topups';
  // Needed on every tab, not just for top-ups, since the search form comes from it. It must be set
  // before the page is drawn.
  const topups = globalThis.NalvoMemberTopupReport!;
  // The top-up tab swaps the title and the headline figures. The rest of the layout is the same
  // for all tabs.
  return html`${raw(orders.legacyReportNav('transaction'))}
    ${raw(head(isTopups ? 'Member Top-ups' : 'Payment reports'))}
    ${raw(controls(report, choice))}
    ${raw(topups.searchForm(search, { tr }))}
    ${raw(isTopups ? topups.kpis(report, { tr, money: idr }) : figures(report))}
    <div class="payment-report">${raw(sections(tab))}${raw(card(report, tab))}</div>`;
}

function head(title: string): Markup {
  // className is joined straight onto "button", so it is either empty or starts with a blank, as '
  // primary' does. The format in value is what the export is asked for.
  const button = (format: string, text: string, className: string) =>
    html`<button type="button" class="button${className}" data-payment-export value="${format}">${tr(text)}</button>`;
  return framework.pageHead(
    tr('Payment control'),
    tr(title),
    tr('Reconcile receipts, refunds, tax, fees, tips, member top-ups, and manual payment references.'),
    html`${raw(button('pdf', 'Export PDF', ''))}${raw(button('xlsx', 'Export Excel', ' primary'))}`,
  );
}

function controls({ range, available_methods }: PaymentReport, { period, anchor, method }: PaymentChoice): Markup {
  const [label, methodLabel] = [tr('Report period'), tr('Payment method')];
  // aria-pressed needs the words "true" and "false", so the comparison is turned into a string.
  const button = (key: string, name: string) =>
    html`<button type="button" data-payment-period value="${key}" aria-pressed="${String(key === period)}" class="${key === period && 'active'}">${tr(name)}</button>`;
  // If no key matches, as with "all", no option is marked as selected and the browser shows the
  // first one, which is "View All".
  const choices = available_methods.map(({ key, name }) => givenOption(key, name, key === method));
  // The anchor must fit the input type, or the browser leaves the field empty: a date input takes
  // 2026-01-05, a month input 2026-01. The end of the range is exclusive, so one is taken off to
  // show the last moment inside the period, not the start of the next. A missing end is passed on
  // as it is, which keeps NaN out of dateTime.
  return html`<div class="report-period">
    <div class="tabs" role="group" aria-label="${label}">${raw(button('daily', 'Daily'))}${raw(button('monthly', 'Monthly'))}</div>
    <label class="field"><input type="${period === 'daily' ? 'date' : 'month'}" name="payment_anchor" value="${anchor}" aria-label="${label}"></label>
    <label class="field"><select name="payment_method" aria-label="${methodLabel}"><option value="all">${tr('Payment method (View All)')}</option>${raw(choices)}</select></label>
    <p data-no-translate><strong>${range.label}</strong> <small>${dateTime(range.start)} – ${dateTime(range.end && range.end - 1)}</small></p>
  </div>`;
}

/**
 * Refunds stand here as positive amounts under their own title, and the net comes ready from the
 * summary. The last figure is kept apart from the receipts because top-ups are deposits.
 */
function figures({ summary, topup_summary }: PaymentReport): Markup {
  const figure = (label: string, amount: number, note: string) =>
    html`<div><dt>${tr(label)}</dt><dd>${raw(moneyMarkup(idr(amount)))}</dd><dd class="quiet">${note}</dd></div>`;
  const { payment_amount, payment_qty, refund_amount, refund_qty, net_collected } = summary;
  return html`<dl class="card sales-figures">
    ${raw(figure('Receipts', payment_amount, `${number(payment_qty)} ${tr('successful payments')}`))}
    ${raw(figure('Refunds', refund_amount, `${number(refund_qty)} ${tr('refunded payments')}`))}
    ${raw(figure('Net collected', net_collected, tr('Receipts less refunds')))}
    ${raw(figure('Net top-up received', topup_summary.net_received, tr('Stored-value deposits, not sales revenue')))}
  </dl>`;
}

/**
 * Object.entries gives the tabs in the order they are written in PAYMENT_TABS. Each button's value
 * is the key of its tab.
 */
function sections(tab: string): Markup {
  const buttons = Object.entries(PAYMENT_TABS).map(
    ([key, { label }]) =>
      html`<button type="button" data-payment-tab value="${key}" aria-pressed="${String(key === tab)}" class="${key === tab && 'active'}">${tr(label)}</button>`,
  );
  return html`<div class="upright-tabs" role="group" aria-label="${tr('Payment report sections')}">${raw(buttons)}</div>`;
}

/**
 * The tab's label becomes the heading, with the outlet and the period below it, so the card can be
 * read without the controls above.
 */
function card(report: PaymentReport, tab: string): Markup {
  const { label } = Object.hasOwn(PAYMENT_TABS, tab) ? PAYMENT_TABS[tab]! : PAYMENT_TABS['summary']!;
  return html`<section class="card">
    <header class="card-head"><div><h2>${tr(label)}</h2><p class="quiet"><span data-no-translate>${report.store.name}</span> · ${report.range.label}</p></div></header>
    ${raw(paymentReportBody(report, tab))}
  </section>`;
}
