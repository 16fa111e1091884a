import type { MigrationPlanRequest, TargetMapping } from '../../shared/requests/service/migration/runs';
import type { SourceInspection, SourceShop } from '../../shared/requests/service/migration/source';

/** What the operator chose of the source. Ids are texts. */
export interface SourceChoice {
  enterprises: ReadonlySet<string>;
  shops: ReadonlySet<string>;
  inspection: Pick<SourceInspection, 'tenants'> | null;
  /** All history there is. */
  lifetime: boolean;
  /** As their fields give them: "2024-01-01T00:00". */
  start: string;
  end: string;
  timezone: string;
}

/** The request for a plan; fails with what is missing of the choice. */
export function payload(choice: SourceChoice): MigrationPlanRequest {
  const { enterprises, shops, inspection, lifetime, start, end, timezone } = choice;
  const chosen = (inspection?.tenants.shops ?? []).filter(
    ({ id, enterprise_id }) => shops.has(String(id)) && enterprises.has(String(enterprise_id)),
  );
  if (!enterprises.size || !chosen.length || chosen.length !== shops.size)
    throw new Error('Choose a company and its outlets.');
  const served = new Set(chosen.map(({ enterprise_id }) => String(enterprise_id)));
  if ([...enterprises].some(id => !served.has(id)))
    throw new Error('Choose at least one outlet for each selected company.');
  const target_mappings = [...chosen.map(outletMapping), ...[...enterprises].map(id => newMapping(id, null))];
  const [from, until] = [Date.parse(start), Date.parse(end)];
  if (!lifetime && !(until > from)) throw new Error('Choose a valid history start and end.');
  return {
    enterprise_ids: [...enterprises],
    shop_ids: [...shops],
    run_mode: 'live_staging',
    ...(lifetime
      ? { include_lifetime: true, range_start: null, range_end: null, range_start_local: null, range_end_local: null }
      : {
          include_lifetime: false,
          range_start: from,
          range_end: until,
          range_start_local: start,
          range_end_local: end,
        }),
    timezone: timezone.trim() || 'Asia/Jakarta',
    target_mappings,
  };
}

function outletMapping({ id, enterprise_id }: SourceShop): TargetMapping {
  return newMapping(String(enterprise_id), String(id));
}

/** Everything is made anew on production; a resync finds it again there. */
function newMapping(source_enterprise_id: string, source_shop_id: string | null): TargetMapping {
  const target = { target_company_id: null, target_store_id: null };
  return { source_enterprise_id, source_shop_id, mapping_mode: 'create', ...target };
}
