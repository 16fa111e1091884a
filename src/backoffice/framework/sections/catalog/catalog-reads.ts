import { type CategoryTreeRow, categoryTreeRows } from '../../../../shared/catalog/category-tree';
import { type ChoicesByItem, choicesByItem } from '../../../../shared/catalog/dish-prices';
import type { Category, Option, Variant } from '../../../../shared/records';
import type { ReplyTo } from '../../../../shared/requests/service';
import { currentCompany } from '../../../../shell/current-outlet';
import { can } from '../../../../shell/permissions';
import { api } from '../../../../shell/request/request';
import { resource } from '../../../../shell/request/request-cache';
import { state } from '../../../../shell/state';
import { settings } from '../../../../subsystems';
import type { NamedVariantGroup } from '../../../catalog/catalog-records';
import { loaded } from '../../lists/cells';
import type { ListedRow } from '../../lists/resource-lists';
import { type CatalogTab, catalogLists } from './catalog-tabs';

/** A record of any list of the catalog, with what narrows these lists down. */
export interface CatalogRow extends ListedRow {
  category_id?: number | null;
  is_recommended?: unknown;
  sku?: string | null;
  barcode?: string;
  sort_order?: number;
  /** Of variants that several items may use. */
  shared_variant_id?: number | null;
}

export interface CatalogRecords {
  rows: readonly CatalogRow[];
  /** Those of the rows, in the order of their tree. */
  categories: readonly CategoryTreeRow[];
  /** Only of variants. */
  groups: readonly NamedVariantGroup[];
  /** What items come in; only of items. */
  choices?: ChoicesByItem | undefined;
}

export async function readCatalog(tab: CatalogTab, force: boolean): Promise<CatalogRecords> {
  const [names, right] = catalogLists[tab].names ?? [];
  const [rows, named, groups, choices] = await Promise.all([
    readRows(tab, force),
    names && can(right!) ? resource(names, force) : [],
    tab === 'variants' ? readOfOutlet('/api/variant-groups') : [],
    tab === 'items' ? readSizes(force) : undefined,
  ]);
  const categories = tab === 'ingredients' ? [] : categoryTreeRows(named as Category[]);
  return { rows, categories, groups, choices };
}

/** A dish in sizes shows their prices. Without an answer, those that the page still remembers. */
async function readSizes(force: boolean): Promise<ChoicesByItem> {
  const [options, variants] = await Promise.all([
    resource('options', force).catch(() => loaded<Option>('options')),
    can('variants') ? resource('variants', force).catch(() => loaded<Variant>('variants')) : [],
  ]);
  return choicesByItem(options, variants);
}

/** The records as the list shows them; `force` reads past what the page remembers. */
export async function readRows(tab: CatalogTab, force: boolean): Promise<CatalogRow[]> {
  // One that several items use comes once, with their names.
  if (tab === 'variants') return readOfOutlet('/api/resources/variants', { shared: '1' });
  if (tab === 'ingredients' && inventoryScope() === 'company') {
    const { ingredients } = await readOfOutlet('/api/inventory/overview', {
      scope: 'company',
    });
    return ingredients;
  }
  if (tab === 'fees') return settings.outletFees(force);
  return resource(tab, force);
}

/** Whose ingredients are listed. */
export function inventoryScope(): 'store' | 'company' {
  return state.inventoryScope ?? currentCompany()?.inventory_scope ?? 'store';
}

type Path = '/api/variant-groups' | '/api/resources/variants' | '/api/inventory/overview';

async function readOfOutlet<Asked extends Path>(
  path: Asked,
  more: Record<string, string> = {},
): Promise<ReplyTo<`GET ${Asked}`>['data']> {
  const query = new URLSearchParams({ store_id: String(state.storeId), ...more });
  return (await api<ReplyTo<`GET ${Asked}`>>(`${path}?${query}`)).data;
}
