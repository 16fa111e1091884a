import type { DrawerPulse, PrinterTarget, PrintJob } from '../../../../src/bridge/bridge-records';
import { toBase64 } from '../../../../src/shared/base64';
import { commandsFor } from '../../../printers/printer-commands';
import { deviceRecord } from '../../device-record';
import { DeviceFault } from '../device-fault';
import { present } from './hardware';

/** What a printer was sent for a job, as it got it. */
export interface PrintedJob {
  printer: string;
  time: number;
  copies: number;
  commandsBase64: string;
}

export const printedJobs = deviceRecord<PrintedJob[]>('printed-jobs', []);
export const drawerOpenings = deviceRecord<number[]>('drawer-openings', []);
export const outOfPaper = deviceRecord('out-of-paper', false);

const KEPT = 20;

export const printing = {
  async printReceipt(job: PrintJob) {
    const { name, transport } = await present(job.device);
    if (await outOfPaper.read()) throw new DeviceFault('PRINTER_OUT_OF_PAPER', 'The printer is out of paper.');
    const printed: PrintedJob = {
      printer: name ?? transport,
      time: Date.now(),
      copies: job.copies ?? 1,
      commandsBase64: toBase64(commandsFor(job)),
    };
    await printedJobs.change(jobs => [printed, ...jobs].slice(0, KEPT));
    return {};
  },
  async openCashDrawer({ device }: DrawerPulse) {
    await present(device);
    await drawerOpenings.change(times => [Date.now(), ...times].slice(0, KEPT));
    return { pulsed: true };
  },
  async writePeripheral({ device }: { device: PrinterTarget }) {
    await present(device);
    return {};
  },
};
