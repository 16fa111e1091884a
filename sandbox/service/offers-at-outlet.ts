import type { Item } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Write } from './rows/collections';
import type { Service } from './service';

const NAMED = ['item_ids', 'gift_item_ids'] as const;

/** The items that an offer is for: those of the outlet whose office made it, though it may hold in others. */
type Offer = { [Field in (typeof NAMED)[number]]?: number[] };

/** Offers as an outlet sells by them: with its own item of the same code, or else of the same name. */
export function offersAt<Made extends Offer>({ records }: Service, store: number, offers: Made[]): Made[] {
  const ids = [...new Set(offers.flatMap(offer => NAMED.flatMap(field => offer[field] ?? [])))];
  const named = ids.length ? records.list<Item & Row>('items', { ids }) : [];
  const others = named.filter(({ store_id }) => store_id !== store);
  if (!others.length) return offers;
  const own = records.list<Item & Row>('items', { store });
  const same = ({ sku, name }: Item) =>
    own.find(item => sku && item.sku === sku) ?? own.find(item => item.name === name);
  const here = new Map(others.map(item => [item.id, same(item)?.id ?? item.id]));
  const translated = (field: (typeof NAMED)[number], offer: Made) =>
    offer[field] && { [field]: [...new Set(offer[field].map(id => here.get(id) ?? id))] };
  return offers.map(offer => Object.assign({}, offer, ...NAMED.map(field => translated(field, offer))) as Made);
}

/** A form shows only its own outlet's items: what the others alone sell stays in the offer. */
export function keepOthersItems({ service, account, row, before }: Write<Row & Offer>, type: string): void {
  if (!row || !before || NAMED.every(field => before[field]?.every(id => row[field]?.includes(id)) ?? true)) return;
  const store = account.signIn.selected_store_id;
  if (!store) return;
  const [shown] = offersAt(service, store, [before]);
  const isOthers = (id: number) => (service.records.get('items', id)?.store_id ?? store) !== store;
  const kept = NAMED.flatMap(field => {
    const ids = row[field] ?? [];
    const hidden = (shown![field] ?? []).filter(id => !ids.includes(id) && isOthers(id));
    return ids.length && hidden.length ? [[field, [...ids, ...hidden]]] : [];
  });
  if (kept.length) service.records.change(type, row, Object.fromEntries(kept));
}
