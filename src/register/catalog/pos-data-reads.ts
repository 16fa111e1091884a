/*
 * Gathers the data of the current outlet into one record for the register. Reads go three ways:
 * through the request cache under a key, as a resource list that depends on a right, or straight
 * to the service for the cashier's options. The first six start together; the others follow one by
 * one while the record is built. A read that rejects makes the whole call reject, so there is no
 * partly filled result.
 */
import type {
  Barcode,
  CashierProfile,
  Category,
  Combo,
  Fee,
  Item,
  ItemFees,
  ItemTopping,
  Member,
  Option,
  Order,
  PosData,
  Resource,
  SalesType,
  Table,
  TableGroup,
  Variant,
} from '../../shared/records';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request';
import { cachedPosRequest, resource } from '../../shell/request-cache';
import { state } from '../../shell/state';
import { cacheKeys, REGISTER_MENU } from './cache-keys';
import { posSeasonalPriceData, withEffectiveSeasonalPrice } from './seasonal-price-rule';

/** Reads all that the register needs of its outlet. What this person may not read stays empty. */
export async function readPosData(force: boolean): Promise<PosData> {
  const kept = <Reply>(key: string, address: string) =>
    cachedPosRequest(key, force, () => read<Reply>(address), Number.POSITIVE_INFINITY);
  const linked = <Row>(key: string, address: string) => kept<{ data: Row[] }>(key, address).then(({ data }) => data);
  // Without the right no request is made and the list is empty. The right can differ from the
  // list's name: options and combos go by the right to items.
  const list = <Row>(name: string, right: Resource, extra = '') =>
    can(right) ? resource<Row>(name, force, extra) : Promise.resolve([]);

  // The names on the left match the reads by position, so both must change together.
  const [profile, options, floor, seasonal, itemFees, items] = await Promise.all([
    kept<{ data: CashierProfile }>(cacheKeys.cashierProfile(), 'cashier-profile'),
    read<{ data: Pick<PosData, 'salesSettings' | 'paymentMethods'> }>('cashier-options'),
    kept<{ data: { tables: Table[]; table_groups: TableGroup[]; table_count: number } }>(
      cacheKeys.posLayout(),
      'pos-tables',
    ),
    posSeasonalPriceData(state.storeId, force),
    kept<ItemFees>(cacheKeys.itemFees(), 'catalog/item-fees'),
    list<Item>('items', 'items', REGISTER_MENU),
  ]);
  // One moment, shifted by the offset that came with the seasonal prices, serves every item and is
  // returned too. With the device at 1,000,000 and an offset of -2000 it is 998,000.
  const seasonalEpoch = Date.now() + seasonal.clockOffsetMs;
  // The options are spread first, so a field named below wins over one of theirs.
  return {
    ...options.data,
    cashierProfile: profile.data,
    items: items.map(item => ({
      ...withEffectiveSeasonalPrice(item, seasonal.data, seasonalEpoch),
      menu_access_allowed: true,
    })),
    options: await list<Option>('options', 'items'),
    combos: await list<Combo>('combos', 'items'),
    categories: await list<Category>('categories', 'categories'),
    variants: await list<Variant>('variants', 'variants'),
    fees: await list<Fee>('fees', 'fees'),
    members: await list<Member>('members', 'members'),
    reservations: await list<unknown>('reservations', 'reservations'),
    toppings: await linked<ItemTopping>(cacheKeys.itemToppings(), 'catalog/item-toppings'),
    itemBarcodes: await linked<Barcode>(cacheKeys.itemBarcodes(), 'catalog/item-barcodes'),
    salesTypes: await linked<SalesType>(cacheKeys.salesTypes(), 'sales-types'),
    orders: await linked<Order>(cacheKeys.orders(), 'orders'),
    tables: floor.data.tables,
    tableGroups: floor.data.table_groups,
    tableCount: floor.data.table_count,
    seasonalPrices: seasonal.data,
    seasonalEpoch,
    itemFees,
    operationReasons: [],
    guestQrConfig: { enabled: false, recent: [] },
    attendance: null,
    catalogComplete: true,
    ordersComplete: true,
    membersComplete: true,
  };
}

/**
 * The address must come without a query: for store 7, 'orders' becomes /api/orders?store_id=7.
 */
function read<Reply>(address: string): Promise<Reply> {
  return api<Reply>(`/api/${address}?store_id=${state.storeId}`);
}
