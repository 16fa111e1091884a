/*
 * Keeps the parts of combos in order and serves what belongs to a combo. On each write, nameParts
 * copies the current names of dishes and variants into the parts and settles their ids through
 * partIds, which matches them with the parts from before. The routes below read the stored result
 * and can replace the fees.
 */
import type { Context } from 'hono';
import type { ComboItem } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import { bodyFields } from '../../request-body';
import type { CollectionOf, KeptRow, Write } from '../../rows/collections';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';

export const combos: CollectionOf<'combos'> = {
  right: 'items',
  required: ['name', 'sell_price'],
  fields: { category_id: 'number', sell_price: 'number', member_price: 'number' },
  initial: { items: [], min_order: 1 },
  revalidated: true,
  written: nameParts,
};

/** Receipts and kitchens call the parts by their names; a combo without a code gets one. */
function nameParts({ service, row, before }: Write<KeptRow<'combos'>>): void {
  const { records } = service;
  // Without a row there are no parts to name.
  if (!row) return;
  // Id 42 gives COMBO-00042; an id of more than five digits stays whole. A code that is already
  // there is kept.
  const sku = !row.sku && row.auto_generate_sku ? `COMBO-${String(row.id).padStart(5, '0')}` : row.sku;
  const { items } = row;
  // Compared as text, so a new order of the parts counts as a change too.
  if (JSON.stringify(items) === JSON.stringify(before?.items) && sku === row.sku) return;
  // Made once for the whole list, because it remembers which earlier parts are already matched.
  const idOf = partIds(service, before?.items ?? []);
  const named = items.map(part => {
    const item = records.get<KeptRow<'items'>>('items', part.item_id);
    const variant = part.variant_id ? records.get<KeptRow<'variants'>>('variants', part.variant_id) : undefined;
    if (!item || item.store_id !== row.store_id)
      throw new ServiceError(422, 'UNKNOWN_COMBO_ITEM', 'An item of this combo is no longer in the catalog.');
    const { name: item_name } = item;
    // The id stands after the spread and so replaces one that was sent along.
    return { ...part, id: idOf(part), item_name, ...(variant && { variant_name: variant.name }) };
  });
  // A new one stands last.
  records.change('combos', row, { items: named, sku, sort_order: row.sort_order ?? row.id });
}

/** Above the ids of the demo business. */
const FIRST_PART = 1_000_000;

/**
 * Tickets name the parts of a combo by their ids: a part that stays keeps its own, and none is ever given again, or a
 * ticket would sell another dish.
 */
function partIds({ values }: Service, before: ComboItem[]): (part: ComboItem) => number {
  // A copy, since each match is taken out. Of two equal parts with ids 7 and 8, the first gets 7
  // and the second 8; a third gets a new id.
  const left = [...before];
  return part => {
    const kept = left.findIndex(one => sameChoice(one, part));
    if (kept >= 0) return left.splice(kept, 1)[0]!.id;
    // The first new part gets 1,000,001. The last number is stored and not worked out from the
    // parts, so it doesn't fall when one is removed.
    const id = (values.get<number>('combo-part', 'last') ?? FIRST_PART) + 1;
    values.set('combo-part', 'last', id);
    return id;
  };
}

/**
 * Equal means the same dish, group and variant: ' Drinks ' and 'drinks' are one group, and no
 * variant equals 0. Other fields don't count, so a part with a new quantity keeps its id.
 */
function sameChoice(one: ComboItem, other: ComboItem): boolean {
  const groupOf = ({ group_name }: ComboItem) => group_name?.trim().toLowerCase() ?? '';
  const isSame = Number(one.item_id) === Number(other.item_id) && groupOf(one) === groupOf(other);
  return isSame && Number(one.variant_id || 0) === Number(other.variant_id || 0);
}

/** What belongs to a combo besides its own fields. */
export const comboRelations: Family = ({ records }) => {
  // The right comes before the lookup, so without it nobody learns whether a combo exists.
  const comboFor = (c: Context<RequestContext>, action: 'read' | 'update'): KeptRow<'combos'> => {
    requireRight(c.var.account, 'items', action);
    const combo = records.get<KeptRow<'combos'>>('combos', Number(c.req.param('id')));
    if (!combo || !requireStore(c.var.account, combo.store_id)) throw notFound('This combo');
    return combo;
  };
  const feesOf = ({ fee_ids = [] }: KeptRow<'combos'>) =>
    fee_ids.length ? records.list<KeptRow<'fees'>>('fees', { ids: fee_ids }) : [];
  return newRoutes()
    .get('/api/combos/:id{\\d+}/items', c => ({ data: comboFor(c, 'read').items }))
    .get('/api/combos/:id{\\d+}/barcodes', c => ({ data: comboFor(c, 'read').barcodes ?? [] }))
    .get('/api/combos/:id{\\d+}/fees', c => ({ data: feesOf(comboFor(c, 'read')) }))
    .put('/api/combos/:id{\\d+}/fees', async c => {
      const { fee_ids = [] } = await bodyFields(c);
      // A body without fee_ids clears the fees. The reply is read from the changed combo.
      return { data: feesOf(records.change('combos', comboFor(c, 'update'), { fee_ids: fee_ids as number[] })) };
    });
};
