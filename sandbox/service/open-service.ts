/*
 * Builds the service around one open database: the stores for records, changes and keyed values
 * come first, then the demo business is imported, and then the parts that work on them are joined
 * in one object. Costs of cooked items are worked out last, since that needs both the imported
 * rows and the finished service. The caller gets the service together with the function that
 * closes it.
 */
import { ConsoleDatabase } from '../database/console-database';
import { LanPrinters } from '../printers/lan-printers';
import type { Mail } from '../sandbox';
import { Accounts } from './accounts';
import type { DemoBusiness, Row } from './demo/demo-business';
import { renewCosts } from './goods-costs';
import { EventStreams } from './live/event-streams';
import { OneTimeCodes } from './one-time-codes';
import { ServerProcess } from './server-process';
import type { Service } from './service';
import { SignIns } from './sign-ins';
import { ChangeLog } from './store/change-log';
import { importBusiness } from './store/import-business';
import { KeyedValues } from './store/keyed-values';
import { openDatabase } from './store/open-store';
import { Records } from './store/records';

/** Opens the service on its data file; it gets what it lacks of the business. */
export async function openService(
  dataFile: string,
  business: DemoBusiness,
  fresh?: boolean,
  sendMail: (mail: Mail) => void = () => {},
): Promise<{ service: Service; close: () => void }> {
  const db = openDatabase(dataFile, fresh);
  const changes = new ChangeLog(db, Date.now);
  // The change log is made before the records, which are handed it.
  const records = new Records(db, Date.now, changes);
  const values = new KeyedValues(db);
  await importBusiness(records, business);
  // Stays undefined until someone asks for the console's database, so that close knows whether
  // there is one.
  let database: ConsoleDatabase | undefined;
  const service: Service = {
    records,
    changes,
    streams: new EventStreams(),
    printers: new LanPrinters(),
    values,
    accounts: new Accounts(records, new SignIns(values)),
    codes: new OneTimeCodes(values, Date.now),
    sendMail,
    now: Date.now,
    // The console's database takes the service itself, which doesn't exist yet at this point. It
    // is made at the first call, and later calls get the same one.
    database: () => {
      database ??= new ConsoleDatabase(service);
      return database;
    },
    process: new ServerProcess(Date.now),
    inFlight: new Set(),
    maintenance: false,
    changedTotals: [],
  };
  // As after a save of each recipe: the rows only say what goes into a dish.
  const cooked = records.list<Row & { item_id: number }>('item-recipes').map(({ item_id }) => item_id);
  // An item has a row for each ingredient, so the set renews it once instead of once per row.
  for (const id of new Set(cooked)) renewCosts(service, id);
  const close = () => {
    database?.close();
    db.close();
  };
  return { service, close };
}
