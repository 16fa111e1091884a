import type { SaleSchedule } from '../../shared/records';

/**
 * What the editors of the catalog read and write beside the records that the register sells from. Items, options,
 * variants, toppings, combos and categories themselves stand in `src/shared/records/catalog.ts`.
 */
export { menuAccessOf } from '../../shared/catalog/menu-access';
export type {
  Category,
  Combo,
  ComboItem,
  Fee,
  Ingredient,
  Item,
  ItemLabel,
  NamedVariantGroup,
  Option,
  OptionBody,
  ProductPicture,
  RecipeLine,
  ScheduleBody,
  SharedVariantItem,
  Topping,
  ToppingCategory,
  ToppingLink,
  Unit,
  Variant,
  VariantBody,
  VariantDefinition,
  VariantVersion,
} from '../../shared/records';

/** The older default option, which customers never see by name. */
export const LEGACY_DEFAULT_OPTION = 'default_sku_name';

export function isLegacyDefault(name: string | null | undefined): boolean {
  return (name ?? '').trim().toLowerCase() === LEGACY_DEFAULT_OPTION;
}

/** The days of a sale window, which old rows keep as text such as "1,3,5". None named: every day. */
export function weekdaysOf({ weekdays }: Pick<SaleSchedule, 'weekdays'>): number[] {
  if (weekdays === undefined || weekdays === null) return [0, 1, 2, 3, 4, 5, 6];
  const days = typeof weekdays === 'string' ? weekdays.split(',').filter(day => day.trim()) : weekdays;
  return days.map(Number);
}
