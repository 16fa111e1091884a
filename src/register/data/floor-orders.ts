import { isOpenBill } from '../../shared/bills';
import type { Order } from '../../shared/records';
import { contextChanged } from '../views/opening/hedged-read';
import { outletAddress } from './kept-reads';
import type { Load } from './load';
import type { Read } from './view-reads';

interface OrderPage {
  data: Order[];
  meta?: { page_count?: number; next_cursor?: string | null };
}

const TABLET_PAGE_MS = 5000;
const PAGE_MS = 12_000;

/** The open orders that the floor shows, page after page: in short form where the service has one. */
export async function readOpenOrders(load: Load, read: Read): Promise<Order[]> {
  const { workingFloorPageSize = 0, workingFloorSummaryPageSize = 0 } = pageSizesOf(load);
  if (isWholeWithin(workingFloorSummaryPageSize, 401, 800)) {
    try {
      return await readPages(load, read, { page_size: workingFloorSummaryPageSize, summary: 1 });
    } catch (failure) {
      const notOffered = (failure as { code?: string }).code === 'INVALID_ORDER_PAGINATION';
      if (!notOffered || !load.isCurrent()) throw failure;
    }
  }
  const page_size = isWholeWithin(workingFloorPageSize, 101, 400) ? workingFloorPageSize : 100;
  return readPages(load, read, { page_size });
}

function pageSizesOf({ access }: Load): { workingFloorPageSize?: number; workingFloorSummaryPageSize?: number } {
  return access && !(access instanceof Promise) ? access : {};
}

function isWholeWithin(size: number, least: number, most: number): boolean {
  return Number.isInteger(size) && size >= least && size <= most;
}

async function readPages(load: Load, read: Read, query: { page_size: number; summary?: 1 }): Promise<Order[]> {
  const options = { cache: 'no-store', timeoutMs: load.onTablet ? TABLET_PAGE_MS : PAGE_MS } as const;
  const orders = new Map<number, Order>();
  let cursor: string | null | undefined;
  for (let page = 1; ; page++) {
    const place = { page, ...query, ...(cursor && { cursor }) };
    const url = outletAddress('orders', { flow: 'open', view: 'pos-floor', ...place });
    const { data, meta = {} } = await read<OrderPage>(url, options);
    // Somebody else may wait for the same read: no orders would be free tables.
    if (!load.isCurrent()) throw contextChanged();
    // An order that moved to the next page meanwhile comes twice; its place stays, its newer copy counts.
    for (const order of data) if (isOpenBill(order)) orders.set(order.id, order);
    cursor = meta.next_cursor;
    const isLast = 'next_cursor' in meta ? !cursor : page >= (meta.page_count ?? 1);
    if (isLast) return [...orders.values()];
  }
}
