/*
 * Applies one chosen action to a list of items in a single request. The body's `action` picks an
 * entry of `BATCHES`, which tells the right it needs, what to do with one item and the message to
 * answer with. The route checks the right and then the list of items before anything is written,
 * so an `apply` function may rely on both.
 */
import type { PermissionAction, Resource } from '../../../../src/shared/records';
import type { BatchVariant } from '../../../../src/shared/requests/service/catalog';
import { requireRight } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { freeBarcodes } from './barcodes';

interface Batch {
  right: readonly [Resource, PermissionAction];
  /** What it does to each item. */
  apply: (service: Service, item: KeptRow<'items'>, body: Fields) => void;
  done: string;
}

const BATCHES: Record<string, Batch> = {
  category: {
    right: ['items', 'update'],
    // The form's `none` takes the item out of its category; an id may come as text, so '7' is
    // stored as 7.
    apply: ({ records }, item, { category_id }) =>
      records.change('items', item, { category_id: category_id === 'none' ? null : Number(category_id) }),
    done: 'The category was changed.',
  },
  add_variant: { right: ['variants', 'create'], apply: addVariant, done: 'The variant was added.' },
  clear_variants: { right: ['variants', 'delete'], apply: clearVariants, done: 'The variants were cleared.' },
  delete: {
    right: ['items', 'delete'],
    apply(service, item) {
      service.records.remove('items', item);
      freeBarcodes(service, item.id);
    },
    done: 'The items were deleted.',
  },
};

/** One change to many items: all get it, or none. */
export const itemBatches: Family = service =>
  newRoutes().post('/api/items/batch', async c => {
    const { account } = c.var;
    const body = await bodyFields(c);
    // A missing action becomes the text 'undefined', which has no entry and is refused with 422.
    const batch = BATCHES[String(body.action)];
    if (!batch) throw new ServiceError(422, 'INVALID_BATCH', 'Choose what to do with these items.');
    requireRight(account, ...batch.right);
    const ids = body.item_ids as number[];
    const items = service.records.list<KeptRow<'items'>>('items', { ids, store: account.stores.map(({ id }) => id) });
    // The list holds only items in the account's own outlets, so an id from elsewhere makes the
    // counts differ and the whole batch is refused. Repeated ids count once: [4, 4, 5] needs two
    // items. An empty choice is refused as well.
    if (!items.length || items.length !== new Set(ids).size) throw notFound('One of these items');
    service.records.together(() => {
      for (const item of items) batch.apply(service, item, body);
    });
    return { message: batch.done };
  });

function addVariant({ records }: Service, { id, sku, company_id, store_id }: KeptRow<'items'>, body: Fields): void {
  // Whatever is left after the named fields is taken for a price, so a new field that isn't an
  // amount must be named here too, or it would go through `Number`.
  const { name, sku_suffix, is_for_sale, ...prices } = body.variant as Partial<BatchVariant>;
  if (!name?.trim()) throw new ServiceError(422, 'MISSING_FIELD', 'Give the variant a name.');
  // A price left blank is stored as null, for `Number('')` would make it 0.
  const amounts = Object.entries(prices).map(([key, typed]) => [key, typed === '' ? null : Number(typed)]);
  // The number of variants the item already has is the new one's place: with two there, at 0 and
  // 1, it gets 2. An item's code 'TEA' and the suffix 'L' give 'TEA-L'; without a suffix the
  // variant has no code of its own.
  records.create<KeptRow<'variants'>>('variants', {
    company_id,
    store_id,
    item_id: id,
    name,
    is_for_sale,
    ...Object.fromEntries(amounts),
    sku: sku_suffix && `${sku}-${sku_suffix}`,
    sort_order: records.count('variants', { where: { item_id: id } }),
  });
}

function clearVariants({ records }: Service, { id }: Row): void {
  for (const variant of records.list('variants', { where: { item_id: id } })) records.remove('variants', variant);
}
