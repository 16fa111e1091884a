/*
 * Answers a guest's request for an outlet's menu, and supplies the lookups of outlet, table, guest
 * session and sales type that other code shares. The route settles the outlet and the visitor;
 * after that a table or a valid guest code, or else the ordering rules, decide the channel. The
 * channel in turn selects fees and promotions, so it has to be known before those are built.
 * Catalog, rules and member part come from their own modules and are merged into one reply.
 */
import type { Context } from 'hono';
import { orderFees } from '../../../../../src/shared/prices/charges/order-fees';
import { runningPromotions } from '../../../../../src/shared/prices/running-promotions';
import type {
  Channel,
  Combo,
  Company,
  CustomerMenuProfile,
  Fee,
  ItemFee,
  Promotion,
  PublicMenuReply,
  ReviewSummary,
  SalesSettings,
  SalesType,
  Store,
  Table,
  TableGroup,
} from '../../../../../src/shared/records';
import { isActive } from '../../../accounts';
import { isOpenCompany } from '../../../company-access';
import type { Row } from '../../../demo/demo-business';
import { guestOf } from '../../../guest-browser';
import { visitingMember, visitOf } from '../../../member-visits';
import { isSwitchedOn } from '../../../outlet-settings';
import { queryOf } from '../../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { logosOf } from '../../settings/branding';
import { memberPart } from '../membership/member-part';
import { guestCatalog } from './guest-catalog';
import { orderingRules } from './ordering-rules';

/** An outlet's menu as its guests get it, made of what its register sells from. */
export const publicMenu: Family = service =>
  newRoutes().get('/api/public/store/:publicId/menu', c => {
    const store = publicStore(service, c);
    const { table: tableCode, guest: guestCode, lang: language } = queryOf(c);
    const visitor = { member: visitingMember(service, c, store), visit: visitOf(service, c, store) };
    // Whoever orders later on has a name by then, whichever reply gets lost.
    guestOf(c);
    return menuOf(service, store, { tableCode, guestCode, language, visitor });
  });

/** The outlet that a guest's request names. */
export function publicStore({ records }: Service, c: Context<RequestContext>): Store & Row {
  const store = records.first<Store & Row>('stores', { where: { public_id: c.req.param('publicId') ?? '' } });
  if (!store) throw notFound('This outlet');
  // A closed company closes all its outlets here, even those that are active themselves. Routes
  // that begin with this call need no check of their own for that.
  if (!isActive(store) || !isOpenCompany(records, store.company_id))
    throw new ServiceError(
      403,
      'OUTLET_CLOSED',
      'This outlet takes no orders here at the moment. Please ask its staff.',
    );
  return store;
}

interface Guest {
  visitor: Parameters<typeof memberPart>[2];
  tableCode?: string | undefined;
  guestCode?: string | undefined;
  language?: string | undefined;
}

function menuOf(service: Service, store: Store & Row, guest: Guest): PublicMenuReply {
  const { records } = service;
  const company = records.get<Company & Row>('companies', store.company_id)!;
  // Each outlet must have a `sales-settings` row: destructuring a missing one throws, and no menu
  // is sent. The profile below may be missing and falls back to an empty object.
  const { rules: checkout } = records.get<SalesSettings & Row>('sales-settings', store.id)!;
  const { profile } = records.get<Row & { profile: CustomerMenuProfile }>('customer-menu-profiles', store.id) ?? {};
  const table = tableOf(service, store, guest.tableCode);
  const group = records.get<TableGroup & Row>('table-groups', table?.table_group_id ?? 0);
  // A table takes precedence, so the guest code isn't even looked up when the table is known.
  const guest_qr_session = table ? null : guestSession(service, store, guest.guestCode);
  const ordering_rules = orderingRules(service, store, table);
  // A table or session means dine-in even where `dine_in_enabled` is false; this only chooses
  // whose fees and offers to show. Without either it is pickup if that is on, otherwise delivery.
  const channel: Channel =
    table || guest_qr_session ? 'dine_in' : ordering_rules.pickup_enabled ? 'pickup' : 'delivery';
  // The order of the spreads counts: saved checkout rules replace the default tips of 5, 10 and
  // 15, but the tipping switch comes after them and has the last word.
  return {
    store,
    company: {
      brand_name: String(company.brand_name ?? ''),
      name: String(company.legal_name ?? ''),
      business_type: store.business_type ?? company.business_type ?? 'fnb',
    },
    branding: { logo: logoFor(service, store, company, profile) },
    ...(profile && { customer_menu: profile }),
    checkout: { tip_percentages: [5, 10, 15], ...checkout, customer_tipping_enabled: offersTips(service, store) },
    ordering_rules,
    ...(table && { table }),
    ...(group && { table_group: group }),
    ...(guest_qr_session && { guest_qr_session }),
    ...guestCatalog(service, store, { table, group, member: guest.visitor.member, language: guest.language }),
    promotions: promotionsOf(service, store, channel),
    ...feesOf(service, store, channel),
    reviews: reviewsOf(service, store),
    ...memberPart(service, store, guest.visitor),
  };
}

/** A code that no table has any more leaves the guest with the menu to take away. */
export function tableOf({ records }: Service, { id: store }: Row, code: string | undefined): (Table & Row) | undefined {
  // Codes are looked up within this outlet only, so another outlet's table code finds nothing. An
  // inactive table is treated like an unknown one.
  const table = code ? records.first<Table & Row>('tables', { store, where: { code } }) : undefined;
  return table && isActive(table) ? table : undefined;
}

export function guestSession({ records, now }: Service, { id: store }: Row, public_id: string | undefined) {
  if (!public_id) return null;
  const code = records.first<Row & { expires_time: number | null }>('guest-codes', { store, where: { public_id } });
  // A code without an expiry time stays valid while its status is active. One that expires at 5000
  // still holds at 5000 and ends at 5001.
  if (code?.status !== 'active' || (code.expires_time && code.expires_time < now())) return null;
  return { expires_time: code.expires_time };
}

export function offersTips(service: Service, { id }: Row): boolean {
  return isSwitchedOn(service, id, 'sales.customer_tipping_enabled', false);
}

/** An outlet without a logo of its own shows its company's. */
function logoFor(service: Service, store: Store & Row, company: Company, profile?: CustomerMenuProfile) {
  const scope = profile?.logo_scope ?? 'store';
  if (scope === 'none') return null;
  const logos = logosOf(service, store);
  // Only the scope `store` tries the outlet's own logo before the company's; other scopes go
  // straight to the company's. The empty object leaves `url` undefined when neither exists.
  const { url } = (scope === 'store' && logos.store) || logos.company || {};
  return url ? { url, alt_text: `${store.brand_name ?? company.brand_name} logo` } : null;
}

/** How the register would name an order that a guest sends. */
export function guestSalesType({ records }: Service, store: number, channel: Channel): SalesType | undefined {
  // Types tied to a platform or to several menus are passed over, so that a guest's order isn't
  // booked as one of those.
  const own = records
    .list<SalesType & Row>('sales-types', { store })
    .filter(type => type.active && type.channel === channel && !type.platform && !type.multi_menu);
  // What is fetched is taken away, unless the outlet tells the two apart.
  return own.find(({ category }) => category === channel) ?? own[0];
}

/** Those that such an order gets, with what binds them to products. */
function feesOf(
  service: Service,
  { id: store }: Row,
  channel: Channel,
): Pick<PublicMenuReply, 'fees' | 'fee_bindings' | 'combo_fee_bindings'> {
  const rows = <Type>(type: string): Type[] => service.records.list(type, { store }) as Type[];
  const [itemFees, combos] = [rows<ItemFee>('item-fees'), rows<Combo>('combos')];
  const outlet = {
    fees: rows<Fee>('fees'),
    itemFees: { data: itemFees },
    salesTypes: rows<SalesType>('sales-types'),
    combos,
  };
  const sales_type_id = guestSalesType(service, store, channel)?.id ?? null;
  // Combos keep their fees as a list, which is flattened into pairs: combo 7 with fees 1 and 2
  // gives two bindings, both with `combo_id` 7.
  return {
    fees: orderFees(outlet, { channel, sales_type_id }),
    fee_bindings: itemFees,
    combo_fee_bindings: combos.flatMap(({ id, fee_ids = [] }) => fee_ids.map(fee_id => ({ fee_id, combo_id: id }))),
  };
}

/** Offers that hold now, whatever the guest will spend. */
function promotionsOf(service: Service, store: Store & Row, channel: Channel): Promotion[] {
  const { records, now } = service;
  const all = records.list<Promotion & Row>('promotions', { store: store.id });
  const own = all.filter(({ cashier_only }) => !cashier_only);
  // The largest safe integer as subtotal makes any minimum spend count as reached, so offers with
  // a threshold are shown before anything is in the cart.
  const moment = { subtotal: Number.MAX_SAFE_INTEGER, at: now(), timeZone: store.timezone ?? 'Asia/Jakarta' };
  // Delivery is asked for besides the guest's channel, so an offer can be found twice. Filtering
  // `own` by the result lists it once and in stored order; this relies on `runningPromotions`
  // handing back the same objects, as `includes` compares by identity.
  const running = [channel, 'delivery' as const].flatMap(name => runningPromotions(own, { ...moment, channel: name }));
  return own.filter(promotion => running.includes(promotion));
}

interface Review extends Row {
  active: boolean;
  create_time: number;
  data: { rating: number; content: string; customer_name?: string };
}

const SHOWN_REVIEWS = 8;

function reviewsOf({ records }: Service, { id: store }: Row): ReviewSummary {
  // `filter` makes a new array, so the sort below doesn't reorder the list that `records`
  // returned.
  const approved = records.list<Review>('evaluations', { store }).filter(({ active }) => active);
  const total = approved.reduce((sum, { data }) => sum + data.rating, 0);
  const newest = approved.sort((one, other) => other.create_time - one.create_time).slice(0, SHOWN_REVIEWS);
  // Count and average cover all active reviews, not just the eight shown. Without reviews the
  // average is null, since 0 / 0 would give NaN.
  return {
    count: approved.length,
    average: approved.length ? total / approved.length : null,
    recent: newest.map(({ create_time, data: { rating, content, customer_name } }) => ({
      display_name: customer_name ?? '',
      rating,
      content,
      create_time,
    })),
  };
}
