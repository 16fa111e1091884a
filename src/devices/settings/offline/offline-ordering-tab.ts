/*
 * Lets an outlet allow or forbid offline work, and lets this register start or stop it. Reading
 * pairs the device's offline status with its picture count, the markup is drawn from that pair and
 * the profile, and binding wires the checkbox and buttons. The permission is saved with the
 * outlet's profile, while stopping goes through the offline subsystem. Meanwhile a timer compares
 * the shared offline state with the notice on screen.
 */
import { drawIfChanged } from '../../../shared/page/draw-if-changed';
import { every } from '../../../shared/page/every';
import type { OfflineModeStatus } from '../../../shared/records';
import { androidPosHost } from '../../../shell/android-host';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { forgetChanges, type ProfileChange } from '../../cashier-profile';
import { saveCashierSettings } from '../../settings-autosave';
import type { SettingsTab, SettingsView } from '../settings-tab';
import { openOfflineEnableDialog } from './offline-enable-dialog';
import { cashierOfflineSettingsMarkup, copyText, type ImageStatus } from './offline-ordering-card';

const LOOK_EVERY_MS = 1000;

interface OnDevice {
  status: OfflineModeStatus;
  images: ImageStatus | null;
}

/** Whether this device may go on without the service. */
export const offlineOrderingTab: SettingsTab<OnDevice> = {
  key: 'offline',
  label: 'Offline mode',
  ofDevice: true,
  note: 'Offline permission belongs to the outlet; downloaded data and queued orders stay on this Android device.',
  offered: androidPosHost,
  async read() {
    const status = await offline.refreshOfflineModeStatus(true);
    // The order matters: `in` throws a TypeError when its right side is undefined, so the bridge
    // has to be known to exist first.
    const countsPictures = offline.offlineBridgeAvailable() && 'getImageCacheStatus' in globalThis.POSBridge!;
    // A failed count gives the same null as a bridge that cannot count, so pictures alone do not
    // stop the tab from opening.
    const images = countsPictures ? await globalThis.POSBridge!.getImageCacheStatus().catch(() => null) : null;
    return { status, images };
  },
  content: ({ profile, editable, offline: isOffline }, { status, images }) =>
    cashierOfflineSettingsMarkup(status, images, profile, editable, editable && !isOffline),
  bind(panel, view) {
    const permission = $<HTMLInputElement>('[name="offline_mode_allowed"]', panel)!;
    permission.addEventListener('change', () => void switchPermission(permission, view));
    // The disable and enable buttons may each be absent, hence the optional calls; the checkbox
    // and the copy notice are expected in every drawing.
    const disable = $<HTMLButtonElement>('[data-offline-disable]', panel);
    disable?.addEventListener('click', () => void disableHere(disable, view));
    $('[data-offline-enable]', panel)?.addEventListener('click', () => void openOfflineEnableDialog(view));
    followCopy($('[data-part="copy"]', panel)!);
  },
};

/** The device often gets its copy of the outlet while somebody looks. */
function followCopy(part: Element): void {
  const stop = every(LOOK_EVERY_MS, null, () => {
    const { status } = state.offlineMode;
    // A part that has left the page ends its own timer, or each visit to the tab would leave one
    // running.
    if (!part.isConnected) stop();
    else if (status) drawIfChanged(part, copyText(status));
  });
}

const KEEPS_WORK =
  'Disable new offline work? Existing queued operations will remain on this device and still need to synchronize.';

/** For all registers of the outlet. Where it is taken away, this one also stops at once. */
async function switchPermission(permission: HTMLInputElement, view: SettingsView): Promise<void> {
  // The browser has already flipped the box when `change` fires, so `allowed` is the new wish and
  // `!allowed` is what to go back to.
  const allowed = permission.checked;
  if (!allowed && offline.offlinePendingCount() > 0 && !confirm(tr(KEEPS_WORK))) {
    permission.checked = true;
    return;
  }
  permission.disabled = true;
  if (!(await saveChange(view, allowed))) {
    // `saveChange` has already written the wish into the view's profile, so the profile has to go
    // back along with the box.
    view.profile.behavior.offline_mode_allowed = !allowed;
    permission.checked = !allowed;
    permission.disabled = false;
    return;
  }
  // The permission is stored by now, so a failure to stop here is told to the user but does not
  // undo it.
  if (!allowed) await offline.disableOfflineMode().catch((failure: Error) => toast(failure.message, 'error'));
  toast(
    allowed
      ? 'Offline mode is now allowed for this outlet. Enable it separately on each Android register.'
      : 'Offline mode permission disabled.',
  );
  await view.redraw();
}

/** What failed has been put back on the screen, so it must not go out with a later save. */
async function saveChange(view: SettingsView, allowed: boolean): Promise<boolean> {
  // Kept in a constant because the same function object is handed over for saving and, after a
  // failure, for forgetting.
  const change: ProfileChange = ({ behavior }) => {
    behavior.offline_mode_allowed = allowed;
  };
  const saving = saveCashierSettings({ change, notify: false });
  change(view.profile);
  const saved = await saving;
  if (!saved) forgetChanges([change]);
  return saved;
}

async function disableHere(button: HTMLButtonElement, view: SettingsView): Promise<void> {
  if (!(await offline.confirmDisableOfflineMode(offline.offlinePendingCount()))) return;
  try {
    await withButtonOff(button, offline.disableOfflineMode);
    toast('Offline mode disabled on this device.');
    await view.redraw();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
