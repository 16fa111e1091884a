import type { ConsoleDatabase } from '../database/console-database';
import type { LanPrinters } from '../printers/lan-printers';
import type { Mail } from '../sandbox';
import type { Accounts } from './accounts';
import type { EventStreams } from './live/event-streams';
import type { OneTimeCodes } from './one-time-codes';
import type { Routes } from './routes';
import type { ServerProcess } from './server-process';
import type { ChangeLog } from './store/change-log';
import type { KeyedValues } from './store/keyed-values';
import type { Records } from './store/records';

export { newRoutes, type RequestContext, type Routes } from './routes';

/** What every family of requests stands on. */
export interface Service {
  records: Records;
  /** Every change of a record, for those who follow them. */
  changes: ChangeLog;
  streams: EventStreams;
  /** Those on the outlets' networks. */
  printers: LanPrinters;
  values: KeyedValues;
  accounts: Accounts;
  codes: OneTimeCodes;
  sendMail: (mail: Mail) => void;
  now: () => number;
  /** Made when an operator first looks into it. */
  database: () => ConsoleDatabase;
  process: ServerProcess;
  /** Requests that are being answered. */
  inFlight: Set<RequestInFlight>;
  /** Switched by hand, to see the pages under maintenance. */
  maintenance: boolean;
  /** Where a register that prices orders itself came to other totals. */
  changedTotals: string[];
}

export interface RequestInFlight {
  start_time: number;
  method: string;
  path: string;
  ip_address: string;
  user_name: string | null;
}

/** A family of requests: its routes, with their whole paths. */
export type Family = (service: Service) => Routes;
