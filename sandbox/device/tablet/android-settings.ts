/*
 * Ties the tray's Android switches to the device's records and draws the permission question over
 * the app. Both work on the same list of denied permissions: a switch adds or removes one name,
 * while an allowed question removes all the names it asked for. The switches are redrawn from the
 * records, so a permission granted through the question also shows up in them.
 */
import type { PermissionName } from '../../../src/bridge/bridge-records';
import { draw, html, raw } from '../../../src/shared/page/html';
import { appFeatures } from '../channel/actions/app';
import { offeredVersion, updateRefused } from '../channel/actions/app-updates';
import { deniedPermissions, PERMISSION_NAMES, permissionQuestion } from '../channel/actions/permissions';
import { systemKeyboard } from '../channel/actions/screen';
import { connectSwitch } from './show';

/**
 * Being a Record over PermissionName, this fails to compile when a permission has no label.
 */
const LABELS: Record<PermissionName, string> = {
  bluetooth: 'Nearby devices',
  bluetoothConnect: 'Paired devices',
  location: 'Location',
  localNetwork: 'Local network',
  nearbyWifi: 'Nearby Wi-Fi devices',
  photos: 'Photos',
  notifications: 'Notifications',
  camera: 'Camera',
  usb: 'USB devices',
};

/** Android's settings of the app, and what kind of app it is. */
export function connectAndroidSettings(): void {
  const switches = PERMISSION_NAMES.map(
    name => html`<label><span>${LABELS[name]}</span><input type="checkbox" class="switch" id="allow-${name}"></label>`,
  );
  // The switches must be in the page before connectSwitch looks them up by id, or it would find
  // null and throw.
  draw(document.querySelector('#permissions')!, html`${raw(switches)}`);
  // The record lists what is denied, so a switch is on when its name is absent. With ['camera',
  // 'usb'] denied, switching camera on leaves ['usb'].
  for (const name of PERMISSION_NAMES)
    connectSwitch(
      `allow-${name}`,
      deniedPermissions,
      denied => !denied.includes(name),
      (denied, on) => (on ? denied.filter(other => other !== name) : [...denied, name]),
    );
  connectSwitch('system-keyboard', systemKeyboard, Boolean, (_appears, on) => on);
  const newer = { version: '2.0.0', code: 200 };
  // Null means that no version is offered, which Boolean reads as off.
  connectSwitch('offered-version', offeredVersion, Boolean, (_version, on) => (on ? newer : null));
  connectSwitch('update-refused', updateRefused, Boolean, (_refused, on) => on);
  // The spread keeps the other features, since this switch and the next two share one record.
  connectSwitch(
    'cloud-reads',
    appFeatures,
    ({ cloudReads }) => cloudReads,
    (features, cloudReads) => ({ ...features, cloudReads }),
  );
  connectSwitch(
    'own-database',
    appFeatures,
    ({ ownDatabase }) => ownDatabase,
    (features, ownDatabase) => ({ ...features, ownDatabase }),
  );
  connectSwitch(
    'links-registers',
    appFeatures,
    ({ linksRegisters }) => linksRegisters,
    (features, linksRegisters) => ({ ...features, linksRegisters }),
  );
}

/** Android asks on the tablet's screen, above the app. */
export function drawPermissionQuestion(names: PermissionName[]): void {
  const question = document.querySelector<HTMLFormElement>('#permission-question')!;
  question.hidden = !names.length;
  draw(
    question,
    html`<h2>Allow Kuvo POS to use this?</h2>
      <p>${names.map(name => LABELS[name]).join(', ')}</p>
      <footer><button class="button" value="deny">Don’t allow</button><button class="button primary" value="allow">Allow</button></footer>`,
  );
  // Assigned as a property, so each new question replaces the handler of the last; an added
  // listener would pile up and still hold the old names.
  question.onsubmit = async event => {
    event.preventDefault();
    const allowed = (event.submitter as HTMLButtonElement).value === 'allow';
    // The permissions change before the question is emptied, so whoever follows the question finds
    // them granted by then. A refusal leaves the denied list as it was.
    if (allowed) await deniedPermissions.change(denied => denied.filter(name => !names.includes(name)));
    await permissionQuestion.change(() => []);
  };
}
