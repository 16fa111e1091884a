import type { AppUpdateStatus } from '../bridge-records';
import { renderAboutPanel } from './about-panel';
import { nativeAppUpdate } from './app-update-state';
import { renderZazaVevoAppUpdate } from './repair-panel';
import { renderUpdateBanner } from './update-banner';

/** Brings all that the page shows of the app's update in line with its state. */
export function renderNativeAppUpdateStatus(): void {
  renderZazaVevoAppUpdate();
  renderAboutPanel();
  renderUpdateBanner();
}

/** The app says how its update stands. */
export function receiveAppUpdateStatus(status: AppUpdateStatus | null): void {
  nativeAppUpdate.supported = true;
  nativeAppUpdate.state = status;
  renderNativeAppUpdateStatus();
}
