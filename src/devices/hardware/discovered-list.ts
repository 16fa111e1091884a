/*
 * Draws the list of found devices, the choice of test displays and, through another module, the
 * summary, from the shared diagnostics. It changes nothing there, so it can be called after a
 * change at whatever stage a scan or a question to Android is. A device's badge, buttons and
 * labels are worked out anew at each drawing from its record, its saved match and the set of asked
 * keys. The containers may be missing when the page isn't open, and are then passed over.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { appBridge, capital, cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import type { DiscoveredDevice } from './found-device';
import { updateCashierHardwareSummary } from './runtime-summary';
import { cashierHardwareSavedMatch, type SavedMatch } from './saved-match';

/** Draws what was found, and the screens that can be tried out. */
export function renderCashierHardwareDiscovered(): void {
  // A missing list doesn't end the drawing: the choice of displays and the summary are still
  // brought up to date.
  const list = $('#found-hardware');
  if (list)
    draw(list, diagnostics.discovered.length ? html`${raw(diagnostics.discovered.map(foundDevice))}` : nothing());
  drawDisplayChoice();
  updateCashierHardwareSummary();
}

function nothing(): Markup {
  const text = diagnostics.autoScanning
    ? 'Checking available transports now.'
    : 'No hardware was found by the most recent scan. You can still connect by address or device ID below.';
  return html`<li class="empty"><p class="quiet">${tr(text)}</p></li>`;
}

/**
 * `place` goes into `data-found`, by which the click handler finds the device in the same array.
 */
function foundDevice(device: DiscoveredDevice, place: number): Markup {
  const { transport, type, host, port, address, vendorId, productId, category } = device;
  const saved = cashierHardwareSavedMatch(device);
  const [state, tone] = stateOf(device, saved);
  // Parts that don't apply are falsy and filtered out below, so a USB device may show just its
  // transport and "USB 1234:56".
  const where = [
    titleCase(transport || type || 'device'),
    host && `${host}:${port ?? 9100}`,
    address,
    !!vendorId && `USB ${vendorId}:${productId}`,
  ];
  // Only an explicit false offers pairing; a device that doesn't say whether it is paired gets no
  // such button.
  const mayPair = !!appBridge() && transport === 'bluetooth' && device.bonded === false;
  // Must form the key just as `askAbout` does, or the buttons would stay on while Android is being
  // asked.
  const isAsked = diagnostics.asked.has(device._key ?? '');
  return html`<li data-found="${place}" class="${saved ? 'saved' : 'new'}">
    <span class="device-mark" data-no-translate>${(transport || type || 'DEV').slice(0, 4).toUpperCase()}</span>
    <div class="device-text"><strong data-no-translate>${cashierHardwareReportedName(device)}</strong> <span class="badge ${tone}">${tr(state)}</span>
      <small data-no-translate>${where.filter(Boolean).join(' · ')}</small>
      <small>${kindOf(device)}</small></div>
    <div class="device-actions">
      ${raw(mayPair && html`<button type="button" class="button" data-found-action="pair"${isAsked && ' disabled'}>${tr(isAsked ? 'Pairing…' : 'Pair')}</button>`)}
      <button type="button" class="button plain" data-found-action="manual">${tr('Connect manually')}</button>
      <button type="button" class="button" data-found-action="configure"${isAsked && ' disabled'}>${tr(actionLabel(category, !!saved))}</button>
    </div>
  </li>`;
}

function kindOf(device: DiscoveredDevice): string {
  const { categoryLabel, category, classificationConfidence, paperWidthMm, paperWidthSource } = device;
  // A device without a stated confidence is shown with "Medium confidence".
  const confidence = tr(`${capital(classificationConfidence || 'medium')} confidence`);
  const paper = paperWidthMm && `${tr('Suggested')} ${paperWidthMm} mm (${tr(paperWidthSource || 'model name')})`;
  return [tr(categoryLabel || titleCase(category)), confidence, paper].filter(Boolean).join(' · ');
}

/**
 * What keeps a device from working goes first: a saved printer whose USB permission is gone shows
 * "Permission required", not "Saved printer".
 */
function stateOf(device: DiscoveredDevice, saved: SavedMatch | null): [text: string, tone: string] {
  if (device.permissionGranted === false) return ['Permission required', 'warn'];
  if (device.bonded === false) return ['Pairing required', 'warn'];
  if (saved) return [saved.kind === 'printer' ? 'Saved printer' : 'Saved on this POS', 'good'];
  return ['New · never saved', 'accent'];
}

function actionLabel(category: string | undefined, isSaved: boolean): string {
  if (category === 'printer') return isSaved ? 'Manage printer' : 'Save & assign printer';
  // Saved or not makes no difference for scanners and input devices.
  if (category === 'barcode_scanner' || category === 'input_device') return 'Set as barcode scanner';
  return isSaved ? 'Edit saved device' : 'Configure device';
}

/** The name that people find on the device, with its maker when the name leaves it out. */
export function cashierHardwareReportedName(device: DiscoveredDevice): string {
  const maker = (device.manufacturer || device.factoryName || '').trim();
  const name = (device.name || device.label || device.host || device.id || tr('Hardware device')).trim();
  // Upper and lower case don't count: maker "North" and name "NORTH T20" give "NORTH T20", while
  // plain "T20" becomes "North · T20".
  return maker && !name.toLowerCase().includes(maker.toLowerCase()) ? `${maker} · ${name}` : name;
}

function drawDisplayChoice(): void {
  const choice = $<HTMLSelectElement>('#test-display');
  if (!choice) return;
  // Read before the options are replaced, which would lose the choice.
  const chosen = choice.value;
  const options = diagnostics.displays.map(({ _key, name, label, width, availWidth, height, availHeight }) => {
    const size = `${number(width || availWidth)} × ${number(height || availHeight)}`;
    return html`<option value="${_key}" data-no-translate>${name || label || tr('External display')} · ${size}</option>`;
  });
  draw(choice, html`<option value="">${tr('Choose a connected external display')}</option>${raw(options)}`);
  // The choice is kept if that display is still connected, and falls back to the placeholder if it
  // has gone.
  choice.value = diagnostics.displays.some(({ _key }) => _key === chosen) ? chosen : '';
}
