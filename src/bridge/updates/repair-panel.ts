/*
 * Draws the app's update into the dialog of a register that is looking for its main one. The
 * status comes from the shared nativeAppUpdate, and renderZazaVevoAppUpdate either draws it or
 * empties the slot. The markup then depends on the stage: a download shows its progress, a ready
 * update its install buttons, and otherwise there is a button to check again.
 */
import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { html, type Markup, raw } from '../../shared/page/html';
import { androidPosHost } from '../../shell/android-host';
import { $ } from '../../shell/dom';
import { languageText, type Texts, tr } from '../../shell/texts/language';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppUpdate, nativeAppUpdateDownloadProgress, nativeAppUpdateRecoveryNeeded } from './app-update-state';
import { nativeAppUpdateSaleSafe } from './install-safety';
import { installButton, nativeAppUpdateFallbackButton, updateProblem } from './update-buttons';

/**
 * These texts bring their own translations and go through languageText, while the shorter ones
 * below are looked up with tr.
 */
const TITLE: Texts = {
  en: 'KuvoPOS connection repair update',
  id: 'Pembaruan KuvoPOS untuk memperbaiki koneksi',
  'zh-CN': 'KuvoPOS 连接修复更新',
};
const HELP: Texts = {
  en: 'The update downloads automatically. If Android asks, tap Allow, then Install or Update. Your account, data and settings are retained.',
  id: 'Pembaruan diunduh otomatis. Jika Android meminta, ketuk Izinkan lalu Instal atau Perbarui. Akun, data, dan pengaturan tetap tersimpan.',
  'zh-CN': '更新将自动下载。如 Android 提示，请点击“允许”，然后点击“安装”或“更新”。账号、数据和设置将保留。',
};
const WAITING: Texts = {
  en: 'Waiting for transactions and printing to finish before installing.',
  id: 'Menunggu transaksi dan pencetakan selesai sebelum memasang pembaruan.',
  'zh-CN': '等待交易和打印完成后再安装更新。',
};

/** Fills the place for it in the dialog of a register that can't find its main one. */
export function renderZazaVevoAppUpdate(): void {
  const slot = $('[data-zazavevo-app-update]');
  // The slot exists only while that dialog shows it, so callers may render at any time.
  if (!slot) return;
  const status = nativeAppUpdate.supported && androidPosHost() ? nativeAppUpdate.state : null;
  // An app that is up to date, with nothing to recover from, shows no panel at all.
  if (status && (status.ready || status.checking || nativeAppUpdateRecoveryNeeded()))
    drawIfChanged(slot, repairMarkup(status));
  else slot.textContent = '';
}

function repairMarkup(status: AppUpdateStatus): Markup {
  // Without a last error this is itself empty, and the paragraph for it is left out.
  const problem = status.lastError && updateProblem(status);
  return html`<section class="zazavevo-app-update" role="status">
    <h3>${languageText(TITLE)}</h3>
    <p>${languageText(HELP)}</p>
    <strong>${progress(status)}</strong>
    ${raw(!nativeAppUpdateSaleSafe() && html`<p>${languageText(WAITING)}</p>`)}
    ${raw(!!problem && html`<p class="apk-update-error">${problem}</p>`)}
    <div class="update-actions">${raw(actions(status))}</div>
  </section>`;
}

function progress(status: AppUpdateStatus): string {
  // Asked before ready, so a running download shows its progress whatever the other fields say.
  if (status.state === 'downloading') return tr(nativeAppUpdateDownloadProgress(status));
  return status.ready
    ? `${tr('Verified update ready')} · ${status.availableVersion ?? ''}`
    : tr('Checking for updates…');
}

/**
 * The check button appears only while no update is ready, and is disabled during a check so that a
 * second one can't be started from here.
 */
function actions(status: AppUpdateStatus): Markup {
  if (status.ready) return html`${raw(nativeAppUpdateFallbackButton(status))}${raw(installButton(status))}`;
  const off = !!status.checking && html` disabled`;
  return html`<button type="button" class="button" data-zazavevo-update-check${raw(off)}>${tr('Check for update')}</button>`;
}
