/*
 * Compares prices that the register works out with those of the service, on random tickets from
 * the demo outlet. One group compares plain cart totals, the next the whole offline quote with
 * discounts, fees and rounding, and the last a placed bill that is changed through queued
 * requests. The register's side reads the shared state, so a ticket has to be drawn into it before
 * its payload is built, and each group empties it at the end. The helpers that draw offers and
 * rounding change the service's records and then refresh the register's data, because both sides
 * must work from the same rules.
 */
import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { quoteOrder } from '../../src/offline/quote/order-quote';
import { cartOrderPayload } from '../../src/register/ticket/placing/order-payload';
import { cartPricingKey } from '../../src/register/ticket/prices/cart-preview';
import { memberCardBenefit, posComboPrice, posItemPrice } from '../../src/register/ticket/prices/client-pricing';
import { clientCartTotals } from '../../src/register/ticket/prices/client-ticket-totals';
import { localPricingLines } from '../../src/register/ticket/prices/local-pricing-lines';
import { lineToppingPrice } from '../../src/shared/prices/line-choices';
import { withEffectiveSeasonalPrice } from '../../src/shared/prices/seasonal-price';
import type {
  CartLine,
  Channel,
  Flag,
  Item,
  LocalQuote,
  Member,
  Order,
  OrderLine,
  PosData,
  SalesSettings,
  SalesType,
} from '../../src/shared/records';
import { emptyCartMeta, state } from '../../src/shell/state';
import { connectAllBut } from '../../tools/testing/doubles';
import { useOfflineChanges } from '../../tools/testing/offline-changes';
import { usePage } from '../../tools/testing/page-globals';
import { lineOf, type OrderRow, totalsOf } from './bills';
import { Chance } from './demo/chance';
import { demoBusiness, type Row } from './demo/demo-business';
import { openService } from './open-service';
import { priceOrder } from './order-prices';
import type { Service } from './service';

describe("the service's price of a ticket", () => {
  usePage();
  after(forgetTicket);

  test("is the register's own, for any ticket without discounts and benefits", async () => {
    const { service, close } = await openService(':memory:', demoBusiness());
    removePromotions(service);
    for (const item of service.records.list('items', { store: 1 }))
      if (item.id % 5 === 0) service.records.change('items', item, { tax_mode: 'off' });
    // Read after the items have changed, so that the register too knows which of them are untaxed.
    const data = registerDataOf(service);
    connectAllBut({});
    Object.assign(state, { posData: data, storeId: 1 });

    const chance = new Chance(7);
    for (let ticket = 0; ticket < 150; ticket++) {
      drawTicket(chance, data);
      // The preview of the ticket before has to go first, so that these totals are the register's
      // own work and not the service's.
      state.cartPreview = null;
      const own = clientCartTotals(data);
      const payload = cartOrderPayload();
      const lines = payload.lines.map((line, index) => lineOf(service, payload, line, index));
      // The key is taken from the cart as it stands, which marks the service's figures as those of
      // this very ticket. The second call to clientCartTotals then has them at hand, while the
      // cart itself is unchanged.
      state.cartPreview = { key: cartPricingKey(), data: priceOrder(service, payload, lines) };
      const previewed = clientCartTotals(data);
      // Totals and fee bases are compared to the cent, since sums of fractions may differ in their
      // last binary digits. The amount of a fee is compared as it is, without rounding.
      const comparable = ({ feeBreakdown, ...totals }: typeof own) => ({
        ...Object.fromEntries(Object.entries(totals).map(([name, value]) => [name, rounded(value)])),
        fees: feeBreakdown.map(({ name, amount, base }) => [name, amount, rounded(base)]),
      });
      assert.deepEqual(comparable(own), comparable(previewed), `ticket ${ticket}: ${JSON.stringify(payload)}`);
    }
    close();
  });
});

describe("the device's own quote", () => {
  usePage();
  after(forgetTicket);

  test("is the service's price to the cent, for any ticket and whatever is taken off", async () => {
    const { service, close } = await openService(':memory:', demoBusiness());
    for (const item of service.records.list('items', { store: 1 })) {
      if (item.id % 5 === 0) service.records.change('items', item, { tax_mode: 'off' });
      if (item.id % 7 === 0) service.records.change('items', item, { is_non_discounted: true });
    }
    const data = registerDataOf(service);
    // The register's trusted clock is the service's own, so that both sides judge the time of an
    // offer alike.
    connectAllBut({ offline: { trustedClockNow: service.now } });
    Object.assign(state, { posData: data, storeId: 1 });

    const chance = new Chance(11);
    for (let ticket = 0; ticket < 300; ticket++) {
      // Offers, rounding and fee rules hold for ten tickets at a time. They are drawn before the
      // ticket, and also when that ticket is skipped further down, so the next nine still get new
      // rules.
      if (ticket % 10 === 0) {
        drawPromotions(chance, service, data);
        drawRounding(chance, service, data);
        // Every other time, discounts also cover taxes and fees.
        const settings = service.records.get<SalesSettings & Row>('sales-settings', 1)!;
        // Tickets 0 to 9 have this on, 10 to 19 off, 20 to 29 on again, so both ways of ordering
        // tax and discount meet many carts.
        const rules = { ...settings.rules, tax_before_discount: ticket % 20 === 0 };
        const apply_scope = chance.pick(['order', 'taxable_items']);
        for (const fee of service.records.list('fees', { store: 1 }))
          service.records.change('fees', fee, { apply_scope });
        // The register holds its own lists, so the changed fees and settings have to be handed to
        // it, or the two sides would price by different rules.
        data.fees = service.records.list('fees', { store: 1 }) as unknown as PosData['fees'];
        data.salesSettings = service.records.change('sales-settings', settings, { rules }) as SalesSettings & Row;
      }
      drawTicket(chance, data);
      const card = chance.pick(['none', 'member_price', 'percentage']);
      const member = data.members.find(row => row.card_discount_type === card);
      // This has to come after drawTicket, which replaces the whole cartMeta, and before the
      // payload is built from it. Where no member has the drawn kind of card, the ticket has no
      // member.
      state.cartMeta.member_id = String(member?.id ?? '');
      const payload = cartOrderPayload();
      // Zeros are repeated to make them likelier: a manual discount of 0 comes up in two draws of
      // five. The odd amounts, such as 12,345 or 1,234.5, bring out differences in rounding that
      // even thousands would hide.
      const header = {
        manual_discount_percent: chance.pick([0, 0, 7.5, 33, 100]),
        checkout_adjustments: {
          whole_discount_fixed: chance.pick([0, 0, 0, 12_345, 500_000]),
          excluded_fee_ids: chance.happens(0.2) ? [data.fees[0]!.id!] : [],
          custom_fees: [{ key: 'a', name: 'Gelas', calculation: 'fixed' as const, value: chance.pick([0, 3_000]) }],
        },
        ...{ manual_fee_total: chance.pick([0, 0, 2_345]), manual_tip_total: chance.pick([0, 0, 1_234.5]) },
        delivery: { delivery_fee: chance.pick([0, 0, 12_345]) } as Order['delivery'],
      };
      // A discount by hand goes only on lines that may have one. Gifts and products exempt from
      // discounts get 0, so that neither side is asked to price a line discount there.
      const taken = localPricingLines().map(line => {
        const mayDiscount = !line.is_non_discounted && !line.is_gift;
        return { ...line, manual_discount_percent: mayDiscount ? chance.pick([0, 0, 15, 33]) : 0 };
      });
      // Tickets with an exempt gift, or with nothing but exempt lines, are left out of the
      // comparison. Fewer than 300 tickets may therefore be compared.
      if (taken.some(line => line.is_non_discounted && line.is_gift) || taken.every(line => line.is_non_discounted))
        continue;
      // The percentages are matched by position, so the register's pricing lines and the payload's
      // lines must come in the same order and number.
      const lines = payload.lines.map((line, index): OrderLine => {
        const { manual_discount_percent } = taken[index]!;
        return { ...lineOf(service, payload, line, index), manual_discount_percent };
      });
      const meta = { ...state.cartMeta, ...header };
      // The register finds the header in its meta and the service finds it spread over the
      // payload. Anything added to the header thus reaches both sides.
      const own = quoteOrder({ lines: taken, data, meta, benefit: memberCardBenefit(), at: service.now() });
      const served = priceOrder(service, { ...payload, ...header }, lines);
      assert.deepEqual(figuresOf(own), figuresOf(served), `ticket ${ticket}: ${JSON.stringify([payload, header])}`);
    }
    close();
  });
});

/** The figures of a bill that both sides have to agree on. */
function figuresOf(bill: LocalQuote | ReturnType<typeof priceOrder>) {
  const { subtotal, discount_total, manual_discount, fees, tip_total, rounding_adjustment, grand_total } = bill;
  const { fee_total, tax_total, included_tax_total, tax_added_total, lines } = bill;
  const totals = { subtotal, discount_total, manual_discount, tip_total, rounding_adjustment, grand_total };
  // Lines are compared by position and by these three amounts alone, so a difference in any other
  // field of a line goes unnoticed here.
  const discounts = lines.map(line => [line.discount_amount, line.promotion_discount_amount, line.line_total]);
  return {
    ...totals,
    promotions: bill.promotions,
    breakdown: bill.discount_breakdown,
    fee_total,
    tax_total,
    included_tax_total,
    tax_added_total,
    fees,
    discounts,
  };
}

describe('a placed bill that the register changes alone', () => {
  usePage();
  const { queue } = useOfflineChanges();
  after(forgetTicket);

  test('comes to what the service makes of it, whatever was taken off', async () => {
    const { service, close } = await openService(':memory:', demoBusiness());
    const data = registerDataOf(service);
    connectAllBut({});
    Object.assign(state, { posData: data, storeId: 1 });
    const chance = new Chance(7);
    const isDiscounted = (member: Member) => member.card_discount_type === 'percentage';
    // One of these four is applied to each bill: nothing, 10 percent off the whole, 50 percent off
    // the first line, or a member whose card gives a percentage.
    const discounts: ((bill: OrderRow) => unknown)[] = [
      () => {},
      bill => Object.assign(bill, { manual_discount_percent: 10 }),
      bill => Object.assign(bill.lines[0]!, { manual_discount_percent: 50 }),
      bill => Object.assign(bill, { member_id: data.members.find(isDiscounted)!.id }),
    ];
    // Offers are drawn anew for bills 1, 4, 7 and so on, and rounding for bills 1, 11, 21 and so
    // on, so the two change in many combinations.
    for (let number = 1; number <= 60; number++) {
      if (number % 3 === 1) drawPromotions(chance, service, data);
      if (number % 10 === 1) drawRounding(chance, service, data);
      drawTicket(chance, data);
      const payload = cartOrderPayload();
      // Numbered from 1 here and from 100 for the lines added later. A draw has at most nine
      // lines, so the two ranges cannot meet.
      const lines = payload.lines.map((line, index) => lineOf(service, payload, line, index + 1));
      const bill = { ...payload, id: number, status: 'open', lines, payments: [], update_time: 1 } as never as OrderRow;
      chance.pick(discounts)(bill);
      // The discount must be on the bill before this, for the totals are worked out from what the
      // bill then holds.
      Object.assign(bill, totalsOf(service, bill));
      if (!bill.grand_total) continue;
      // The register gets a deep copy, because the test goes on to change the bill itself as the
      // service's side. With a shared object, each side would see the other's changes.
      data.orders = [structuredClone(bill)];
      // By then the office may have other offers, and they are for the whole bill.
      if (chance.happens(0.3)) drawPromotions(chance, service, data);

      const address = `/api/orders/${number}`;
      // The first line is left alone, so the bill keeps at least one line even when every other
      // quantity is drawn as 0.
      const changed = lines.slice(1).map(({ id }) => ({ id, quantity: chance.between(0, 3) }));
      await queue(`PATCH ${address}/lines`, { lines: changed });
      // The member of the bill has to be in the cart before new lines are drawn, since drawLines
      // asks for the price of a combo with that member.
      state.cartMeta.member_id = String(bill.member_id ?? '');
      state.cart = drawLines(chance, data);
      const { lines: added } = cartOrderPayload();
      await queue(`POST ${address}/lines`, { lines: added });
      await queue(`PATCH ${address}/checkout-adjustments`, { action: 'default_fees' });
      const [additional_fee, tip] = [chance.pick([0, 2_345]), chance.pick([0, 1_234.5])];
      const charges = { action: 'charges', additional_fee, tip };
      // Only the answer to the last request is kept. It has to carry the effect of the lines,
      // additions and fees queued before it, so the requests are awaited one by one.
      const { data: own } = await queue<Order>(`PATCH ${address}/checkout-adjustments`, charges);

      // Does the register's changes over again by hand. A line of 3 units at 12,000 becomes
      // 36,000, and a quantity of 0 survives the ?? and is then filtered out, which stands for the
      // removed line.
      const kept = bill.lines.map(line => {
        const quantity = changed.find(({ id }) => id === line.id)?.quantity ?? line.quantity;
        return { ...line, quantity, line_total: line.unit_price * quantity };
      });
      bill.lines = kept.filter(({ quantity }) => quantity > 0);
      Object.assign(bill, { manual_fee_total: additional_fee, manual_tip_total: tip });
      // The service prices the added lines on the bill as placed, with its member and sales type,
      // before the grand totals are compared.
      bill.lines.push(...added.map((line, index) => lineOf(service, bill, line, index + 100)));
      assert.equal(own.grand_total, totalsOf(service, bill).grand_total, `bill ${number}: ${JSON.stringify(bill)}`);
    }
    close();
  });
});

/**
 * The state is one object for the whole module, so a ticket left in it would carry over into the
 * next group of tests.
 */
function forgetTicket(): void {
  Object.assign(state, { posData: null, storeId: null, cart: [], cartMeta: emptyCartMeta(), cartPreview: null });
}

/** What the register loads of the outlet. */
function registerDataOf(service: Service): PosData {
  // Typing the rows as never lets them fit any of the lists below without a cast for each.
  const rows = (type: string) => service.records.list(type, { store: 1 }) as never[];
  const seasonalPrices = rows('seasonal-prices');
  return {
    ...{
      seasonalPrices,
      items: (rows('items') as Item[]).map(item => withEffectiveSeasonalPrice(item, seasonalPrices)),
    },
    ...{
      options: rows('options'),
      variants: rows('variants'),
      toppings: rows('item-toppings'),
      combos: rows('combos'),
    },
    ...{
      fees: rows('fees'),
      itemFees: { data: rows('item-fees') },
      tables: rows('tables'),
      salesTypes: rows('sales-types'),
    },
    salesSettings: service.records.get('sales-settings', 1),
    members: service.records.list('members'),
  } as unknown as PosData;
}

/**
 * Brings numbers to the cent, so 0.30000000000000004 becomes 0.3, and leaves names and other
 * values as they are.
 */
const rounded = (value: unknown) => (typeof value === 'number' ? Math.round(value * 100) / 100 : value);
const offered = ({ is_for_sale }: { is_for_sale?: Flag }) => !!is_for_sale;

function removePromotions({ records }: Service): void {
  for (const offer of records.list('promotions')) records.remove('promotions', offer);
}

function drawRounding(chance: Chance, { records }: Service, data: PosData): void {
  for (const type of records.list('sales-types', { store: 1 })) {
    // A rule is drawn even for types whose rounding is off, which also shows that a rule alone
    // must not round anything.
    const rounding_rule = {
      calculation: chance.pick(['floor', 'round', 'ceil']),
      unit: chance.pick([1, 10, 100, 500]),
    };
    records.change('sales-types', type, { rounding_enabled: chance.happens(0.8), rounding_rule });
  }
  data.salesTypes = records.list('sales-types', { store: 1 }) as unknown as SalesType[];
}

/** Up to three offers of any kind. */
function drawPromotions(chance: Chance, service: Service, data: PosData): void {
  removePromotions(service);
  const some = () => data.items.filter(() => chance.happens(0.5)).map(({ id }) => id);
  // The limit is drawn again on each round: a second offer needs a 2 or a 3, and a third needs a
  // 3. Three offers are therefore much rarer than none or one.
  for (let offer = 0; offer < chance.between(0, 3); offer++) {
    const plan = chance.pick(['buy_x_get_y', 'nth_item_percentage', 'item_percentage', 'minimum_purchase', null]);
    // A minimum purchase takes off a fixed amount, an offer without a plan does so half the time,
    // and the other plans take off a percentage. The value, the repeat and the minimum spend below
    // follow from this.
    const isFixed = plan === 'minimum_purchase' || (!plan && chance.happens(0.5));
    service.records.create('promotions', {
      store_id: chance.pick([1, null]),
      company_id: 1,
      name: `Offer ${offer}`,
      marketing_plan: plan,
      enabled: true,
      auto_apply: true,
      applies_outlet: true,
      applies_delivery: chance.happens(0.5),
      scope: chance.pick(['item', 'order']),
      discount_type: isFixed ? 'fixed' : 'percentage',
      value: isFixed ? chance.pick([3_333, 20_000]) : chance.pick([7, 15, 50]),
      minimum_repeat: isFixed && chance.happens(0.5),
      minimum_spend: isFixed ? 70_000 : 0,
      buy_quantity: chance.between(1, 2),
      free_quantity: 1,
      nth_quantity: chance.between(2, 3),
      gift_item_selection: chance.pick([null, 'all', 'selected']),
      gift_item_ids: some(),
      ...{
        item_selection: chance.pick(['all', 'selected']),
        item_ids: some(),
        max_discount: chance.pick([null, 9_999]),
      },
      stackable: chance.happens(0.7),
      allow_other_discounts: chance.happens(0.7),
      discount_non_discounted: chance.happens(0.2),
    });
  }
  const promotions = service.records.list('promotions', { store: 1 });
  data.offlineViews = { promotions } as unknown as NonNullable<PosData['offlineViews']>;
}

/** Some products as a cashier would choose them, on one of the outlet's menus. */
function drawTicket(chance: Chance, data: PosData): void {
  const type = chance.pick<SalesType>(data.salesTypes);
  const channel: Channel = type.channel;
  const table_id = channel === 'dine_in' ? String(chance.pick(data.tables).id) : '';
  // Starting from an empty meta drops the member of the ticket before. It must be set before the
  // lines are drawn, as their prices read the member from it.
  state.cartMeta = { ...emptyCartMeta(), channel, table_id, sales_type_id: type.id };
  state.cart = drawLines(chance, data);
}

function drawLines(chance: Chance, data: PosData): CartLine[] {
  return Array.from({ length: chance.between(1, 9) }, () => {
    const quantity = chance.between(1, 4);
    if (chance.happens(0.15)) {
      const combo = chance.pick(data.combos);
      // Each part is chosen half the time, so a combo may also come with no selection at all.
      const combo_selections = combo.items
        .filter(() => chance.happens(0.5))
        .map(part => ({ combo_item_id: part.id, quantity: chance.between(1, 2), variant_ids: [], toppings: [] }));
      const unitPrice = posComboPrice(combo, state.cartMeta.member_id, combo_selections);
      return { combo_id: combo.id, name: combo.name, quantity, unitPrice, combo_selections };
    }
    const item = chance.pick(data.items);
    const own = <Row extends { item_id: number }>(list: Row[]) => list.filter(row => row.item_id === item.id);
    const options = own(data.options).filter(offered);
    const option = options.length ? chance.pick(options) : null;
    // A variant is taken only where the item has no option on sale, and then just the first one
    // offered. A line therefore never has both.
    const variants = own(data.variants)
      .filter(offered)
      .slice(0, option ? 0 : 1);
    const quantities = chance.happens(0.3) ? [chance.between(1, 2)] : [];
    const toppings = quantities.map(quantity => ({ topping_id: 1, name: 'Telur', price: 5_000, quantity }));
    const unitPrice = posItemPrice(item, variants, option) + lineToppingPrice({ toppings });
    // The spread at the end turns about one line in ten into a gift. It must stay last, because it
    // overrides both is_gift and the unitPrice set above it.
    return {
      item_id: item.id,
      name: item.name,
      quantity,
      unitPrice,
      option_id: option?.id ?? null,
      variant_ids: variants.map(({ id }) => id),
      is_gift: false,
      toppings,
      ...(chance.happens(0.1) && { is_gift: true, unitPrice: 0 }),
    };
  });
}
