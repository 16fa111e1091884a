/*
 * Draws the summary tiles and the list of permissions, and handles the buttons that ask for one.
 * Both drawings read the shared diagnostics and do nothing where their place is missing from the
 * page, so they can be called after every change. Granting runs in a circle: a button asks the
 * bridge, the reply replaces the stored permissions, and both parts are drawn again from there. In
 * a browser, the list shows which interfaces exist in place of Android's permissions.
 */
import type { Permission, PermissionName } from '../../bridge/bridge-records';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { withButtonOff } from '../../shell/dialogs/busy-button';
import { $, $$ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { browserLists } from './browser-devices';
import { configuredPrinters } from './configured-printers';
import { appBridge, capital, diagnosedProfile, cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from './hardware-log';

/**
 * Ends up in `data-tone` of a tile; the permission rows use badge classes of their own.
 */
type Tone = 'pass' | 'fail' | 'info';
/**
 * Texts are in English here and translated when the tile is drawn.
 */
type Tile = readonly [title: string, value: string, note: string, tone: Tone];

/** Four tiles that say at a glance how this register is. */
export function updateCashierHardwareSummary(): void {
  const host = $('#hardware-summary');
  if (!host) return;
  const tiles = [runtimeTile(), permissionsTile(), devicesTile(), packageTile()].map(
    ([title, value, note, tone]) =>
      html`<div data-tone="${tone}"><span>${tr(title)}</span><strong>${tr(value)}</strong><small>${tr(note)}</small></div>`,
  );
  draw(host, html`${raw(tiles)}`);
}

/**
 * Until the capabilities are read, the app's tile says "Bridge v1 · Android API checking".
 */
function runtimeTile(): Tile {
  if (!appBridge()) return ['Runtime', 'Standard browser', 'Direct native hardware is unavailable', 'info'];
  const { bridgeVersion = 1, androidApi } = diagnostics.capabilities ?? {};
  return ['Runtime', 'Android bridge', `Bridge v${bridgeVersion} · Android API ${androidApi ?? 'checking'}`, 'pass'];
}

function permissionsTile(): Tile {
  // Counts just an explicit `false`; an entry without `granted` isn't taken as blocked. Two such
  // entries give "2 blocked" and the tone "fail".
  const blocked = Object.values(diagnostics.permissions ?? {}).filter(({ granted }) => granted === false).length;
  const tone = blocked ? 'fail' : 'pass';
  if (!appBridge()) return ['Permissions', 'Browser-managed', 'Permissions depend on browser APIs', tone];
  const value = blocked ? `${blocked} blocked` : 'Ready';
  return ['Permissions', value, 'Denied access never reports success', tone];
}

function devicesTile(): Tile {
  const profile = diagnosedProfile();
  // Without a profile there is nothing to count, so the tile shows 0.
  const count = profile ? configuredPrinters(profile).length : 0;
  return ['Configured devices', String(count), `${diagnostics.discovered.length} discovered this session`, 'info'];
}

/**
 * The note and the tone are chosen separately. With a downloaded version and a last error, the
 * note announces the update while the tone is still "fail"; without either, the note tells whether
 * the app's own pages are in use.
 */
function packageTile(): Tile {
  const pages = diagnostics.capabilities?.uiPackage;
  const { activeVersion = 'Web delivery', downloadedVersion, lastError } = pages ?? {};
  const otherwise = lastError || (pages ? 'Signed local assets active' : 'Browser uses server assets');
  const note = downloadedVersion ? `Update ${downloadedVersion} ready for next app start` : otherwise;
  return ['Local UI package', activeVersion, note, lastError ? 'fail' : pages ? 'pass' : 'info'];
}

/**
 * Keys are the permission names as the bridge gives them. A name that isn't listed here is still
 * shown, with a title made from the name itself.
 */
const TITLES: Record<string, string> = {
  bluetooth: 'Bluetooth / Nearby devices',
  bluetoothConnect: 'Bluetooth connection',
  localNetwork: 'Local network',
  nearbyWifi: 'Nearby Wi-Fi',
  location: 'Location',
  photos: 'Photos and local media',
  camera: 'Camera barcode scanner',
  usb: 'USB device access',
  storage: 'File uploads',
};

/** Android asks for these when they are used, for one device or file. */
const ASKED_BY_USE = ['usb', 'storage'];

/** What Android or the browser lets this page reach. */
export function cashierHardwarePermissionRows(): void {
  const host = $('#hardware-permissions');
  if (!host) return;
  const { permissions } = diagnostics;
  // The browser's rows also stand in for the app's until its permissions have been read.
  const rows = appBridge() && permissions ? Object.entries(permissions).map(permissionRow) : browserRows();
  draw(host, html`${raw(rows)}`);
  // Has to follow the drawing, because the buttons looked for are part of the rows just drawn.
  for (const button of $$<HTMLButtonElement>('[data-grant]', host))
    button.addEventListener('click', () => void grant(button));
}

function permissionRow([name, permission]: [string, Permission]): Markup {
  const { granted, reason, denied = [], settingsRequired } = permission;
  const title = TITLES[name] ?? titleCase(name);
  if (granted) return row(title, reason || 'Granted and available.', 'Available', 'good');
  // Without denied parts the text is just "Blocked", with no dot left hanging; with two of them it
  // reads "Blocked · first, second".
  const text = [tr('Blocked'), denied.join(', ')].filter(Boolean).join(' · ');
  // False for the two kinds asked by use, so their rows come without a button. A permission that
  // needs the settings keeps its button and differs in the badge.
  const action =
    !ASKED_BY_USE.includes(name) &&
    html`<button type="button" class="button" data-grant="${name}">${tr('Grant')}</button>`;
  return row(title, text, settingsRequired ? 'Settings required' : 'Permission required', 'bad', action);
}

/**
 * Tests whether each interface exists, not whether the user has allowed it or a device answers.
 */
function browserRows(): Markup[] {
  const { usb, bluetooth } = browserLists();
  const offers: [title: string, isThere: boolean][] = [
    ['Cloud connection', navigator.onLine],
    ['WebUSB', !!usb],
    ['Web Bluetooth', !!bluetooth],
    ['Multi-screen API', 'getScreenDetails' in globalThis],
  ];
  return offers.map(([title, isThere]) =>
    isThere
      ? row(title, 'Available in this browser.', 'Available', 'good')
      : row(title, 'Not exposed by this browser/device.', 'Limited', ''),
  );
}

/**
 * Title, text and badge are translated here, so callers hand over English.
 */
function row(title: string, text: string, badge: string, tone: string, action?: Markup | false): Markup {
  return html`<li><div><strong>${tr(title)}</strong><small>${tr(text)}</small></div><span class="badge ${tone}">${tr(badge)}</span>${raw(action)}</li>`;
}

async function grant(button: HTMLButtonElement): Promise<void> {
  const took = stopwatch();
  // The cast holds because `permissionRow` wrote the name there from the bridge's own list.
  const name = button.dataset['grant'] as PermissionName;
  await withButtonOff(button, async () => {
    try {
      // The bridge is taken for granted, as these buttons are drawn in the app alone.
      const reply = await appBridge()!.requestPermissions([name]);
      // A reply without permissions leaves the last known ones in place.
      if (reply.permissions) diagnostics.permissions = reply.permissions;
      const outcome = { duration_ms: took(), details: reply };
      // A refusal is an ordinary reply and not an exception, so it is logged here as an error; the
      // `catch` is for a request that failed.
      if (reply.allGranted)
        addCashierHardwareLog('success', 'Permission', `${capital(name)} permission granted.`, {
          code: 'PERMISSION_GRANTED',
          ...outcome,
        });
      else
        addCashierHardwareLog('error', 'Permission', `${capital(name)} permission is still denied.`, {
          code: 'PERMISSION_DENIED',
          ...outcome,
        });
      // Both drawings read the permissions stored above. After an exception they are skipped, and
      // the rows keep showing the former state.
      cashierHardwarePermissionRows();
      updateCashierHardwareSummary();
    } catch (failure) {
      logHardwareFailure('Permission', failure, took());
    }
  });
}
