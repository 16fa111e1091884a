import { listedStores, requireRight } from '../../access';
import type { Collection } from '../../rows/collections';
import { type Family, newRoutes } from '../../service';

/** The outlet's variants as its library lists them: what several items share comes once, under a negative id. */
export const variantLibrary: Family = ({ records }) =>
  newRoutes().get('/api/resources/variants', async (c, next) => {
    if (c.req.query('shared') !== '1') return next();
    requireRight(c.var.account, 'variants', 'read');
    const store = listedStores(c.var.account, c.req.query('store_id'));
    const items = new Map(records.list('items', { store }).map(item => [item.id, item.name]));
    const groups = new Map(records.list('variant-groups', { store }).map(group => [group.name, group.id]));
    const variants = records
      .list('variants', { store, sort: 'sort_order' })
      .filter(row => items.has(Number(row.item_id)));
    const inGroup = (group: unknown) => ({ variant_catalog_group_id: groups.get(group) ?? null });
    const shared = records.list('shared-variants', { store, sort: 'sort_order' }).map(row => ({
      ...row,
      ...inGroup(row.group_name),
      id: -row.id,
      shared_variant_id: row.id,
      shared_items: variants
        .filter(({ shared_variant_id }) => shared_variant_id === row.id)
        .map(({ item_id, general_price, member_price, price_delta }) => ({
          name: items.get(Number(item_id)),
          general_price,
          member_price,
          price_delta,
        })),
    }));
    const own = variants
      .filter(row => !row.shared_variant_id)
      .map(row => ({ ...row, ...inGroup(row.group_name), item_name: items.get(Number(row.item_id)) }));
    return c.json({ data: [...shared, ...own] });
  });

/** Variants name their group: a new name of it is theirs too. */
export const groupWritten: Collection['written'] = ({ service: { records }, row, before }) => {
  if (!row || !before || row.name === before.name) return;
  const ofGroup = { store: Number(row.store_id), where: { group_name: String(before.name) } };
  for (const type of ['variants', 'shared-variants'])
    for (const variant of records.list(type, ofGroup)) records.change(type, variant, { group_name: row.name });
};
