/** How a report's time is chosen. */
type Period = 'year' | 'month' | 'days' | 'times' | 'as-of';

/**
 * One row of the table that drives the form: the optional parts left out of a row leave out their
 * fields too.
 */
interface SalesKind {
  title: string;
  period: Period;
  /** The label of the field that finds names. */
  name?: string;
  /**
   * "text" gives one field to type a category name in, "choice" gives the two linked lists.
   */
  category?: 'text' | 'choice';
  /** Whether it needs the right to see members. */
  members?: boolean;
}

/** In the order of the menu. */
const KINDS = {
  'monthly-sales': { title: 'Monthly Sales Summary', period: 'year' },
  'daily-sales': { title: 'Daily Sales Summary', period: 'month' },
  'daily-tax': { title: 'Daily Tax Summary', period: 'month' },
  'category-sales': { title: 'Category Sales Summary', period: 'times', category: 'text' },
  'item-sales': { title: 'Item Sales Summary', period: 'days', name: 'Name', category: 'choice' },
  'item-gifts': { title: 'Item Gift Summary', period: 'times', name: 'Name', category: 'text' },
  'item-returns': { title: 'Item Return Summary', period: 'times', name: 'Name', category: 'text' },
  'combo-sales': { title: 'Combo Items Sales Summary', period: 'times', name: 'Sub Item Name', category: 'text' },
  'combo-returns': { title: 'Combo Items Return Summary', period: 'times', name: 'Sub Item Name', category: 'text' },
  'topping-sales': { title: 'Topping Sales Summary', period: 'times', name: 'Topping Name' },
  'member-summary': { title: 'Member Report Summary', period: 'times', members: true },
  'member-list': { title: 'Member List', period: 'as-of', members: true },
} satisfies Record<string, SalesKind>;

/**
 * Taken from the table itself, so a new row extends the type at once; the `satisfies` check keeps
 * these exact keys.
 */
export type SalesKindKey = keyof typeof KINDS;

/**
 * The wider type lets `name` and `category` be read from any kind, including those whose row has
 * none.
 */
export const salesKinds: Readonly<Record<SalesKindKey, SalesKind>> = KINDS;

/**
 * Typed by plain string for lookups with an unchecked kind: 'daily-tax' gives 'Daily Tax Summary'.
 */
export const titles: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(KINDS).map(([kind, { title }]) => [kind, title]),
);
