/*
 * Decides whether an outlet may take over the history of an old one, for a single outlet or for
 * all mappings of a request.
 */
import type { TargetMapping } from '../../../../../src/shared/requests/service/migration/runs';
import type { Row } from '../../../demo/demo-business';
import type { Service } from '../../../service';
import { ServiceError } from '../../../service-error';

/** Only an outlet that never sold, and took over nobody else's data, can take another one's history. */
export function isFreeOutlet({ records }: Service, store: Row | undefined, shop?: string | null): store is Row {
  // An outlet that already holds this very shop's data stays free for it, so a migration can be
  // repeated: one that took over 81001 is open to 81001 and closed to 81002.
  if (!store || (store['migrated_shop_id'] && store['migrated_shop_id'] !== shop)) return false;
  // Orders count only for an outlet that took over nothing, as those of a migrated one may have
  // come with its history.
  return !!store['migrated_shop_id'] || !records.count('orders', { where: { store_id: store.id } });
}

export function requireFreeOutlets(service: Service, mappings: readonly TargetMapping[]): void {
  const taken = new Set<number>();
  for (const { target_store_id: id, source_shop_id } of mappings) {
    // A mapping without a target claims no outlet, so there is nothing to check.
    if (!id) continue;
    const store = service.records.get('stores', id);
    // The set catches two mappings of one request that aim at the same outlet, which the records
    // cannot show yet.
    if (taken.has(id) || !isFreeOutlet(service, store, source_shop_id))
      throw new ServiceError(
        409,
        'DODAVIV_TARGET_TAKEN',
        `${store?.['name'] ?? 'This outlet'} can take over only one outlet, while it is empty. Choose another one.`,
      );
    taken.add(id);
  }
}
