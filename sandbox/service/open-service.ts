import { Accounts } from './accounts';
import type { DemoBusiness } from './demo/demo-business';
import type { Service } from './service';
import { importBusiness } from './store/import-business';
import { KeyedValues } from './store/keyed-values';
import { openDatabase } from './store/open-store';
import { Records } from './store/records';

/** Opens the service on its data file; it gets what it lacks of the business. */
export async function openService(
  dataFile: string,
  business: DemoBusiness,
  fresh?: boolean,
): Promise<{ service: Service; close: () => void }> {
  const db = openDatabase(dataFile, fresh);
  const records = new Records(db, Date.now);
  const values = new KeyedValues(db);
  await importBusiness(records, business);
  const service = { records, values, accounts: new Accounts(records, values), now: Date.now, maintenance: false };
  return { service, close: () => db.close() };
}
