/*
 * Stands in for the printer and the cash drawer: receipts become printer commands on a kept paper,
 * and drawer pulses become times. Each action first waits for the device check, so a check that
 * fails leaves no trace in either record.
 */
import type { DrawerPulse, PrinterTarget, PrintJob } from '../../../../src/bridge/bridge-records';
import { toBase64 } from '../../../../src/shared/base64';
import type { PrintedJob } from '../../../printers/lan-printers';
import { drawerAnswer } from '../../../printers/pretend-printers';
import { commandsFor } from '../../../printers/printer-commands';
import { deviceRecord } from '../../device-record';
import { present, ready } from './hardware';
import { printerConditions } from './printer-conditions';

export const printedJobs = deviceRecord<PrintedJob[]>('printed-jobs', []);
export const drawerOpenings = deviceRecord<number[]>('drawer-openings', []);

const KEPT = 20;

/** Lays a paper into the tray. */
export function keepPaper(printed: PrintedJob): Promise<void> {
  // Newest first; the 21st paper drops off the end.
  return printedJobs.change(jobs => [printed, ...jobs].slice(0, KEPT));
}

export const printing = {
  async printReceipt(job: PrintJob) {
    const { name, transport } = await ready(job.device);
    // Without a name the paper carries the kind of connection, and a job that gives no number of
    // copies counts as one.
    const printed: PrintedJob = {
      printer: name ?? transport,
      time: Date.now(),
      copies: job.copies ?? 1,
      commandsBase64: toBase64(commandsFor(job)),
    };
    await keepPaper(printed);
    return {};
  },
  async openCashDrawer({ device }: DrawerPulse) {
    await present(device);
    const answer = drawerAnswer(await printerConditions.read());
    // An opening is noted only if the pulse went out; the page gets the answer either way.
    if (answer.pulsed) await drawerOpenings.change(times => [Date.now(), ...times].slice(0, KEPT));
    return answer;
  },
  // Checks the device only; nothing is written to it or kept.
  async writePeripheral({ device }: { device: PrinterTarget }) {
    await present(device);
    return {};
  },
};
