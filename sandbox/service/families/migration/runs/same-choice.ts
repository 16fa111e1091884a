import type { MigrationPlanRequest } from '../../../../../src/shared/requests/service/migration/runs';

/** Plans are made with an open form: an end of the last hour means "up to now". */
const JUST_NOW = 3_600_000;

export function reachesNow({ include_lifetime, range_end }: MigrationPlanRequest, planned: number): boolean {
  return !!include_lifetime || !range_end || range_end > planned - JUST_NOW;
}

/** Whether two plans bring over the same outlets with the same history to the same places; each with the time of its making. */
export function isSameChoice(
  one: MigrationPlanRequest,
  oneTime: number,
  other: MigrationPlanRequest,
  otherTime: number,
): boolean {
  const key = (plan: MigrationPlanRequest, time: number) => {
    const { enterprise_ids, shop_ids, include_lifetime, range_start, range_end, target_mappings = [] } = plan;
    const merged = target_mappings.filter(({ target_store_id }) => target_store_id);
    const places = merged.map(({ source_shop_id, target_store_id }) => `${source_shop_id} ${target_store_id}`);
    const history = [include_lifetime ? null : range_start, reachesNow(plan, time) ? null : range_end];
    return JSON.stringify([...[enterprise_ids, shop_ids, places].map(list => [...list].sort()), ...history]);
  };
  return key(one, oneTime) === key(other, otherTime);
}
