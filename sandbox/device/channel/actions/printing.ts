import { deviceRecord } from '../../device-record';
import { DeviceFault } from '../device-fault';

interface PrinterTarget {
  transport: string;
  host?: string;
  port?: number;
  address?: string;
  deviceId?: string;
}

/** What a page sends to be printed: plain text, a picture of one bit a dot, or the printer's own commands. */
interface PrintJob {
  device: PrinterTarget;
  text?: string;
  width?: number;
  height?: number;
  rasterBase64?: string;
  dataBase64?: string;
  copies?: number;
}

export interface PrintedPaper extends PrintJob {
  time: number;
}

export interface DrawerPulse {
  time: number;
  device: PrinterTarget;
}

export const printedPapers = deviceRecord<PrintedPaper[]>('printed-papers', []);
export const drawerPulses = deviceRecord<DrawerPulse[]>('drawer-pulses', []);
export const outOfPaper = deviceRecord('out-of-paper', false);

const KEPT = 20;

export const printing = {
  async printReceipt(job: PrintJob) {
    if (await outOfPaper.read()) throw new DeviceFault('PRINTER_OUT_OF_PAPER', 'The printer is out of paper.');
    await printedPapers.change(papers => [{ ...job, time: Date.now() }, ...papers].slice(0, KEPT));
  },
  async openCashDrawer({ device }: { device: PrinterTarget }) {
    await drawerPulses.change(pulses => [{ device, time: Date.now() }, ...pulses].slice(0, KEPT));
    return { pulsed: true };
  },
};
