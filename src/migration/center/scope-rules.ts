/*
 * Holds the rules by which chosen companies and outlets of the source become mappings to target
 * companies and stores. Selections are sets of string ids, while ids in the data may be numbers,
 * so ids are turned into strings before they are looked up. followEnterprises brings the outlet
 * selection in line with the companies, mappingRows joins it with the choices made for each
 * outlet, and targetMappings checks those rows and turns them into what is sent. Only
 * followEnterprises changes the choice it is given.
 */
import type { TargetMapping } from '../../shared/requests/service/migration/runs';
import type { MigrationTargets, SourceShop } from '../../shared/requests/service/migration/source';
import type { MigrationState } from './migration-state';

type Choice = Pick<
  MigrationState,
  'inspection' | 'targets' | 'selectedEnterprises' | 'selectedShops' | 'excludedShops' | 'mappingChoices'
>;
type Store = MigrationTargets['stores'][number];

/** Where one outlet of the source goes. */
export interface MappingRow {
  shop: SourceShop;
  action: 'create' | 'merge';
  /** Only the chosen one, while it can still take an outlet. */
  store: Store | undefined;
}

export function shopsOfChosen({ inspection, selectedEnterprises }: Choice): SourceShop[] {
  const shops = inspection?.tenants.shops ?? [];
  return shops.filter(({ enterprise_id }) => selectedEnterprises.has(String(enterprise_id)));
}

/** Choosing a company chooses its outlets, but for those that were taken out before. */
export function followEnterprises(choice: Choice): void {
  // Outlets of companies no longer chosen go first, then those of chosen ones are added. If a
  // company has outlets 1 and 2 and 2 is in excludedShops, only 1 is selected. That set isn't
  // emptied here, so 2 stays out when the company is dropped and chosen again.
  const { selectedShops, excludedShops } = choice;
  const candidates = shopsOfChosen(choice).map(({ id }) => String(id));
  for (const id of [...selectedShops]) if (!candidates.includes(id)) selectedShops.delete(id);
  for (const id of candidates) if (!excludedShops.has(id)) selectedShops.add(id);
}

export function offeredStores({ targets }: Choice): Store[] {
  // Only an explicit true counts; a store whose eligibility is missing isn't offered.
  return (targets?.stores ?? []).filter(({ merge_eligible }) => merge_eligible === true);
}

export function mappingRows(choice: Choice): MappingRow[] {
  const offered = offeredStores(choice);
  const chosen = (choice.inspection?.tenants.shops ?? []).filter(({ id }) => choice.selectedShops.has(String(id)));
  return chosen.map(shop => {
    // An outlet without a recorded choice is created anew. The store is looked up among those
    // offered now, so one that has since become ineligible turns into undefined. It may be set
    // even for "create", where targetMappings ignores it.
    const { action = 'create', storeId } = choice.mappingChoices.get(String(shop.id)) ?? {};
    return { shop, action, store: offered.find(({ id }) => String(id) === storeId) };
  });
}

/**
 * False when no company is chosen at all, so callers must also check that there are rows.
 */
export function lacksOutlet({ selectedEnterprises }: Choice, rows: MappingRow[]): boolean {
  const served = new Set(rows.map(({ shop }) => String(shop.enterprise_id)));
  return [...selectedEnterprises].some(id => !served.has(id));
}

/** One entry for each outlet, then one for each company, which goes where its merged outlets are. */
export function targetMappings({ selectedEnterprises }: Choice, rows: MappingRow[]): TargetMapping[] {
  // Filled while the outlets are walked through: the target company of each source company, and
  // which outlet has taken each store. The company entries below rely on the first map being
  // complete.
  const companies = new Map<string, number>();
  const taken = new Map<number, string>();
  const outlets = rows.map(({ shop, action, store }): TargetMapping => {
    const merged = action === 'merge' ? store : undefined;
    if (action === 'merge' && !merged) throw new Error(`Choose a Kuvo POS outlet for ${shop.shop_name || shop.id}.`);
    const enterprise = String(shop.enterprise_id);
    // The first merged outlet of a company settles the target, as nothing is recorded yet and it
    // is compared with itself. If that was company 7, a second outlet merged into a store of
    // company 9 throws, while one of company 7 passes.
    if (merged && (companies.get(enterprise) ?? merged.company_id) !== merged.company_id)
      throw new Error('All merged outlets from one legacy enterprise must use the same Kuvo POS company.');
    const other = merged && taken.get(merged.id);
    if (other)
      throw new Error(
        `${merged.name} takes over ${other} already. Choose another outlet for ${shop.shop_name || shop.id}.`,
      );
    if (merged) {
      companies.set(enterprise, merged.company_id);
      taken.set(merged.id, shop.shop_name || String(shop.id));
    }
    return {
      source_enterprise_id: enterprise,
      source_shop_id: String(shop.id),
      mapping_mode: action,
      target_company_id: merged?.company_id ?? null,
      target_store_id: merged?.id ?? null,
    };
  });
  const wholes = [...selectedEnterprises].map((enterprise): TargetMapping => {
    // One merged outlet is enough to make the whole company a merge. With outlet 1 merged into
    // company 7 and outlet 2 created, the company's entry points to 7, while outlet 2's own entry
    // keeps null targets.
    const target_company_id = companies.get(enterprise) ?? null;
    return {
      source_enterprise_id: enterprise,
      source_shop_id: null,
      mapping_mode: target_company_id === null ? 'create' : 'merge',
      target_company_id,
      target_store_id: null,
    };
  });
  return [...outlets, ...wholes];
}
