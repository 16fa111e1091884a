import { html, type Markup } from '../../shared/page/html';
import type { Texts } from '../../shell/texts/language';
import { languageText, tr } from '../../shell/texts/language';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppInstallerNeedsAttention, nativeAppUpdate, nativeAppUpdateDownloadLink } from './app-update-state';
import { nativeAppUpdateSaleSafe } from './install-safety';
import { INSTALL_ENDANGERS, INSTALL_INTERRUPTS, type WaitReason, waitReasons } from './wait-reasons';

const STOPPED = 'Android stopped this update. You can retry or open the official APK download, then choose Update.';

const SAVING: Texts = {
  en: 'Saving work before update…',
  id: 'Menyimpan transaksi sebelum pembaruan…',
  'zh-CN': '正在保存交易，随后更新…',
};

/** What went wrong with the update, in words that help. */
export function updateProblem(status: AppUpdateStatus): string {
  return nativeAppInstallerNeedsAttention(status) ? tr(STOPPED) : (status.lastError ?? '');
}

function nativeAppUpdateAction(status: AppUpdateStatus): string {
  if (nativeAppUpdate.request) return languageText(SAVING);
  if (status.state === 'confirmation-required') return tr('Confirm installation');
  if (status.canRequestInstall === false) return tr('Allow Android updates');
  return tr(nativeAppInstallerNeedsAttention(status) ? 'Try installing again' : 'Install update & restart');
}

/** What keeps the button off; what keeps the installation waiting, once that was asked for. */
function reasonsToWait(): WaitReason[] {
  return waitReasons(nativeAppUpdate.request ? INSTALL_ENDANGERS : INSTALL_INTERRUPTS);
}

/** Says it to people without a pointer, too. */
export function waitingLine(): Markup | null {
  const reasons = reasonsToWait();
  return reasons.length ? html`<p class="quiet">${tr('Waits')}: ${reasons.map(tr).join(', ')}</p>` : null;
}

/** While it is off, its tooltip says what the update waits for. */
export function installButton(status: AppUpdateStatus, installable = true): Markup {
  const reasons = reasonsToWait();
  const off = !installable || !!status.checking || !!nativeAppUpdate.request || reasons.length > 0;
  const title = reasons.map(tr).join(', ');
  return off
    ? html`<button type="button" class="button primary" data-install-apk-update disabled title="${title}">${nativeAppUpdateAction(status)}</button>`
    : html`<button type="button" class="button primary" data-install-apk-update>${nativeAppUpdateAction(status)}</button>`;
}

/** Where Android stopped the update, the official download is another way to it. */
export function nativeAppUpdateFallbackButton(status: AppUpdateStatus): Markup | null {
  if (!status.ready || !nativeAppInstallerNeedsAttention(status) || !nativeAppUpdateDownloadLink(status)) return null;
  const label = tr(status.browserInstallAvailable ? 'Open official APK download' : 'Copy official APK link');
  return status.checking || !nativeAppUpdateSaleSafe()
    ? html`<button type="button" class="button" data-apk-download-fallback disabled>${label}</button>`
    : html`<button type="button" class="button" data-apk-download-fallback>${label}</button>`;
}
