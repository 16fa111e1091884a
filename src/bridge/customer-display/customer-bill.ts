/*
 * Turns a snapshot of an order into the markup that the customer sees. `billView` lays out the
 * page, with `billLine` for each ordered line and `sum` for each labelled row; their markup is
 * placed through `raw`. Subtotal, total and amount due come from the snapshot and are only
 * formatted here. `clockTime` stands apart and formats a time of day.
 */
import { idr, wholeRounding } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import { screenLocale, screenText as t } from '../../shared/texts/public-screen-texts';
import type { CustomerDisplayLine, CustomerDisplaySnapshot } from '../bridge-records';

/**
 * Heading and explanation for each stage. `billView` unpacks the row at once, so a stage without
 * one would throw.
 */
const STAGES = {
  checkout: ['Checkout', 'Please review the total before payment.'],
  partial: ['Payment in progress', 'A balance remains on this order.'],
  idle: ['', ''],
};

/** The bill as the customer checks it: what was ordered, and what is to pay. */
export function billView(bill: CustomerDisplaySnapshot): Markup {
  const [heading, explanation] = STAGES[bill.stage] as [string, string];
  // This result is shown in place of `bill.rounding`; when it is zero, the row is left out.
  const rounding = wholeRounding(bill.rounding, [bill.subtotal, bill.tax_fees], bill.discount);
  // Measured goods come in fractions, which don't add up exactly.
  const count = Number(bill.lines.reduce((sum, { quantity }) => sum + quantity, 0).toFixed(3));
  // Discount, tax and paid rows disappear at zero, while subtotal and total stay. The discount's
  // minus sign is written here and its amount made absolute, so 5000 and -5000 both show one
  // minus. From the eighth line on, the list gets the class `many`.
  return html`<section class="bill-order">
      <header>
        <div>
          <p class="eyebrow">${t(heading)}</p>
          <h1>${bill.order_number || bill.table_name || t('Current order')}</h1>
          <p class="bill-explanation">${t(explanation)}</p>
        </div>
        <strong class="bill-count">${count} ${t(count === 1 ? 'item' : 'items')}</strong>
      </header>
      <ul class="bill-lines${bill.lines.length > 7 && ' many'}">${raw(bill.lines.map(billLine))}</ul>
    </section>
    <aside class="bill-sums">
      <dl>
        ${raw(!!bill.table_name && sum('Table', bill.table_name))}
        ${raw(!!bill.member_name && sum('Customer', bill.member_name))}
      </dl>
      <dl>
        ${raw(sum('Subtotal', idr(bill.subtotal)))}
        ${raw(bill.discount !== 0 && sum('Discount', `−${idr(Math.abs(bill.discount))}`))}
        ${raw(bill.tax_fees !== 0 && sum('Tax & fees', idr(bill.tax_fees)))}
        ${raw(!!rounding && sum('Rounding', idr(rounding)))}
        ${raw(sum('Total', idr(bill.total)))}
        ${raw(bill.paid !== 0 && sum('Paid', idr(bill.paid)))}
      </dl>
      <div class="bill-due" style="--characters: ${idr(bill.due).length}">
        <span>${t('Amount due')}</span>
        <strong>${idr(bill.due)}</strong>
      </div>
      <p class="bill-stage"><strong>${t(heading)}</strong> <span>${t('Please check the order')}</span></p>
    </aside>`;
}

/**
 * Takes milliseconds since the epoch and shows them in the device's time zone.
 */
export function clockTime(time: number): string {
  return new Date(time).toLocaleTimeString(screenLocale(), { hour: '2-digit', minute: '2-digit', second: '2-digit' });
}

/**
 * The line's total is taken as given, not worked out from the quantity.
 */
function billLine({ name, detail, quantity, line_total, state }: CustomerDisplayLine): Markup {
  return html`<li>
    <span class="bill-quantity">${quantity}×</span>
    <div class="bill-name">
      <strong>${name}</strong>
      ${raw(!!detail && html`<span>${detail}</span>`)}
      ${raw(state === 'placed' && html`<span class="bill-placed">${t('Already placed')}</span>`)}
    </div>
    <span class="figure">${idr(line_total)}</span>
  </li>`;
}

/**
 * Translates the label itself, so callers pass the untranslated text; the value must come ready to
 * show.
 */
function sum(label: string, value: string): Markup {
  return html`<div><dt>${t(label)}</dt><dd>${value}</dd></div>`;
}
