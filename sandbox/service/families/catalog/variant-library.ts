import type { Variant } from '../../../../src/shared/records';
import { listedStores, requireRight } from '../../access';
import type { Account } from '../../accounts';
import { queryOf } from '../../request-body';
import type { KeptRow, Write } from '../../rows/collections';
import { workbookFile } from '../../rows/workbook';
import { type Family, newRoutes } from '../../service';
import type { SharedVariant } from './shared-variants';

/** The outlet's variants as its library lists them: what several items share comes once, under a negative id. */
export const variantLibrary: Family = ({ records }) => {
  const read = (account: Account, store_id: unknown) => {
    requireRight(account, 'variants', 'read');
    const store = listedStores(account, store_id);
    const items = new Map(records.list<KeptRow<'items'>>('items', { store }).map(item => [item.id, item.name]));
    const groups = new Map(
      records.list<KeptRow<'variant-groups'>>('variant-groups', { store }).map(group => [group.name, group.id]),
    );
    const variants = records
      .list<KeptRow<'variants'>>('variants', { store, sort: 'sort_order' })
      .filter(row => items.has(Number(row.item_id)))
      .map(row => ({ ...row, item_name: items.get(Number(row.item_id))! }));
    const inGroup = (group: Variant['group_name']) => ({ variant_catalog_group_id: groups.get(group ?? '') ?? null });
    const shared = records.list<SharedVariant>('shared-variants', { store, sort: 'sort_order' }).map(row => ({
      ...row,
      ...inGroup(row.group_name),
      id: -row.id,
      shared_variant_id: row.id,
      shared_items: variants
        .filter(({ shared_variant_id }) => shared_variant_id === row.id)
        .map(({ item_name, general_price, member_price, price_delta }) => ({
          name: item_name,
          general_price,
          member_price,
          price_delta,
        })),
    }));
    const own = variants.filter(row => !row.shared_variant_id).map(row => ({ ...row, ...inGroup(row.group_name) }));
    return { variants, listed: [...shared, ...own] };
  };

  return newRoutes()
    .get('/api/resources/variants', async (c, next) => {
      const { shared: isShared, store_id } = queryOf(c);
      if (isShared === '1') return { data: read(c.var.account, store_id).listed };
      await next();
      return c.res;
    })
    .get('/api/resources/variants/export', c => {
      const { q = '', group_id = '', store_id } = c.req.query();
      const { variants, listed } = read(c.var.account, store_id);
      const words = q.trim().toLowerCase();
      const isChosen = ({ group_name, variant_catalog_group_id: group }: (typeof listed)[number]) =>
        !group_id || (group_id === 'ungrouped' ? !group_name : Number(group_id) === group);
      const found = listed.filter(row => isChosen(row) && JSON.stringify(row).toLowerCase().includes(words));
      const ids = new Set(found.map(({ id }) => id));
      // Each item has its own price.
      const rows = variants.filter(({ id, shared_variant_id: shared }) => ids.has(shared ? -shared : id));
      return workbookFile('kuvo-pos-variants.xlsx', COLUMNS, rows);
    });
};

const COLUMNS = {
  name: 'Variant',
  item_name: 'Item',
  group_name: 'Group',
  sku: 'Code',
  general_price: 'General price',
  member_price: 'Member price',
};

/** Variants name their group: a new name of it is theirs too. */
export function groupWritten({ service: { records }, row, before }: Write<KeptRow<'variant-groups'>>): void {
  if (!row || !before || row.name === before.name) return;
  const ofGroup = { store: Number(row.store_id), where: { group_name: String(before.name) } };
  for (const type of ['variants', 'shared-variants'])
    for (const variant of records.list(type, ofGroup)) records.change(type, variant, { group_name: row.name });
}
