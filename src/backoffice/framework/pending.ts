import { catalogTerms } from '../../shell/business-terms';
import { menuLabel } from '../../shell/navigation-menu';
import { drawPlaceholder } from '../../shell/placeholder-screen';
import { state } from '../../shell/state';

/** Tells the service which screens people use. */
export function recordUsage(_menuKey: string, _event = 'view'): void {}

export async function renderCatalog(_force = false): Promise<unknown> {
  return drawPlaceholder(catalogTerms().nav);
}

export async function renderClassic(_force = false): Promise<unknown> {
  return drawPlaceholder(menuLabel(`#classic/${state.classicView}`) ?? 'Kuvo POS');
}

export async function renderCustomers(_force = false): Promise<unknown> {
  return drawPlaceholder('Customers');
}

export async function renderOperations(_force = false): Promise<unknown> {
  return drawPlaceholder('Tables');
}
