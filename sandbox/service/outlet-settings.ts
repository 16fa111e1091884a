import type { Service } from './service';

/** A switch that an outlet's office keeps under "scope.key", or what its page shows before anybody has touched it. */
export function isSwitchedOn({ records }: Service, store_id: number, name: string, initial = true): boolean {
  const [scope, key] = name.split('.') as [string, string];
  const saved = records.first('settings', { where: { store_id, scope, key } });
  return Boolean(saved?.value ?? initial);
}
