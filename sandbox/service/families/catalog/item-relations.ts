import type { Context } from 'hono';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { type RecipeLine, recipeOf, saveRecipe } from './item-recipe';

type Call = Context<RequestContext>;

/** What belongs to an item. Each write replaces all rows of its kind. */
export const itemRelations: Family = service => {
  const { records } = service;
  const itemFor = (c: Call, action: 'read' | 'update'): Row => {
    requireRight(c.var.account, 'items', action);
    const item = records.get('items', Number(c.req.param('id')));
    if (!item || !requireStore(c.var.account, item.store_id)) throw notFound('This item');
    return item;
  };
  const rowsOf = (type: string, { id }: Row) => records.list(type, { where: { item_id: id }, sort: 'id' });
  const replace = (type: string, item: Row, rows: Fields[]) => {
    for (const row of rowsOf(type, item)) records.remove(type, row);
    for (const row of rows) records.create(type, { ...row, ...ownerOf(item) });
    // Whoever keeps the catalog hears of it through the item.
    records.change('items', item, {});
  };
  const path = (part: string) => `/api/items/:id{\\d+}/${part}`;

  return newRoutes()
    .get(path('recipe'), c => c.json({ data: recipeOf(service, itemFor(c, 'read')) }))
    .put(path('recipe'), async c => {
      const item = itemFor(c, 'update');
      const { ingredients = [] } = (await bodyFields(c)) as { ingredients?: RecipeLine[] };
      saveRecipe(service, item, ingredients);
      return c.json({ data: recipeOf(service, item) });
    })
    .get(path('toppings'), c => c.json({ data: rowsOf('item-toppings', itemFor(c, 'read')) }))
    .put(path('toppings'), async c => {
      const item = itemFor(c, 'update');
      const { toppings = [] } = (await bodyFields(c)) as { toppings?: { topping_id: number }[] };
      const rows = toppings.map(link => ({ ...records.get('toppings', link.topping_id), ...link }));
      records.together(() => replace('item-toppings', item, rows));
      return c.json({ data: rowsOf('item-toppings', item) });
    })
    .get(path('fees'), c => {
      const ids = rowsOf('item-fees', itemFor(c, 'read')).map(({ fee_id }) => Number(fee_id));
      return c.json({ data: ids.length ? records.list('fees', { ids }) : [] });
    })
    .put(path('fees'), async c => {
      const item = itemFor(c, 'update');
      const { fee_ids = [] } = (await bodyFields(c)) as { fee_ids?: number[] };
      records.together(() =>
        replace(
          'item-fees',
          item,
          fee_ids.map(fee_id => ({ fee_id })),
        ),
      );
      return c.json({ data: records.list('fees', { ids: fee_ids }) });
    })
    .get(path('schedules'), c => c.json({ data: itemFor(c, 'read').sale_schedules ?? [] }))
    .put(path('schedules'), async c => {
      const item = itemFor(c, 'update');
      const { schedules = [] } = (await bodyFields(c)) as { schedules?: object[] };
      records.change('items', item, { sale_schedules: schedules });
      return c.json({ data: schedules });
    })
    .put(path('variants'), async c => {
      const item = itemFor(c, 'update');
      const body = (await bodyFields(c)) as VariantChange;
      return c.json({ data: records.together(() => replaceVariants(service, item, body)) });
    });
};

const ownerOf = ({ id, store_id, company_id }: Row) => ({ item_id: id, store_id, company_id });

interface VariantChange {
  variants?: (Fields & { id: number | null })[];
  expected_ids?: number[];
  expected_versions?: { id: number; update_time: number }[];
}

/** Refuses a change that rests on variants that somebody has changed since. */
function replaceVariants(
  { records }: Service,
  item: Row,
  { variants = [], expected_ids, expected_versions = [] }: VariantChange,
): Row[] {
  const stored = new Map(
    records.list('variants', { where: { item_id: item.id } }).map(variant => [variant.id, variant]),
  );
  const isKnown =
    !expected_ids || (expected_ids.length === stored.size && expected_ids.every(id => stored.has(Number(id))));
  const isCurrent = expected_versions.every(({ id, update_time }) => stored.get(id)?.update_time === update_time);
  if (!isKnown || !isCurrent)
    throw new ServiceError(
      409,
      'VARIANTS_CHANGED',
      'Somebody else has changed the variants of this item. Open it again to see them.',
    );
  if (variants.some(({ id }) => id && !stored.has(Number(id)))) throw notFound('This variant');
  const kept = variants.map(({ id, ...fields }) => {
    const before = id && stored.get(Number(id));
    if (before) stored.delete(before.id);
    return before
      ? records.change('variants', before, fields)
      : records.create('variants', { ...fields, ...ownerOf(item) });
  });
  for (const gone of stored.values()) records.remove('variants', gone);
  return kept;
}
