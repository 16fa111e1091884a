import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { clientCartTotals } from '../../src/register/catalog/client-ticket-totals';
import { withEffectiveSeasonalPrice } from '../../src/register/catalog/seasonal-price-rule';
import { cartPricingKey } from '../../src/register/ticket/cart-preview';
import { posComboPrice, posItemPrice } from '../../src/register/ticket/client-pricing';
import { cartOrderPayload } from '../../src/register/ticket/placing/order-payload';
import type { CartLine, Channel, Flag, Item, PosData, SalesType } from '../../src/shared/records';
import { emptyCartMeta, state } from '../../src/shell/state';
import { connectAllBut } from '../../tools/testing/doubles';
import { usePage } from '../../tools/testing/page-globals';
import { usePricing } from '../../tools/testing/pricing';
import { lineOf } from './bills';
import { Chance } from './demo/chance';
import { demoBusiness } from './demo/demo-business';
import { openService } from './open-service';
import { priceOrder } from './order-prices';

describe("the service's price of a ticket", () => {
  usePage();
  usePricing();
  after(() =>
    Object.assign(state, { posData: null, storeId: null, cart: [], cartMeta: emptyCartMeta(), cartPreview: null }),
  );

  test("is the register's own, for any ticket without discounts and benefits", async () => {
    const { service, close } = await openService(':memory:', demoBusiness());
    for (const item of service.records.list('items', { store: 1 }))
      if (item.id % 5 === 0) service.records.change('items', item, { tax_mode: 'off' });
    const rows = (type: string) => service.records.list(type, { store: 1 }) as never[];
    const seasonalPrices = rows('seasonal-prices');
    const data = {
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
      ...{ salesSettings: service.records.get('sales-settings', 1), members: [] },
    } as unknown as PosData;
    connectAllBut({});
    Object.assign(state, { posData: data, storeId: 1 });

    const chance = new Chance(7);
    for (let ticket = 0; ticket < 150; ticket++) {
      drawTicket(chance, data);
      state.cartPreview = null;
      const own = clientCartTotals(data);
      const payload = cartOrderPayload();
      const lines = payload.lines.map((line, index) => lineOf(service, payload, line, index));
      state.cartPreview = { key: cartPricingKey(), data: priceOrder(service, payload, lines) };
      const previewed = clientCartTotals(data);
      const comparable = ({ feeBreakdown, ...totals }: typeof own) => ({
        ...Object.fromEntries(Object.entries(totals).map(([name, value]) => [name, rounded(value)])),
        fees: feeBreakdown.map(({ name, amount, base }) => [name, amount, rounded(base)]),
      });
      assert.deepEqual(comparable(own), comparable(previewed), `ticket ${ticket}: ${JSON.stringify(payload)}`);
    }
    close();
  });
});

const rounded = (value: unknown) => (typeof value === 'number' ? Math.round(value * 100) / 100 : value);
const offered = ({ is_for_sale }: { is_for_sale?: Flag }) => !!is_for_sale;

/** Some products as a cashier would choose them, on one of the outlet's menus. */
function drawTicket(chance: Chance, data: PosData): void {
  const type = chance.pick<SalesType>(data.salesTypes);
  const channel: Channel = type.channel;
  const table_id = channel === 'dine_in' ? String(chance.pick(data.tables).id) : '';
  state.cartMeta = { ...emptyCartMeta(), channel, table_id, sales_type_id: type.id };
  state.cart = Array.from({ length: chance.between(1, 9) }, (): CartLine => {
    const quantity = chance.between(1, 4);
    if (chance.happens(0.15)) {
      const combo = chance.pick(data.combos);
      const combo_selections = combo.items
        .filter(() => chance.happens(0.5))
        .map(part => ({ combo_item_id: part.id, quantity: chance.between(1, 2), variant_ids: [], toppings: [] }));
      const unitPrice = posComboPrice(combo, null, combo_selections);
      return { combo_id: combo.id, name: combo.name, quantity, unitPrice, combo_selections };
    }
    const item = chance.pick(data.items);
    const own = <Row extends { item_id: number }>(list: Row[]) => list.filter(row => row.item_id === item.id);
    const options = own(data.options).filter(offered);
    const option = options.length ? chance.pick(options) : null;
    const variants = own(data.variants)
      .filter(offered)
      .slice(0, option ? 0 : 1);
    const unitPrice = posItemPrice(item, variants, option);
    return {
      ...{ item_id: item.id, name: item.name, quantity, unitPrice, option_id: option?.id ?? null },
      ...{ variant_ids: variants.map(({ id }) => id), is_gift: false },
      ...(chance.happens(0.1) && { is_gift: true, unitPrice: 0 }),
    };
  });
}
