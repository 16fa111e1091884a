/*
 * Keeps which products and sizes a menu sells, and at which prices, as a map of entries keyed by
 * kind and id. While the menu sells everything, a product needs no entry; once it sells a list,
 * having an entry is what puts a product on it. Within an entry, all_choices decides the same for
 * sizes: unless it is false, choices only carries their prices. The constructor copies a menu's
 * items in, later calls change those copies, and collect() hands out copies again.
 */
import type { MultiMenu, MultiMenuItem } from '../../../shared/records';
import { type MenuProduct, type PriceChoice, productChoices } from './menu-products';

export type Tier = 'general' | 'member';
type Entry = MultiMenuItem;
type ChoiceEntry = NonNullable<Entry['choices']>[number];
type Choice = Pick<PriceChoice, 'kind' | 'id'>;

const NO_PRICES = { general_price: null, member_price: null };
/**
 * Number() lets an id that comes as text match: "7" and 7 both give "option:7".
 */
const keyOf = ({ kind, id }: { kind: string; id: number }) => `${kind}:${Number(id)}`;

/** The products that a menu sells, with the prices that it sets for them. */
export class Assignments {
  private readonly products: readonly MenuProduct[];
  private readonly entries: Map<string, Entry>;
  private sellsAll: boolean;

  constructor(products: readonly MenuProduct[], menu: Pick<MultiMenu, 'all_items' | 'items'> = {}) {
    this.products = products;
    // A menu that doesn't say counts as selling everything; an explicit false makes it a list.
    this.sellsAll = menu.all_items !== false;
    this.entries = new Map((menu.items ?? []).map(entry => [keyOf(entry), copyOf(entry)]));
    // Asks which sizes are included, so it has to wait until sellsAll and entries are set.
    for (const product of products) this.handPricesDown(product);
  }

  /** A price from before a product had sizes goes for each of them. It stands there, where it can be seen and cleared. */
  private handPricesDown(product: MenuProduct): void {
    const entry = this.getEntry(product);
    if (entry?.general_price == null && entry?.member_price == null) return;
    const sizes = productChoices(product).filter(choice => choice.kind !== 'base');
    if (!sizes.length) return;
    const { general_price = null, member_price = null } = entry;
    // A size's own price wins, and sizes that aren't sold get none: with 20000 on the product, S
    // at 15000 and L blank, S stays at 15000 and L gets 20000.
    for (const size of sizes.filter(each => this.choiceIncluded(product, each))) {
      const own = this.priceEntry(product, size);
      own.general_price ??= general_price;
      own.member_price ??= member_price;
    }
    // Cleared once handed down: the next Assignments built from collect() would otherwise refill a
    // size whose price was blanked since.
    Object.assign(entry, NO_PRICES);
  }

  /** Whether the menu sells everything, also what is added to the catalog later. */
  all(): boolean {
    return this.sellsAll;
  }

  setAll(all: boolean): void {
    this.sellsAll = all;
    // Going to everything keeps the prices but lifts limited lists of sizes. Going to a list gives
    // each known product an entry, so none drops out at the switch.
    if (all) for (const entry of this.entries.values()) entry.all_choices = true;
    else for (const product of this.products) this.entry(product);
  }

  included(product: MenuProduct): boolean {
    return this.sellsAll || this.entries.has(keyOf(product));
  }

  count(products: readonly MenuProduct[]): number {
    return products.filter(product => this.included(product)).length;
  }

  getEntry(product: MenuProduct): Entry | undefined {
    return this.entries.get(keyOf(product));
  }

  /** The product's entry, which is made when there is none. */
  entry(product: MenuProduct): Entry {
    const key = keyOf(product);
    const entry = this.entries.get(key) ?? { kind: product.kind, id: Number(product.id), ...NO_PRICES };
    this.entries.set(key, entry);
    return entry;
  }

  choiceIncluded(product: MenuProduct, choice: Choice): boolean {
    if (!this.included(product)) return false;
    const entry = this.getEntry(product);
    return choice.kind === 'base' || entry?.all_choices !== false || !!choiceIn(entry, choice);
  }

  select(product: MenuProduct, on: boolean): void {
    if (!on) {
      this.remove(product);
      return;
    }
    const entry = this.entry(product);
    // Ticking the whole product brings back its unticked sizes; those still listed keep their
    // prices.
    if (entry.all_choices === false) entry.all_choices = true;
  }

  selectChoice(product: MenuProduct, choice: Choice, on: boolean): void {
    if (choice.kind === 'base') {
      this.select(product, on);
      return;
    }
    // Read before entry(), which puts the product on a list by making its entry.
    const wasIncluded = this.included(product);
    const entry = this.entry(product);
    if (entry.all_choices !== false) {
      // Writes "all sizes" out as a list before one of them changes. With S, M and L sold,
      // unticking M leaves S and L with their prices; for a product that wasn't sold the list
      // starts empty, so ticking M gives M alone.
      const sold = wasIncluded ? productChoices(product).filter(({ kind }) => kind !== 'base') : [];
      entry.choices = sold.map(one => choiceIn(entry, one) ?? newChoice(one));
      entry.all_choices = false;
    }
    const others = (entry.choices ?? []).filter(one => keyOf(one) !== keyOf(choice));
    if (!on) entry.choices = others;
    else if (!choiceIn(entry, choice)) entry.choices = [...others, newChoice(choice)];
    // A product with no size left to sell leaves the menu altogether.
    if (!entry.choices?.length) this.remove(product);
  }

  /** The price that the menu sets for a choice; null for none. */
  price(product: MenuProduct, choice: Choice, tier: Tier): number | null {
    const entry = this.getEntry(product);
    const priced = choice.kind === 'base' ? entry : choiceIn(entry, choice);
    return priced?.[`${tier}_price`] ?? null;
  }

  /** Where the prices of a choice stand. */
  priceEntry(product: MenuProduct, choice: Choice): Entry | ChoiceEntry {
    // Makes what is missing, and on a list that also puts the product or size on the menu, so it
    // is meant for choices that are included. Writes to the returned object land in the entry
    // itself.
    const entry = this.entry(product);
    if (choice.kind === 'base') return entry;
    const known = choiceIn(entry, choice);
    if (known) return known;
    const added = newChoice(choice);
    entry.choices = [...(entry.choices ?? []), added];
    return added;
  }

  resetPrices(tier: Tier): void {
    for (const entry of this.entries.values())
      for (const priced of [entry, ...(entry.choices ?? [])]) priced[`${tier}_price`] = null;
  }

  collect(): Required<Pick<MultiMenu, 'all_items' | 'items'>> {
    // Items whose product isn't among the given products are kept and go out too.
    return { all_items: this.sellsAll, items: [...this.entries.values()].map(copyOf) };
  }

  /** All others stay, so from then on the menu sells a list. */
  private remove(product: MenuProduct): void {
    // Has to come first: setAll(false) makes an entry for this product as well, which the delete
    // then takes away.
    if (this.sellsAll) this.setAll(false);
    this.entries.delete(keyOf(product));
  }
}

function copyOf(entry: Entry): Entry {
  return entry.choices ? { ...entry, choices: entry.choices.map(choice => ({ ...choice })) } : { ...entry };
}

function choiceIn(entry: Entry | undefined, choice: Choice): ChoiceEntry | undefined {
  return entry?.choices?.find(one => keyOf(one) === keyOf(choice));
}

function newChoice({ kind, id }: Choice): ChoiceEntry {
  return { kind: kind as ChoiceEntry['kind'], id, ...NO_PRICES };
}
