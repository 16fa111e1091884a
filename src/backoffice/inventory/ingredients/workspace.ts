import type { Category, Ingredient, IngredientCategory, Unit } from '../../../shared/records';
import type { StockPage } from '../../framework/stock-workspaces';

/** What all pages of ingredients stand on. */
export interface Workspace {
  page: StockPage;
  host: HTMLElement;
  ingredients: Ingredient[];
  categories: IngredientCategory[];
  units: Unit[];
  /** Reads the three again. */
  read: (force: boolean) => Promise<void>;
  /** After every write: the open page shows what the service has now. */
  written: (message?: string) => Promise<void>;
}

export const PATH = '/api/ingredient-workspace';

export function send<Reply>(
  { page }: Workspace,
  path: string,
  body: object,
  method: 'POST' | 'PUT' | 'PATCH' = 'POST',
): Promise<Reply> {
  return page.api<Reply>(`${PATH}${path}`, { method, body: JSON.stringify(body) });
}

/** A failure of what somebody pressed is told. */
export function guarded({ page }: Pick<Workspace, 'page'>, work: Promise<unknown>): void {
  work.catch((failure: Error) => page.toast(page.tr(failure.message), 'error'));
}

export function symbolOf({ units }: Workspace, ingredient: Ingredient | undefined): string {
  return units.find(({ id }) => id === Number(ingredient?.unit_id))?.symbol ?? '';
}

export function ingredientCategory({ categories, page }: Workspace, { category_id }: Ingredient): string {
  return categories.find(({ id }) => id === Number(category_id))?.name ?? page.tr('Uncategorised');
}

export function itemCategory(
  { page }: Workspace,
  categories: readonly Category[],
  category_id: number | null | undefined,
): string {
  return (category_id && page.categoryPathLabel([...categories], category_id)) || page.tr('Uncategorised');
}

export function isLow({ inventory_warning_enabled, stock_quantity, low_stock_threshold }: Ingredient): boolean {
  const warns = inventory_warning_enabled === true || inventory_warning_enabled === 1;
  return warns && Number(stock_quantity) <= Number(low_stock_threshold);
}

/** Whether a text holds what somebody typed, in capitals or not. */
export function holds(text: string | null | undefined, typed: string): boolean {
  return (text ?? '').toLocaleLowerCase().includes(typed.toLocaleLowerCase());
}
