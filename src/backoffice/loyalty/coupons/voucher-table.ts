/*
 * Draws the list of vouchers and works out the status of a voucher from its dates, use and switch.
 * voucherTable takes the time once and asks voucherStatus for each row; the status cell also holds
 * the row's menu. Buttons and rows carry data attributes for the page to act on, since no events
 * are bound here.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Voucher } from '../../../shared/records';
import { tableMarkup } from '../../../shared/screen/data-table';
import { emptyState } from './coupon-tables';
import { copy } from './coupon-texts';

export interface VoucherTableOptions {
  language: string;
  money: (amount: number) => string;
  /**
   * Rights that are left out count as granted.
   */
  mayEdit?: boolean;
  mayDelete?: boolean;
}

/** The outlet's vouchers; the last row tells that there are none, also when a search hides them all. */
export function voucherTable(vouchers: readonly Voucher[], options: VoucherTableOptions): Markup {
  const { language, money, mayEdit = true, mayDelete = true } = options;
  const w = copy(language);
  // One moment for the whole table, so that rows are not judged by different clocks.
  const now = Date.now();
  const actions = ({ id }: Voucher) => html`<details class="row-menu">
    <summary aria-label="${w('Operate')}">⋮</summary>
    <div>
      ${raw(mayEdit && html`<button type="button" data-edit-voucher="${id}">${w('Edit')}</button>`)}
      ${raw(mayDelete && html`<button type="button" class="danger" data-delete-voucher="${id}">${w('Delete')}</button>`)}
    </div>
  </details>`;
  const statusOf = (voucher: Voucher) => {
    const status = voucherStatus(voucher, now);
    // The menu sits in the status cell and is drawn when at least one of its two buttons would be
    // in it.
    return html`<div class="voucher-status"><span class="badge${status === 'Active' && ' active'}">${w(status)}</span>${raw((mayEdit || mayDelete) && actions(voucher))}</div>`;
  };
  const rows = tableMarkup(vouchers, {
    tr: text => w(String(text)),
    className: 'voucher-table',
    id: ({ id }) => id,
    empty: emptyState(language),
    row: ({ name, code }) => html`data-search="${[name, code].join(' ').toLowerCase()}"`,
    columns: [
      {
        title: w('Voucher'),
        cell: ({ id, name }) =>
          mayEdit
            ? html`<button type="button" class="offer-name" data-edit-voucher="${id}">${name}</button>`
            : html`<strong>${name}</strong>`,
        isName: true,
      },
      {
        title: w('Amount'),
        cell: ({ discount_type, value }) => html`${discount_type === 'percentage' ? `${value}%` : money(value)}`,
        figure: true,
      },
      { title: w('Status'), cell: statusOf },
    ],
  });
  // The hidden block is for a search that matches nothing; the page has to reveal it. A list that
  // is empty from the start already shows emptyState through tableMarkup.
  return html`<div class="card list-card"><div class="list-table">${raw(rows)}${raw(vouchers.length > 0 && html`<div data-no-match hidden>${raw(emptyState(language))}</div>`)}</div></div>`;
}

export function voucherStatus(voucher: Voucher, now: number): 'Finished' | 'Paused' | 'Scheduled' | 'Active' {
  const { valid_from, valid_to, usage_limit, used_count, enabled } = voucher;
  // No limit means null or undefined. A limit of 0 is a real one and is used up at once, since 0
  // >= 0; with 100, the hundredth use finishes the voucher.
  const isUsedUp = usage_limit !== null && usage_limit !== undefined && Number(used_count ?? 0) >= Number(usage_limit);
  // The order decides: a voucher that is both expired and switched off is Finished, and one
  // switched off before its start is Paused. At the exact moment of valid_to it has not finished
  // yet.
  if ((valid_to && Number(valid_to) < now) || isUsedUp) return 'Finished';
  if (!enabled) return 'Paused';
  return valid_from && Number(valid_from) > now ? 'Scheduled' : 'Active';
}
