import type {
  CashierProfile,
  ItemFees,
  PosData,
  Resource,
  SeasonalPrice,
  Table,
  TableGroup,
} from '../../shared/records';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request';
import { state } from '../../shell/state';

/** Reads all that the register needs of its outlet. What this person may not read stays empty. */
export async function readPosData(): Promise<PosData> {
  const [profile, options, floor, seasonal, itemFees] = await Promise.all([
    read<{ data: CashierProfile }>('cashier-profile'),
    read<{ data: Pick<PosData, 'salesSettings' | 'paymentMethods'> }>('cashier-options'),
    read<{ data: { tables: Table[]; table_groups: TableGroup[]; table_count: number } }>('pos-tables'),
    read<{ data: SeasonalPrice[]; epoch_time: number }>('seasonal-prices'),
    read<ItemFees>('catalog/item-fees'),
  ]);
  const lists = Object.entries(LISTS).map(async ([name, [address, right]]) => {
    const { data } = !right || can(right) ? await read<{ data: unknown[] }>(address) : { data: [] };
    return [name, data];
  });
  return {
    ...(Object.fromEntries(await Promise.all(lists)) as Pick<PosData, keyof typeof LISTS>),
    ...options.data,
    cashierProfile: profile.data,
    tables: floor.data.tables,
    tableGroups: floor.data.table_groups,
    tableCount: floor.data.table_count,
    seasonalPrices: seasonal.data,
    seasonalEpoch: seasonal.epoch_time,
    itemFees,
    operationReasons: [],
    guestQrConfig: { enabled: false, recent: [] },
    attendance: null,
    catalogComplete: true,
    ordersComplete: true,
    membersComplete: true,
  };
}

/** Where each list comes from, and the right that it takes. */
const LISTS = {
  items: ['resources/items', 'items'],
  options: ['resources/options', 'items'],
  combos: ['resources/combos', 'items'],
  categories: ['resources/categories', 'categories'],
  variants: ['resources/variants', 'variants'],
  fees: ['resources/fees', 'fees'],
  members: ['resources/members', 'members'],
  reservations: ['resources/reservations', 'reservations'],
  toppings: ['catalog/item-toppings'],
  itemBarcodes: ['catalog/item-barcodes'],
  salesTypes: ['sales-types'],
  orders: ['orders'],
} satisfies Partial<Record<keyof PosData, [address: string, right?: Resource]>>;

function read<Reply>(address: string): Promise<Reply> {
  return api<Reply>(`/api/${address}?store_id=${state.storeId}`);
}
