/*
 * Offers the official package in up to three ways, each used only when the one before isn't
 * available or fails: the app opens the browser, the link goes to the clipboard, or a dialog shows
 * it for copying by hand. Without a link, or while an installation would interrupt or lose work,
 * nothing happens.
 */
import { copyValue } from '../../shared/page/copy-value';
import { html } from '../../shared/page/html';
import { modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { tr } from '../../shell/texts/language';
import { nativeAppUpdate, nativeAppUpdateDownloadLink } from './app-update-state';
import { nativeAppUpdateSaleSafe } from './install-safety';

/** Leads to the app's official package: in the browser, or at least by its address. */
export async function nativeAppUpdateOpenDownload(): Promise<void> {
  const status = nativeAppUpdate.state;
  const link = status && nativeAppUpdateDownloadLink(status);
  if (!link || !nativeAppUpdateSaleSafe()) return;
  if (status.browserInstallAvailable && (await openInBrowser())) return;
  try {
    await copyValue(link);
    toast('Link copied. Paste it into your browser, then open the APK and choose Update.');
  } catch {
    showLink(link);
  }
}

async function openInBrowser(): Promise<boolean> {
  try {
    nativeAppUpdate.state = await globalThis.POSBridge!.installAppUpdate({ useBrowser: true });
    return true;
  } catch {
    // A failure only leads on to copying the link; the status stays as it was.
    return false;
  }
}

function showLink(link: string): void {
  const title = tr('Official APK download');
  modal({
    title,
    body: html`<p>${tr('Copy this link into your browser. Open the downloaded APK and choose Update.')}</p>
      <label class="field"><input type="text" readonly aria-label="${title}" value="${link}"></label>`,
    wide: true,
  });
}
