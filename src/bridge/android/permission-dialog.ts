/*
 * Asks for missing Android permissions in a modal dialog. `openPermissionDialog` reduces the
 * request to the names it has texts for, replaces a dialog that is still open and returns at once;
 * Android's answer comes later through `answered`. A grant closes the dialog, a refusal swaps the
 * main button for the one to the settings, and a failure allows another try.
 */
import { draw, html, raw } from '../../shared/page/html';
import type { PermissionName, PermissionResult } from '../bridge-records';
import type { BridgeOperations } from './bridge-actions';

/** Any failure or event that names permissions, in itself or in its details. */
export interface PermissionRequest {
  message?: string;
  /**
   * Unchecked, as it comes from the app; `wantedPermissions` keeps only known names from it.
   */
  permissions?: unknown;
  details?: unknown;
}

type PermissionBridge = Pick<BridgeOperations, 'requestPermissions' | 'requestUsbPermission' | 'openAppSettings'>;

const ROOT = 'pos-bridge-modal-root';

/**
 * Doubles as the list of what can be asked for, since a name without an entry is dropped. The
 * `Record` type makes the compiler demand a text for each `PermissionName`.
 */
const TEXTS: Record<PermissionName, [title: string, reason: string]> = {
  bluetooth: [
    'Nearby devices',
    'Required to find and communicate with Bluetooth printers and other paired POS hardware.',
  ],
  bluetoothConnect: ['Nearby devices', 'Required to connect to a Bluetooth printer already selected on this POS.'],
  location: ['Device location', 'Required only when you choose location-based store features.'],
  localNetwork: [
    'Local network',
    'Required to discover and communicate with printers and other Kuvo POS tablets on this outlet’s Wi-Fi or Ethernet network.',
  ],
  nearbyWifi: ['Nearby Wi-Fi devices', 'Required for nearby printer and Kuvo POS discovery on this Android version.'],
  photos: [
    'Photos and local media',
    'Required only when you choose a picture to upload. Android can grant access to selected photos or the full photo library.',
  ],
  notifications: [
    'Incoming order alerts',
    'Required to show a native Android alert with sound when a customer order reaches this POS.',
  ],
  camera: [
    'Camera barcode scanner',
    'Required only when you choose the built-in camera to scan a product barcode. Frames are processed on this device and are not saved.',
  ],
  usb: [
    'USB device access',
    'Android grants access to the specific USB printer you select; broad storage access is not used.',
  ],
};

/** Says what the app needs and hands over to Android's own question. False when there is nothing to ask for. */
export function openPermissionDialog(
  request: PermissionRequest,
  bridge: PermissionBridge,
  answered: (result: PermissionResult) => void,
): boolean {
  const names = wantedPermissions(request);
  // There is no body yet while a script in the head runs, so the dialog would have no place.
  if (!names.length || !document.body) return false;
  // Removing the old dialog doesn't stop a question already put to Android; its `answered` is
  // still called.
  document.getElementById(ROOT)?.remove();
  // The browser keeps a modal dialog above everything else, the page's own dialogs included.
  const dialog = document.createElement('dialog');
  dialog.id = ROOT;
  dialog.className = 'permission-dialog';
  // The message is shown as text, tags included. `raw` takes the list items, which `html` has
  // already built.
  draw(
    dialog,
    html`<h2>Allow POS permissions</h2>
      <p class="quiet">Android controls these permissions and will ask you to approve them.</p>
      <p role="status">${request.message || 'Grant the required Android permissions to continue.'}</p>
      <ul>${raw(
        names.map(name => {
          const [title, reason] = TEXTS[name];
          return html`<li><strong>${title}</strong><span>${reason}</span></li>`;
        }),
      )}</ul>
      <p class="quiet">You can continue using POS if you choose Not now. Features that need a denied permission remain unavailable until you grant it from POS Settings or Android Settings.</p>
      <footer>
        <button type="button" class="button" data-permissions="later">Not now</button>
        <button type="button" class="button" data-permissions="settings" hidden>Open Android settings</button>
        <button type="button" class="button primary" data-permissions="continue">Continue to Android permissions</button>
      </footer>`,
  );
  // `showModal` throws for an element outside the document, so the dialog is added first.
  document.body.append(dialog);
  // The Escape key closes a modal dialog too, so the removal depends on the event and not on a
  // button.
  dialog.addEventListener('close', () => dialog.remove());
  dialog.showModal();

  const message = dialog.querySelector('[role=status]')!;
  const button = (name: string) => dialog.querySelector<HTMLButtonElement>(`[data-permissions=${name}]`)!;
  const [settings, proceed] = [button('settings'), button('continue')];
  button('later').addEventListener('click', () => dialog.close());
  // If the settings don't open, the dialog stays and the button can be pressed again.
  settings.addEventListener('click', () => void bridge.openAppSettings().catch(() => undefined));
  proceed.addEventListener('click', async () => {
    // A second press while Android is asking would send the question twice.
    proceed.disabled = true;
    proceed.textContent = 'Waiting for Android…';
    try {
      const result = await ask(bridge, names, request);
      // Called for refusals too. An error thrown in here lands in the `catch` below and shows up
      // as the dialog's message.
      answered(result);
      if (result.allGranted || result.granted) return dialog.close();
      // Still disabled when hidden: after a refusal this dialog doesn't ask again.
      proceed.hidden = true;
      settings.hidden = false;
      message.textContent = 'One or more permissions are still denied. The related POS features remain disabled.';
    } catch (failure) {
      // A failed call isn't a refusal, so the same question may be put once more.
      proceed.disabled = false;
      proceed.textContent = 'Try permission again';
      message.textContent = (failure as Error).message;
    }
  });
  proceed.focus();
  return true;
}

/** Android gives access to one USB device at a time. */
function ask(
  bridge: PermissionBridge,
  names: PermissionName[],
  { details }: PermissionRequest,
): Promise<PermissionResult> {
  const device = (details as { device?: unknown } | null | undefined)?.device;
  // "usb" together with another name, or without a device, goes through the general question:
  // ["camera", "usb"] is passed on as it is, even with a device in the details.
  return names.length === 1 && names[0] === 'usb' && device
    ? bridge.requestUsbPermission(device)
    : bridge.requestPermissions(names);
}

function wantedPermissions({ permissions, details }: PermissionRequest): PermissionName[] {
  const inDetails = (details as PermissionRequest | null | undefined)?.permissions;
  // A list in the details wins even when it is empty, and then there is nothing to ask for.
  const names = Array.isArray(inDetails) ? inDetails : permissions;
  // The `Set` drops repeats and keeps the order: ["localNetwork", "x"] leaves ["localNetwork"].
  // Unlike `in`, `Object.keys` leaves out inherited names such as "toString".
  return Array.isArray(names) ? [...new Set(names)].filter(name => Object.keys(TEXTS).includes(name)) : [];
}
