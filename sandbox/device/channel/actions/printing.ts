import type { DrawerPulse, PrinterTarget, PrintJob } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { DeviceFault } from '../device-fault';
import { present } from './hardware';

export type PrintedPaper = PrintJob & { time: number };

export const printedPapers = deviceRecord<PrintedPaper[]>('printed-papers', []);
export const drawerOpenings = deviceRecord<number[]>('drawer-openings', []);
export const outOfPaper = deviceRecord('out-of-paper', false);

const KEPT = 20;

export const printing = {
  async printReceipt(job: PrintJob) {
    await present(job.device);
    if (await outOfPaper.read()) throw new DeviceFault('PRINTER_OUT_OF_PAPER', 'The printer is out of paper.');
    await printedPapers.change(papers => [{ ...job, time: Date.now() }, ...papers].slice(0, KEPT));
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
