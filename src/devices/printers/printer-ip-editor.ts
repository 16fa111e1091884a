/*
 * Lets a private IPv4 address be entered in four inputs, by keyboard or by on-screen keys, while
 * the form carries it in one hidden field, "host". printerIpEditor draws this and
 * bindPrinterIpEditor makes it work once it is in the page. Typing and keys go through write() and
 * sync(), which join the parts into the host and set the validity. In the other direction, set()
 * or an input event on the host splits the address back into the parts.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { fieldIn } from '../../shared/screen/fields';
import { $$ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';

/** An address that only the outlet's own network has, and that a single device can have. */
export function privateLanPrinterAddress(text: string): boolean {
  // Checks the shape alone, so that the split below surely gives four numbers; "10.0.0" stops
  // here.
  if (!/^\d{1,3}(\.\d{1,3}){3}$/.test(text)) return false;
  const [first, second, third, last] = text.split('.').map(Number) as [number, number, number, number];
  const isPrivate =
    first === 10 || (first === 192 && second === 168) || (first === 172 && second >= 16 && second <= 31);
  return isPrivate && [second, third].every(part => part <= 255) && last >= 1 && last <= 254;
}

export function notPrivateAddress(): string {
  return tr('Enter a private LAN address (10.x, 172.16–31.x, or 192.168.x).');
}

const PARTS = 4;
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', 'back', '0', 'clear'] as const;

/** The four parts of an address, and keys for them. The form finds the whole one in its field "host". */
export function printerIpEditor(host = ''): Markup {
  const parts = host.split('.');
  const fields = Array.from({ length: PARTS }, (_, index) => {
    const dot = index > 0 && html`<b aria-hidden="true">.</b>`;
    return html`${raw(dot)}<span class="field"><input inputmode="numeric" autocomplete="off" maxlength="3" required pattern="[0-9]{1,2}|1[0-9]{2}|2[0-4][0-9]|25[0-5]" value="${parts[index]}" data-ip-part aria-label="${tr(`IP address part ${index + 1}`)}"></span>`;
  });
  const names = { back: ['⌫', 'Backspace'], clear: ['C', 'Clear current part'] } as const;
  const keys = KEYS.map(key => {
    const [sign, name] = key === 'back' || key === 'clear' ? names[key] : [key, key];
    return html`<button type="button" data-ip-key="${key}" aria-label="${tr(name)}">${sign}</button>`;
  });
  return html`<section class="printer-ip-editor">
    <h3 id="ip-label">${tr('Private printer IPv4 address')}</h3>
    <div class="ip-parts" role="group" aria-labelledby="ip-label">${raw(fields)}</div>
    <input type="hidden" name="host" value="${host}">
    <div class="printer-ip-keypad">${raw(keys)}</div>
    <small>${tr('Enter the private address printed by the device, or use automatic LAN discovery below.')}</small>
  </section>`;
}

export interface IpEditor {
  /** Writes the parts into the form's field. */
  sync(): void;
  set(host: string): void;
}

export function bindPrinterIpEditor(form: HTMLFormElement): IpEditor {
  const parts = $$<HTMLInputElement>('[data-ip-part]', form);
  const host = fieldIn(form, 'host');
  // The part that the keys write to; it follows the focus.
  let active = 0;

  const sync = () => {
    host.value = parts.map(({ value }) => value).join('.');
    const isEmpty = parts.every(({ value }) => !value);
    // The complaint about the whole address hangs on the first part. With all parts empty it is
    // left out, and `required` does the complaining.
    parts[0]!.setCustomValidity(isEmpty || privateLanPrinterAddress(host.value) ? '' : notPrivateAddress());
  };
  const goTo = (index: number, select = false) => {
    active = index;
    parts[index]!.focus();
    if (select) parts[index]!.select();
  };
  // Answers whether the part is full and another follows. "300" is stored as 255 and answers true,
  // "25" answers false, and the last part answers false at any length.
  const write = (index: number, text: string) => {
    const digits = text.replace(/\D/g, '').slice(0, 3);
    parts[index]!.value = Number(digits) > 255 ? '255' : digits;
    sync();
    return digits.length === 3 && index < PARTS - 1;
  };
  const press = (key: string) => {
    const text = parts[active]!.value;
    if (key === 'clear') write(active, '');
    else if (key !== 'back') active += write(active, text.length < 3 ? text + key : text) ? 1 : 0;
    else {
      // In an empty part the key steps back and deletes there at once: from an empty third part,
      // "168" in the second becomes "16".
      if (!text && active > 0) active--;
      write(active, parts[active]!.value.slice(0, -1));
    }
    goTo(active);
  };

  parts.forEach((part, index) => {
    part.addEventListener('focus', () => {
      active = index;
    });
    part.addEventListener('input', () => {
      // Selects the next part, so that typing on replaces what it held.
      if (write(index, part.value)) goTo(index + 1, true);
    });
    part.addEventListener('keydown', event => {
      if (event.key !== 'Backspace' || part.value || !index) return;
      // Otherwise the same keystroke would also delete a digit in the part that has just got the
      // focus.
      event.preventDefault();
      goTo(index - 1);
    });
  });
  for (const key of $$('[data-ip-key]', form)) {
    // The part that is being filled in keeps the focus.
    key.addEventListener('pointerdown', event => event.preventDefault());
    key.addEventListener('click', () => press(key.dataset['ipKey']!));
  }
  const fill = () => {
    const found = host.value.split('.');
    for (const [index, part] of parts.entries()) part.value = found[index] ?? '';
    sync();
  };
  // Setting a value by script fires no input event, so code that writes the host directly has to
  // dispatch one to refill the parts.
  host.addEventListener('input', fill);
  sync();
  return {
    sync,
    set(address) {
      host.value = address;
      fill();
    },
  };
}
