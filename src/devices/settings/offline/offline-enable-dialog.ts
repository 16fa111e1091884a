/*
 * Leads the user through switching on offline work: a check that the employee has a PIN, a request
 * for notifications, then a dialog with a PIN field and a consent box. Submitting it verifies the
 * PIN with the service, downloads the outlet's data, fetches the pictures and only then enables
 * the mode. Progress is written to a line in the dialog. Missing pictures don't stop the process,
 * but a changed user or outlet does.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { SentTo } from '../../../shared/requests/service';
import { fieldIn, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, registerCatalog } from '../../../subsystems';
import type { SettingsView } from '../settings-tab';
import { counted, type ImageStatus } from './offline-ordering-card';

const ASK_AGAIN_MS = 500;

/** Downloads what this device needs to go on without the service, and switches that on. */
export async function openOfflineEnableDialog(view: Pick<SettingsView, 'redraw'>): Promise<void> {
  // Without a PIN the verification later on could not succeed, so the dialog isn't opened at all.
  if (!state.boot?.user.has_pos_pin) {
    toast('Set a four-digit PIN for this employee in Backoffice → Employees before enabling offline mode.', 'error');
    return;
  }
  const bridge = globalThis.POSBridge!;
  // Notifications are a convenience here: a bridge that cannot ask is passed over, and a refusal
  // is swallowed so that the dialog still opens.
  if ('requestPermissions' in bridge) await bridge.requestPermissions(['notifications']).catch(() => undefined);
  // The line is looked up for each note, since the dialog may not be drawn yet or may be gone; a
  // note without a line is dropped.
  const progress = (note: string) => {
    const line = $('[data-offline-progress]');
    if (line) line.textContent = note;
  };
  formDialog(services, {
    title: tr('Enable offline ordering on this device'),
    subtitle: tr('The downloaded outlet copy and PIN verifier stay in Android app-private storage.'),
    body: html`<div class="note warn"><strong>${tr('Offline totals are provisional')}</strong>
        <p>${tr('When the server reconnects it recalculates current prices, promotions, stock rules, and table availability. Existing server orders can queue payment; a newly created offline order can be paid after its first sync assigns a server ID.')}</p></div>
      ${raw(pinField())}
      <label class="check-line"><input type="checkbox" name="understood" required><span>${tr('I understand the stale-data, conflict, and delayed-payment risks for this register.')}</span></label>
      <p class="quiet" data-offline-progress role="status">${tr('Ready to download current outlet data.')}</p>`,
    cancel: tr('Keep disabled'),
    submit: tr('Download & enable'),
    // The counts that enable() resolves to are what saved() gets as prepared. When it rejects, the
    // failure has already been shown by then.
    save: form => enable(fieldIn(form, 'pin').value, progress),
    saved(prepared) {
      toast(preparedText(prepared), prepared.failed ? 'error' : 'success');
      void view.redraw();
    },
  });
}

function pinField(): Markup {
  return textField(
    {
      name: 'pin',
      label: tr('Current employee PIN'),
      required: true,
      more: html`inputmode="numeric" pattern="[0-9]{4}" minlength="4" maxlength="4" autocomplete="off"`,
    },
    'password',
  );
}

interface Prepared {
  /**
   * Pictures that arrived; together with failed it adds up to the number asked for, so 10
   * addresses with 2 failures give 8 and 2.
   */
  images: number;
  failed: number;
}

async function enable(pin: string, progress: (note: string) => void): Promise<Prepared> {
  // Taken before the first await, so that later checks compare with whoever started the download.
  const isCurrent = noteOwner();
  try {
    progress(tr('Verifying PIN…'));
    // Goes first, so a wrong PIN ends the work before anything large is downloaded.
    await api('/auth/unlock-pos', {
      method: 'POST',
      body: JSON.stringify({ pin } satisfies SentTo<'POST /auth/unlock-pos'>),
    });
    progress(tr('Downloading the current catalog, members, tables, prices, and settings…'));
    beginCacheGeneration();
    const data = await registerCatalog.posData(true, true);
    // Guards against storing one cashier's or outlet's data under another after a switch during
    // the download.
    if (!data || !isCurrent()) throw new Error(tr('The signed-in user or outlet changed.'));
    const snapshot = offline.offlineSnapshotDocument(data);
    // If pictures can't be fetched ahead, the list is empty, the whole picture step is skipped and
    // both counts end at 0.
    const pictures = registerCatalog.canPrefetchPictures() ? registerCatalog.posCatalogImageUrls(data) : [];
    let failed = 0;
    if (pictures.length) {
      progress(`${tr('Saving outlet data and downloading')} ${counted(pictures.length, 'catalog image')}…`);
      failed = await registerCatalog.fetchPicturesNow(pictures);
      // The returned status is not used: running out of time here neither fails the process nor
      // changes the failed count.
      await waitForOfflineImages();
    }
    // Asked again because the pictures can take half a minute or more, long enough for another
    // person to sign in.
    if (!isCurrent()) throw new Error(tr('The signed-in user or outlet changed.'));
    // The last step, so that any earlier failure leaves the mode as it was.
    await offline.enableOfflineMode(snapshot, pin);
    return { images: pictures.length - failed, failed };
  } catch (failure) {
    const { message } = failure as Error;
    progress(tr(message));
    toast(message, 'error');
    // Thrown on so that the form doesn't treat the save as done, though the message is already in
    // the progress line and a toast.
    throw failure;
  }
}

function preparedText({ images, failed }: Prepared): string {
  // Only exactly 1 takes the singular, so none reads as 0 catalog images.
  const text = `Offline mode enabled. ${images} catalog image${images === 1 ? '' : 's'} prepared on this device.`;
  return failed ? `${text} Some images will use text placeholders.` : text;
}

/** Gives the app's downloads some time; what still runs then goes on by itself. */
async function waitForOfflineImages(timeoutMs = 30_000): Promise<ImageStatus> {
  const deadline = Date.now() + timeoutMs;
  for (;;) {
    const status = await globalThis.POSBridge!.getImageCacheStatus();
    // A missing count becomes NaN and ends the wait just as 0 does. The status is read before the
    // deadline is looked at, so it is asked for at least once, whatever the timeout.
    if (!Number(status.pending) || Date.now() >= deadline) return status;
    await new Promise(done => setTimeout(done, ASK_AGAIN_MS));
  }
}
