/*
 * Reads the barcodes, fees and toppings of the outlet's items, and keeps them in the request cache
 * under three keys without an age limit. When the catalog or a first floor opens, the barcode
 * request can bring the other two along as extra fields. Otherwise, or where the reply lacks them,
 * fees and toppings are asked for at their own addresses.
 */
import type { Barcode, ItemFees, ItemTopping } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { can } from '../../shell/permissions';
import { cachedPosRequest, isReadKnown } from '../../shell/request/request-cache';
import { cacheKeys } from './cache-keys';
import { outletAddress } from './kept-reads';
import type { Load } from './load';
import type { Read } from './view-reads';

export interface ItemLinks {
  itemBarcodes: Barcode[];
  itemFees: ItemFees;
  toppings: ItemTopping[];
}

type LinksReply = ReplyTo<'GET /api/catalog/item-barcodes'>;

/** What hangs on the outlet's items. A register that opens asks for all of it at once. */
export async function readItemLinks(load: Load, read: Read): Promise<ItemLinks> {
  const missing = (key: string) => !isReadKnown(key);
  const together =
    (load.catalogFirst || (load.floorView && load.isFirst)) && can('items') && missing(cacheKeys.itemBarcodes());
  // Fees come along only when the barcodes must be asked for anyway; if those are known, missing
  // fees get a request of their own.
  const withFees = together && can('fees') && missing(cacheKeys.itemFees());
  const withToppings = together && can('toppings') && missing(cacheKeys.itemToppings());
  const query = { ...(withFees && { pos_fees: 1 }), ...(withToppings && { pos_toppings: 1 }) };

  let reply: Promise<LinksReply> | undefined;
  // Whichever loader runs first sends the request; the others await the same promise, so it goes
  // out once.
  const links = () => (reply ??= read<LinksReply>(outletAddress('catalog/item-barcodes', query)));
  const kept = <Value>(key: string, load1: () => Promise<Value>) =>
    cachedPosRequest(key, load.force, load1, Number.POSITIVE_INFINITY, load.signal);
  const alone = <Name extends 'item-fees' | 'item-toppings'>(name: Name) =>
    read<ReplyTo<`GET /api/catalog/${Name}`>>(outletAddress(`catalog/${name}`));

  // Without the permission, barcodes and toppings are empty lists, but fees are an object with an
  // empty data list.
  const [itemBarcodes, itemFees, toppings] = await Promise.all([
    can('items') ? kept(cacheKeys.itemBarcodes(), async () => (await links()).data) : [],
    can('fees')
      ? kept(cacheKeys.itemFees(), async () => (withFees && (await links()).item_fees) || alone('item-fees'))
      : { data: [] },
    can('toppings')
      ? kept(
          cacheKeys.itemToppings(),
          async () => (withToppings && (await links()).item_toppings) || (await alone('item-toppings')).data,
        )
      : [],
  ]);
  return { itemBarcodes, itemFees, toppings };
}
