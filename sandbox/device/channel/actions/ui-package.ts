import type { UiPackageCheck, UiPackageStatus } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { reloadRegister, sendEvent } from '../connected-pages';

const versions = deviceRecord('ui-package', { active: '', downloaded: '' });

/** The version that the service offers; nothing without a network. */
async function offered(): Promise<string | undefined> {
  try {
    const reply = await fetch('/mobile-ui/manifest.json', { cache: 'no-store' });
    return reply.ok ? (await reply.json()).version : undefined;
  } catch {
    return undefined;
  }
}

async function status(): Promise<UiPackageStatus> {
  const { active, downloaded } = await versions.read();
  return {
    activeVersion: active,
    downloadedVersion: downloaded,
    updateEnabled: true,
    reloadSupported: true,
    checking: false,
    lastError: '',
  };
}

/** A starting page has the newest files, as the sandbox serves them from the last build. */
export async function noteStart(): Promise<void> {
  const version = await offered();
  if (version) await versions.change(() => ({ active: version, downloaded: '' }));
}

/** The pages that the app runs: a new build waits until they are loaded again. */
export const uiPackage = {
  getUiPackageStatus: status,
  async checkUiPackageUpdate(): Promise<UiPackageCheck> {
    const version = await offered();
    if (!version) return { ...(await status()), result: 'failed', message: 'The service does not answer.' };
    const { active } = await versions.read();
    if (version === active) return { ...(await status()), result: 'up-to-date' };
    await versions.change(() => ({ active, downloaded: version }));
    sendEvent('ui-update-ready', { result: 'downloaded', version, reloadSupported: true });
    return { ...(await status()), result: 'downloaded' };
  },
  reloadUiPackage() {
    reloadRegister();
    return {};
  },
};
