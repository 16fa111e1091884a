import type { LocalIdMappings } from '../shared/records';
import { state } from '../shell/state';

/** Keeps which ids the service gave to records that the device made. */
export function rememberLegacyOrderMappings(mapping: LocalIdMappings | null | undefined): void {
  state.offlineMode.mappings ??= {};
  const known = state.offlineMode.mappings;
  for (const [group, ids] of Object.entries(mapping ?? {}) as [keyof LocalIdMappings, Record<string, number>][])
    known[group] = { ...known[group], ...ids };
}
