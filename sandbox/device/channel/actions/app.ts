import type { BridgeCapabilities } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { DeviceFault } from '../device-fault';
import { appUpdate } from './app-updates';
import { editWork } from './register-work';
import { noteStart, uiPackage } from './ui-package';
import { offerRefusedAgain } from './work-queue';

export interface SavedReport {
  time: number;
  filename: string;
  mimeType: string;
  base64: string;
}

const LONGEST_READ_MS = 10_000;

/** What this build of the app is able to do. */
export interface AppFeatures {
  /** It reads the register's data from the service too. */
  cloudReads: boolean;
  /** The register can work from a database on the device. */
  ownDatabase: boolean;
  /** The registers of an outlet can work through each other. */
  linksRegisters: boolean;
}

export const savedReports = deviceRecord<SavedReport[]>('saved-reports', []);
export const appFeatures = deviceRecord<AppFeatures>('app-features', {
  cloudReads: true,
  ownDatabase: false,
  linksRegisters: false,
});

const KEPT = 10;

/** What the app says about itself and the tablet, and what it does beside the register. */
export const app = {
  async getCapabilities({ startup = false }): Promise<BridgeCapabilities> {
    const { cloudReads, ownDatabase } = await appFeatures.read();
    if (startup) void noteStart();
    // A register that works from the saved copy has them in line anyway.
    if (startup && ownDatabase) await editWork(offerRefusedAgain);
    return {
      bridgeVersion: 1,
      posCloudRead: cloudReads,
      posCloudFinanceRead: cloudReads,
      appUpdate: await appUpdate.read(),
      uiPackage: await uiPackage.getUiPackageStatus(),
      androidApi: 33,
      androidVersion: '13',
      manufacturer: 'Sandbox',
      brand: 'Sandbox',
      model: 'Tablet 10',
      device: 'tablet10',
      localIp: '192.168.10.40',
      screenWidthPx: 1280,
      screenHeightPx: 800,
      densityDpi: 160,
      proxyServer: '',
    };
  },

  /** The app has a connection of its own to the service, with the same sign-in. */
  async readPosCloud({ path, language, catalog }: { path: string; language: string; catalog: boolean }) {
    const headers = { 'Accept-Language': language, ...(catalog ? { 'X-POS-Catalog-Revalidate': '1' } : {}) };
    // Answers that never end would take all connections of the browser, which the page needs, too.
    const reply = await fetch(path, { headers, cache: 'no-store', signal: AbortSignal.timeout(LONGEST_READ_MS) });
    if (!reply.ok) throw new DeviceFault('CLOUD_READ_FAILED', `The service answered ${reply.status}.`);
    return { body: await reply.text(), etag: reply.headers.get('ETag') ?? undefined };
  },

  async saveReportFile({ filename, mimeType, base64 }: Omit<SavedReport, 'time'>) {
    await savedReports.change(reports => [{ time: Date.now(), filename, mimeType, base64 }, ...reports].slice(0, KEPT));
    return { saved: true, bytes: atob(base64).length };
  },
};
