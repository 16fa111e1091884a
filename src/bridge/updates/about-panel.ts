/*
 * Draws the part of the settings that tells which version of the app is installed, how its update
 * stands and what can be done about it. The data comes from the shared `nativeAppUpdate`, which
 * this code reads but does not change. The whole markup is built anew from the last status, and
 * `drawIfChanged` decides whether the page is touched. The checkbox and the check button carry
 * data attributes and no handlers of their own.
 */
import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { html, type Markup, raw } from '../../shared/page/html';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppUpdate, nativeAppUpdateDownloadProgress } from './app-update-state';
import { installButton, nativeAppUpdateFallbackButton, updateProblem, waitingLine } from './update-buttons';

/** Fills the panel of the register's settings that is about the app. */
export function renderAboutPanel(): void {
  // Each new status leads here, whether or not the settings are on the page, so a missing host is
  // a normal case.
  const host = $('#pos-app-update-details');
  if (host) drawIfChanged(host, nativeAppUpdateDetails());
}

function nativeAppUpdateDetails(): Markup {
  const status = nativeAppUpdate.state;
  // A status of null can arrive from an app that has an updater, so `supported` alone does not
  // prove that there is something to show.
  if (!nativeAppUpdate.supported || !status)
    return html`<p class="quiet">${tr('Install the updater-enabled APK once to enable server app updates on this device.')}</p>`;
  const { installedVersion, availableVersion, automaticUpdates, checking, ready, state: stage } = status;
  const problem = updateProblem(status);
  const automatic = tr('Automatically install verified updates at the next safe moment');
  return html`<p>${tr('Installed')} <strong data-no-translate>${installedVersion}</strong>${raw(
    !!availableVersion && html` · ${tr('Available')} <strong data-no-translate>${availableVersion}</strong>`,
  )}</p>
    <p role="status" class="update-status">${stageText(status)}</p>
    ${raw(!!problem && html`<p class="apk-update-error">${problem}</p>`)}
    <label class="update-automatic">
      <input type="checkbox" data-apk-update-automatic aria-label="${automatic}"${raw(automaticUpdates === true && html` checked`)}>
      <span>${automatic}</span>
    </label>
    <p class="quiet">${tr('Checks and downloads run automatically on launch and every 15 minutes while the app is open. If Android asks, allow updates from Kuvo POS, return to the app and confirm installation. Updating keeps your saved POS data and settings.')}</p>
    ${raw(!!ready && waitingLine())}
    <div class="update-actions">
      <button type="button" class="button" data-apk-update-check${raw(!!checking && html` disabled`)}>${tr('Check for update')}</button>
      ${raw(installButton(status, ready === true && stage !== 'installing'))}
      ${raw(nativeAppUpdateFallbackButton(status))}
    </div>`;
}

/**
 * 'downloading' is left out because its text holds a changing number, which `stageText` has to
 * work out.
 */
const STAGES: Record<string, string> = {
  ready: 'Verified update ready',
  'confirmation-required': 'Android needs installation confirmation',
  installing: 'Installing update…',
  checking: 'Checking the server…',
  'up-to-date': 'App is up to date',
};

function stageText(status: AppUpdateStatus): string {
  const { state: stage = '', lastError } = status;
  if (stage === 'downloading') return tr(nativeAppUpdateDownloadProgress(status));
  // A stage from the table wins over an error, so 'ready' with a `lastError` still reads as ready.
  // Only an unlisted stage falls back: to the retry sentence if there is an error, otherwise to
  // its own word, as with 'paused'.
  return tr(STAGES[stage] ?? (lastError ? 'Update check will retry automatically' : stage));
}
