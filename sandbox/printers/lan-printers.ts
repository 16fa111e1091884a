import type { PrintJob } from '../../src/bridge/bridge-records';
import { toBase64 } from '../../src/shared/base64';
import {
  type Conditions,
  type PretendPrinter,
  pretendPrinters,
  silence,
  type Trouble,
  troublePrinting,
} from './pretend-printers';
import { commandsFor } from './printer-commands';

/** What a printer was sent for a job, as it got it. */
export interface PrintedJob {
  printer: string;
  time: number;
  copies: number;
  commandsBase64: string;
}

/** The printers on the network, as the service reaches them. The tray says how they are, and gets their papers. */
export class LanPrinters {
  conditions: Conditions = {};
  private readonly trays = new Set<(job: PrintedJob) => void>();

  /** Those that answer within a network, such as "192.168.10.". */
  answering(network: string): PretendPrinter[] {
    return pretendPrinters.filter(printer => printer.host?.startsWith(network) && !silence(printer, this.conditions));
  }

  find(host: string, port: number): PretendPrinter | undefined {
    return pretendPrinters.find(printer => printer.host === host && printer.port === port);
  }

  /** Why nobody answers there. */
  silenceAt(host: string, port: number): Trouble | undefined {
    const printer = this.find(host, port);
    if (printer) return silence(printer, this.conditions);
    return {
      code: 'DEVICE_UNREACHABLE',
      message: `No printer answers at ${host}:${port}. Compare the address with the printer's own test page.`,
    };
  }

  /** Answers what went wrong. */
  print(host: string, port: number, job: Omit<PrintJob, 'device'>): Trouble | undefined {
    const printer = this.find(host, port);
    const trouble = printer ? troublePrinting(printer, this.conditions) : this.silenceAt(host, port);
    if (trouble || !printer) return trouble;
    const commandsBase64 = toBase64(commandsFor({ ...job, device: { transport: 'tcp', host, port } }));
    const printed = { printer: printer.name, time: Date.now(), copies: job.copies ?? 1, commandsBase64 };
    for (const tray of this.trays) tray(printed);
    return undefined;
  }

  /** Brings every paper to a tray, until the returned function is called. */
  follow(tray: (job: PrintedJob) => void): () => void {
    this.trays.add(tray);
    return () => this.trays.delete(tray);
  }
}
