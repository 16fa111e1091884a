/*
 * Turns a request that names permissions into a modal dialog that lists them. Names are filtered
 * first, and when none is left no dialog opens. The continue button passes them to the bridge and
 * reports the result through the callback. A grant closes the dialog; a refusal or a failure
 * leaves it open with a message, so that the cashier can try again.
 */
import { draw, html, raw } from '../shared/html';
import type { BridgeOperations } from './bridge-actions';
import type { PermissionName, PermissionResult } from './records';

/** Any failure or event that names permissions, in itself or in its details. */
export interface PermissionRequest {
  message?: string;
  permissions?: unknown;
  details?: unknown;
}

const ROOT = 'pos-bridge-modal-root';

const TITLES: Record<PermissionName, string> = {
  bluetooth: 'Nearby devices',
  bluetoothConnect: 'Nearby devices',
  location: 'Device location',
  localNetwork: 'Local network',
  nearbyWifi: 'Nearby Wi-Fi devices',
  photos: 'Photos and local media',
  notifications: 'Incoming order alerts',
  camera: 'Camera barcode scanner',
  usb: 'USB device access',
};

/** Says what the app needs and hands over to Android's own question. False when there is nothing to ask for. */
export function openPermissionDialog(
  request: PermissionRequest,
  bridge: Pick<BridgeOperations, 'requestPermissions'>,
  answered: (result: PermissionResult) => void,
): boolean {
  const names = wantedPermissions(request);
  if (!names.length || !document.body) return false;
  // A new request takes the place of a dialog that is still open, so the id stays unique.
  document.getElementById(ROOT)?.remove();
  // The browser keeps a modal dialog above everything else, the page's own dialogs included.
  const dialog = document.createElement('dialog');
  dialog.id = ROOT;
  dialog.className = 'card';
  draw(
    dialog,
    html`<h2>Allow POS permissions</h2>
      <p role="status">${request.message || 'Grant the required Android permissions to continue.'}</p>
      <ul>${raw(names.map(name => html`<li>${TITLES[name]}</li>`))}</ul>
      <button type="button" class="button" data-permissions="later">Not now</button>
      <button type="button" class="button primary" data-permissions="continue">Continue to Android permissions</button>`,
  );
  document.body.append(dialog);
  // The Escape key closes a modal dialog too, so the removal hangs on the event and not on a
  // button.
  dialog.addEventListener('close', () => dialog.remove());
  dialog.showModal();

  const proceed = dialog.querySelector<HTMLButtonElement>('[data-permissions=continue]')!;
  const message = dialog.querySelector('[role=status]')!;
  dialog.querySelector('[data-permissions=later]')!.addEventListener('click', () => dialog.close());
  proceed.addEventListener('click', async () => {
    // Keeps a second click from asking again while Android's question is open.
    proceed.disabled = true;
    try {
      const result = await bridge.requestPermissions(names);
      // The caller hears of a refusal as well as of a grant.
      answered(result);
      if (result.allGranted || result.granted) return dialog.close();
      message.textContent = 'One or more permissions are still denied. The related POS features remain disabled.';
    } catch (failure) {
      message.textContent = (failure as Error).message;
    }
    proceed.disabled = false;
  });
  proceed.focus();
  return true;
}

/**
 * A list in the details goes before one in the request itself, even when it is empty. Duplicates
 * and names without a title are dropped: "camera", "camera", "other" leaves one "camera".
 */
function wantedPermissions({ permissions, details }: PermissionRequest): PermissionName[] {
  const inDetails = (details as PermissionRequest | null | undefined)?.permissions;
  const names = Array.isArray(inDetails) ? inDetails : permissions;
  return Array.isArray(names) ? [...new Set(names)].filter(name => Object.keys(TITLES).includes(name)) : [];
}
