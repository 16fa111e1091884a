import type { Conditions } from '../../../printers/pretend-printers';
import { deviceRecord } from '../../device-record';

/** What the person at the desk has done to the printers. */
export const printerConditions = deviceRecord<Conditions>('printer-conditions', {});
