/*
 * Draws and runs the section for connecting a device by hand, together with the list of
 * connections saved on this register. The form's fields are its working state: a found device or
 * saved record is loaded into them, the parts are matched to the chosen role and transport, and
 * the record is read back from them. The save and test code relies on this order: match the parts,
 * check the fields, then read the value. Many functions look up their element afresh and do
 * nothing when it is gone, since replies can arrive after the section has been removed.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { PaperWidth } from '../../../shared/records';
import { complaintAbout, type FormField, isWrong } from '../../../shared/screen/field-complaint';
import { bindFields, clearFieldError, fieldIn, showFieldError } from '../../../shared/screen/fields';
import { $, $$ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import {
  cashierManualHardwareConnections,
  type ManualHardwareConnection,
  saveCashierManualHardwareConnections,
} from '../../manual-hardware-records';
import { cashierHardwareRoleFor, cashierHardwareTransportFor, type DiscoveredDevice } from '../found-device';
import { manualFields, TRANSPORTS } from './manual-fields';
import { saveCashierManualHardware } from './manual-save';
import { testCashierManualHardware } from './manual-test';

export function manualForm(): HTMLFormElement | null {
  return $<HTMLFormElement>('#manual-hardware-form');
}

export function manualHardwareSection(): Markup {
  // Read from the element still on the page, so a redraw keeps the section open if it was open.
  // The markup must therefore be built before the old section is removed; on a first draw there is
  // none and it starts closed.
  const isOpen = $<HTMLDetailsElement>('#manual-hardware')?.open;
  return html`<details class="card cashier-settings-card hardware-part" id="manual-hardware"${isOpen && ' open'}>
    <summary class="hardware-head"><div><h3>${tr('Connect manually')}</h3>
      <p class="quiet">${tr('Use this when automatic discovery cannot identify a device. A connection test proves transport reachability only; model-specific displays and peripherals may still require a vendor adapter.')}</p></div></summary>
    <form id="manual-hardware-form" class="manual-hardware-form" novalidate>
      ${raw(manualFields())}
      <footer>
        <p class="notice-text" id="manual-hardware-status" role="status" aria-live="polite">${tr('Enter connection details or choose Use manually on a detected device.')}</p>
        <button type="button" class="button plain" data-manual="clear">${tr('Clear')}</button>
        <button type="button" class="button" data-manual="test">${tr('Test connection')}</button>
        <button type="submit" class="button primary">${tr('Save connection')}</button>
      </footer>
    </form>
    <div id="manual-hardware-saved"></div>
  </details>`;
}

/**
 * Call this once the section's markup is in the page, and again after each redraw, because the
 * listeners sit on the elements themselves.
 */
export function bindManualHardware(): void {
  const form = manualForm()!;
  bindFields(form);
  renderCashierManualHardwareSaved();
  syncCashierManualHardwareForm();
  for (const name of ['role', 'transport'])
    $(`[name="${name}"]`, form)!.addEventListener('change', syncCashierManualHardwareForm);
  form.addEventListener('submit', event => void saveCashierManualHardware(event));
  $('[data-manual="clear"]', form)!.addEventListener('click', () => {
    form.reset();
    // A reset leaves a hidden input's value as script last set it, so the id is emptied by hand.
    // Without this, the next save would overwrite the connection that was last loaded or saved.
    fieldIn(form, 'id').value = '';
    for (const field of $$('[aria-invalid]', form)) clearFieldError(field);
    // A reset fires no change event on the two lists, so the parts have to be matched to the
    // restored choices here.
    syncCashierManualHardwareForm();
    cashierHardwareManualStatus('Enter connection details or choose a detected device.');
  });
  const test = $<HTMLButtonElement>('[data-manual="test"]', form)!;
  // What failed stands beside the button.
  test.addEventListener('click', () => void testCashierManualHardware(test).catch(() => undefined));
}

/** Only the fields that the chosen way to connect has are shown, checked and read. */
export function syncCashierManualHardwareForm(): void {
  const form = manualForm();
  if (!form) return;
  const [role, transport] = [fieldIn(form, 'role').value, fieldIn(form, 'transport').value];
  for (const part of $$('[data-of-transport], [data-of-roles]', form)) {
    const { ofTransport, ofRoles = '' } = part.dataset;
    // A part marked with a transport is judged by that alone, the others by role. With role
    // printer and transport usb, the USB fields and the paper width are shown, while host and port
    // are hidden.
    const isShown = ofTransport ? ofTransport === transport : ofRoles.split(' ').includes(role);
    part.hidden = !isShown;
    // FormData leaves out disabled fields, so a host typed for lan doesn't end up in a usb record.
    // The text stays in the field and is there again when lan is chosen once more.
    for (const field of $$<HTMLInputElement>('input, select', part)) field.disabled = !isShown;
  }
  // Bluetooth and USB identifiers stay optional because a blank one lets the user pick a device in
  // the browser; a LAN connection can't be tried without both host and port.
  for (const name of ['host', 'port']) fieldIn(form, name).required = transport === 'lan';
}

/** Marks what is wrong; true when nothing is. */
export function isManualFormValid(): boolean {
  const form = manualForm()!;
  for (const field of $$('[aria-invalid]', form)) clearFieldError(field);
  const wrong = $$<FormField>('input, select', form).filter(isWrong);
  // Fields are marked from the last to the first, so the topmost wrong field is handled last. The
  // reversal works in place on the filtered array and doesn't affect the length tested below.
  for (const field of wrong.reverse()) showFieldError(field, complaintAbout(field, tr));
  return !wrong.length;
}

/**
 * Turns the enabled fields into a record. Match the parts and check the form first, as nothing is
 * validated here. Reading has a side effect: an empty id field is given a new id.
 */
export function cashierManualHardwareValue(): ManualHardwareConnection {
  const form = manualForm()!;
  // The same at each try until it is saved or cleared: an earlier one may be there already.
  fieldIn(form, 'id').value ||= `manual-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
  const values = new FormData(form);
  const text = (name: string) => String(values.get(name) ?? '').trim();
  // Blank must become null, since Number('') is 0 and 0 would pass for a real ID: "9100" gives
  // 9100, "" gives null. Fields of another transport are missing from the form data and so end up
  // null too.
  const whole = (name: string) => (text(name) ? Number(text(name)) : null);
  // The width list is disabled for roles other than printer and drawer, so a scanner's record gets
  // the fallback of 58.
  return {
    id: text('id'),
    manual: true,
    role: text('role') as ManualHardwareConnection['role'],
    transport: text('transport') as ManualHardwareConnection['transport'],
    name: text('name'),
    host: text('host'),
    port: whole('port'),
    address: text('address'),
    vendorId: whole('vendorId'),
    productId: whole('productId'),
    deviceId: whole('deviceId'),
    displayId: whole('displayId'),
    paper_width: (text('paper_width') || '58') as PaperWidth,
    savedAt: Date.now(),
  };
}

/**
 * Lets a found device and a saved record share one loader. Fields that the two type differently
 * are taken out of the found-device type and put back as optional with wider types, such as a
 * deviceId that is text or a number.
 */
type Fillable = Omit<DiscoveredDevice, 'deviceId' | 'port' | 'displayId' | 'vendorId' | 'productId' | 'transport'> &
  Partial<
    Pick<ManualHardwareConnection, 'role' | 'paper_width' | 'port' | 'displayId' | 'vendorId' | 'productId'> & {
      deviceId: string | number | null;
      transport: string;
    }
  >;

/** Loads a found device, or a saved connection, into the form. */
export function fillCashierManualHardwareForm(device: Fillable = {}, keepId = false): void {
  const form = manualForm();
  if (!form) return;
  const wanted = cashierHardwareTransportFor(device as DiscoveredDevice);
  // The list has no option for a transport outside TRANSPORTS, and setting one would leave it
  // without a choice, so such a device is loaded as lan.
  const transport = TRANSPORTS.some(([name]) => name === wanted) ? wanted : 'lan';
  const name = device.name || device.label || device.host || '';
  const deviceId = device.deviceId || device.device_id || '';
  // An id is carried over only on request: without it the next read makes a new one and a save
  // adds an entry. A Bluetooth device with no address uses its device id instead, while the device
  // id field itself is filled for USB alone. A missing port becomes 9100 for any transport, which
  // has no effect outside lan because the field is then disabled.
  const values: Record<string, unknown> = {
    id: keepId ? device.id : '',
    role: device.role || cashierHardwareRoleFor(device as DiscoveredDevice),
    transport,
    name,
    host: device.host,
    port: device.port ?? 9100,
    address: device.address || (transport === 'bluetooth' && deviceId) || '',
    vendorId: device.vendorId ?? device.vendor_id,
    productId: device.productId ?? device.product_id,
    deviceId: transport === 'usb' ? deviceId : '',
    displayId: device.displayId,
    paper_width: device.paper_width ?? device.paperWidthMm ?? '58',
  };
  // Each key must be the name of a field in the form. Null and undefined are written as blank, so
  // nothing from an earlier device stays behind.
  for (const [field, value] of Object.entries(values)) fieldIn(form, field).value = String(value ?? '');
  // Values set by script fire no change event, so the parts must be matched to the new role and
  // transport explicitly.
  syncCashierManualHardwareForm();
  const loaded = `${tr('Loaded')} ${name || tr('device')}. ${tr('Review the details, then test or save it.')}`;
  cashierHardwareManualStatus(loaded, 'info');
  const section = $<HTMLDetailsElement>('#manual-hardware')!;
  section.open = true;
  section.scrollIntoView({ behavior: 'smooth', block: 'start' });
}

type Tone = '' | 'info' | 'success' | 'warning' | 'error';

export function cashierHardwareManualStatus(message: string, tone: Tone = ''): void {
  const line = $('#manual-hardware-status');
  if (!line) return;
  line.textContent = tr(message);
  line.dataset['tone'] = tone;
}

/** Lists what was entered by hand on this register. */
function renderCashierManualHardwareSaved(): void {
  const host = $('#manual-hardware-saved');
  if (!host) return;
  const saved = cashierManualHardwareConnections();
  const count = `${saved.length} local connection${saved.length === 1 ? '' : 's'}`;
  draw(
    host,
    saved.length
      ? html`<h4>${tr('Manual connections saved on this POS')} <small>${tr(count)}</small></h4><ul class="device-list">${raw(saved.map(savedConnection))}</ul>`
      : html`<p class="quiet">${tr('No manual connections are saved on this POS device.')}</p>`,
  );
  // Each draw replaces the buttons, so their listeners are attached again every time.
  for (const button of $$('[data-saved-action]', host))
    button.addEventListener('click', () => {
      const { id } = button.closest<HTMLElement>('[data-saved]')!.dataset as { id?: string };
      // Looked up at the click rather than at the draw, so an edit loads the record as it is
      // stored now, and one that has since gone loads nothing. The id is kept, which makes the
      // next save replace this entry.
      const record = cashierManualHardwareConnections().find(connection => connection.id === id);
      if (button.dataset['savedAction'] === 'remove') forget(id);
      else if (record) fillCashierManualHardwareForm(record, true);
    });
}

function savedConnection({ id, name, role, transport, host, port, address }: ManualHardwareConnection): Markup {
  // A part that is empty drops out: a LAN entry shows host and port joined by a colon, a Bluetooth
  // entry its address, and a USB entry just role and transport.
  const place = [host && `${host}:${port}`, address].filter(Boolean);
  const line = [titleCase(role), titleCase(transport), ...place].join(' · ');
  return html`<li data-saved data-id="${id}">
    <span class="device-mark" data-no-translate>${(transport || 'DEV').slice(0, 4).toUpperCase()}</span>
    <div class="device-text"><strong data-no-translate>${name}</strong><small data-no-translate>${line}</small></div>
    <div class="device-actions"><button type="button" class="button" data-saved-action="edit">${tr('Edit')}</button>
      <button type="button" class="button plain danger" data-saved-action="remove">${tr('Remove local entry')}</button></div>
  </li>`;
}

function forget(id: string | undefined): void {
  if (!confirm(tr('Remove this local manual connection? Configured printer assignments are not removed.'))) return;
  // Only the local list changes; an outlet printer saved from the same connection stays, as the
  // question says.
  saveCashierManualHardwareConnections(cashierManualHardwareConnections().filter(record => record.id !== id));
  renderCashierManualHardwareSaved();
}
