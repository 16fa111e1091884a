/*
 * Describes the columns of the lists about people and what concerns them: members, cards,
 * promotions, vouchers, staff, shifts and outlets. Each exported function builds its columns anew
 * when called, so headings and looked-up names follow the language and the records of that moment.
 * A column pairs a heading with a function from a row to its cell, mostly through the builders in
 * cells. Small helpers here turn several fields into one text where a cell needs more than a
 * format.
 */
import { html, raw } from '../../../shared/page/html';
import type {
  Employee,
  Member,
  MemberCardAccount,
  MemberTier,
  Promotion,
  StaffShift,
  Store,
  Voucher,
} from '../../../shared/records';
import type { Column } from '../../../shared/screen/data-table';
import { DEFAULT_TIME_ZONE, isTimeZone } from '../../../shared/time/wall-clock';
import { state } from '../../../shell/state';
import { catalogTerms } from '../../../shell/texts/business-texts';
import { tr } from '../../../shell/texts/language';
import { idr, number, numberFormatter } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { workspace } from '../../../subsystems';
import { weekdayText } from '../helpers/offer-texts';
import { statusBadge } from '../page-helpers';
import {
  activity,
  address,
  contact,
  discount,
  figures,
  joined,
  loaded,
  named,
  nameIn,
  onOff,
  plain,
  words,
} from './cells';

/**
 * The line under a name is the member number, or the public id where the number is missing or
 * blank. Points prefer available_points over points_balance and end at 0; as this goes by null, an
 * available 0 is shown as 0 and does not fall through to the balance.
 */
export const memberColumns = (): Column<Member>[] => [
  words(
    'Member',
    member =>
      html`<div class="person">${raw(workspace.memberPortrait(member))}<span>${raw(named(member.name, member.member_number || member.public_id))}</span></div>`,
  ),
  words('Contact', ({ phone, email }) => html`${phone}<small>${raw(address(email))}</small>`, { className: 'contact' }),
  words('Member card', ({ member_card: card }) =>
    card ? named(card.card_name, cardBenefit(card)) : html`<span class="badge">${tr('No card')}</span>`,
  ),
  figures('Points', ({ available_points, points_balance }) => inIndonesian(available_points ?? points_balance ?? 0)),
  figures('Stored value', member => idr(member.stored_value_balance)),
  figures('Spend', member => idr(member.total_spend)),
];

/** Points read the same in every language, as on the receipts. */
const inIndonesian = (points: number) => numberFormatter('id-ID').format(points);

/**
 * The second line of a member's card. A named level wins over the card's own discount: a level
 * Emas with a multiplier of 1.5 reads "Emas · 1,5× points" in the Indonesian format, and the
 * discount is not mentioned.
 */
function cardBenefit({ level, discount_type, discount_percent }: MemberCardAccount): string {
  if (level?.name) return `${level.name} · ${number(level.point_multiplier)}× ${tr('points')}`;
  // The number is given for percentages alone: a percentage of 10 becomes "10%", while another
  // type of discount shows its name without an amount.
  const percent = discount_type === 'percentage' && `${number(discount_percent)}%`;
  return joined([titleCase(discount_type), percent || ''], ' · ');
}

export const tierColumns = (): Column<MemberTier>[] => [
  words('Member card', ({ name }) => named(name)),
  figures('Minimum spend', tier => idr(tier.minimum_spend)),
  figures('Point multiplier', tier => `${number(tier.point_multiplier)}×`),
];

/**
 * The discount cell needs type and value together, as the same number may be a percentage or an
 * amount of money.
 */
export const promotionColumns = (): Column<Promotion>[] => [
  words('Promotion', ({ name }) => named(name)),
  words('Scope', ({ scope }) => html`${titleCase(scope)}`),
  figures('Discount', promotion => discount(promotion.discount_type, promotion.value)),
  words('Schedule', ({ weekdays, start_time, end_time }) => html`${weekdayText(weekdays)} · ${start_time}–${end_time}`),
  words('Status', ({ enabled }) => onOff(enabled, 'Active', 'Off')),
];

/**
 * The heading of the third column is asked from catalogTerms at each call, so it uses the word for
 * items that holds then. The item's name is looked up among the loaded items, as the voucher
 * itself carries just the id; without a match the cell has no name to show.
 */
export const voucherColumns = (): Column<Voucher>[] => [
  words('Voucher', ({ name }) => named(name)),
  words('Code', ({ code }) => named(code)),
  words(catalogTerms().itemLabel, ({ item_id }) => plain(nameIn(loaded('items'), item_id))),
  figures('Discount', voucher => discount(voucher.discount_type, voucher.value)),
  figures('Used', ({ used_count, usage_limit }) =>
    joined([number(used_count), usage_limit && number(usage_limit)], ' / '),
  ),
];

/**
 * For the role admin_store the store_ids are not looked at: even with an empty list the cell
 * speaks of all company stores. A missing work mode counts as "auto".
 */
export const employeeColumns = (): Column<Employee>[] => [
  words('Person', user => named(user.name, user.employee_number)),
  words('Role', ({ role }) => html`${titleCase(role)}`),
  words('Work view', ({ work_mode }) => html`${titleCase(work_mode ?? 'auto')}`),
  contact(),
  words('Stores', user => plain(user.role === 'admin_store' ? tr('All company stores') : outletNames(user))),
  activity(),
];

/**
 * The names follow the order of the stores in the session, not that of store_ids. With stores 1, 2
 * and 3 there, the ids [3, 1] give the names of 1 and 3. An id that the session does not know
 * leaves no trace, and without a session the text is empty.
 */
function outletNames({ store_ids = [] }: Employee): string {
  const outlets = state.boot?.stores.filter(({ id }) => store_ids.includes(id)) ?? [];
  return outlets.map(({ name }) => name).join(', ');
}

export const providerUserColumns = (): Column<Employee>[] => [
  words('Provider administrator', ({ name }) => named(name)),
  words('Role', ({ role }) => html`${titleCase(role)}`),
  contact(),
  activity(),
];

/**
 * A shift carries just the id of its person, so the name comes from the loaded users; if it is not
 * found, the general words "Team member" stand in for it.
 */
export const shiftColumns = (): Column<StaffShift>[] => [
  words('Team member', ({ user_id }) => named(nameIn(loaded('users'), user_id) ?? tr('Team member'))),
  words('Date', ({ shift_date }) => html`${shift_date}`),
  words('Time', ({ start_time, end_time }) => html`${start_time}–${end_time}`),
  words('Check in', shift => html`${dateTime(shift.check_in_time)}`),
  words('Check out', shift => html`${dateTime(shift.check_out_time)}`),
  words('GPS', shift => html`${distance(shift)}`),
  words('Status', ({ status }) => statusBadge(status)),
  words('Notes', ({ notes }) => plain(notes)),
];

/**
 * The distance at check-out replaces the one at check-in as soon as it is there, even if it is 0:
 * 12 and then 0 reads "0 m". Without an attendance record there is a dash, whatever distances the
 * shift has.
 */
function distance({ attendance_id, check_out_distance_m, check_in_distance_m }: StaffShift): string {
  const metres = check_out_distance_m ?? check_in_distance_m;
  return attendance_id && metres != null ? `${number(metres)} m` : '—';
}

/**
 * A store without a time zone is treated as being in DEFAULT_TIME_ZONE, both in the line under its
 * name and for its local time; the two have to keep the same fallback to agree.
 */
export const outletColumns = (): Column<Store>[] => [
  words('Outlet ID', ({ id }) => html`${id}`, { className: 'place' }),
  words('Store', ({ name, timezone }) => named(name, timezone || DEFAULT_TIME_ZONE)),
  words('Address', ({ address }) => plain(address)),
  words('Contact', ({ phone, email }) => html`${phone || '—'}<small>${raw(address(email))}</small>`, {
    className: 'contact',
  }),
  words('Local time', ({ timezone }) => {
    // The name is checked before it is used to format a time: "Asia/Nowhere" gives a dash here,
    // though it still stands under the store's name. The time is that of drawing the row.
    const zone = timezone || DEFAULT_TIME_ZONE;
    return html`${isTimeZone(zone) ? dateTime(Date.now(), zone) : '—'}`;
  }),
  words(
    'Attendance',
    ({ attendance_enabled, attendance_radius_m }) =>
      html`${attendance_enabled ? `GPS · ${number(attendance_radius_m)} m` : tr('Off')}`,
  ),
  words('Closing', ({ daily_closing_time }) => plain(daily_closing_time)),
  activity(),
];
