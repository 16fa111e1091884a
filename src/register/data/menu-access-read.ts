/*
 * Asks for the menu access of a ticket, judged by its channel, sales type and member. The reader
 * made for a load has a map of its own on top of the request cache. The early question goes
 * through that same reader and drops its failures, so a later call for the same kind of ticket
 * meets the pending promise, or asks anew if it failed.
 */
import type { CartMeta } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { can } from '../../shell/permissions';
import { cachedPosRequest } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { posSelectedMenuUnavailable } from '../ticket/channel/selected-menu';
import { firstSalesType } from '../ticket/channel/ticket-sales-type';
import { cacheKeys } from './cache-keys';
import type { FloorReads } from './floor-reads';
import { outletAddress } from './kept-reads';
import type { Load } from './load';
import type { Read } from './view-reads';

type SaleHeader = Pick<CartMeta, 'channel' | 'sales_type_id' | 'member_id'>;

export type MenuAccessRead = (header?: SaleHeader) => Promise<number[]>;

const FRESH_MS = 5000;

/** Asks which items a ticket may have, by default the current one; once for each kind of ticket in a load. */
export function menuAccessReads(load: Load, read: Read): MenuAccessRead {
  const sent = new Map<string, Promise<number[]>>();
  return (header = state.cartMeta) => {
    // An unset field and its default lead to the same key, so both kinds of header share one
    // request.
    const channel = header.channel || 'dine_in';
    const salesType = header.sales_type_id || '';
    const member = header.member_id || '';
    const key = cacheKeys.menuAccess(channel, salesType, member);
    const known = sent.get(key);
    if (known) return known;

    const query = { channel, sales_type_id: salesType, member_id: member };
    const fromService = async () =>
      (await read<ReplyTo<'GET /api/menu-access'>>(outletAddress('menu-access', query))).data;
    const answer = cachedPosRequest(key, load.force, fromService, FRESH_MS, load.signal);
    sent.set(key, answer);
    // A failed read leaves the map, so that the next call can try again; whoever holds the answer
    // still gets the failure.
    answer.catch(() => sent.delete(key));
    return answer;
  };
}

/** Asks early, while the rest is still on its way. A ticket without a sales type will get one: it asks for that. */
export function askForMenuAccess(load: Load, { reads }: FloorReads, menuAccess: MenuAccessRead): void {
  if (!load.opensView || load.force || !can('orders', 'create')) return;
  if (state.cartMeta.sales_type_id) {
    if (!posSelectedMenuUnavailable()) menuAccess().catch(() => undefined);
    return;
  }
  if (!load.catalogFirst) return;
  const getsSalesType = () => !state.cart.length && !state.editingOrderId && !state.cartMeta.sales_type_id;
  const ask = async () => {
    const salesType = firstSalesType({ salesTypes: await reads.salesTypes });
    // While the sales types were awaited, the ticket may have got items or a sales type, or
    // another view may have opened: then the question no longer fits.
    if (!salesType || !getsSalesType() || !load.isOpening()) return;
    await menuAccess({ ...state.cartMeta, sales_type_id: Number(salesType.id) });
  };
  if (getsSalesType()) ask().catch(() => undefined);
}
