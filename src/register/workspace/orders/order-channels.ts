import type { PosData } from '../../../shared/records';

/** A sales type by which the orders can be filtered. */
export interface OrderChannel {
  id: number;
  name: string;
  channel?: string | undefined;
}

type ChannelSources = Pick<PosData, 'salesTypes' | 'orderHistory' | 'orders'>;

/** The outlet's sales types, and those that only its orders still know. */
export function cashierOrderChannels({ salesTypes, orderHistory, orders }: ChannelSources): OrderChannel[] {
  const known = new Map<number, OrderChannel>();
  const add = (id: number, name: string | undefined, channel?: string) => {
    if (!known.has(id)) known.set(id, { id, name: name || `Channel ${id}`, channel });
  };
  for (const { id, name, active, status } of salesTypes ?? [])
    if (active && status === 'active' && id > 0) add(Number(id), name);
  for (const { id, name, channel } of orderHistory?.meta?.channels ?? []) add(Number(id), name, channel);
  for (const { sales_type_id, sales_type_name } of orders ?? [])
    if (Number(sales_type_id) > 0) add(Number(sales_type_id), sales_type_name);
  return [...known.values()];
}

const SALES_TYPE = 'sales_type:';

export function salesTypeFilter(id: number): string {
  return SALES_TYPE + id;
}

/** The sales type that a filter names; nothing for the other filters. */
export function filteredSalesType(filter: string): number | undefined {
  return filter.startsWith(SALES_TYPE) ? Number(filter.slice(SALES_TYPE.length)) : undefined;
}

/** Whether a filter names a sales type that there isn't. */
export function filterIsGone(filter: string, channels: OrderChannel[]): boolean {
  const wanted = filteredSalesType(filter);
  return wanted !== undefined && !channels.some(({ id }) => id === wanted);
}
