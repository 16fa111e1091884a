import type { Item, Option } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Write } from './rows/collections';
import type { Service } from './service';

/** What an offer names: things of the outlet whose office made it, though it may hold in others. */
const NAMED = {
  item_ids: 'items',
  gift_item_ids: 'items',
  qualifying_item_ids: 'items',
  option_ids: 'options',
} as const;
type Named = keyof typeof NAMED;
const FIELDS = Object.keys(NAMED) as Named[];

type Offer = { [Field in Named]?: number[] };

/** Offers as an outlet sells by them: with its own item of the same code, or else of the same name, and with that one's sizes. */
export function offersAt<Made extends Offer>(service: Service, store: number, offers: Made[]): Made[] {
  const { records } = service;
  const idsOf = (type: (typeof NAMED)[Named]) => [
    ...new Set(offers.flatMap(offer => FIELDS.flatMap(field => (NAMED[field] === type && offer[field]) || []))),
  ];
  const [itemIds, optionIds] = [idsOf('items'), idsOf('options')];
  const sizes = optionIds.length ? records.list<Option & Row>('options', { ids: optionIds }) : [];
  const ids = [...new Set([...itemIds, ...sizes.map(({ item_id }) => item_id)])];
  const named = ids.length ? records.list<Item & Row>('items', { ids }) : [];
  const others = named.filter(({ store_id }) => store_id !== store);
  if (!others.length) return offers;
  const own = records.list<Item & Row>('items', { store });
  const same = ({ sku, name }: Item) =>
    own.find(item => sku && item.sku === sku) ?? own.find(item => item.name === name);
  const items = new Map(others.map(item => [item.id, same(item)?.id ?? item.id]));
  const sameSize = ({ id, item_id, name }: Option & Row) =>
    records.first<Option & Row>('options', { where: { item_id: items.get(item_id) ?? item_id, name } })?.id ?? id;
  const here = { items, options: new Map(sizes.map(size => [size.id, sameSize(size)])) };
  const translated = (field: Named, offer: Made) =>
    offer[field] && { [field]: [...new Set(offer[field].map(id => here[NAMED[field]].get(id) ?? id))] };
  return offers.map(offer => Object.assign({}, offer, ...FIELDS.map(field => translated(field, offer))) as Made);
}

/** A form shows only its own outlet's things: what the others alone sell stays in the offer. */
export function keepOthersItems({ service, account, row, before }: Write<Row & Offer>, type: string): void {
  if (!row || !before || FIELDS.every(field => before[field]?.every(id => row[field]?.includes(id)) ?? true)) return;
  const store = account.signIn.selected_store_id;
  if (!store) return;
  const { records } = service;
  const [shown] = offersAt(service, store, [before]);
  const isOthers = (field: Named, id: number) => {
    const item = NAMED[field] === 'items' ? id : Number(records.get('options', id)?.['item_id'] ?? 0);
    return (records.get('items', item)?.store_id ?? store) !== store;
  };
  const kept = FIELDS.flatMap(field => {
    const ids = row[field] ?? [];
    const hidden = (shown![field] ?? []).filter(id => !ids.includes(id) && isOthers(field, id));
    return ids.length && hidden.length ? [[field, [...ids, ...hidden]]] : [];
  });
  if (kept.length) service.records.change(type, row, Object.fromEntries(kept));
}
