import { sizesOf } from '../../../../shared/catalog/sizes';
import { setsPrice } from '../../../../shared/prices/variant-pricing';
import type { PermissionAction, Resource } from '../../../../shared/records';
import type { ReplyTo, SentTo } from '../../../../shared/requests/service';
import type { BatchVariant, ItemBatch } from '../../../../shared/requests/service/catalog';
import { rowsByItem } from '../../../../shared/row-by-id';
import { ask } from '../../../../shared/screen/layer';
import { dialogRoot } from '../../../../shared/screen/leaving';
import { onceOnly } from '../../../../shared/stock/once-only';
import { toast } from '../../../../shell/dialogs/notices';
import { route } from '../../../../shell/navigation/router';
import { can } from '../../../../shell/permissions';
import { api } from '../../../../shell/request/request';
import { beginCacheGeneration, resource } from '../../../../shell/request/request-cache';
import { state } from '../../../../shell/state';
import { tr, trAbout } from '../../../../shell/texts/language';

export type BatchAction = ItemBatch['action'];
type Values = Pick<ItemBatch, 'category_id' | 'variant'>;

const ACTIONS: readonly (readonly [action: BatchAction, label: string, right: Resource, needs: PermissionAction])[] = [
  ['category', 'Change Category', 'items', 'update'],
  ['add_variant', 'Add Variant', 'variants', 'create'],
  ['clear_variants', 'Clear Variable', 'variants', 'delete'],
  ['delete', 'Delete', 'items', 'delete'],
];

/** What this person may do to many items at once. */
export function catalogBatchActions(): (readonly [action: BatchAction, label: string])[] {
  return ACTIONS.filter(([, , right, needs]) => can(right, needs)).map(([action, label]) => [action, label]);
}

/** Does it to all of these items, and shows the catalog as it is then. A failure is thrown: the open dialog tells it. */
export async function applyCatalogBatch(itemIds: number[], action: BatchAction, values: Values = {}): Promise<void> {
  finish(await sendBatch(itemIds, action, values));
}

async function sendBatch(item_ids: number[], action: BatchAction, values: Values): Promise<string> {
  const body = JSON.stringify({ item_ids, action, ...values } satisfies SentTo<'POST /api/items/batch'>);
  return (await api<ReplyTo<'POST /api/items/batch'>>('/api/items/batch', { method: 'POST', body })).message;
}

function finish(message: string): void {
  state.catalogSelectedItemIds.clear();
  toast(tr(message));
  beginCacheGeneration();
  // A dialog closes itself; another one may have been opened meanwhile.
  void route(true);
}

/** Gives these items a variant, and each of them once, however often it is called. */
export function variantAdder(itemIds: number[]): (variant: BatchVariant) => Promise<void> {
  const sendOnce = onceOnly(tr);
  const idsOf = (rows: { id: number }[]) => new Set(rows.map(({ id }) => id));
  const before = resource('variants').then(idsOf, () => idsOf([]));
  let agreed = '';
  return async variant => {
    const known = await before;
    const question = await checkPrices(itemIds, variant);
    if (question && question !== agreed) {
      const title = tr('Change the price of these items?');
      // Whoever says no knows that nothing was added.
      if (!(await ask({ host: dialogRoot(), tr, title, text: question, yes: tr('Change price') }))) throw new Error('');
      agreed = question;
    }
    let message = 'The variant was added.';
    await sendOnce({
      text: JSON.stringify(variant),
      async send() {
        message = await sendBatch(itemIds, 'add_variant', { variant });
      },
      wasDone: () => haveAll(itemIds, variant, known),
    });
    finish(message);
  };
}

/**
 * An item is sold at one set of prices. A variant with a price of its own takes the place of all others, so it is only for
 * items without sizes, or whose sizes are such variants: the cashier would find one price left, or couldn't choose at all.
 * Answers what to ask about items that lose their own price.
 */
async function checkPrices(itemIds: readonly number[], variant: BatchVariant): Promise<string> {
  const [items, options, variants] = await Promise.all([
    resource('items'),
    resource('options', true),
    resource('variants', true),
  ]);
  const isPriced = variant.general_price !== '';
  const [ids, optionsOf, variantsOf] = [new Set(itemIds), rowsByItem(options), rowsByItem(variants)];
  const chosen = items
    .filter(({ id }) => ids.has(id))
    .map(({ id, name }) => {
      const own = { options: optionsOf.get(id) ?? [], variants: variantsOf.get(id) ?? [] };
      // The new one will be in no group.
      const beside = own.variants.filter(({ group_name }) => !group_name?.trim());
      return { name, sizes: sizesOf(own).length, beside };
    });
  const wrong = chosen.filter(({ sizes, beside }) =>
    isPriced ? sizes !== beside.length || !beside.every(setsPrice) : beside.some(setsPrice),
  );
  if (wrong.length) {
    const text = isPriced
      ? 'These items have other prices, which a general price would replace: {x}. Add the size in the form of each item, or type only a price adjustment here.'
      : 'Each size of these items has a general price. Type one for the new size too: {x}';
    throw new Error(trAbout(namesOf(wrong, 3), text));
  }
  const plain = chosen.filter(({ sizes }) => isPriced && !sizes);
  if (!plain.length) return '';
  const text = variant.is_for_sale
    ? 'The general price takes the place of their present price: {x}'
    : 'The general price takes the place of their present price, and they are "Sold out" until the size is on sale: {x}';
  return trAbout(namesOf(plain, 15), text);
}

function namesOf(items: readonly { name: string }[], most: number): string {
  return [...items.slice(0, most).map(({ name }) => name), ...(items.length > most ? ['…'] : [])].join(', ');
}

/** Whether each has such a variant now, other than those that were there before. */
async function haveAll(
  itemIds: number[],
  { name, general_price, member_price }: BatchVariant,
  known: ReadonlySet<number>,
): Promise<boolean> {
  const variants = (await resource('variants', true)).filter(({ id }) => !known.has(id));
  const isPrice = (typed: unknown, stored: unknown) => typed === '' || Number(typed) === Number(stored);
  const added = variants.filter(
    row => row.name === name && isPrice(general_price, row.general_price) && isPrice(member_price, row.member_price),
  );
  return itemIds.every(id => added.some(({ item_id }) => Number(item_id) === id));
}
