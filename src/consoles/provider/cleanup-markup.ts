/*
 * Builds the markup for both ends of a sales cleanup: the preview of what would be deleted, and
 * the receipt once it is done. The functions only turn a reply into markup; they request nothing
 * and leave drawing to the caller. Both show their counts by kind through the same chips.
 */
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import type { SalesCleanupPreview, SalesCleanupReceipt } from '../../shared/requests/service/consoles/provider';
import { date, integer, statusPill, titleCase } from './provider-helpers';

export function previewMarkup(preview: SalesCleanupPreview): Markup {
  const { company, store, related, totals, status_counts, channel_counts, sample_orders, retained_records } = preview;
  // Orders are taken out first so that they are not counted among the records that depend on them.
  // With orders 3, payments 4 and items 6, "Related records" shows 10, not 13, and the chips below
  // leave the orders out too.
  const { orders = 0, ...dependents } = related;
  const figures = {
    'Sales orders': integer(orders),
    'Order value': idr(totals.grand_total),
    'Paid value': idr(totals.paid_total),
    'Related records': integer(Object.values(dependents).reduce((sum, count) => sum + count, 0)),
  };
  // Both groups share one paragraph, so "No orders" appears only when neither has an entry.
  const kinds = [...chips(status_counts), ...chips(channel_counts)];
  // The confirmation section with its delete button is added only for more than zero orders, so an
  // empty range offers nothing to confirm. The table of samples depends on sample_orders instead,
  // not on the count.
  return html`<header class="card-head">
      <div><h2>2. Review exactly what will be deleted</h2>
        <p class="quiet">${[company.name, store.name, store.timezone].join(' · ')}</p></div>
      ${raw(statusPill(`${integer(orders)} orders`, orders > 0 ? 'danger' : 'neutral'))}
    </header>
    <dl class="figures">${raw(
      Object.entries(figures).map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`),
    )}</dl>
    <h3>Dependent records</h3>
    <p class="chips">${raw(chips(dependents))}</p>
    <h3>Order status / channel</h3>
    <p class="chips">${raw(kinds.length ? kinds : html`No orders`)}</p>
    ${raw(sample_orders.length ? samplesMarkup(preview) : html`<p class="note">There are no sales orders in this range. Nothing can be deleted.</p>`)}
    <p class="quiet"><strong>Records retained:</strong> ${retained_records.join(' · ')}</p>
    ${raw(orders > 0 && confirmationMarkup(preview))}`;
}

/**
 * Makes a badge for each entry in the order of the object, zero counts included; a caller that
 * does not want those has to filter them first, as receiptMarkup does.
 */
function chips(counts: Record<string, number>): Markup[] {
  return Object.entries(counts).map(
    ([kind, count]) => html`<span class="badge">${integer(count)} ${titleCase(kind)}</span>`,
  );
}

function samplesMarkup({ sample_orders }: SalesCleanupPreview): Markup {
  const rows = sample_orders.map(
    order => html`<tr>
      <td><strong>${order.order_number}</strong></td>
      <td data-title="Created">${date(order.create_time)}</td>
      <td data-title="Status">${titleCase(order.status)}</td>
      <td data-title="Channel">${titleCase(order.channel)}</td>
      <td class="figure" data-title="Total">${idr(order.grand_total)}</td>
      <td class="figure" data-title="Paid">${idr(order.paid_total)}</td>
    </tr>`,
  );
  return html`<table class="data-table">
    <thead><tr><th>Order</th><th>Created</th><th>Status</th><th>Channel</th><th class="figure">Total</th><th class="figure">Paid</th></tr></thead>
    <tbody>${raw(rows)}</tbody>
  </table>`;
}

function confirmationMarkup({ confirmation_phrase: phrase }: SalesCleanupPreview): Markup {
  // The input's id is also a signal: while it is in the page, renderCleanupScope leaves the chosen
  // times alone. Renaming it here alone would let a refresh move the times under an open preview.
  // The phrase is shown as a placeholder, which does not count as the field's value, so it still
  // has to be typed.
  return html`<section class="final-confirmation">
    <p class="eyebrow">FINAL CONFIRMATION</p>
    <h3>Type the phrase exactly</h3>
    <code>${phrase}</code>
    <p class="quiet">This preview expires in 10 minutes and becomes invalid if the selected orders change.</p>
    <div>
      <label class="labelled-field"><span>Confirmation phrase</span>
        <span class="field"><input id="cleanupConfirmation" autocomplete="off" spellcheck="false" placeholder="${phrase}"></span></label>
      <button type="button" class="button danger" data-cleanup-confirm>Delete permanently</button>
    </div>
  </section>`;
}

export function receiptMarkup({ deleted_orders, company, store, changes }: SalesCleanupReceipt): Markup {
  // Kinds that were not touched are dropped: { payments: 4, coupons: 0 } leaves a single chip for
  // the payments.
  const changed = Object.fromEntries(Object.entries(changes).filter(([, count]) => count !== 0));
  return html`<div class="cleanup-receipt">
    <span class="receipt-mark" aria-hidden="true">✓</span>
    <p class="eyebrow">COMPLETED AND AUDITED</p>
    <h2>${integer(deleted_orders)} sales order${deleted_orders !== 1 && 's'} deleted</h2>
    <p>${company.name} · ${store.name}. Inventory, member wallet, member point, voucher and coupon effects were reversed before the related sales records were removed.</p>
    <p class="chips">${raw(chips(changed))}</p>
    <p class="quiet">An immutable summary is available in Provider audit.</p>
  </div>`;
}
