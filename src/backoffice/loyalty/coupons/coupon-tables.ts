/*
 * Draws the list of coupons as markup, with one set of columns for order coupons and another for
 * item coupons. table makes the translator once and hands it on with the options to the columns,
 * whose cells turn a coupon into text, and to the row actions. Nothing here listens to a click or
 * filters a row: the buttons carry the coupon's id in data attributes and the rows carry their
 * search text, for the page that inserts the markup to act on.
 */
import { ClipboardList, Copy, type IconNode, Link, Pencil, Search, Trash2 } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Coupon } from '../../../shared/records';
import { pageText } from '../../../shared/screen/company-request';
import { type Column, tableMarkup } from '../../../shared/screen/data-table';
import { copy, type Words } from './coupon-texts';

export interface CouponTableOptions {
  language: string;
  money: (amount: number) => string;
  /** A time of the outlet, "—" for none. */
  dateTime: (time: number | null | undefined) => string;
  /** Lists item coupons, which have other columns. */
  isItems?: boolean;
  /**
   * A right that is left out counts as granted, as actionsOf sets all three to true by default. To
   * hide a button, pass false.
   */
  mayEdit?: boolean;
  mayCreate?: boolean;
  mayDelete?: boolean;
}

/**
 * Carries the translator along with the options, so that columns and actions need not look up the
 * language again.
 */
interface Shown extends CouponTableOptions {
  w: Words;
}

/** The list of order coupons with its search, or that of item coupons. */
export function table(coupons: readonly Coupon[], options: CouponTableOptions): Markup {
  const w = copy(options.language);
  const shown = { ...options, w };
  const rows = tableMarkup(coupons, {
    tr: text => w(String(text)),
    className: 'coupon-table',
    id: ({ id }) => id,
    columns: options.isItems ? itemColumns(shown) : orderColumns(shown),
    // Gets the same options as the columns, so rights and language agree within a row.
    actions: coupon => actionsOf(coupon, shown),
    actionsTitle: w('Operate'),
    empty: options.isItems
      ? emptyState(options.language)
      : html`<div class="empty"><strong>${w('No coupons yet')}</strong></div>`,
    // The search text is lower case, so whatever is compared with it must be too. A missing
    // description joins as an empty string and not as "undefined".
    row: ({ campaign_status, name, code, description }) =>
      html`data-search="${[name, code, description].join(' ').toLowerCase()}"${campaign_status === 'finished' && ' data-finished'}`,
  });
  const bar = html`<div class="list-filters" role="search">
    <h2>${w('Coupon menu')}</h2>
    ${raw(searchField(w('Search coupons or code')))}
  </div>`;
  // The heading and search appear for order coupons alone; with isItems the caller gets the bare
  // list.
  return html`<div class="card list-card">${raw(!options.isItems && bar)}<div class="list-table">${raw(rows)}</div></div>`;
}

export function searchField(label: string): Markup {
  // The label has no visible text besides the sign, so the same words serve as placeholder and as
  // the name for screen readers.
  return html`<label class="field search">${raw(icon(Search))}<input type="search" data-offer-search placeholder="${label}" aria-label="${label}" autocomplete="off"></label>`;
}

/** Says that a list has nothing in it. */
export function emptyState(language = 'en'): Markup {
  return html`<div class="empty"><span class="placeholder-sign">${raw(icon(ClipboardList))}</span><strong>${copy(language)('No Data')}</strong></div>`;
}

function orderColumns({ w, dateTime }: Shown): Column<Coupon>[] {
  // Numbers rows by the order in which their cells are first drawn, not by id: the first coupon
  // finds an empty map and gets 0 + 1 = 1. The coupon object is the key, so drawing a cell again
  // keeps its number. The map is made anew with the columns, so each table starts at 1.
  const places = new Map<Coupon, number>();
  const place = (coupon: Coupon) => {
    if (!places.has(coupon)) places.set(coupon, places.size + 1);
    return places.get(coupon)!;
  };
  return [
    { title: w('NO.'), cell: coupon => html`${place(coupon)}`, className: 'place' },
    { title: w('Coupon Information'), cell: coupon => orderCell(coupon, w), className: 'information' },
    { title: w('Range of Application'), cell: coupon => html`${placesOf(coupon, w)}` },
    { title: w('Validity period'), cell: coupon => validityCell(coupon, dateTime), className: 'time' },
    {
      title: w('Total Coupons Published'),
      // No limit is null or undefined. A limit of 0 stays 0, which || would have turned into
      // "Unlimited".
      cell: coupon => html`${coupon.publish_limit ?? w('Unlimited')}`,
      figure: true,
    },
    { title: w('Taken'), cell: coupon => html`${takenOf(coupon)}`, figure: true },
    { title: w('Remaining Number'), cell: coupon => html`${coupon.remaining_count ?? w('Unlimited')}`, figure: true },
    { title: w('Used Number'), cell: coupon => html`${coupon.used_count ?? 0}`, figure: true },
    { title: w('Status'), cell: coupon => statusCell(coupon, w) },
    { title: w('Operation Time'), cell: coupon => momentCell(dateTime(coupon.update_time)), className: 'time' },
  ];
}

/**
 * Has no running number or remaining count, but shows the kind of benefit, for which it needs
 * `money`.
 */
function itemColumns({ w, money, dateTime }: Shown): Column<Coupon>[] {
  return [
    {
      title: w('Coupon Information'),
      cell: coupon =>
        html`${raw(nameCell(coupon))}${raw(!!coupon.description && html`<small data-no-translate>${coupon.description}</small>`)}`,
    },
    { title: w('Type'), cell: coupon => kindCell(coupon, w, money) },
    {
      title: w('Range of Application'),
      // What order coupons tell in their list of marks stands here as a small line, and just when
      // it applies.
      cell: coupon =>
        html`${placesOf(coupon, w)}${raw(!!coupon.cashier_only && html`<small>${w('Only available at cashier')}</small>`)}`,
    },
    { title: w('Validity period'), cell: coupon => validityCell(coupon, dateTime), className: 'time' },
    {
      title: w('Total Coupons Published'),
      cell: coupon => html`${coupon.publish_limit ?? w('Unlimited')}`,
      figure: true,
    },
    { title: w('Taken Number'), cell: coupon => html`${takenOf(coupon)}`, figure: true },
    { title: w('Used Number'), cell: coupon => html`${coupon.used_count ?? 0}`, figure: true },
    { title: w('Status'), cell: coupon => statusCell(coupon, w) },
  ];
}

function nameCell({ id, name, code }: Coupon): Markup {
  // Bears the same data-edit-coupon mark as the Edit button in actionsOf, so one handler can serve
  // both. The name and code are the outlet's own words and are kept from translation.
  return html`<button type="button" class="offer-name" data-edit-coupon="${id}" data-no-translate>${name}</button><small class="code" data-no-translate>${code}</small>`;
}

/**
 * The order here is the order on the screen. Labels are the English keys that the translator looks
 * up, so changing one also loses its translation.
 */
const MARKS: readonly (readonly [flag: keyof Coupon, label: string])[] = [
  ['discount_non_discounted', 'Discounts on non-discounted items'],
  ['combine_coupons', 'Combine with other coupons'],
  ['combine_discounts', 'Combine with other discounts'],
  ['cashier_only', 'Only available at cashier'],
];

function orderCell(coupon: Coupon, w: Words): Markup {
  const { online_enabled, cashier_only, max_per_user } = coupon;
  const online = `${w('Available online, up to')} ${max_per_user} ${w('per person')}`;
  // A flag that is off is still listed, with × and the class "off", so that the same four lines
  // can be compared from row to row.
  const marks = MARKS.map(
    ([flag, label]) => html`<li${!coupon[flag] && ' class=off'}>${coupon[flag] ? '✓' : '×'} ${w(label)}</li>`,
  );
  // cashier_only outweighs online_enabled: with both on, the coupon reads as not available online.
  // The link button in actionsOf follows the same rule.
  return html`${raw(nameCell(coupon))}
    <small>${online_enabled && !cashier_only ? online : w('Not available online')}</small>
    <ul class="coupon-marks">${raw(marks)}</ul>`;
}

function placesOf({ applies_outlet, applies_delivery }: Coupon, w: Words): string {
  // Both places give "Outlet · Delivery" in English; filter drops the one that is off, so no stray
  // dot remains, and with neither the cell is empty.
  return [applies_outlet && w('Outlet'), applies_delivery && w('Delivery')].filter(Boolean).join(' · ');
}

function validityCell(coupon: Coupon, dateTime: CouponTableOptions['dateTime']): Markup {
  const { validity_type, claim_valid_days, valid_from, valid_to, start_time, end_time } = coupon;
  // The number is part of the text that pageText receives, such as "7 Valid period after taken
  // (days)", so a translation there must cope with any number.
  const days = html`${pageText(`${claim_valid_days} Valid period after taken (days)`)}`;
  const moments = [valid_from, valid_to].map(time => momentCell(dateTime(time)));
  // With one end missing, dateTime supplies the dash for it and the other end still shows. With
  // both missing, a single dash replaces two lines of them.
  const dates = valid_from || valid_to ? html`${raw(moments[0])}<br>${raw(moments[1])}` : html`—`;
  return html`${raw(validity_type === 'after_claim' ? days : dates)}<small>${start_time} – ${end_time}</small>`;
}

/** Breaks between date and time only. */
function momentCell(text: string): Markup {
  // The space stands outside each span, which leaves a place to break between the parts. A lone
  // "—" becomes one span.
  return html`${raw(text.split(' ').map(part => html`<span class="unbroken">${part}</span> `))}`;
}

function kindCell({ discount_type, value }: Coupon, w: Words, money: (amount: number) => string): Markup {
  if (discount_type === 'complimentary') return html`${w('Complimentary')}`;
  // Kinds other than percentage are shown as money: a value of 10 gives "10%" for a percentage and
  // goes through `money` otherwise.
  const isPercentage = discount_type === 'percentage';
  return html`${w(isPercentage ? 'Discount (%)' : 'Discount (Rp)')}<small>${isPercentage ? `${value}%` : money(value)}</small>`;
}

function takenOf({ taken_count, claimed_count }: Coupon): number {
  // taken_count wins even when it is 0; claimed_count steps in when the first is null or
  // undefined. With 0 and 5 the cell shows 0.
  return taken_count ?? claimed_count ?? 0;
}

/**
 * 'active' needs no entry, as statusCell falls back to the label "Active" for what it does not
 * find here.
 */
const STATUSES: Readonly<Partial<Record<string, string>>> = {
  finished: 'Finished',
  paused: 'Paused',
  scheduled: 'Scheduled',
};

function statusCell({ campaign_status = 'active' }: Coupon, w: Words): Markup {
  return html`<span class="badge${campaign_status === 'active' && ' active'}">${w(STATUSES[campaign_status] ?? 'Active')}</span>`;
}

function actionsOf(coupon: Coupon, shown: Shown): Markup {
  const { w, mayEdit = true, mayCreate = true, mayDelete = true } = shown;
  const { id, cashier_only, online_enabled } = coupon;
  // Without a link to give, the button stays in its place but is disabled, while buttons for
  // missing rights are left out.
  const hasLink = online_enabled && !cashier_only;
  // `mark` is put in as raw attributes, so it has to be built with html, which the calls below do.
  // The label is an English key, translated here for both attributes.
  const button = (shape: IconNode, label: string, mark: Markup) =>
    html`<button type="button" ${raw(mark)} aria-label="${w(label)}" title="${w(label)}">${raw(icon(shape))}</button>`;
  return html`<div class="coupon-actions">
    ${raw(button(Link, 'Receiving Link', html`data-coupon-link="${id}"${!hasLink && ' disabled'}`))}
    ${raw(mayCreate && button(Copy, 'Copy Promotion', html`data-copy-coupon="${id}"`))}
    ${raw(mayEdit && button(Pencil, 'Edit', html`data-edit-coupon="${id}"`))}
    ${raw(mayDelete && button(Trash2, 'Delete', html`class="danger" data-delete-coupon="${id}"`))}
  </div>`;
}
