import type { Boot, SnapshotBinding } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';

/** To whom a saved copy belongs that is made for this session and outlet. */
export function offlineSnapshotBinding(
  boot: Boot | null = state.boot,
  storeId: number | null = state.storeId,
): SnapshotBinding {
  const store = boot?.stores?.find(({ id }) => sameId(id, storeId));
  return {
    schema: 1,
    companyId: Number(store?.company_id || boot?.company?.id || boot?.user?.company_id || 0),
    storeId: Number(storeId || 0),
    userId: Number(boot?.user?.id || 0),
  };
}

/** What is unknown matches nothing, not even itself. */
export function offlineBindingsMatch(
  left: SnapshotBinding | null | undefined,
  right: SnapshotBinding | null | undefined = offlineSnapshotBinding(),
): boolean {
  if (left?.schema !== 1 || right?.schema !== 1) return false;
  const parts = ['companyId', 'storeId', 'userId'] as const;
  return parts.every(part => Number(left[part]) > 0 && Number(left[part]) === Number(right[part]));
}
