/*
 * Answers the variant list when shared=1 is asked for, and keeps the group names held in variants
 * in step with their groups. The reply puts shared definitions first, each with the items that use
 * it, and then the variants that belong to one item alone. Variants refer to a group by name, so
 * the list looks up its id by name and groupWritten has to pass on a new name.
 */
import type { Variant } from '../../../../src/shared/records';
import { listedStores, requireRight } from '../../access';
import { queryOf } from '../../request-body';
import type { KeptRow, Write } from '../../rows/collections';
import { type Family, newRoutes } from '../../service';
import type { SharedVariant } from './shared-variants';

/** The outlet's variants as its library lists them: what several items share comes once, under a negative id. */
export const variantLibrary: Family = ({ records }) =>
  newRoutes().get('/api/resources/variants', async (c, next) => {
    const { shared: isShared, store_id } = queryOf(c);
    // Other requests for this address go on to the next handler, so that one has to be registered
    // after this.
    if (isShared !== '1') {
      await next();
      return c.res;
    }
    requireRight(c.var.account, 'variants', 'read');
    const store = listedStores(c.var.account, store_id);
    const items = new Map(records.list<KeptRow<'items'>>('items', { store }).map(item => [item.id, item.name]));
    const groups = new Map(
      records.list<KeptRow<'variant-groups'>>('variant-groups', { store }).map(group => [group.name, group.id]),
    );
    // Leaves out variants whose item is not among those listed, which is why the name lookup below
    // finds each item.
    const variants = records
      .list<KeptRow<'variants'>>('variants', { store, sort: 'sort_order' })
      .filter(row => items.has(Number(row.item_id)));
    const inGroup = (group: Variant['group_name']) => ({ variant_catalog_group_id: groups.get(group ?? '') ?? null });
    // Definition 12 appears with id -12 and shared_variant_id 12, so it cannot be mistaken for the
    // variant of an item with id 12.
    const shared = records.list<SharedVariant>('shared-variants', { store, sort: 'sort_order' }).map(row => ({
      ...row,
      ...inGroup(row.group_name),
      id: -row.id,
      shared_variant_id: row.id,
      shared_items: variants
        .filter(({ shared_variant_id }) => shared_variant_id === row.id)
        .map(({ item_id, general_price, member_price, price_delta }) => ({
          name: items.get(Number(item_id))!,
          general_price,
          member_price,
          price_delta,
        })),
    }));
    const own = variants
      .filter(row => !row.shared_variant_id)
      .map(row => ({ ...row, ...inGroup(row.group_name), item_name: items.get(Number(row.item_id)) }));
    return { data: [...shared, ...own] };
  });

/** Variants name their group: a new name of it is theirs too. */
export function groupWritten({ service: { records }, row, before }: Write<KeptRow<'variant-groups'>>): void {
  // A group that was just made or removed has no row on one side, and nothing needs renaming then.
  if (!row || !before || row.name === before.name) return;
  // Searches by the old name, as the variants still carry it at this point.
  const ofGroup = { store: Number(row.store_id), where: { group_name: String(before.name) } };
  for (const type of ['variants', 'shared-variants'])
    for (const variant of records.list(type, ofGroup)) records.change(type, variant, { group_name: row.name });
}
