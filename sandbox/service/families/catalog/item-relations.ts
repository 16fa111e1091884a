/*
 * Reads and replaces what hangs on one item: recipe, toppings, fees, schedules and variants. Each
 * route first gets the item through `itemFor`, which settles the right and the outlet, and only
 * then reads the body. Toppings and fees are rows of their own that `replace` removes and creates
 * anew, while schedules are a field of the item. Variants are instead compared with the stored
 * ones, so that those which stay keep their ids.
 */
import type { Context } from 'hono';
import type { ItemFee, RecipeLine, SaleSchedule, ToppingLink } from '../../../../src/shared/records';
import type { SentTo } from '../../../../src/shared/requests/service';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { recipeOf } from '../../goods-costs';
import { bodyFields } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { withoutFormerNames } from './former-names';
import { saveRecipe } from './item-recipe';

type Call = Context<RequestContext>;

/** What belongs to an item. Each write replaces all rows of its kind. */
export const itemRelations: Family = service => {
  const { records } = service;
  // An item in an outlet the account can't reach gets the same answer as one that doesn't exist,
  // as long as `requireStore` returns nothing for it.
  const itemFor = (c: Call, action: 'read' | 'update'): KeptRow<'items'> => {
    requireRight(c.var.account, 'items', action);
    const item = records.get<KeptRow<'items'>>('items', Number(c.req.param('id')));
    if (!item || !requireStore(c.var.account, item.store_id)) throw notFound('This item');
    return item;
  };
  // Sorted by id, rows come back in the order they were created, which for toppings and fees is
  // the order they were sent in.
  const rowsOf = <Type extends keyof Links>(type: Type, { id }: Row) =>
    records.list<Links[Type] & Row>(type, { where: { item_id: id }, sort: 'id' });
  // An item without fees is answered without asking the records.
  const feesOf = (ids: number[]) => (ids.length ? records.list<KeptRow<'fees'>>('fees', { ids }) : []);
  // As people read them: one that was deleted is no longer there.
  const linkedFees = (item: Row) => feesOf(rowsOf('item-fees', item).map(({ fee_id }) => fee_id));
  // Has to run inside `together`, as both callers do: between the removals and the creations the
  // item has lost its rows.
  const replace = (type: keyof Links, item: Row, rows: Fields[]) => {
    for (const row of rowsOf(type, item)) records.remove(type, row);
    // The owner's fields are spread last, so a sent row can't attach itself to another item or
    // outlet.
    for (const row of rows) records.create(type, { ...row, ...ownerOf(item) });
    // Whoever keeps the catalog hears of it through the item.
    records.change('items', item, {});
  };
  const path = <Part extends string>(part: Part) => `/api/items/:id{\\d+}/${part}` as const;

  return newRoutes()
    .get(path('recipe'), c => ({ data: recipeOf(service, itemFor(c, 'read')) }))
    .put(path('recipe'), async c => {
      const item = itemFor(c, 'update');
      const { ingredients = [] } = await bodyFields(c);
      saveRecipe(service, item, ingredients as RecipeLine[]);
      return { data: recipeOf(service, item) };
    })
    .get(path('toppings'), c => ({ data: rowsOf('item-toppings', itemFor(c, 'read')) }))
    .put(path('toppings'), async c => {
      const item = itemFor(c, 'update');
      const { toppings = [] } = await bodyFields(c);
      // A link is stored with a copy of the topping's fields, and where both have a field the
      // link's value wins. A later change to the topping therefore doesn't reach this copy by
      // itself.
      const rows = (toppings as ToppingLink[]).map(link => ({ ...records.get('toppings', link.topping_id), ...link }));
      records.together(() => replace('item-toppings', item, rows));
      return { data: rowsOf('item-toppings', item) };
    })
    .get(path('fees'), c => ({ data: linkedFees(itemFor(c, 'read')) }))
    .put(path('fees'), async c => {
      const item = itemFor(c, 'update');
      const { fee_ids = [] } = await bodyFields(c);
      const links = (fee_ids as number[]).map(fee_id => ({ fee_id }));
      records.together(() => replace('item-fees', item, links));
      return { data: feesOf(fee_ids as number[]) };
    })
    .get(path('schedules'), c => ({ data: itemFor(c, 'read').sale_schedules ?? [] }))
    .put(path('schedules'), async c => {
      const item = itemFor(c, 'update');
      const sale_schedules = ((await bodyFields(c)).schedules ?? []) as SaleSchedule[];
      records.change('items', item, { sale_schedules });
      return { data: sale_schedules };
    })
    .put(path('variants'), async c => {
      const item = itemFor(c, 'update');
      const body = (await bodyFields(c)) as VariantChange;
      // The checks and writes run as one step, so a refused variant leaves none of the others
      // changed.
      return { data: records.together(() => replaceVariants(service, item, body)) };
    });
};

const ownerOf = ({ id, store_id, company_id }: Row) => ({ item_id: id, store_id, company_id });

/** What an item offers, which others say more about. */
interface Links {
  'item-toppings': ToppingLink;
  'item-fees': ItemFee;
}

type VariantChange = Partial<SentTo<'PUT /api/items/{id}/variants'>>;

/** As an item's form has them. */
const VARIANT_NAMES = ['name_id', 'name_zh', 'name_ko', 'name_ja'];

/** Refuses a change that rests on variants that somebody has changed since. */
function replaceVariants(
  { records }: Service,
  item: Row,
  { variants = [], expected_ids, expected_versions = [] }: VariantChange,
): KeptRow<'variants'>[] {
  // Serves twice: first to check what was sent, then as the list of variants not yet accounted
  // for.
  const stored = new Map(
    records
      .list<KeptRow<'variants'>>('variants', { where: { item_id: item.id } })
      .map(variant => [variant.id, variant]),
  );
  // The same number of ids, each of them stored, means that no variant was added or removed
  // meanwhile. A caller that sends no `expected_ids` skips this check.
  const isKnown =
    !expected_ids || (expected_ids.length === stored.size && expected_ids.every(id => stored.has(Number(id))));
  // A variant that is gone has no `update_time` to compare, so it counts as changed too.
  const isCurrent = expected_versions.every(({ id, update_time }) => stored.get(id)?.update_time === update_time);
  if (!isKnown || !isCurrent)
    throw new ServiceError(
      409,
      'VARIANTS_CHANGED',
      'Somebody else has changed the variants of this item. Open it again to see them.',
    );
  // New variants come without an id. An id that isn't among this item's variants is refused before
  // the first write.
  if (variants.some(({ id }) => id && !stored.has(Number(id)))) throw notFound('This variant');
  const kept = variants.map(({ id, ...fields }) => {
    const before = id && stored.get(Number(id));
    // Taken off the map, as it stays. With 1, 2 and 3 stored and 1 and 3 sent, only 2 is left for
    // the removal below.
    if (before) stored.delete(before.id);
    // The emptied names are spread over the sent ones. When 'Large' becomes 'Small', a stored
    // `name_en` is emptied because the form doesn't show it, while a `name_id` of 'Besar' that
    // came back unchanged stays, since whoever renamed it had it in view.
    return before
      ? records.change('variants', before, { ...fields, ...withoutFormerNames(before, fields, VARIANT_NAMES) })
      : records.create<KeptRow<'variants'>>('variants', { ...fields, ...ownerOf(item) });
  });
  for (const gone of stored.values()) records.remove('variants', gone);
  return kept;
}
